#pragma once

#include "train/events/distance_event_ctrl.h"

namespace rail::train {

// The encounters on the track. Each has a model that faces the oncoming train, and may be rammed.
class LevelCtrl final : public DistanceEventCtrl {
public:
    explicit LevelCtrl(EventCtrl& owner) : DistanceEventCtrl(owner, "Level", &PathInfo::events, levelEventKeys) {}
    void OnUpdate() override;

    void SetEventIndex(int index) override;    // also resets the ram
    void SetEventAnim(TrainEventState state);  // if the train is near enough

    // What scripts answer to an event that was reported to them: `FindAnswered` says which. Without one, these do
    // nothing. `EventMaybeFinish` hides it until one of the other two settles it.
    void EventFinish();
    void EventMaybeFinish();
    void EventNotFinish() override;
    void BugReport() const;

private:
    TrainBaseEvent* ProduceObject(std::int32_t id) const override { return Produce<TrainLevelEvent>(id); }
    void SetUpObject(const PathEvent& event) override;
    void LogMissingRecord(std::int32_t id) const override;
    void InitSingleRoad(const PathEvent& event);
    void TriggerRamInRange();
};

}  // namespace rail::train
