/*
 * Creates the clickable events of the areas along the route and puts them in their places. LoadAll
 * clears the old objects and then runs LoadAreas, which each kind of controller has for its own
 * data. AddObject produces an event and lists it in _objects, from where ClearSkin destroys it.
 * Residents take their place from a ListFactory record, the other two kinds from a list in the
 * area's Lua table. Each entry has its own try block, so a bad one is logged and the rest still
 * load.
 */
#include "train/events/click_level_ctrls.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {
namespace {

using engine::Log;
using engine::Vector3;

Vector3 PlaceInList(const Collection* places, std::int32_t index) {
    // A negative index is caught before the cast, which would turn it into a huge number. A
    // missing list, a bad index and an entry that isn't a collection all end in the exception
    // below.
    const Value entry = places != nullptr && index >= 0 ? places->At(static_cast<std::size_t>(index)) : Value();
    const Collection* place = entry.GetCollection();
    if (place == nullptr) throw OutOfRangeException(Format("the list of places has no entry {0}", index));
    const auto part = [&](std::string_view name) { return ConvertTo<float>(place->FindMember(name)); };
    return {part("pos_x"), part("pos_y"), part("pos_z")};
}

}  // namespace

void ClickLevelCtrl::LoadAll() {
    HOT_PATCH(ClickLevelCtrl, LoadAll);
    ClearSkin();
    LoadAreas();
}

void ClickLevelCtrl::ClearSkin() {
    HOT_PATCH(ClickLevelCtrl, ClearSkin);
    // The list is emptied before the first object is destroyed, so code that runs during the
    // destruction doesn't find half of it.
    for (const Ref<TrainClickLevelEvent>& object : std::exchange(_objects, {})) DestroyStreamed(object.Get());
}

template <class T>
T& ClickLevelCtrl::AddObject(std::int32_t id, std::int32_t index, std::int32_t areaId) {
    T* object = Produce<T>(id);
    // Produce returns null for a record of another kind. Here that becomes an exception, so that
    // LoadAreas logs the entry instead of dropping it silently.
    if (object == nullptr) throw InvalidCastException(Format("route event {0} is of another kind", id));
    // Listed before SetInfo, so that ClearSkin still destroys the object if SetInfo throws.
    _objects.emplace_back(object);
    object->SetInfo(id, index, areaId, &Go->GetTransform());
    return *object;
}

Vector3 ClickLevelCtrl::PlaceInArea(std::int32_t areaId, const char* list, std::int32_t index) const {
    const Shared<engine::LuaTable> area = Journey.Lua().GetCA(areaId, "AreaFactory");
    return PlaceInList(RequireTable(area, "the area").GetTable(list).Get(), index);
}

void ClickLevelCtrl::ShowSpot(TrainSpotEvent& spot, Vector3 place) const {
    // The model is loaded first, since the lines below name and move it. An event 501 with index 2
    // in area 7 is called "2:501:7".
    spot.LoadRes();
    spot.View->name = Format("{0}:{1}:{2}", spot.Index, spot.EventId, spot.AreaId);
    spot.GetTran().SetPosition(place);
}

void ClickLevelCtrl::TurnLabelsToCamera() const {
    // The map flag is read before each object, so the walk ends as soon as the train map is left.
    for (std::size_t i = 0; Journey.IsInTrainMap && i < _objects.size(); ++i) {
        engine::Transform* label = _objects[i] ? _objects[i]->UI() : nullptr;
        if (label == nullptr) continue;
        // Turned before it is shown, so that the label doesn't appear at its old angle.
        Journey.FaceCamera(*label);
        _objects[i]->ShowUI(true);
    }
}

void ResidentClickLevelCtrl::OnUpdate() {
    HOT_PATCH(ResidentClickLevelCtrl, OnUpdate);
    // The timer is asked only while the train map is up, because the first test ends the
    // condition.
    if (!Journey.IsInTrainMap || !_timer.IsDue()) return;
    for (std::size_t i = 0; i < _objects.size(); ++i) {
        if (_objects[i]) Journey.StreamCtrl->PushIfSeen(*_objects[i]);
    }
}

void ResidentClickLevelCtrl::DeleteClickEventByIndex(int index) {
    HOT_PATCH(ResidentClickLevelCtrl, DeleteClickEventByIndex, index);
    const auto found =
        std::ranges::find_if(_objects, [&](const auto& object) { return object && object->Index == index; });
    if (found == _objects.end()) return;
    // The pointer is taken before the erase, which makes the iterator invalid. The resident is out
    // of the list by the time it is destroyed.
    TrainClickLevelEvent* resident = found->Get();
    _objects.erase(found);
    DestroyStreamed(resident);
}

