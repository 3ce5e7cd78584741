/*
 * Carries the state that buffs share: who cast it, who bears it, and the snapshot it computes
 * with. A buff is reset by `InitParams`, given its owner and snapshot, started on a carrier by
 * `OnStart`, ended by `OnEnd` and stripped by `RecyclePrivate`. In between, kinds read skill
 * parameters through the helpers, which fall back to the record's values, and start further buffs
 * through `Apply`, which passes this buff's origin on.
 */
#include "battle/buffs/buff_base.h"

#include <utility>

#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/summon.h"
#include "battle/view/battle_sound.h"
#include "battle/view/unit_view_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/battle_tag_fvo.h"
#include "records/player_ca.h"
#include "records/unit_card_fvo.h"

namespace rail::battle {

void BuffBase::InitParams() {
    HOT_PATCH_UPPER(BuffBase, InitParams);
    Product::InitParams();
    RequireBattle(ca());
    positionSN = {};
    from = ca().id;
    fromUnitSID = -1;
    isSkill = isCloneSnapshot = _isStart = _isEnd = false;
    // The pointer is dropped here and not on recycling, so that `snapshot()` still works on a buff
    // that has just been recycled.
    _snapshot = nullptr;
}

void BuffBase::RecyclePrivate() {
    HOT_PATCH_UPPER(BuffBase, RecyclePrivate);
    _target = nullptr;
    // Goes through `SetOwner` rather than clearing the field, so that the unit's reference is
    // released.
    SetOwner(nullptr);
    action = {};
    // A snapshot that was only lent to the buff is left alone; one handed over or made by the buff
    // itself goes back with it.
    if (isCloneSnapshot && _snapshot != nullptr) _snapshot->Recycle();
    if (_ownSnapshot != nullptr) std::exchange(_ownSnapshot, nullptr)->Recycle();
    Product::RecyclePrivate();
}

void BuffBase::SetSnapshot(Snapshot* snapshot) {
    HOT_PATCH_UPPER(BuffBase, SetSnapshot, snapshot);
    if (snapshot == nullptr) {
        TakeOwnSnapshot();
    } else {
        _snapshot = snapshot;
    }
    // Runs after both branches, so the kind's numbers always belong to the snapshot now in use,
    // even an empty one.
    CountSkillParam();
}

std::int32_t BuffBase::OnStart(BuffCarrier& target) {
    StartQuietly(target);  // also when a patch replaces the rest: kinds rely on their carrier
    HOT_PATCH_UPPER(BuffBase, OnStart, target);
    TryAddBuffTags();
    PlaySound(ca().sound.id);
    // The carrier is set by now, which `IsInBattle` needs. On a card's screen copy the tags and
    // the sound are still handled, but no event goes out.
    if (IsInBattle()) Peers().events->Broadcast(Events::OnBuffTrigger, this);
    return branch::all;
}

void BuffBase::StartQuietly(BuffCarrier& target) {
    _isStart = true;
    _target = &target;
}

void BuffBase::OnEnd() {
    HOT_PATCH_UPPER(BuffBase, OnEnd);
    _isEnd = true;
}

void BuffBase::SetOwner(Unit* unit) {
    // The new reference is taken before the old one is released, so setting the same unit again
    // doesn't pass through a moment without one.
    if (unit != nullptr) unit->AddRef(*this);
    if (Unit* previous = std::exchange(_owner, unit)) previous->RemoveRef(*this);
}

void BuffBase::TryAddBuffTags() {
    HOT_PATCH_UPPER(BuffBase, TryAddBuffTags);
    if (ca().battleTagIdList.empty()) return;
    const Unit* unit = targetUnit();
    // Tags are shown by a unit's view, so other carriers, and units without a view, get none.
    if (unit == nullptr || unit->view == nullptr) return;
    for (const BattleTagFVO& tag : ca().battleTagIdList) unit->view->AddBattleTagId(tag.tagId.id);
}

std::int32_t BuffBase::Apply(std::int32_t buffId, BuffCarrier* to) const {
    if (isRecycled || !IsInBattle()) return branch::stop;  // recycled: what it started earlier has cleared its carrier
    return Peers().buffFactory->Apply(buffId, Origin(), to);
}

BuffOrigin BuffBase::Origin() const {
    // The snapshot is passed as a pointer, and `isCloneSnapshot` isn't part of the origin, so
    // ownership isn't passed on.
    return {.owner = _owner,
            .snapshot = _snapshot,
            .action = action,
            .positionSN = positionSN,
            .isSkill = isSkill,
            .from = from,
            .fromUnitSID = fromUnitSID};
}

std::int64_t BuffBase::ParamOr(const String& tag, std::int64_t fallback_SN) const {
    const std::int64_t param_SN = snapshot().GetSkillParamSN(tag);
    // A parameter of 0 or less counts as unset, so a skill can't use it to force the value down to
    // 0.
    return param_SN > 0 ? param_SN : fallback_SN;
}

std::int32_t BuffBase::WholeParamOr(const String& tag, std::int32_t fallback) const {
    const std::int32_t param = SafeMath::SafeNumberToInt(snapshot().GetSkillParamSN(tag));
    return param > 0 ? param : fallback;
}

std::int64_t BuffBase::RateSN(const String& tag, std::int64_t factor_SN, bool isCompound) const {
    const std::int64_t param_SN = snapshot().GetSkillParamSN(tag);
    if (param_SN < 1) return factor_SN;
    // With a compound rate the parameter scales the record's factor; otherwise it replaces the
    // factor entirely.
    return isCompound ? SafeMath::Multiplication(factor_SN, param_SN) : param_SN;
}

std::int64_t BuffBase::SourceValueSN(const Named<Enum_Buff::DamageSource>& source, const String& customTag,
                                     std::int64_t rate_SN, BuffCarrier* target) const {
    return Formula::GetValueSNBySource(source, customTag, rate_SN, snapshot(), target, _owner);
}

void BuffBase::AddSnapshotValueSN(std::int64_t valueSN, AttributeName type, NumType numType) {
    if (!snapshot().isNotSaveValue) snapshot().AddAttributeBase(valueSN, type, numType);
}

// Before the start there is no carrier yet, and the buff counts as being in battle.
bool BuffBase::IsInBattle() const { return _target == nullptr || !_target->IsViewCopy(); }

BuffCarrier* BuffBase::Receiver(Enum_Buff::Target targetType) const {
    return targetType == Enum_Buff::Target::Owner ? owner() : _target;
}

std::optional<std::int64_t> BuffBase::SelectedSkillParamSN(Enum_Buff::SkillSelect skill, const String& tag) const {
    Player* player = CastingPlayer();
    const std::size_t index = SkillIndexOf(skill);
    // `Skill3` gives index 2, so a character with two skills yields nothing here rather than
    // another skill's value.
    if (player == nullptr || index >= player->ca().skillList.size()) return std::nullopt;
    Property& property = player->property();
    return property.GetSkillParam(Property::generalSkillId, tag) +
           property.GetSkillParam(player->ca().skillList[index].skillId.id, tag);
}

Player* BuffBase::CastingPlayer() const {
    // Follows one step from a summon to its owner; if that isn't a player either, the result is
    // null.
    const Summon* summon = _owner == nullptr ? nullptr : _owner->AsSummon();
    Unit* caster = summon == nullptr ? _owner : summon->Owner();
    return caster == nullptr ? nullptr : caster->AsPlayer();
}

void BuffBase::TakeOwnSnapshot() {
    // Made at most once between recyclings. A second call returns the same snapshot with whatever
    // has been written to it since.
    if (_ownSnapshot == nullptr) _ownSnapshot = &Peers().snapshotFactory->NewSnapshot();
    _snapshot = _ownSnapshot;
}

Sound* BuffBase::PlaySound(std::int32_t soundId) const {
    // Ids below 1 mean no sound, so records may leave the column unset.
    if (soundId < 1) return nullptr;
    Sound* sound = CreateSound(_owner == nullptr ? soundId : _owner->GetViewExchangeSound(soundId));
    if (sound != nullptr) sound->Play();
    return sound;
}

std::int32_t BuffBase::OwnersEffectId(std::int32_t effectId) const {
    return _owner == nullptr ? effectId : _owner->GetViewExchangeEffect(effectId);
}

void BuffBase::ReportMistake(std::string_view what) const {
    Peers().buffFactory->ReportMistake(Format("buff {0}: {1}", ca().DebugName(), what));
}

}  // namespace rail::battle
