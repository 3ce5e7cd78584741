/*
 * Carries one hit of damage or healing from its calculation to its after-effects. OnStart settles
 * the skill rate, calculates the value, and then either replaces the hit by divided copies for
 * allies that share it or lets guardians take their part and lands the rest. Landing hands a Hit
 * to the unit and, depending on the result, goes on to shaking, hit buffs, crit and parry effects,
 * the kill event, recording and reflection. CountSkillParam has to run before OnStart, which falls
 * back on its rate, and the share count tells a divided copy from an ordinary hit.
 */
#include "battle/buffs/units/buff_damage.h"

#include <algorithm>
#include <vector>

#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/effect_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/battle_config_ca.h"
#include "records/buff_anti_injure_ca.h"
#include "records/buff_take_damage_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_action_hit_buff_vo.h"

namespace rail::battle {

namespace {

// One whole point in fixed-point form. The tests against a plain 1 in OnStart and Reflect ask
// instead for a positive amount, however small.
constexpr std::int64_t onePoint_SN = SafeMath::safeNumberTime;

}  // namespace

void BuffDamage::InitParams() {
    HOT_PATCH_UPPER(BuffDamage, InitParams);
    BuffBase::InitParams();
    _skillRate_SN = 0;
    _level = 1;
    // 0 marks an ordinary hit. Share sets the count on a copy after this reset, and the copy then
    // divides its value.
    _injureToShareCount = 0;
    _isCrit = ca().isMustCrit;
    _isBlock = isDotUpdate = false;
}

void BuffDamage::SetSnapshot(Snapshot* given) {
    HOT_PATCH_UPPER(BuffDamage, SetSnapshot, given);
    BuffBase::SetSnapshot(given);
    // Comes after the base has taken the given snapshot, so the type from this buff's record is
    // written to that one and not to an earlier one.
    snapshot().damageType = static_cast<DamageType>(ca().type);
}

void BuffDamage::CountSkillParam() {
    HOT_PATCH_UPPER(BuffDamage, CountSkillParam);
    _skillRate_SN = RateSN(ca().skillRateTag, ca().skillRateFactorSN, ca().skillMultTag);
}

bool BuffDamage::IsHealing() const {
    const DamageType type = ca().type;
    return type == DamageType::Heal || type == DamageType::Recover || type == DamageType::HitHeal;
}

std::int32_t BuffDamage::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffDamage, OnStart, target);
    BuffBase::OnStart(target);
    Unit* unit = target.AsUnit();
    if (unit == nullptr) {
        ReportMistake("damage can only be dealt to a unit");
        return branch::all;
    }
    SelectSkillRate();
    Peers().events->Broadcast(Events::BeforeDamageCalculate, this);
    std::int64_t value_SN = CalculateDamage(unit);
    // With a count of 3, a copy that calculates 900 keeps 300.
    if (_injureToShareCount > 0) {
        value_SN = SafeMath::Division(value_SN, SafeMath::IntToSafeNumber(_injureToShareCount));
    } else if (value_SN >= 1 && Share(*unit)) {
        return branch::all;
    }
    // A value below one point skips the triggers and the guardians but still lands.
    if (value_SN >= onePoint_SN) {
        FireSetDamageTriggers(*unit, value_SN);
        value_SN = PassToGuardians(*unit, value_SN);
    }
    return Land(*unit, value_SN);
}

void BuffDamage::SelectSkillRate() {
    if (ca().skillSelect == Enum_Buff::SkillSelect::Default || ca().skillRateTag.IsNullOrEmpty()) return;
    _skillRate_SN = SelectedSkillParamSN(ca().skillSelect, ca().skillRateTag).value_or(_skillRate_SN);
}

// Replaces the hit by one copy for each ally that shares. Every copy calculates its own value and divides it.
bool BuffDamage::Share(Unit& target) {
    if (!target.buffSystem().Has(SpecialEffect::InjureToShare)) return false;
    std::vector<Unit*> sharers;
    for (Unit* ally : Peers().units->GetUnitList(target.selfMask)) {
        if (ally->buffSystem().Has(SpecialEffect::InjureToShare)) sharers.push_back(ally);
    }
    for (Unit* sharer : sharers) {
        BuffBase* copy = Peers().buffFactory->Produce(ca().id, Origin(), sharer);
        if (BuffDamage* damage = copy == nullptr ? nullptr : copy->AsDamage()) {
            // Has to be set before AddBuff, since a copy that started with a count of 0 would be
            // shared again in turn.
            damage->SetInjureToShare(static_cast<std::int32_t>(sharers.size()));
        }
        sharer->AddBuff(copy);
    }
    return !sharers.empty();
}

void BuffDamage::FireSetDamageTriggers(Unit& target, std::int64_t value_SN) {
    if (owner() == nullptr) return;
    for (SelfTriggerRole& trigger : owner()->buffSystem().GetSpecialLink<SpecialEffect::SetDamage>().WithEnded()) {
        trigger.Add2Buff(target, value_SN, snapshot());
    }
}

