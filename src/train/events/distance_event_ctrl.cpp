/*
 * Keeps the one selected event apart from the list of open ones, so an event can be passed or
 * hidden now and settled later. Selection runs from SelectNext through SetEventIndex and
 * SetCurrEvent to SelectObject, which reuses the object of an open event or makes a new one.
 * Answers look up an open event, change its stage or finish it, and select again. Pointers into
 * the open list must not be kept across a selection, which may add an entry and move the others.
 */
#include "train/events/distance_event_ctrl.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail::train {

using Stage = OpenEvent::Stage;

void DistanceEventCtrl::Dispose() {
    SetCurrEvent(std::nullopt);
    _currObject = nullptr;
    _eventIndex = -1;
    // The list is emptied before the objects are destroyed, so code that runs during a Destroy
    // finds no entry that refers to a dead object.
    for (const OpenEvent& open : std::exchange(_open, {})) {
        if (open.object) open.object->Destroy();
    }
}

void DistanceEventCtrl::SetEventIndex(int index) {
    if (index < 0) throw OutOfRangeException("there is no route event before the first");
    _eventIndex = index;
    SetCurrEvent(index < std::ssize(Events()) ? std::optional(Events()[index]) : std::nullopt);
}

void DistanceEventCtrl::SelectNext() {
    const std::vector<PathEvent>& events = Events();
    // Passes over events that are open but no longer hold the train; one that was never opened is
    // still to come. With A hidden, B automatic and reported, and C not yet opened, the index is
    // 2. If none is left, it equals the size of the list, which clears the selection.
    const auto next = std::ranges::find_if_not(events, [&](const PathEvent& event) {
        return std::ranges::any_of(_open, [&](const OpenEvent& open) {
            return open.Is(*PlayersTrain().CurrInfo, event) && !open.HoldsTrain();
        });
    });
    SetEventIndex(static_cast<int>(next - events.begin()));
}

void DistanceEventCtrl::SetCurrEvent(std::optional<PathEvent> event) {
    if (event && event == _currEvent && _currObject) return;
    _currEvent = event;
    _isEvent = false;
    Fsm& board = PlayersTrain().StateCtrl.CurrFsm;
    // Both keys go first, so that an event without a record leaves nothing of its predecessor on
    // the blackboard.
    board.RemoveKey(_keys.event);
    board.RemoveKey(_keys.row);
    if (!event) return;
    SelectObject(*event);
    if (!_currObject) return;
    board.SetData(_keys.event, Convert<PathEvent>::Box(*event));
    board.SetData(_keys.row, &_currObject->ca());
}

void DistanceEventCtrl::SelectObject(const PathEvent& event) {
    const Shared<PathInfo> segment = PlayersTrain().CurrInfo;
    const auto known = std::ranges::find_if(_open, [&](const OpenEvent& open) { return open.Is(*segment, event); });
    if (known != _open.end()) {
        _currObject = known->object;
        return;
    }
    _currObject = nullptr;
    if (HasRecord(event.id)) _currObject = ProduceObject(event.id);
    if (!_currObject) return LogMissingRecord(event.id);
    _open.push_back({.segment = segment, .event = event, .object = _currObject});
    SetUpObject(event);
}

void DistanceEventCtrl::EventNotFinish() {
    OpenEvent* open = FindAnswered();
    if (open == nullptr) return;
    // The stage changes before the test below, because a hidden event doesn't hold the train. An
    // automatic event ends there: it is reported again while the train runs on.
    open->stage = Stage::Reached;
    if (!open->HoldsTrain()) return;
    if (open->segment != PlayersTrain().CurrInfo) return Finish(*open);  // the train can't go back to another segment
    const bool isHeld = IsTrainHeld();
    if (!isHeld) open->stage = Stage::Ahead;  // it halts there first
    SelectNext();
    // This comes after SelectNext, which may clear the flag.
    _isEvent = !isHeld && IsAtEvent();
}

float DistanceEventCtrl::DecelerationDistance() const { return PlayersTrain().DecelerationDistance(); }

bool DistanceEventCtrl::IsAtEvent() const { return IsWatching() && PlayersTrain().HasReached(*_currEvent); }

bool DistanceEventCtrl::IsWatching() const { return _currEvent && _currObject && PlayersTrain().FirstTrain; }

bool DistanceEventCtrl::IsWithin(float distance) const {
    // Distances are what remains to the end of the segment, so they shrink as the train moves.
    // With the event at 40 and a distance of 15, this holds below 55 and still holds past the
    // event. It needs a current event.
    return PlayersTrain().HeadRemaining() < _currEvent->distance + distance;
}

