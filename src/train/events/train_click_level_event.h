#pragma once

#include "records/train_dungeon_click_level_event_ca.h"
#include "records/train_pollute_click_level_event_ca.h"
#include "train/events/streamed_event.h"

namespace rail::train {

// A monster that lives at a fixed place on the map. Its controller places it.
class TrainClickLevelEvent : public ProductOf<TrainClickLevelEventCA, StreamedEvent> {
public:
    void SetInfo(std::int32_t eventId, std::int32_t index, std::int32_t areaId, engine::Transform* parent);
    void OnUpdate() override;
    void OnClickDown(const Value& obj) override;
    void SetBounds(engine::Vector3) {}  // a no-op, kept for scripts that call it

    float MonsterClickDistance() const;

    std::int32_t EventId = 0;
    std::int32_t AreaId = 0;
    String Key;

private:
    void LoadModel() override;
    virtual String ModelPath() const { return ca().ModePath; }
    virtual void OnTapInReach();
    bool IsOutOfReach() const;
};

// A place on the map that is loaded at once and never streamed. A tap on it stops the train.
class TrainSpotEvent : public TrainClickLevelEvent {
public:
    void LoadRes() override;
    void SetAreaId(std::int32_t areaId) { AreaId = areaId; }

private:
    void OnTapInReach() override;
    virtual void ReportTap() const = 0;
};

class TrainPolluteClickLevelEvent final : public ProductOf<TrainPolluteClickLevelEventCA, TrainSpotEvent> {
    void ReportTap() const override;
};

class TrainDungeonClickLevelEvent final : public ProductOf<TrainDungeonClickLevelEventCA, TrainSpotEvent> {
public:
    void SetNum(std::int32_t num) { Num = num; }

    std::int32_t Num = 0;  // selects the model among the record's levels

private:
    String ModelPath() const override;
    void ReportTap() const override;
};

}  // namespace rail::train
