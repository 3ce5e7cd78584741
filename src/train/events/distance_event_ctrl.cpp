#include "train/events/distance_event_ctrl.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail::train {

void DistanceEventCtrl::Dispose() {
    SetCurrEvent(std::nullopt);
    _currObject = nullptr;
    _eventIndex = -1;
    for (const Made& made : std::exchange(_objects, {})) {
        if (made.object) made.object->Destroy();
    }
}

void DistanceEventCtrl::SetEventIndex(int index) {
    if (index < 0) throw OutOfRangeException("there is no route event before the first");
    _eventIndex = index;
    SetCurrEvent(index < std::ssize(Events()) ? std::optional(Events()[index]) : std::nullopt);
}

void DistanceEventCtrl::SetCurrEvent(std::optional<PathEvent> event) {
    if (event && event == _currEvent && _currObject) return;
    _currEvent = event;
    _isEvent = false;
    Fsm& board = PlayersTrain().StateCtrl.CurrFsm;
    board.RemoveKey(_keys.event);
    board.RemoveKey(_keys.row);
    board.RemoveKey(_keys.report);
    if (!event) return;
    SelectObject(*event);
    if (!_currObject) return;
    board.SetData(_keys.event, Convert<PathEvent>::Box(*event));
    board.SetData(_keys.row, &_currObject->ca());
}

void DistanceEventCtrl::SelectObject(const PathEvent& event) {
    const Shared<PathInfo> segment = PlayersTrain().CurrInfo;
    const auto known = std::ranges::find_if(
        _objects, [&](const Made& made) { return made.segment == segment && made.event == event && made.object; });
    if (known != _objects.end()) {
        _currObject = known->object;
        return;
    }
    _currObject = nullptr;
    if (HasRecord(event.id)) _currObject = ProduceObject(event.id);
    if (!_currObject) return LogMissingRecord(event.id);
    _objects.push_back({.segment = segment, .event = event, .object = _currObject});
    SetUpObject(event);
}

void DistanceEventCtrl::EventNotFinish() {
    SetEventIndex(_eventIndex - 1);
    PlayersTrain().StateCtrl.CurrFsm.RemoveKey(_keys.report);
    _isEvent = true;
}

float DistanceEventCtrl::DecelerationDistance() const { return PlayersTrain().DecelerationDistance(); }

bool DistanceEventCtrl::IsAtEvent() const { return IsWatching() && PlayersTrain().HasReached(*_currEvent); }

bool DistanceEventCtrl::IsWatching() const { return _currEvent && _currObject && PlayersTrain().FirstTrain; }

bool DistanceEventCtrl::IsWithin(float distance) const {
    return PlayersTrain().HeadRemaining() < _currEvent->distance + distance;
}

// Whether the train has passed the event and is arriving. An automatic event doesn't stop the train. Without this test,
// the event would change an arriving train back to `Event` until the scripts have settled it.
bool DistanceEventCtrl::IsLeftBehind() const {
    const TrainState state = Journey.CurrTrainState();
    return (state == TrainState::Arriving || state == TrainState::Arrive) &&
           PlayersTrain().StateCtrl.CurrFsm.GetData<bool>(_keys.report);
}

void DistanceEventCtrl::BrakeOrArrive() {
    if (IsLeftBehind()) return;
    if (_currObject->ca().isDeceleration) {
        if (Journey.CurrTrainState() == TrainState::Eventing) return;  // which changes to `Event` by itself
        if (IsWithin(DecelerationDistance())) {
            _isEvent = false;
            return Journey.ChangeState(TrainState::Eventing);
        }
    }
    if (std::exchange(_isEvent, false)) return Journey.ChangeState(TrainState::Event);
    _isEvent = PlayersTrain().HasReached(*_currEvent);
}

void DistanceEventCtrl::MoveTrainPastEvent() const {
    if (!IsWatching() || !_currObject->ca().isMove) return;
    // The front coach of a long train is past the event when the segment's events begin.
    const float target = _currEvent->distance - static_cast<float>(_currObject->ca().disMove);
    if (PlayersTrain().HeadRemaining() > target) PlayersTrain().SetTrainInfo(Journey.InnerPathIndex(), target);
}

void DistanceEventCtrl::FinishEvent(Ref<TrainBaseEvent> object) {
    const auto made = object ? std::ranges::find(_objects, object, &Made::object) : _objects.end();
    const bool isMade = made != _objects.end();
    std::vector<PathEvent>& events = isMade ? (*made->segment).*_list : Events();
    const auto finished = isMade ? std::ranges::find(events, made->event) : events.begin();
    if (finished != events.end()) events.erase(finished);
    if (isMade) _objects.erase(made);
    if (_currObject == object) _currObject = nullptr;
    if (object) object->Destroy();
}

std::vector<PathEvent>& DistanceEventCtrl::Events() const {
    if (!PlayersTrain().CurrInfo) throw InvalidOperationException("the train is on no segment");
    return (*PlayersTrain().CurrInfo).*_list;
}

void DistanceEventCtrl::LogNextEvent() const {
    if (_currEvent) engine::Log::Info(Format("接下来的事件...{0}", _currEvent->id));
}

}  // namespace rail::train