OpenEvent* DistanceEventCtrl::Current() {
    const auto current = std::ranges::find(_open, _currObject, &OpenEvent::object);
    return _currEvent && _currObject && current != _open.end() ? &*current : nullptr;
}

OpenEvent* DistanceEventCtrl::CurrentStop() {
    OpenEvent* current = Current();
    return current != nullptr && current->HoldsTrain() ? current : nullptr;
}

OpenEvent* DistanceEventCtrl::FindReached() {
    const auto found = std::ranges::find(_open, Stage::Reached, &OpenEvent::stage);
    return found == _open.end() ? nullptr : &*found;
}

bool DistanceEventCtrl::IsAsking() const {
    return std::ranges::find(_open, Stage::Reported, &OpenEvent::stage) != _open.end();
}

void DistanceEventCtrl::LeaveStops() {
    for (OpenEvent& open : _open) {
        if (open.HoldsTrain()) open.stage = Stage::Ahead;
    }
}

OpenEvent* DistanceEventCtrl::FindAnswered(Stage latest) {
    const auto rank = [&](const OpenEvent& open) {
        // The test relies on the order of the enumerators. Known events that are Ahead, Reported
        // and Hidden rank 1, 2 and 3; with `latest` at Reported the last one drops to 0 and the
        // reported one wins. Among equals, max_element takes the first, which was selected
        // earliest.
        if (!open.isKnown || open.stage > latest) return 0;
        return open.stage == Stage::Hidden ? 3 : open.stage == Stage::Reported ? 2 : 1;
    };
    const auto found = std::ranges::max_element(_open, {}, rank);
    return found == _open.end() || rank(*found) == 0 ? nullptr : &*found;
}

void DistanceEventCtrl::LeavePassedEvent() {
    if (const OpenEvent* current = Current(); current != nullptr && !current->HoldsTrain()) SelectNext();
}

bool DistanceEventCtrl::IsTrainHeld() const {
    return Journey.CurrTrainState() == TrainState::Event && !(PlayersTrain().CurrSpeed() > 0);
}

void DistanceEventCtrl::BrakeOrArrive() {
    const bool wasReached = std::exchange(_isEvent, false);
    if (PlayersTrain().IsAstern()) return;
    if (_currObject->ca().isDeceleration) {
        if (Journey.CurrTrainState() == TrainState::Eventing) return;  // which changes to `Event` by itself
        if (IsWithin(DecelerationDistance())) return Journey.ChangeState(TrainState::Eventing);
    }
    // Forced, as the train may still be rolling on from an automatic event.
    if (wasReached) return PlayersTrain().StateCtrl.ChangeState(TrainState::Event, true);
    _isEvent = PlayersTrain().HasReached(*_currEvent);
}

void DistanceEventCtrl::MoveTrainPast(const OpenEvent& open) const {
    if (!open.object || !open.object->ca().isMove || open.segment != PlayersTrain().CurrInfo ||
        !PlayersTrain().FirstTrain)
        return;
    // The front coach of a long train is past the event when the segment's events begin.
    const float target = open.event.distance - static_cast<float>(open.object->ca().disMove);
    // With the event at 50 and disMove at 10, the target is 40: a train with 45 left is put at 40,
    // one with 38 left stays.
    if (PlayersTrain().HeadRemaining() > target) PlayersTrain().SetTrainInfo(Journey.InnerPathIndex(), target);
}

// Takes a copy, since callers pass an element of _open and that entry is erased here.
void DistanceEventCtrl::Finish(OpenEvent open) {
    std::vector<PathEvent>& events = (*open.segment).*_list;
    if (const auto finished = std::ranges::find(events, open.event); finished != events.end()) events.erase(finished);
    std::erase_if(_open, [&](const OpenEvent& other) { return other.object == open.object; });
    // Without an object, SetCurrEvent can't take the next event for the one already selected, even
    // if the two compare equal.
    if (_currObject == open.object) _currObject = nullptr;
    if (open.object) open.object->Destroy();
    SelectNext();
}

std::vector<PathEvent>& DistanceEventCtrl::Events() const {
    if (!PlayersTrain().CurrInfo) throw InvalidOperationException("the train is on no segment");
    return (*PlayersTrain().CurrInfo).*_list;
}

void DistanceEventCtrl::LogNextEvent() const {
    if (_currEvent) engine::Log::Info(Format("接下来的事件...{0}", _currEvent->id));
}

}  // namespace rail::train
