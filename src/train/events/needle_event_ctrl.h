#pragma once

#include "train/events/distance_event_ctrl.h"

namespace rail::train {

// The places where the train must stop. They have no model.
class NeedleEventCtrl final : public DistanceEventCtrl {
public:
    explicit NeedleEventCtrl(EventCtrl& owner)
        : DistanceEventCtrl(owner, "NeedleEvent", &PathInfo::needleEvents, needleEventKeys) {}
    void OnUpdate() override;

    void EventFinish();  // does nothing unless a stop point was reported

private:
    TrainBaseEvent* ProduceObject(std::int32_t id) const override { return Produce<TrainNeedleEvent>(id); }
    void LogMissingRecord(std::int32_t id) const override;
};

}  // namespace rail::train
