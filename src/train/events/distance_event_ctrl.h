#pragma once

#include <optional>
#include <vector>

#include "train/events/base_event_ctrl.h"
#include "train/events/event_keys.h"

namespace rail::train {

// Takes the events of one list of the train's segment in turn. It brakes the train for the current one if its record
// says so, and changes the train to `Event` one step after the front coach has reached it.
class DistanceEventCtrl : public BaseEventCtrl {
public:
    void Dispose() override;

    int EventIndex() const { return _eventIndex; }
    virtual void SetEventIndex(int index);  // past the end selects none; throws if negative
    const std::optional<PathEvent>& CurrEvent() const { return _currEvent; }
    void SetCurrEvent(std::optional<PathEvent> event);
    virtual void EventNotFinish();  // back to the previous event, which is reported again in the next step

    float DecelerationDistance() const;
    bool IsAtEvent() const;  // the front coach has come to the current event, which the scripts have yet to settle

protected:
    using EventList = std::vector<PathEvent> PathInfo::*;

    DistanceEventCtrl(EventCtrl& owner, std::string_view goName, EventList list, EventKeys keys)
        : BaseEventCtrl(owner, goName), _list(list), _keys(keys) {}

    bool IsWatching() const;              // there is a train, and a current event with an object
    bool IsWithin(float distance) const;  // the front coach is less than this from the current event
    void BrakeOrArrive();
    void MoveTrainPastEvent() const;  // if the record says so, and never backwards
    // Removes an event's object, and the event from its segment. Without an object, it removes the first event of the
    // train's segment.
    void FinishEvent(Ref<TrainBaseEvent> object);
    void LogNextEvent() const;

    Ref<TrainBaseEvent> _currObject;  // stays after the last event

private:
    struct Made {
        Shared<PathInfo> segment;
        PathEvent event;
        Ref<TrainBaseEvent> object;
    };

    virtual TrainBaseEvent* ProduceObject(std::int32_t id) const = 0;  // of the controller's kind
    virtual void SetUpObject(const PathEvent&) {}
    virtual void LogMissingRecord(std::int32_t id) const = 0;
    bool IsLeftBehind() const;
    void SelectObject(const PathEvent& event);
    std::vector<PathEvent>& Events() const;  // throws without a segment

    const EventList _list;
    const EventKeys _keys;
    std::vector<Made> _objects;  // of the events that were selected and aren't finished
    std::optional<PathEvent> _currEvent;
    int _eventIndex = 0;
    bool _isEvent = false;  // reached in the previous step
};

}  // namespace rail::train
