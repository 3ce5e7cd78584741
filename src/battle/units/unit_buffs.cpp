// A unit as the carrier of buffs, and as the caster of its own passive skills.

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "battle/view/unit_view_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_additional_attack_ca.h"
#include "records/buff_additional_attack_fvo.h"
#include "records/skill_param_fvo.h"
#include "records/skill_passive_ca.h"
#include "records/unit_ca.h"
#include "records/unit_passive_skill_fvo.h"

namespace rail::battle {

namespace {

// The first row's parameters, whatever the skill's level, with `tag` replaced.
void AddPassiveParams(ActionData& data, const SkillPassiveCA& skill, const String& tag, std::int64_t valueSN) {
    // A skill without parameter rows still gets its tag value below.
    if (!skill.skillParamList.empty()) {
        const SkillParamFVO& row = skill.skillParamList[0];
        for (const Property::SkillRate& rate : Property::SkillRates()) {
            const std::int64_t rateSN = row.*rate.value_SN;
            // The rate that bears the given tag is left out because valueSN takes its place. With
            // a row value of 500 for that tag and a valueSN of 800, just the 800 is handed over.
            // Rates of zero or less are skipped.
            if (rateSN > 0 && tag.View() != rate.tag) data.AddCustomValueSN(rateSN, rate.tag);
        }
    }
    // Without a tag, valueSN is ignored.
    if (!tag.IsNullOrEmpty()) data.AddCustomValueSN(valueSN, tag);
}

}  // namespace

// Takes over the buff: it is either recycled here or handed to the buff system, so a caller must
// not count on it afterwards. The result is a branch code: stop for a dead unit, all for a refused
// buff, otherwise whatever the buff system answers.
std::int32_t Unit::ReceiveBuff(BuffBase& buff) {
    if (!isAlive) {
        buff.Recycle();
        return branch::stop;
    }
    if (!buff.CheckCanAddBuff(*this)) {
        buff.Recycle();
        return branch::all;
    }
    EventManager& events = *Peers().events;
    // Both broadcasts go out before the buff is handed to the buff system. BeforeRemoveBuff sends
    // the matching message with false.
    if (const BuffSustain* lasting = buff.AsSustain()) {
        events.Broadcast(Events::SetSpecialEffect, lasting->effectType(), true);
    }
    events.Broadcast(Events::ResetSustain, buff.ca().id);
    return _buffSystem->AddBuff(buff);
}

void Unit::AddBuff(std::int32_t buffId) {
    HOT_PATCH(Unit, AddBuff, buffId);
    RequireBattle(ca());
    // Ids below 1 stand for no buff.
    if (buffId < 1) return;
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(_property.snapshot());
    snapshot.actionData()->SetSkillParamSN(_property.GetSkillParam(Property::generalSkillId));
    Peers().buffFactory->Apply(buffId, OwnOrigin(snapshot), this);
    // The origin holds a pointer to this snapshot, so it may be recycled only once Apply has
    // returned.
    snapshot.Recycle();
}

// Names the unit as both owner and source. AddPassiveSkill then replaces the source id with that
// of the skill.
BuffOrigin Unit::OwnOrigin(Snapshot& snapshot) {
    return {.owner = this,
            .snapshot = &snapshot,
            .positionSN = GetUnitOffsetPosition(),
            .from = ca().id,
            .fromUnitSID = sid};
}

void Unit::AddPassiveSkill() {
    HOT_PATCH(Unit, AddPassiveSkill);
    for (const UnitPassiveSkillFVO& item : ca().passiveSkillList) {
        // An id without a record is skipped; the others are added at level 1, with the default tag
        // and value.
        if (const auto* skill = item.skillId.GetCA<SkillPassiveCA>()) AddPassiveSkill(*skill, 1);
    }
}

BuffBase* Unit::AddPassiveSkill(const SkillPassiveCA& skillCA, std::int32_t skillLv, const String& tag,
                                std::int64_t valueSN) {
    HOT_PATCH(Unit, AddPassiveSkill, skillCA, skillLv, tag, valueSN);
    RequireBattle(ca());
    _property.handleSnapshot();
    // A skill without a buff ends here: its parameters are not added and the team is not told.
    if (skillCA.buffId.id < 1) return nullptr;
    // The parameters go into the unit's property first, as the snapshot below is taken from it.
    _property.AddSkillParamSN(skillCA, skillLv);

    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(_property.snapshot());
    ActionData& data = *snapshot.actionData();
    data.SetSkillParamSN(_property.GetSkillParam(Property::generalSkillId));
    AddPassiveParams(data, skillCA, tag, valueSN);
    data.SetBuffExchange(*this);

    BuffOrigin origin = OwnOrigin(snapshot);
    origin.isSkill = true;
    origin.from = skillCA.id;
    BuffBase* buff = Peers().buffFactory->Produce(skillCA.buffId.id, origin, this);
    // This writes to the snapshot the buff itself reports, before AddBuff, so that the rates are
    // in place when the buff is received.
    if (buff != nullptr) buff->snapshot().SetSkillRateSN(&skillCA, skillLv);
    AddBuff(buff);
    snapshot.Recycle();
    // The team learns of the skill even when no buff was produced and null is returned.
    if (teamData != nullptr) teamData->AddPassiveSkillCA(skillCA, *this);
    return buff;
}

void Unit::BeforeAddBuff(BuffSustain& buff) {
    HOT_PATCH(Unit, BeforeAddBuff, buff);
    if (buff.effectType() == SpecialEffect::StaggerBar) SetStaggerBar(&buff);
    if (buff.effectType() == SpecialEffect::ExtraAttack) SetExtraAttack(buff, true);
}

void Unit::BeforeRemoveBuff(BuffSustain& buff) {
    HOT_PATCH(Unit, BeforeRemoveBuff, buff);
    const SpecialEffect effect = buff.effectType();
    // Relies on the leaving buff no longer being counted by Has; otherwise the end of the last
    // stun would not bring the unit back to standing.
    const bool wasLast = !_buffSystem->Has(effect);
    if (effect == SpecialEffect::StaggerBar) {
        SetStaggerBar(nullptr);
    } else if (effect == SpecialEffect::ExtraAttack) {
        SetExtraAttack(buff, false);
    } else if (effect == SpecialEffect::Stun && wasLast && isAlive) {
        ForceAction(BaseAction::Stand);
    } else if (effect == SpecialEffect::Shield && wasLast) {
        Peers().events->Broadcast(Events::LoseShield, this);
    }
    // Sent for each leaving buff, even while others with the same effect remain.
    Peers().events->Broadcast(Events::SetSpecialEffect, effect, false);
}

void Unit::SetExtraAttack(BuffSustain& buff, bool isAdded) {
    // The cast is valid only for a buff whose effect is ExtraAttack; both callers test that first.
    const auto& extraAttack = static_cast<RoleOf<SpecialEffect::ExtraAttack>::Type&>(buff);
    const auto change = isAdded ? &Snapshot::AddAdditionalBuffID : &Snapshot::RemoveAdditionalBuffID;
    for (const BuffAdditionalAttackFVO& item : extraAttack.ca().additionalBuffList) {
        (_property.snapshot().*change)(item.additionalBuffId.id, buff.snapshot().skillId(), buff.snapshot().skillLv());
    }
}

// Null takes the bar away. The energy buff is set even when the unit has no view.
void Unit::SetStaggerBar(BuffSustain* bar) {
    if (view != nullptr) view->SetDelayBarActive(bar != nullptr);
    _property.energyBuff = bar == nullptr ? nullptr : bar->AsValueSustain();
}

void Unit::DispelBuffFightEnd() {
    HOT_PATCH(Unit, DispelBuffFightEnd);
    for (BuffSustain& buff : _buffSystem->GetBuffLink().Live()) {
        if (buff.ca().isDispelFightEnd) buff.Dispel(buff.levelMax);
    }
}

std::int64_t Unit::GetCostOffsetSN(Card& card) {
    HOT_PATCH(Unit, GetCostOffsetSN, card);
    std::int64_t sum_SN = 0;
    // Buffs that have ended but are still in the container count as well. Offsets of several
    // matching buffs add up, and without a match the result is 0.
    for (ImprisonRole& buff : _buffSystem->GetSpecialLink<SpecialEffect::Imprison>().WithEnded()) {
        if (buff.Compare(card)) sum_SN += buff.costSN;
    }
    return sum_SN;
}

}  // namespace rail::battle
