// The value of one hit. The order of the rolls is part of every replay: the adjusters' own, block, critical hit.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_roles.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/formula.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/data_manager.h"
#include "records/buff_adjust_damage_attribute_base_ca.h"
#include "records/buff_damage_correction_ca.h"
#include "records/buff_na_offset_ca.h"
#include "records/damage_formula_constant_config.h"
#include "records/damage_formula_constant_fvo.h"

namespace rail::battle {

namespace {

// Works out the value of one hit in scaled integers, where this constant stands for 1.
// CalculateDamage drives the steps: adjusters change the snapshot, attack, block and critical hit
// are read or rolled, the formula combines them, and then come normal attack offsets, corrections
// and caps. The steps pass results on through return values, `_skillRate_SN`, `_isBlock`,
// `_isCrit` and the hit's snapshot, so moving one changes the value as well as the sequence of
// random numbers.
constexpr std::int64_t one_SN = SafeMath::safeNumberTime;

// Follows the chain from the home team to its leader card and on to the unit, and gives null at
// the first gap. A dead or recycled leader counts as none, and ReadAttackSN then falls back to the
// hit's usual source.
Unit* FindLivingLeader() {
    const TeamData* team = FindHomeTeam();
    const CardProperty* leaderCard = team == nullptr ? nullptr : team->cardSystem().leaderCard;
    const Card* card = leaderCard == nullptr ? nullptr : leaderCard->card();
    Unit* leader = card == nullptr ? nullptr : card->owner;
    return leader != nullptr && !leader->isRecycled && leader->isAlive ? leader : nullptr;
}

}  // namespace

std::int64_t BuffDamage::CalculateDamage(Unit* target) {
    HOT_PATCH_UPPER(BuffDamage, CalculateDamage, target);
    if (target == nullptr) return 0;
    RunAttributeAdjusters(*target);
    // Has to come before the input is filled, because a fixed value moves the skill rate into the
    // attack and changes `_skillRate_SN`, which the input reads.
    const std::int64_t attack_SN = ReadAttackSN(*target);
    const std::int64_t block_SN = RollBlockSN(*target);
    RollCrit();
    const DamageInput input{.damageType = ca().type,
                            .iAtkSN = attack_SN,
                            .skillRateFactorSN = _skillRate_SN,
                            .isCrit = _isCrit,
                            .iBlockSN = block_SN,
                            .iLvConstant = LevelConstantSN(),
                            .isStraightDamage = ca().isStraightDamage,
                            .isIgnoreDamageReduce = IsIgnoreDamageReduce(target),
                            .isIgnoreDefence = ca().isIgnoreDefence};
    // The level multiplies the formula's result but not the corrections. A result of 100 at level
    // 3 becomes 300, a correction of 50 makes it 350, and a cap of 320 leaves 320.
    const std::int64_t value_SN = Formula::CountDamageSN(input, snapshot(), *target) * _level;
    return ApplyCorrectionsAndCaps(ApplyNormalAttackOffsets(value_SN), *target);
}

// Looks at the buffs of the unit that is hit, not at the attacker's. Types other than Physic and
// Magic give false.
bool BuffDamage::IsIgnoreDamageReduce(Unit* target) const {
    if (target == nullptr) return false;
    if (ca().type == DamageType::Physic) return target->buffSystem().Has(SpecialEffect::IgnorePhysicalReduce);
    return ca().type == DamageType::Magic && target->buffSystem().Has(SpecialEffect::IgnoreMagicReduce);
}

void BuffDamage::RunAttributeAdjusters(Unit& target) {
    const auto run = [this](BuffCarrier& carrier, bool isAttacker) {
        for (DamageAdjusterRole& adjuster :
             carrier.buffSystem().GetSpecialLink<SpecialEffect::AdjustAttribute>().WithEnded()) {
            // The record's flag tells whether the buff changes hits that its carrier deals or hits
            // that it takes. When a unit hits itself, both passes visit the same buffs, but each
            // buff matches just one of them.
            if (adjuster.ca().isAimSelfMakeDammage == isAttacker) adjuster.AdjustAttribute(*this);
        }
    };
    if (Unit* attacker = owner()) {
        run(*attacker, true);
        // A system unit also brings in the buffs that its team carries.
        if (attacker->AsSysUnit() != nullptr && attacker->teamData != nullptr) run(*attacker->teamData, true);
    }
    run(target, false);
    // Cleared after all passes, so every matching adjuster of this hit can still add its
    // attributes. AdjustAttribute checks the flag, and later hits with this snapshot run the
    // comparisons but add nothing again.
    snapshot().isAdjustOnlyOne = false;  // later hits with this snapshot inherit the changes
}

std::int64_t BuffDamage::ReadAttackSN(Unit& target) {
    const BuffDamageCA& record = ca();
    // The fixed value is kept in the skill rate. The exchange returns it as the attack and leaves
    // a rate of 1: with 500 fixed, the formula gets attack 500 and rate 1, so the value does not
    // enter twice.
    if (record.source == Enum_Buff::DamageSource::FixedValue) return std::exchange(_skillRate_SN, one_SN);
    Unit* leader = record.isLeaderSource ? FindLivingLeader() : nullptr;
    if (leader == nullptr) return SourceValueSN(record.source, record.customDataTag, one_SN, &target);
    leader->property().handleSnapshot();
    return Formula::GetValueSNBySource(record.source, record.customDataTag, one_SN, leader->property().snapshot(),
                                       &target, leader);
}

std::int64_t BuffDamage::RollBlockSN(Unit& target) {
    // These cases return before the roll and so draw no random number for the block. The same goes
    // for a stunned target.
    if (isDotUpdate || IsHealing() || ca().type == DamageType::Real) return 0;
    if (target.buffSystem().Has(SpecialEffect::Stun)) return 0;
    const std::int64_t block_SN = target.property().GetValueSN(Attribute::Block);
    // A block below 1 is handed on as it is, without a roll, so a negative one still reaches the
    // formula.
    if (block_SN < 1) return block_SN;
    _isBlock = SafeMath::CountProbability(target.property().GetValueSN(Attribute::BlockRate), one_SN);
    return _isBlock ? block_SN : 0;
}

// A ban on critical hits wins over isMustCrit. With isMustCrit alone nothing is rolled and
// `_isCrit` keeps the value it already has. Without an owner the chance passed on is 0.
void BuffDamage::RollCrit() {
    if (ca().banCrit) {
        _isCrit = false;
    } else if (!ca().isMustCrit) {
        _isCrit = Formula::IsCrit(owner() == nullptr ? 0 : owner()->property().GetValueSN(Attribute::Cri));
    }
    snapshot().isCrit = _isCrit;
}

// By the carrier's level, so an estimate, which has no carrier, uses 1.
std::int64_t BuffDamage::LevelConstantSN() const {
    const Unit* unit = targetUnit();
    const DamageFormulaConstantConfig* config = Peers().data->damageConfig.Get();
    if (unit == nullptr || config == nullptr) return one_SN;
    const auto& constants = config->ca().constantList;
    const auto level = static_cast<std::size_t>(unit->lv);
    // The level is used directly as the index. A level past the end of the table gives 1, and so
    // would a negative one, since the cast turns it into a huge number.
    return level < constants.size() ? constants[level].constantSN : one_SN;
}

std::int64_t BuffDamage::ApplyNormalAttackOffsets(std::int64_t value_SN) const {
    const bool isNormalAttack = !ca().isSkillAttack && (!isSkill || ca().isNormalAttack);
    if (!isNormalAttack || owner() == nullptr || !owner()->buffSystem().Has(SpecialEffect::NAOffset)) return value_SN;
    std::int64_t sum_SN = one_SN;
    std::int64_t product_SN = one_SN;
    for (const NormalAttackOffsetRole& offset :
         owner()->buffSystem().GetSpecialLink<SpecialEffect::NAOffset>().WithEnded()) {
        // Plain offsets add up on top of 1, and the extra ones multiply each other. Offsets of 0.2
        // and 0.3 with an extra one of 2 turn a value of 100 into 100 * 1.5 * 2 = 300.
        if (offset.ca().extraMutiple) {
            product_SN = SafeMath::Multiplication(offset.naOffsetSN, product_SN);
        } else {
            sum_SN += offset.naOffsetSN;
        }
    }
    return SafeMath::Multiplication(SafeMath::Multiplication(value_SN, sum_SN), product_SN);
}

std::int64_t BuffDamage::ApplyCorrectionsAndCaps(std::int64_t value_SN, Unit& target) const {
    const auto correct = [&value_SN](Unit& carrier, bool isAttacker) {
        for (auto& correction : carrier.buffSystem().GetSpecialLink<SpecialEffect::DamageCorrection>().WithEnded()) {
            if (correction.ca().isSelf == isAttacker) value_SN += correction.GetCorrectionValueSN();
        }
    };
    if (owner() != nullptr) correct(*owner(), true);
    correct(target, false);
    for (DamageCapRole& cap : target.buffSystem().GetSpecialLink<SpecialEffect::SetMaxDamage>().WithEnded()) {
        // The lowest cap wins, and no correction can lift the value above it because the caps come
        // last. Healing is negative, so a cap of 0 or more leaves it as it is.
        value_SN = std::min(value_SN, cap.GetValueSN());
    }
    return value_SN;
}

}  // namespace rail::battle
