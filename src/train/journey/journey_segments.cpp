/*
 * Keeps the journey's current segment in step with the coaches as they cross from one spline to
 * the next. Each coach has its own path index, and the journey's index follows the coach that
 * completes the crossing. SetInnerPathIndex is the central step: it moves the inner train's
 * segment, the spline and the event lists together. FollowLastCoach reaches it by another path,
 * which can wait for events and catch up one segment at a time.
 */
#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/log/log.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"
#include "train/journey/failure_text.h"
#include "train/journey/internal_train_manager.h"
#include "train/journey/road_ctrl.h"

namespace rail::train {
namespace {

// Moves one coach `step` segments on. Returns its new index.
int CrossBoundary(const TrainBaseCtrl& train, const engine::SplineFollower& controller, int step) {
    // The error is logged with its trace and thrown again, so the caller never goes on with an
    // index that wasn't updated.
    try {
        Train& coach = train.GetTrainByController(controller);
        coach.SetPathIndex(coach.PathIndex() + step);
        return coach.PathIndex();
    } catch (const Exception& error) {
        engine::Log::Error(MessageAndTrace(error));
        throw;
    }
}

}  // namespace

Shared<PathInfo> InternalTrainManager::GetPathInfo(int index) const {
    // An index past the end is an expected case, the end of the route, and gives null. A negative
    // one gets through to Route::Get, which throws.
    if (index >= _route.Count()) return nullptr;
    try {
        return Shared<PathInfo>(&_route.Get(index));
    } catch (const Exception& error) {
        engine::Log::Error(Format("{0}:{1}{2}{3}", _route.Count(), index, error.Message(), error.Trace()));
        throw;
    }
}

void InternalTrainManager::SetInnerPathIndex(int index) {
    // Looked up before any member changes, so if the lookup throws, the old index and flag stay as
    // they were.
    const Shared<PathInfo> segment = GetPathInfo(index);
    const int oldIndex = std::exchange(_innerPathIndex, index);
    _isLastCoachAhead = false;
    // Past the end of the route, the new index is kept but the coaches, spline and events stay as
    // they are.
    if (!segment) return;
    InnerTrainCtrl->EnterSegment(segment, segment->TravelDirection());
    Spline = RoadCtrl->GetSpline(segment->name);

    // The type needs its namespace here because the member of the same name hides it.
    train::EventCtrl& events = *EventCtrl;
    // The old segment's events are dropped first, so that none stays current when the new segment
    // has an empty list.
    events.LevelCtrl.SetCurrEvent(std::nullopt);
    events.NeedleEventCtrl.SetCurrEvent(std::nullopt);
    if (!segment->events.empty()) events.LevelCtrl.SetEventIndex(0);
    if (!segment->needleEvents.empty()) events.NeedleEventCtrl.SetEventIndex(0);
    // Setting the same index again restarts the events above but doesn't load the boxes a second
    // time.
    if (index != oldIndex && !segment->box_events.empty()) events.BoxCtrl.LoadAllBox();
}

void InternalTrainManager::LeaveSegment() {
    // The value -1 means no current segment. FollowLastCoach then goes straight to the last
    // coach's segment instead of stepping from here.
    _innerPathIndex = -1;
    _isLastCoachAhead = false;
}

void InternalTrainManager::OnLastCoachEntered() {
    _isLastCoachAhead = true;
    FollowLastCoach();
}

// A short train can pass an event and leave its segment within a step, so that segment stays the current one until the
// scripts have settled the event.
void InternalTrainManager::FollowLastCoach() {
    while (_isLastCoachAhead && InnerTrainCtrl->LastTrain && !EventCtrl->HoldsSegment()) {
        const int last = InnerTrainCtrl->LastTrain->PathIndex();
        // Goes one segment at a time so that no segment's events are skipped. With the current
        // index at 3 and the last coach on 5, it enters 4, and goes on to 5 only if 4 doesn't hold
        // it.
        SetInnerPathIndex(_innerPathIndex < 0 ? last : std::min(_innerPathIndex + 1, last));
        ReportSegmentChange();
        // SetInnerPathIndex has just cleared this flag, so it is worked out again afterwards.
        _isLastCoachAhead = _innerPathIndex < last;
    }
}

// For the scripts' bug reports.
void InternalTrainManager::ReportSegmentChange() const {
    const auto& send = Lua().BugReporterTail;
    if (!send) return;
    const Shared<PathInfo> segment = InnerTrainCtrl->CurrInfo;
    const std::optional<PathEvent> event = EventCtrl->LevelCtrl.CurrEvent();
    // -1 stands for no segment and -2 for a segment whose script gave no event list, which keeps
    // both apart from an empty list, reported as 0.
    const int eventCount = !segment ? -1 : segment->hasEventList ? static_cast<int>(segment->events.size()) : -2;
    if (const int count = _route.Count(); count <= _innerPathIndex) {
        send(1, Format("pathInfo.Count <= toIndex  pathInfoCount:{0}", count));
    }
    send(1, Format("切换线路 toIndex:{0} toCity:{1} eventCount:{2} curEventId:{3}", _innerPathIndex,
                   segment ? segment->targetId : 0, eventCount, event ? event->id : -1));
    EventCtrl->LevelCtrl.BugReport();
}

void InternalTrainManager::SetDisplayPathIndex(int index) {
    const Shared<PathInfo> segment = GetPathInfo(index);
    _displayPathIndex = index;
    if (segment) DisplayTrainCtrl->EnterSegment(segment, DisplayTrainCtrl->DirectionOn(*segment));
}

void InternalTrainManager::GetNextInfo(engine::SplineFollower& controller) {
    HOT_PATCH(InternalTrainManager, GetNextInfo, controller);
    const int index = CrossBoundary(*InnerTrainCtrl, controller, 1);
    // Only the last coach moves the journey on, so the segment stays current until the whole train
    // has left it.
    if (InnerTrainCtrl->LastTrain->Controller == &controller) SetInnerPathIndex(index);
}

void InternalTrainManager::GetBeforeInfo(engine::SplineFollower& controller) {
    HOT_PATCH(InternalTrainManager, GetBeforeInfo, controller);
    const int index = CrossBoundary(*InnerTrainCtrl, controller, -1);
    // In reverse the first coach is the last to cross, so it decides here.
    if (InnerTrainCtrl->FirstTrain->Controller == &controller) SetInnerPathIndex(index);
}

void InternalTrainManager::GetDisplayNextInfo(engine::SplineFollower& controller) {
    HOT_PATCH(InternalTrainManager, GetDisplayNextInfo, controller);
    const int index = CrossBoundary(*DisplayTrainCtrl, controller, DisplayTrainCtrl->SegmentStep());
    if (DisplayTrainCtrl->LastTrain->Controller == &controller) SetDisplayPathIndex(index);
}

}  // namespace rail::train
