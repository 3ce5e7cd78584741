/*
 * Puts new units on the caster's side and hands them the caster's strength. Each OnStart settles
 * which unit and which skin to use, then Call checks the limits, creates the unit at a drawn
 * point, enlists it, and gives it bonuses, properties and buffs, in that order. Creating a unit or
 * applying a buff can recycle the calling buff, so Call tests isRecycled after both, and the
 * OnStart methods touch nothing of the buff once Call returns.
 */
#include "battle/buffs/units/summons.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level_manager.h"
#include "battle/units/formula.h"
#include "battle/units/snapshot.h"
#include "battle/units/summon.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/buff_call_summon_base_fvo.h"
#include "records/buff_call_summon_by_random_fvo.h"
#include "records/card_ca.h"
#include "records/summon_skin_fvo.h"
#include "records/summon_unit_skin_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// A range of 0 takes no draw.
std::int64_t DrawSpread(std::int64_t range_SN) {
    // The draw comes from the battle's random sequence, so adding, dropping or reordering draws
    // shifts the results of later ones.
    return range_SN == 0 ? 0 : SafeMath::Multiplication(SafeMath::RandomSN(SRandom::RandomType::battle), range_SN);
}

}  // namespace

void BuffCallSummonBase::Call(std::int32_t summonId, std::int32_t skinId) {
    HOT_PATCH_UPPER(BuffCallSummonBase, Call, summonId, skinId);
    if (owner() == nullptr) return;
    if (!HasRow(*Peers().unitFactory, summonId)) return ReportMistake(Format("there is no unit {0}", summonId));
    // Summons that summon would multiply without end. Replays depend on this number.
    constexpr std::size_t mostUnitsPerSide = 200;
    // The test comes before the creation: with 199 units on the side one more is let in, with 200
    // the call is refused.
    if (Peers().units->GetUnitList(owner()->selfMask).size() >= mostUnitsPerSide) {
        return ReportMistake(Format("a side has at most {0} units", mostUnitsPerSide));
    }

    Unit* summon = nullptr;
    try {
        summon = &CreateSummon(summonId, skinId);
    } catch (const Exception& mistake) {  // in the unit's tables
        return ReportMistake(mistake.what());
    }
    if (isRecycled) return;  // the new unit's passive skills have cleared this buff's carrier
    Unit& unit = *summon;
    unit.SetDirection(owner()->direction());
    Enlist(unit);
    PassOnBonuses(unit);
    SetProperty(unit);
    // The record's buff comes after the bonuses and properties, so it meets the unit with its
    // attributes already set.
    Apply(ca().buffId, &unit);
    // Applying the buff may have recycled this one, and AddExtraBuffs still needs its owner and
    // origin.
    if (!isRecycled) AddExtraBuffs(unit);
}

// Needs an owner, which Call has checked. Level and level rates come from the caster, even when
// the summoned unit is a copy of another one.
Unit& BuffCallSummonBase::CreateSummon(std::int32_t summonId, std::int32_t skinId) {
    const Unit& caster = *owner();
    const UnitInfo info{.id = summonId,
                        .unitViewId = skinId,
                        .lv = caster.lv,
                        .card1Num = 1,
                        .card2Num = 1,
                        .card3Num = 1,
                        .roleIndex = -1};
    const PowerRates rates{
        .atkRateSN = caster.levelAtkRateSN, .defRateSN = caster.levelDefRateSN, .hpRateSN = caster.levelHpRateSN};
    Unit& unit = Peers().units->CreatePlayer(info, {.side = caster.Side(), .position = DrawSpawnPoint()}, rates, false);
    unit.isSummon = true;
    return unit;
}

PointSN BuffCallSummonBase::DrawSpawnPoint() const {
    // Braced initializers are evaluated from left to right, so x is drawn before z.
    PointSN point{.x_SN = DrawSpread(ca().randomOffsetX_SN), .z_SN = DrawSpread(ca().randomOffsetZ_SN)};
    point.z_SN += ca().offsetZ_SN;
    // A fixed position counts from the centre of the fight area and ignores the caster's facing.
    // Otherwise the point is relative to the buff's position and the x offset is mirrored: from x
    // 1000, an offset of 300 with a negative direction gives 700 before the random spread, which
    // is not mirrored.
    if (ca().isFixedPosition) {
        point.x_SN += Peers().levels->GetFightAreaCenterX_SN() + ca().offsetX_SN;
    } else {
        point.x_SN += positionSN.x_SN + ca().offsetX_SN * Sign(owner()->direction());
        point.z_SN += positionSN.z_SN;
    }
    return point;
}

