#pragma once

#include <cstdint>
#include <vector>

#include "base/containers/ordered_map.h"
#include "train/events/base_event_ctrl.h"
#include "train/events/stream_ctrl.h"
#include "train/events/train_click_level_event.h"

namespace rail::train {

// The events of one area of the map, as the scripts give them.
struct ClickData {
    std::int32_t areaId = 0;
    // From a place to the id of its event. A resident's place is "list id:index", a polluted spot's is an index.
    OrderedMap<String, String> click;
};

struct DungeonData {
    std::int32_t areaId = 0;
    OrderedMap<String, OrderedMap<String, std::int32_t>> click;  // from the index of a place to "id" and "num"
};

// Events that stand at fixed places of the map and wait for a tap. An entry that fails is logged and skipped.
class ClickLevelCtrl : public BaseEventCtrl {
public:
    void LoadAll();  // builds the objects anew from the data
    void ClearSkin();

    const std::vector<Ref<TrainClickLevelEvent>>& Objects() const { return _objects; }

protected:
    using BaseEventCtrl::BaseEventCtrl;

    template <class T>
    T& AddObject(std::int32_t id, std::int32_t index, std::int32_t areaId);
    // For polluted spots and dungeons: a place in a list of the area's record, and loading one there.
    engine::Vector3 PlaceInArea(std::int32_t areaId, const char* list, std::int32_t index) const;
    void ShowSpot(TrainSpotEvent& spot, engine::Vector3 place) const;
    void TurnLabelsToCamera() const;

    std::vector<Ref<TrainClickLevelEvent>> _objects;

private:
    virtual void LoadAreas() = 0;
};

template <class Data>
class ClickLevelCtrlOf : public ClickLevelCtrl {
public:
    void Dispose() override { ClearData(); }  // the objects stay until the next load or clearing
    void AddData(const Data& area) { areas.push_back(area); }
    void ClearData() { areas.clear(); }

    std::vector<Data> areas;

protected:
    using ClickLevelCtrl::ClickLevelCtrl;
};

class ResidentClickLevelCtrl final : public ClickLevelCtrlOf<ClickData> {
public:
    explicit ResidentClickLevelCtrl(EventCtrl& owner) : ClickLevelCtrlOf(owner, "Resident") {}
    void OnUpdate() override;

    void DeleteClickEventByIndex(int index);
    void CloseEventIndexUI(const String& key);

private:
    void LoadAreas() override;
    void AddResident(std::int32_t areaId, const String& key, std::int32_t id);

    EventPassTimer _timer;
};

class PolluteClickEventCtrl final : public ClickLevelCtrlOf<ClickData> {
public:
    explicit PolluteClickEventCtrl(EventCtrl& owner) : ClickLevelCtrlOf(owner, "Pollute") {}
    void OnUpdate() override { TurnLabelsToCamera(); }

private:
    void LoadAreas() override;
};

class DungeonClickEventCtrl final : public ClickLevelCtrlOf<DungeonData> {
public:
    explicit DungeonClickEventCtrl(EventCtrl& owner) : ClickLevelCtrlOf(owner, "Dungeon") {}
    void OnUpdate() override { TurnLabelsToCamera(); }

private:
    void LoadAreas() override;
};

}  // namespace rail::train