// Each guardian's share is a percentage of the whole hit. Returns what is left for the target.
std::int64_t BuffDamage::PassToGuardians(Unit& target, std::int64_t value_SN) {
    // For a hit of 100 and guardians at 0.6, 0.3 and 0.5, the first takes 60 and the second 30.
    // The third would take 50 but gets the 10 that are left, and the target gets 0.
    std::int64_t rest_SN = value_SN;
    for (auto& guard : target.buffSystem().GetSpecialLink<SpecialEffect::TakeDamage>().WithEnded()) {
        if (rest_SN <= onePoint_SN) break;
        const std::int64_t share_SN =
            SafeMath::Floor(SafeMath::Multiplication(value_SN, guard.ca().takeDamagePercent_SN));
        if (share_SN < onePoint_SN || guard.owner() == nullptr) continue;
        const std::int64_t taken_SN = std::min(share_SN, rest_SN);
        // Goes straight to the guardian's HandleDamage and not through Land, so this part sends no
        // damage events and adds no hit buffs from here. It counts as unblocked, because the block
        // is the target's.
        guard.owner()->HandleDamage(MakeHit(taken_SN, false));
        rest_SN -= taken_SN;
    }
    return rest_SN;
}

Hit BuffDamage::MakeHit(std::int64_t value_SN, bool isBlocked) {
    return {.iBuff = *this,
            .dmgType = ca().type,
            .damageSN = value_SN,
            .isSkill = isSkill,
            .isCrit = _isCrit,
            .isBlock = isBlocked,
            .showDamage = !ca().isNotShowDamage};
}

std::int32_t BuffDamage::Land(Unit& target, std::int64_t value_SN) {
    EventManager& events = *Peers().events;
    // Read before the hit, so Kill is sent for a unit that was still alive then, not for one
    // already dead.
    const bool wasAlive = target.isAlive;
    events.Broadcast(Events::BeforeDamage, this, value_SN);
    const HitResult result = target.HandleDamage(MakeHit(value_SN, _isBlock));
    events.Broadcast(Events::AfterDamage, this, value_SN, result.overflowValueSN);
    // An evaded hit skips all that follows, while an immune one, tested further down, loses just
    // the reflection.
    if (result.isEvade) return branch::stop;

    if (!isDotUpdate) {
        Shake(target);
        AddHitBuffs(target);
    }
    if (_isCrit) Apply(ca().critAddBuff, &target);
    if (_isBlock) {
        for (auto& parry : target.buffSystem().GetSpecialLink<SpecialEffect::ParryTrigger>().WithEnded())
            parry.AddBuff();
    }
    if (wasAlive && !target.isAlive) events.Broadcast(Events::Kill, owner(), &target, isSkill, &snapshot());
    if (!ca().isNotRecord) Record(target, value_SN, result);
    if (result.isImmune) return branch::stop;
    Reflect(target, value_SN);
    return branch::all;
}

void BuffDamage::Shake(Unit& target) {
    const BuffDamageCA& record = ca();
    if (record.shakeXPerFrame <= 0 || record.shakeDuration < 1) return;
    if (record.type == DamageType::Heal || record.type == DamageType::HitHeal) return;
    EffectBase* effect = CreateEffect(OwnersEffectId(Peers().config->roleShakeEffectId.id));
    if (effect == nullptr) return;
    auto* shake = dynamic_cast<RoleShake*>(effect);
    if (shake == nullptr) {
        ReportMistake("roleShakeEffectId of the battle configuration is not a unit shake");
        effect->Recycle();
        return;
    }
    shake->SetDirection(snapshot().direction);
    shake->SetParams(record.shakeDuration, static_cast<float>(record.shakeXPerFrame));
    target.AddRoleShakeEffect(*shake);
    // AddRoleShakeEffect may leave the shake recycled, and then it must not be run.
    if (!shake->isRecycled) shake->Excute();
}

void BuffDamage::AddHitBuffs(Unit& target) {
    const UnitAction* cast = action.Get();
    const ActionData* use = cast == nullptr ? nullptr : cast->actionData;
    if (!snapshot().isUseActionHitEffect || use == nullptr) return;
    const auto add = [&](std::int32_t buffId) {
        BuffBase* buff = buffId < 1 ? nullptr : Peers().buffFactory->Produce(buffId, Origin(), &target);
        if (buff != nullptr) buff->snapshot().isUseActionHitEffect = false;  // its own hits add no further ones
        target.AddBuff(buff);
    };
    // A copy and an index, because a hit buff may end the action and so empty its data.
    const RecordList<UnitActionHitBuffVO> listed = IsHealing() ? cast->ca().healHitBuffList : use->damageHitBuffList;
    for (const UnitActionHitBuffVO& entry : listed) add(entry.buffId.id);
    const std::vector<std::int32_t>& granted = IsHealing() ? use->tempHealHitBuffList : use->tempDamageHitBuffList;
    // The stored count keeps out entries appended while buffs are being added, and the size test
    // ends the loop if the list shrinks.
    for (std::size_t i = 0, count = granted.size(); i < count && i < granted.size(); ++i) add(granted[i]);
}

void BuffDamage::Reflect(Unit& target, std::int64_t value_SN) {
    if (value_SN < 1 || !target.buffSystem().Has(SpecialEffect::AntiInjure)) return;
    Unit* attacker = owner();
    if (attacker == nullptr || attacker == &target || attacker->AsSysUnit() != nullptr) return;
    for (auto& thorns : target.buffSystem().GetSpecialLink<SpecialEffect::AntiInjure>().WithEnded()) {
        if (thorns.ca().buff.id < 1) continue;
        // Stored before Apply, so that the buff put on the attacker can draw on it. The value is
        // what was left after the guardians' shares.
        thorns.snapshot().SetCustomValueSN(value_SN, thorns.ca().customTag);
        thorns.Apply(thorns.ca().buff, attacker);
    }
}

}  // namespace rail::battle