// Starts the unit's entrance, and ties a `Summon` to its caster and to the card that called it.
void BuffCallSummonBase::Enlist(Unit& unit) const {
    // The unit's own passive skills run during its creation and may already have removed it.
    if (unit.isRecycled) return;
    if (Summon* summon = unit.AsSummon()) {
        summon->SetOwner(*owner());
        owner()->summonList.push_back(summon);
        if (const ActionData* data = snapshot().actionData()) {
            // A card id of -1 marks a summon whose action came from no card.
            summon->summonCardId = data->sourceCard() != nullptr ? data->sourceCard()->ca().id : -1;
            summon->summonActionDataUniqueId = data->uniqueId();
        }
    } else {
        unit.controller->ShowUp();
    }
    unit.controller->SetTeamDisSN(ca().waveOffsetX_SN);
}

void BuffCallSummonBase::PassOnBonuses(Unit& unit) const {
    Property& property = unit.property();
    if (const ActionData* data = snapshot().actionData()) {
        for (const PropertyUnit& value : data->customPropertyDic()) {
            property.AddSkillParamSN(Property::generalSkillId, String(value.type.Text()), value.ReadValueSN());
        }
    }
    // Both bonuses are read from this buff's snapshot, not from the owner's live attributes.
    property.AddAttributeBase(snapshot().GetValueSN(Attribute::SummonAtkUp), Attribute::Atk, NumType::Percent);
    property.AddAttributeBase(snapshot().GetValueSN(Attribute::SummonFinalDamageUp), Attribute::MakeDamageFinalUp,
                              NumType::Percent);
}

void BuffCallSummonBase::SetProperty(Unit& unit) {
    HOT_PATCH_UPPER(BuffCallSummonBase, SetProperty, unit);
    for (const BuffCallSummonBaseFVO& item : ca().propertyList) {
        // Current hit points move after a snapshot is taken, so they are read from the owner's
        // live property. Without an owner the buff's snapshot has to do.
        const bool isReadLive = item.sourcesProperty == Enum_Buff::DamageSource::CurrentHp && owner() != nullptr;
        const std::int64_t source_SN =
            Formula::GetValueSNBySource(item.sourcesProperty, item.customDataTag, SafeMath::safeNumberTime,
                                        isReadLive ? owner()->property().snapshot() : snapshot(), target(), owner());
        const std::int64_t rate_SN = ParamOr(item.skillRateTag, item.skillRateFactorSN);
        unit.property().SetAttributeBase(SafeMath::Multiplication(source_SN, rate_SN), item.propertyType, item.numType);
    }
}

void BuffCallSummonBase::AddExtraBuffs(Unit& unit) const {
    BuffOrigin origin = Origin();
    // The extra buffs count from the new unit's attributes instead of the caster's, which is why
    // they come after SetProperty.
    origin.snapshot = &unit.property().snapshot();
    for (const BuffSustain& marker : owner()->buffSystem().GetSpecialLink(SpecialEffect::SummonExtra).WithEnded()) {
        // The cast relies on this link holding nothing but BuffSummonExtra, the class declared
        // with that special effect.
        const BuffSummonExtraCA& extra = static_cast<const BuffSummonExtra&>(marker).ca();
        // A summon id below 1 lets the buff go to whichever unit is summoned.
        if (extra.summonId.id >= 1 && extra.summonId.id != unit.ca().id) continue;
        // Read again for each marker, since a buff applied in the previous round may have changed
        // the unit's action.
        origin.action = unit.currentAction;
        Peers().buffFactory->Apply(extra.buffId.id, origin, &unit);
    }
}

bool BuffCallSummonBase::IsCasterWearing(const FactoryOrder& skin) const {
    return owner() != nullptr && owner()->skinId > 0 && owner()->skinId == skin.id;
}

std::int32_t BuffCallSummon::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffCallSummon, OnStart, target);
    BuffBase::OnStart(target);
    if (!ca().isSummonSelf) {
        std::int32_t skinId = -1;
        for (const SummonSkinFVO& pair : ca().skinList) {
            // The loop does not stop at a match, so the last fitting pair wins; with none the skin
            // stays -1.
            if (IsCasterWearing(pair.ownerSkinId)) skinId = pair.selfSkinId.id;
        }
        Call(ca().summonID.id, skinId);
    } else if (const Unit* original = target.AsUnit()) {
        Call(original->ca().id, original->GetViewId());
    }
    return branch::all;
}

std::int32_t BuffCallSummonByRandom::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffCallSummonByRandom, OnStart, target);
    BuffBase::OnStart(target);
    const RecordList<BuffCallSummonByRandomFVO>& candidates = ca().summonList;
    if (candidates.empty()) return branch::all;

    // A single candidate is taken without a random draw.
    const FactoryOrder& drawn =
        candidates[candidates.size() == 1 ? 0 : SafeMath::RandomIndex(candidates.size())].summonId;
    std::int32_t skinId = -1;
    for (const SummonUnitSkinFVO& pair : ca().skinUnitList) {
        // The skin must fit both the caster's skin and the drawn unit, so this has to follow the
        // draw.
        if (IsCasterWearing(pair.ownerSkinId) && pair.unitId == drawn) skinId = pair.selfSkinId.id;
    }
    Call(drawn.id, skinId);
    return branch::all;
}

}  // namespace rail::battle