void ResidentClickLevelCtrl::CloseEventIndexUI(const String& key) {
    HOT_PATCH(ResidentClickLevelCtrl, CloseEventIndexUI, key);
    // The whole key is compared, as residents of two lists can share an index: "12:0" and "13:0"
    // both have 0.
    const auto found = std::ranges::find_if(_objects, [&](const auto& object) { return object && object->Key == key; });
    if (found != _objects.end()) (*found)->ShowUI(false);
}

// These three walk a copy, since a script that they call may replace the data.
void ResidentClickLevelCtrl::LoadAreas() {
    for (const ClickData& area : std::vector(areas)) {
        for (const auto& [key, id] : area.click) {
            try {
                AddResident(area.areaId, key, Parse<std::int32_t>(id));
            } catch (const Exception& error) {
                Log::Error(
                    Format("ClickLevelCtrl==>id:{0},索引:{1},或者ListFactory  clickEventList "
                           ":描述的xml配置未能成功加载，请检查配置\n{2}",
                           id, key, error.Trace()));
            }
        }
    }
}

void ResidentClickLevelCtrl::AddResident(std::int32_t areaId, const String& key, std::int32_t id) {
    const std::vector<std::string_view> parts = Split(key, ":");
    if (parts.size() < 2) throw FormatException("a resident's key is \"list id:index\"");
    // The key "12:3" means entry 3 of list 12. Further parts are ignored, and text that isn't a
    // number is left to Parse.
    const auto listId = Parse<std::int32_t>(parts[0]), index = Parse<std::int32_t>(parts[1]);
    auto& resident = AddObject<TrainClickLevelEvent>(id, index, areaId);
    resident.Key = key;
    const Value places = CBus::Instance().GetFactory("ListFactory")->GetCA<CABase>(listId).GetValue("clickEventList");
    // A record without such a list isn't an error: the resident stays, with the name and position
    // it already has.
    if (places.GetCollection() == nullptr) return;
    resident.View->name = Format("{0}:{1}", key, id);
    resident.GetTran().SetPosition(PlaceInList(places.GetCollection(), index));
}

void PolluteClickEventCtrl::LoadAreas() {
    String lastModel;
    for (const ClickData& area : std::vector(areas)) {
        for (const auto& [key, id] : area.click) {
            try {
                const auto index = Parse<std::int32_t>(key);
                // The key is a plain index here, without a list id. The place is looked up before
                // the object is produced, so a missing place leaves no spot behind.
                const Vector3 place = PlaceInArea(area.areaId, "ClickEventPosList", index);
                auto& spot = AddObject<TrainPolluteClickLevelEvent>(Parse<std::int32_t>(id), index, area.areaId);
                ShowSpot(spot, place);
                lastModel = spot.resPath;
            } catch (const Exception& error) {
                Log::Error(Format("PolluteClickEventCtrl::AfkEventFactory::{0}描述的资源{1}未能成功加载，请检查资源{2}",
                                  id, lastModel, error.Message()));
                Log::Error(error.Trace());
            }
        }
    }
}

void DungeonClickEventCtrl::LoadAreas() {
    for (const DungeonData& area : std::vector(areas)) {
        for (const auto& [key, entry] : area.click) {
            const std::int32_t *id = entry.Find("id"), *num = entry.Find("num");
            // Read outside the try block so that the log message can name it. An entry without an
            // id goes on as event 0.
            const std::int32_t eventId = id != nullptr ? *id : 0;
            try {
                const auto index = Parse<std::int32_t>(key);
                const Vector3 place = PlaceInArea(area.areaId, "ClickDungeonEventPosList", index);
                auto& dungeon = AddObject<TrainDungeonClickLevelEvent>(eventId, index, area.areaId);
                // A missing number counts as 0. It is set before ShowSpot loads the model.
                dungeon.SetNum(num != nullptr ? *num : 0);
                ShowSpot(dungeon, place);
            } catch (const Exception& error) {
                Log::Error(
                    Format("DungeonClickEventCtrl==>id{0},索引:{1},或者AreaFactory "
                           "ClickDungeonEventPosList{2}描述的xml配置未能成功加载，请检查配置\n{3}",
                           eventId, key, area.areaId, error.Trace()));
            }
        }
    }
}

}  // namespace rail::train
