/*
 * Plays one stretch of an action frame by frame. `Init` sorts the record's events, effects and
 * sounds into three timelines; for each use `HandleSnapShot` switches cues on or off and makes the
 * frame events, and `InitParams` rewinds the cursors in `_pass`. `ExcuteFrameEvent`, `ExcuteSound`
 * and `ExcuteEffect` move those cursors forward and run what has come due; events end in `Fire`,
 * which hits from the unit's position with the action's snapshot. Length, speed and offsets are
 * answered from the record, the snapshot and the remembered positions.
 */
#include "battle/actions/unit_state.h"

#include <algorithm>
#include <utility>

#include "battle/actions/frame_event.h"
#include "battle/actions/owner_effect.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/battle_sound.h"
#include "battle/view/unit_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/controller_action_fvo.h"
#include "records/state_effect_fvo.h"
#include "records/state_event_fvo.h"
#include "records/state_sound_fvo.h"
#include "records/state_yfvo.h"
#include "records/unit_spine_frame_fvo.h"
#include "records/unit_state_transition_ca.h"

namespace rail::battle {

namespace {

// Entries of one frame keep their order, the ordinary ones before those of a critical use.
template <class Cue, class Entry>
void BuildTimeline(std::vector<Cue>& timeline, const RecordList<Entry>& ordinary, const RecordList<Entry>& critical) {
    // The cues point into the record's lists instead of copying entries, so those lists must stay
    // in place as long as the timeline is used.
    for (const Entry& entry : ordinary) timeline.emplace_back().entry = &entry;
    for (const Entry& entry : critical) {
        timeline.emplace_back().entry = &entry;
        timeline.back().isCritOnly = true;
    }
    // `RunDueCues` relies on ascending frames. Ordinary entries at 5 and 3 and a critical one at 3
    // come out as ordinary 3, critical 3, ordinary 5; an unstable sort could swap the two at 3.
    std::ranges::stable_sort(timeline, {}, [](const Cue& cue) { return cue.entry->triggerFrame; });
}

template <class Cue>
void EnableCues(std::vector<Cue>& timeline, bool isCrit, bool isOnlyCrit) {
    // Critical cues follow `isCrit` alone, ordinary ones `isOnlyCrit` alone. Disabled cues stay in
    // the timeline, so positions don't shift between uses.
    for (Cue& cue : timeline) cue.isEnabled = cue.isCritOnly ? isCrit : !isOnlyCrit;
}

template <class Cue, class Run>
void RunDueCues(const std::vector<Cue>& timeline, std::size_t& next, std::int32_t frame, const Run& run) {
    // With triggers at 2, 4, 4 and 9 and `next` at 0, frame 5 runs the enabled ones of the first
    // three and leaves `next` at 3. The cursor moves before `run`, so a nested call doesn't run
    // the same cue again.
    while (next < timeline.size() && timeline[next].entry->triggerFrame <= frame) {
        const Cue& cue = timeline[next++];
        if (cue.isEnabled) run(cue);
    }
}

}  // namespace

void UnitState::Init() {
    HOT_PATCH(UnitState, Init);
    Product::Init();
    RequireBattle(ca());
    if (!ca().actionLevel.IsMember()) {
        throw ArgumentException(
            Format("{0} actionLevel: \"{1}\" is not an action level", ca().DebugName(), ca().actionLevel.Text()));
    }
    BuildTimeline(_events, ca().frameEventList, ca().frameCritEventList);
    BuildTimeline(_effects, ca().effectList, ca().effectCritList);
    BuildTimeline(_sounds, ca().soundList, ca().soundCritList);
}

void UnitState::InitParams() {
    HOT_PATCH(UnitState, InitParams);
    // This also sets the offset cache to frame 0 with offsets 0, so asking for frame 0 first gives
    // 0 without reading the key frames.
    _pass = {};
    bPlayAni = true;
}

void UnitState::Destroy() {
    HOT_PATCH(UnitState, Destroy);
    // Has to come before `_events.clear()`, because the frame events are recycled through the
    // pointers in those entries.
    ClearFrameEventList();
    _events.clear();
    _effects.clear();
    _sounds.clear();
    _zeroBonePos.clear();
    action = nullptr;
    Product::Destroy();
}

void UnitState::HandleSnapShot(bool isCrit) {
    HOT_PATCH(UnitState, HandleSnapShot, isCrit);
    if (action == nullptr || action->snapshot == nullptr) {
        throw InvalidOperationException(Format("The state {0} needs an action with a snapshot", ca().DebugName()));
    }
    EnableCues(_events, isCrit, ca().isOnlyCritEvent);
    EnableCues(_effects, isCrit, ca().isOnlyCritEffect);
    EnableCues(_sounds, isCrit, ca().isOnlyCritSound);

    for (StateEventVO& event : _events) {
        if (!event.isEnabled) continue;
        const StateEventFVO& entry = *event.entry;
        // Made once and kept, because its id and size come from the record, which doesn't change
        // between uses. An event that was never enabled has none, so `Fire` must only get enabled
        // ones.
        if (event.frameEvent == nullptr) {
            event.frameEvent = &ProduceReferenced<FrameEventBase>(*Peers().frameEventFactory, entry.frameEventId.id,
                                                                  ca(), "frameEventList");
            event.frameEvent->SetParams(entry.wHalf_SN, entry.hHalf_SN);
        }
        // Counted anew for each use, since the result may depend on the snapshot.
        event.excuteTimes = SafeMath::SafeNumberToInt(
            Formula::GetValueSNBySource(entry.timesSource, entry.customDataTag, entry.excuteTimes, *action->snapshot));
    }
}

void UnitState::ClearFrameEventList() {
    HOT_PATCH(UnitState, ClearFrameEventList);
    for (StateEventVO& event : _events) {
        // Switched off along with the loss of its frame event, since `Fire` dereferences that
        // pointer unchecked.
        event.isEnabled = false;
        if (FrameEventBase* made = std::exchange(event.frameEvent, nullptr)) made->Recycle();
    }
}

void UnitState::ExcuteFrameEvent(std::int32_t currentFrame) {
    HOT_PATCH(UnitState, ExcuteFrameEvent, currentFrame);
    RunDueCues(_events, _pass.nextEvent, currentFrame, [this](const StateEventVO& event) { Fire(event); });
}

void UnitState::ExcuteSound(std::int32_t currentFrame) {
    HOT_PATCH(UnitState, ExcuteSound, currentFrame);
    RunDueCues(_sounds, _pass.nextSound, currentFrame, [this](const Cue<StateSoundFVO>& cue) {
        Unit* unit = owner();
        const std::int32_t id = cue.entry->soundId.id;
        Sound* sound = CreateSound(unit != nullptr ? unit->GetViewExchangeSound(id) : id);
        if (sound == nullptr) return;
        sound->SetOwner(unit);
        sound->Play();
    });
}

void UnitState::ExcuteEffect(std::int32_t currentFrame) {
    HOT_PATCH(UnitState, ExcuteEffect, currentFrame);
    RunDueCues(_effects, _pass.nextEffect, currentFrame, [this](const Cue<StateEffectFVO>& cue) {
        Unit* unit = owner();
        // The cursor has already passed this cue, so an effect skipped for want of a unit isn't
        // shown later.
        if (unit == nullptr) return;
        StartOwnerEffect(*unit, unit->GetViewExchangeEffect(cue.entry->effectId.id), cue.entry->offsetX,
                         cue.entry->offsetY);
    });
}

void UnitState::ExcuteFrameEventByIndex(std::int32_t index) {
    HOT_PATCH(UnitState, ExcuteFrameEventByIndex, index);
    std::int32_t seen = 0;
    for (const StateEventVO& event : _events) {
        // `seen` grows only on enabled events: with on, off, on, index 1 is the third entry. The
        // cursor isn't touched, so the event can still fire when its frame comes due.
        if (event.isEnabled && seen++ == index) return Fire(event);
    }
    throw OutOfRangeException(Format("{0} has no frame event {1}", ca().DebugName(), index));
}

void UnitState::ExcuteAllFrameEvent(std::int32_t currentFrame) {
    HOT_PATCH(UnitState, ExcuteAllFrameEvent, currentFrame);
    // Moves the cursor to the end before anything fires, so a later `ExcuteFrameEvent` finds
    // nothing left in this pass; the old position tells fired events from unfired ones.
    const std::size_t firstUnfired = std::exchange(_pass.nextEvent, _events.size());
    for (std::size_t i = 0; i < _events.size(); ++i) {
        const StateEventVO& event = _events[i];
        // With `bDoublePlay`, at `currentFrame` 30 an enabled event of frame 29 fires again
        // although the cursor has passed it. One that is also unfired still fires just once here.
        const bool isReplayed = Peers().setting->bDoublePlay && event.entry->triggerFrame == currentFrame - 1;
        if (event.isEnabled && (i >= firstUnfired || isReplayed)) Fire(event);
    }
}

// A hit may end the action, which takes its snapshot away.
void UnitState::Fire(const StateEventVO& event) {
    if (Unit* unit = owner()) {
        const PointSN origin = unit->GetUnitOffsetPosition();
        // Only x is mirrored with the facing: from origin 1000, an offset of 200 gives 1200 for a
        // sign of 1 and 800 for -1.
        const std::int64_t x_SN = origin.x_SN + event.entry->x_SN * Sign(unit->direction());
        FrameEventBase& frameEvent = *event.frameEvent;
        frameEvent.owner = unit;
        frameEvent.action = action;
        frameEvent.isSkill = _isSkill;
        // A count of 0 or less still hits once. The snapshot is tested before each repeat, so a
        // count of 3 stops after the first hit if that one ended the action.
        for (std::int32_t left = std::max(event.excuteTimes, 1); left > 0 && action->snapshot != nullptr; --left) {
            frameEvent.Excute(action->snapshot, x_SN, origin.y_SN + event.entry->y_SN, origin.z_SN);
        }
    }
    if (action->snapshot != nullptr) action->snapshot->RemoveDeadTarget();
}

void UnitState::SetOffsetSN(std::int32_t curFrame) {
    const Unit* unit = owner();
    if (unit == nullptr || unit->view == nullptr) return;
    const engine::Vector3 at = unit->view->GetCurrentPos();
    if (at == engine::Vector3()) return;
    // The first position stored for a frame stays until `Destroy`, also over later uses of the
    // state; `try_emplace` doesn't overwrite it.
    _zeroBonePos.try_emplace(curFrame, PointSN::FromVector3(at));
}

Unit* UnitState::owner() const { return action == nullptr ? nullptr : action->owner(); }

std::int32_t UnitState::GetActionLevel() const { return ca().actionLevel.Number(); }

bool UnitState::CheckActionId(std::int32_t /*actionId*/) const { return true; }

std::int32_t UnitState::GetTotalFrame() const {
    const UnitStateCA& record = ca();
    if (record.customFrameTag.IsNullOrEmpty() || action == nullptr || action->snapshot == nullptr) {
        return record.totalFrame;
    }
    const std::int32_t frames = SafeMath::SafeNumberToInt(action->snapshot->CustomValueSN(record.customFrameTag));
    // A custom length below 1 counts as unset. Should the snapshot go away during the state, the
    // answer falls back to the record's length as well.
    return frames >= 1 ? frames : record.totalFrame;
}

std::int64_t UnitState::GetSpeedSN(std::int32_t /*currentFrame*/) const { return ca().speed_SN; }

std::int64_t UnitState::GetOffsetYSN(std::int32_t currentFrame) const {
    if (!ca().isYChange) return 0;
    std::int64_t offset_SN = 0;
    for (const StateYFVO& step : ca().offsetYList) {
        // Stopping here needs steps in ascending order of `startFrame`. The offsets replace each
        // other and don't add up: with 500 from frame 10 and 200 from frame 20, frame 15 gives 500
        // and frame 5 gives 0.
        if (step.startFrame > currentFrame) break;
        offset_SN = step.offsetY_SN;
    }
    return offset_SN;
}

PointSN UnitState::GetOffsetSN(std::int32_t frame) const {
    const auto found = _zeroBonePos.find(frame);
    return found == _zeroBonePos.end() ? PointSN() : found->second;
}

std::int64_t UnitState::GetZeroXOffset(std::int32_t curFrame) {
    // Asked for frame 7 after frame 6, this computes x and stores 7; y for frame 7 then finds a
    // match and hands back the y it already held.
    if (std::exchange(_pass.offsetFrame, curFrame) != curFrame) _pass.offsetX_SN = PeekZeroOffset(curFrame).x_SN;
    return _pass.offsetX_SN;
}

std::int64_t UnitState::GetZeroYOffset(std::int32_t curFrame) {
    if (std::exchange(_pass.offsetFrame, curFrame) != curFrame) _pass.offsetY_SN = PeekZeroOffset(curFrame).y_SN;
    return _pass.offsetY_SN;
}

PointSN UnitState::PeekZeroOffset(std::int32_t curFrame) const {
    const Unit* unit = owner();
    const int facing = unit == nullptr ? 1 : Sign(unit->direction());
    return {KeyFrameValue(curFrame, &UnitSpineFrameFVO::x_SN) * facing,
            KeyFrameValue(curFrame, &UnitSpineFrameFVO::y_SN), 0};
}

// Within a segment the value counts from the segment's start, not from the state's.
std::int64_t UnitState::KeyFrameValue(std::int32_t frame, std::int64_t UnitSpineFrameFVO::*axis) const {
    const RecordList<UnitSpineFrameFVO>& keys = ca().keyFrameList;
    if (keys.empty()) return 0;
    for (std::size_t i = 0; i + 1 < keys.size(); ++i) {
        const UnitSpineFrameFVO& from = keys[i];
        const UnitSpineFrameFVO& to = keys[i + 1];
        // Segments are half-open, so a shared key frame belongs to the later one, and a segment of
        // length 0 never reaches the division. With x 0 at frame 0, 500 at 10 and 800 at 20, frame
        // 4 gives 500 / 10 * 4 = 200 and frame 13 gives 300 / 10 * 3 = 90.
        if (frame < from.keyFrame || frame >= to.keyFrame) continue;
        return SafeMath::DivisionByCount(to.*axis - from.*axis, to.keyFrame - from.keyFrame) * (frame - from.keyFrame);
    }
    // Reached with a single key, or with a frame in no segment; the value here is the last key's
    // own, not a difference.
    return keys[keys.size() - 1].*axis;
}

std::int32_t UnitStateTransition::GetActionLevel() const {
    // A transition takes the level of the action it belongs to, and its record's level only while
    // it has no action.
    return action == nullptr ? UnitState::GetActionLevel() : action->actionLevel();
}

bool UnitStateTransition::CheckActionId(std::int32_t actionId) const {
    // An empty list matches nothing, unlike the base class, which accepts any action.
    return std::ranges::any_of(ca().previousActionList,
                               [&](const ControllerActionFVO& entry) { return entry.actionID.id == actionId; });
}

}  // namespace rail::battle
