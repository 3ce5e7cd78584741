/*
 * Works out damage, healing, shields and the values that effects scale with, in whole numbers
 * where whole_SN stands for 1. The attacker's side is read from a snapshot and the target's from
 * its live attributes; both are then handed to script functions, which do the main arithmetic.
 * CountDamageSN chooses real damage, an element or a kind of healing by damage type and applies a
 * critical hit afterwards. GetValueSNBySource asks the live units and teams first and falls back
 * to the snapshot.
 */
#include "battle/units/formula.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "battle/cards/card_system.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/named.h"

namespace rail::battle {

namespace {

using Source = Enum_Buff::DamageSource;

// The examples below take 1000 for this value to keep the numbers short.
constexpr std::int64_t whole_SN = SafeMath::safeNumberTime;

// Character screens use formulas too, outside any battle.
LuaManager& Formulas() { return Peers().lua != nullptr ? *Peers().lua : CBus::Instance().Get<LuaManager>(); }

// Each "up" attribute is followed by its "down" attribute in the enumeration.
constexpr Attribute DownOf(Attribute up) { return static_cast<Attribute>(static_cast<int>(up) + 1); }

// Only the "up" attributes are listed; FactorsOf finds each "down" attribute through DownOf, so
// the two have to stay neighbours in the enumeration.
struct ElementKind {
    DamageType type;
    Attribute makeUp;
    Attribute getUp;
};

// A damage type without a row here or in healKinds counts as 0, unless it is Real, so a new type
// needs a row.
constexpr ElementKind elementKinds[] = {
    {DamageType::Physic, Attribute::MakeDamageUpPhysic, Attribute::GetDamageUpPhysic},
    {DamageType::Magic, Attribute::MakeDamageUpMagic, Attribute::GetDamageUpMagic},
    {DamageType::Fire, Attribute::MakeDamageUpFire, Attribute::GetDamageUpFire},
    {DamageType::Frozen, Attribute::MakeDamageUpFreeze, Attribute::GetDamageUpFreeze},
    {DamageType::Thunder, Attribute::MakeDamageUpElectric, Attribute::GetDamageUpElectric},
    {DamageType::Wind, Attribute::MakeDamageUpWind, Attribute::GetDamageUpWind},
    {DamageType::Poison, Attribute::MakeDamageUpPoison, Attribute::GetDamageUpPoison},
    {DamageType::Acid, Attribute::MakeDamageUpAcid, Attribute::GetDamageUpAcid},
    {DamageType::Sonic, Attribute::MakeDamageUpSonic, Attribute::GetDamageUpSonic},
    {DamageType::Psychic, Attribute::MakeDamageUpPsychic, Attribute::GetDamageUpPsychic},
    {DamageType::Psionic, Attribute::MakeDamageUpPsionic, Attribute::GetDamageUpPsionic},
    {DamageType::Divine, Attribute::MakeDamageUpDivine, Attribute::GetDamageUpDivine},
    {DamageType::Draconic, Attribute::MakeDamageUpDraconic, Attribute::GetDamageUpDraconic},
    {DamageType::Umbra, Attribute::MakeDamageUpUmbra, Attribute::GetDamageUpUmbra},
    {DamageType::MirageLight, Attribute::MakeDamageUpMirageLight, Attribute::GetDamageUpMirageLight},
    {DamageType::AntiEnergy, Attribute::MakeDamageUpAntiEnergy, Attribute::GetDamageUpAntiEnergy},
    {DamageType::NewDamage1, Attribute::MakeDamageUpNewDamage1, Attribute::GetDamageUpNewDamage1},
    {DamageType::NewDamage2, Attribute::MakeDamageUpNewDamage2, Attribute::GetDamageUpNewDamage2},
    {DamageType::NewDamage3, Attribute::MakeDamageUpNewDamage3, Attribute::GetDamageUpNewDamage3},
    {DamageType::NewDamage4, Attribute::MakeDamageUpNewDamage4, Attribute::GetDamageUpNewDamage4},
    {DamageType::NewDamage5, Attribute::MakeDamageUpNewDamage5, Attribute::GetDamageUpNewDamage5},
};

// Unlike elements, each kind of healing names its own multipliers, one for the giver and one for
// the receiver.
struct HealKind {
    DamageType type;
    Attribute makeUp, makeMultiplier;
    Attribute getUp, getMultiplier;
};

constexpr HealKind healKinds[] = {
    {DamageType::Heal, Attribute::MakeHealUp, Attribute::MakeHealMultiplier, Attribute::GetHealUp,
     Attribute::GetHealMultiplier},
    {DamageType::HitHeal, Attribute::MakeHitHealUp, Attribute::MakeHitHealMultiplier, Attribute::GetHitHealUp,
     Attribute::GetHitHealMultiplier},
    // Recovery shares the receiving side's up and down with healing.
    {DamageType::Recover, Attribute::MakeRecoverUp, Attribute::MakeRecoverMultiplier, Attribute::GetHealUp,
     Attribute::GetRecoverMultiplier},
};

// An up and a down modifier as the factors that the scripts take.
struct Factors {
    std::int64_t up, down;
};

// A template because the giver's values come from a Snapshot and the receiver's from a Property.
template <class Table>
Factors FactorsOf(const Table& table, Attribute up) {
    // Modifiers are offsets from 1: an up of 200 and a down of 300 become 1200 and 700, and
    // without modifiers both factors are 1000.
    return {.up = whole_SN + table.GetValueSN(up), .down = whole_SN - table.GetValueSN(DownOf(up))};
}

// Collects three pairs of factors for each side: general, by element and final. The multipliers
// are passed as they are, without whole_SN added.
std::int64_t CountElementDamage(const ElementKind& kind, const DamageInput& input, std::int64_t skillRateSN,
                                const Snapshot& attacker, const Property& target) {
    const Factors make = FactorsOf(attacker, Attribute::MakeDamageUp);
    const Factors makeByType = FactorsOf(attacker, kind.makeUp);
    const Factors makeFinal = FactorsOf(attacker, Attribute::MakeDamageFinalUp);
    const Factors get = FactorsOf(target, Attribute::GetDamageUp);
    const Factors getByType = FactorsOf(target, kind.getUp);
    const Factors getFinal = FactorsOf(target, Attribute::GetDamageFinalUp);
    // The script function takes its arguments by position and nearly all are integers, so a
    // swapped pair would compile and give wrong damage. The attacker's values come first, then the
    // target's, then the block, level and flag inputs.
    return Formulas().CountDamage(
        input.iAtkSN, skillRateSN, make.up, make.down, attacker.GetValueSN(Attribute::MakeDamageMultiplier),
        makeByType.up, makeByType.down, makeFinal.up, makeFinal.down, target.GetValueSN(Attribute::Def), get.up,
        get.down, target.GetValueSN(Attribute::GetDamageMultiplier), getByType.up, getByType.down, getFinal.up,
        getFinal.down, input.iBlockSN, input.iLvConstant, input.isStraightDamage, input.isIgnoreDefence);
}

std::int64_t CountBeforeCrit(const DamageInput& input, const Snapshot& attacker, const Property& target) {
    // The offset is added to the skill's rate, not multiplied: 1500 with an offset of 200 gives
    // 1700.
    const std::int64_t skillRateSN = input.skillRateFactorSN + attacker.GetValueSN(Attribute::skillRateOffset);
    // Real damage leaves before any modifier or defence is read, so only the attack and the rate
    // count.
    if (input.damageType == DamageType::Real) return Formulas().CountRealDamage(input.iAtkSN, skillRateSN);

    const auto* element = std::ranges::find(elementKinds, input.damageType, &ElementKind::type);
    if (element != std::end(elementKinds)) return CountElementDamage(*element, input, skillRateSN, attacker, target);

    const auto* heal = std::ranges::find(healKinds, input.damageType, &HealKind::type);
    // The type is in neither table. Returning here also keeps the end pointer from being
    // dereferenced.
    if (heal == std::end(healKinds)) return 0;
    const Factors make = FactorsOf(attacker, heal->makeUp);
    const Factors get = FactorsOf(target, heal->getUp);
    return Formulas().CountHeal(input.iAtkSN, skillRateSN, make.up, make.down,
                                attacker.GetValueSN(heal->makeMultiplier), get.up, get.down,
                                target.GetValueSN(heal->getMultiplier));
}

// Lists the sources that are a plain attribute of the target. Two of them lead to OriginalAtk.
constexpr std::optional<Attribute> TargetAttributeOf(Source source) {
    switch (source) {
        case Source::TargetCurrentHp: return Attribute::CurrentHp;
        case Source::TargetHpMax: return Attribute::HpMax;
        case Source::TargetAtk: return Attribute::Atk;
        case Source::TargetDef: return Attribute::Def;
        case Source::TargetCri: return Attribute::Cri;
        case Source::TargetCriDamage: return Attribute::CriDamage;
        case Source::TargetBlock: return Attribute::Block;
        case Source::TargetBlockRate: return Attribute::BlockRate;
        case Source::TargetLuck: return Attribute::Luck;
        case Source::TargetAccelerate: return Attribute::Accelerate;
        case Source::TargetOriginalAtk:
        case Source::tarOriginalAtk: return Attribute::OriginalAtk;
        default: return std::nullopt;
    }
}

// Empty for the sources that are values of the snapshot.
std::optional<std::int64_t> LiveValueOf(Source source, std::int64_t rate_SN, const Snapshot& snapshot,
                                        BuffCarrier* target, Unit* owner) {
    // Without a target this is a real 0, not an empty result, so the caller does not go on to the
    // snapshot. The attribute is returned as it is; rate_SN counts only in the cases below that
    // name it.
    if (const std::optional<Attribute> attribute = TargetAttributeOf(source)) {
        return target == nullptr ? 0 : target->property().GetValueSN(*attribute);
    }
    // Without an owner there is no team either, so the team cases below need to test only this
    // pointer.
    TeamData* ownTeam = owner == nullptr ? nullptr : owner->teamData;
    switch (source) {
        case Source::FixedValue: return rate_SN;
        // A rate of 500 with three targets gives 1500.
        case Source::TargetNum: return rate_SN * std::ssize(snapshot.targetList);

        // A carrier need not be a unit, and only units have a level, so other carriers give 0.
        case Source::TargetLevel: return target && target->AsUnit() ? rate_SN * target->AsUnit()->lv : 0;
        case Source::TargetHpPercent: return target ? target->property().GetHpPercentSN() : 0;
        case Source::TargetLostHP: return target ? target->property().GetLoseHP() : 0;

        case Source::OwnerLevel: return owner ? rate_SN * owner->lv : 0;
        case Source::Energy: return owner ? owner->property().GetValueSN(Attribute::Energy) : 0;
        case Source::LostHP: return owner ? owner->property().GetLoseHP() : 0;
        case Source::CurrentHpPercent: return owner ? owner->property().GetHpPercentSN() : 0;
        case Source::TeamAttack: return ownTeam ? ownTeam->GetTeamAtk() : 0;
        case Source::TeamAttackAvg: return ownTeam ? ownTeam->GetTeamAtkAvg() : 0;

        // Cost and hand cards are those of the home team, whichever team the owner is in, and 0
        // when there is no home team.
        case Source::CurrentCost: return FindHomeTeam() ? FindHomeTeam()->Cost_SN() : 0;
        case Source::CurrentHandCard:
            // The count is scaled to the same units as other values: 4 cards give 4000.
            return FindHomeTeam() ? FindHomeTeam()->cardSystem().GetHandCardNum() * whole_SN : 0;
        // Empty tells GetValueSNBySource to read the snapshot.
        default: return std::nullopt;
    }
}

}  // namespace

std::int32_t Formula::TimeToFrame(float time) {
    // Frames count from 1, and the cast drops the fraction: with a frame time of 0.5, a time of 0
    // gives frame 1 and 1.2 gives 3.4, so frame 3.
    const float frames = time / GameSetting::Instance().frameTime + 1;
    // The bound keeps the cast within 32 bits. Infinity and NaN fail the comparison as well.
    return std::abs(frames) < 2e9f ? static_cast<std::int32_t>(frames) : 0;  // 0 for a frame time of 0, too
}

// Not the inverse of TimeToFrame, as it does not take off the 1 added there: with a frame time of
// 0.5, frame 3 gives 1.5.
double Formula::FrameToTime(std::int32_t frame) {
    return SafeMath::DecimalPlaceHandler(GameSetting::Instance().frameTime * static_cast<float>(frame));
}

bool Formula::IsCrit(std::int64_t critRateSN) { return SafeMath::CountProbability(critRateSN, whole_SN); }

// Serves healing as well, since the damage type decides the formula. Whether the hit is critical
// has been settled by the caller; nothing is rolled here.
std::int64_t Formula::CountDamageSN(const DamageInput& input, const Snapshot& snapshot, Unit& target) {
    const std::int64_t amount_SN = CountBeforeCrit(input, snapshot, target.property());
    if (!input.isCrit) return amount_SN;
    // CriDamage is the extra part on top of 1, so 500 makes a critical hit count 1.5 times: 2000
    // becomes 3000.
    return SafeMath::Multiplication(amount_SN, whole_SN + snapshot.GetValueSN(Attribute::CriDamage));
}

std::int64_t Formula::CountShield(std::int64_t atkSN, std::int64_t skillRateFactorSN, const Snapshot& snapshot) {
    const Factors make = FactorsOf(snapshot, Attribute::MakeShieldUp);
    // The shield script takes a single factor, so up and down are multiplied first: 1200 and 700
    // make 840.
    return Formulas().CountShield(atkSN, skillRateFactorSN, SafeMath::Multiplication(make.up, make.down));
}

std::int64_t Formula::CountDefPercent(std::int64_t defSN) { return Formulas().CountDefPercent(defSN); }

std::int32_t Formula::CountAtkSpeedInterval(std::int64_t atkSpeedSN, bool overMaxSpeed) {
    return Formulas().CountAtkSpeedInterval(atkSpeedSN, overMaxSpeed);
}

// A name that is not a damage source skips the live look-up. A live value is final even when it is
// 0; otherwise the snapshot's value is multiplied by the rate.
std::int64_t Formula::GetValueSNBySource(AttributeName sourceType, std::int64_t sourceRate_SN, const Snapshot& snapshot,
                                         bool isCustomData, BuffCarrier* target, Unit* owner) {
    if (const std::optional<Source> source = sourceType.AsSource()) {
        if (const auto value = LiveValueOf(*source, sourceRate_SN, snapshot, target, owner)) return *value;
    }
    return SafeMath::Multiplication(snapshot.GetValueSN(sourceType, isCustomData), sourceRate_SN);
}

std::int64_t Formula::GetValueSNBySource(const Named<Source>& source, const String& customDataTag,
                                         std::int64_t sourceRate_SN, const Snapshot& snapshot, BuffCarrier* target,
                                         Unit* owner) {
    // For custom data the tag names the value, and the flag tells the snapshot to look for it as
    // such. Other columns use their own name, which may be a text outside the enum.
    const bool isCustom = source == Source::CustomData;
    const AttributeName name = isCustom ? AttributeName(customDataTag) : AttributeName(source);
    return GetValueSNBySource(name, sourceRate_SN, snapshot, isCustom, target, owner);
}

}  // namespace rail::battle
