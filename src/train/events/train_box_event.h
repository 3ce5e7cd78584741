#pragma once

#include "records/train_box_event_ca.h"
#include "train/events/streamed_event.h"

namespace rail::train {

// A box of goods beside the road, with a model drawn at random.
class TrainBoxEvent final : public ProductOf<TrainBoxEventCA, StreamedEvent> {
public:
    // Places it on the segment that the player's train is on.
    void SetInfo(const PathEvent& box, std::int32_t sid, std::int32_t index, engine::Transform* parent);
    void OnUpdate() override;
    void OnClickDown(const Value& obj) override;
    void Report(bool isAuto) const;  // the scripts answer with `DeleteBoxByIndex`
    void Pick();                     // takes it off its segment's list

    std::int32_t PathID() const { return _info.id; }
    std::int32_t SID() const { return _sid; }
    float Distance() const { return _info.distance; }
    float BoxClickDistance() const;
    bool IsInReach() const { return DistanceFromTrain() <= BoxClickDistance(); }

    bool IsClick = false;  // picked

private:
    void LoadModel() override;
    float DistanceFromTrain() const;

    PathEvent _info;
    Shared<PathInfo> _segment;
    std::int32_t _sid = 0;
    float _sideOffset = 0;
};

}  // namespace rail::train
