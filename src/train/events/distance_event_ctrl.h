#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "train/events/base_event_ctrl.h"
#include "train/events/event_keys.h"

namespace rail::train {

// An event of the route that was selected and isn't finished.
struct OpenEvent {
    enum class Stage : std::uint8_t {
        Ahead,
        Reached,   // the scripts are to hear of it
        Reported,  // the scripts are yet to answer
        Hidden,    // the scripts may have finished it
    };

    // An automatic event holds the train only until it is reached.
    bool HoldsTrain() const {
        return stage == Stage::Ahead || (stage != Stage::Hidden && object && !object->ca().isAuto);
    }
    bool Is(const PathInfo& on, const PathEvent& other) const { return segment == &on && event == other && object; }
    void SetReported() {
        stage = Stage::Reported;
        isKnown = true;
    }
    double RoutePosition() const { return segment->RouteEnd() - event.distance; }

    Shared<PathInfo> segment;
    PathEvent event;
    Ref<TrainBaseEvent> object;
    Stage stage = Stage::Ahead;
    bool isKnown = false;  // the scripts have heard of it, and may answer at any time
};

// Takes the events of one list of the train's segment in turn. It brakes the train for the current one if its record
// says so, and changes the train to `Event` one step after the front coach has reached it. The scripts hear of an event
// then, and may settle it later: an automatic one lets the train go on to the next.
class DistanceEventCtrl : public BaseEventCtrl {
public:
    void Dispose() override;

    int EventIndex() const { return _eventIndex; }
    virtual void SetEventIndex(int index);  // past the end selects none; throws if negative
    void SelectNext();                      // the first of the segment that holds the train
    const std::optional<PathEvent>& CurrEvent() const { return _currEvent; }
    void SetCurrEvent(std::optional<PathEvent> event);
    virtual void EventNotFinish();  // back to the event that this answers, which is reported again

    float DecelerationDistance() const;
    bool IsTrainHeld() const;  // it stands at an event, which may be hidden by now
    bool IsAtEvent() const;    // the front coach has come to the current event, which the scripts have yet to settle

    OpenEvent* Current();      // null without a current event, or for one that has no record
    OpenEvent* CurrentStop();  // the same, if it holds the train
    OpenEvent* FindReached();  // the oldest that the scripts are to hear of; null if there is none
    bool IsAsking() const;     // the scripts are yet to answer
    void LeaveStops();         // the train has gone on, and will halt again at those that weren't settled

protected:
    using EventList = std::vector<PathEvent> PathInfo::*;

    DistanceEventCtrl(EventCtrl& owner, std::string_view goName, EventList list, EventKeys keys)
        : BaseEventCtrl(owner, goName), _list(list), _keys(keys) {}

    bool IsWatching() const;              // there is a train, and a current event with an object
    bool IsWithin(float distance) const;  // the front coach is less than this from the current event
    void LeavePassedEvent();              // selects the next one if the current one no longer holds the train
    void BrakeOrArrive();
    // What an answer is meant for, as scripts don't name it: the oldest hidden event, or else the one that they were
    // asked about, or else any that they know. Null if there is none.
    OpenEvent* FindAnswered(OpenEvent::Stage latest = OpenEvent::Stage::Hidden);
    void MoveTrainPast(const OpenEvent& open) const;  // if the record says so, and never backwards
    void Finish(OpenEvent open);                      // takes it off its segment and selects the next
    void LogNextEvent() const;

    Ref<TrainBaseEvent> _currObject;  // stays after the last event

private:
    virtual TrainBaseEvent* ProduceObject(std::int32_t id) const = 0;  // of the controller's kind
    virtual void SetUpObject(const PathEvent&) {}
    virtual void LogMissingRecord(std::int32_t id) const = 0;
    void SelectObject(const PathEvent& event);
    std::vector<PathEvent>& Events() const;  // throws without a segment

    const EventList _list;
    const EventKeys _keys;
    std::vector<OpenEvent> _open;  // in the order in which they were selected
    std::optional<PathEvent> _currEvent;
    int _eventIndex = 0;
    bool _isEvent = false;  // reached in the previous step
};

}  // namespace rail::train
