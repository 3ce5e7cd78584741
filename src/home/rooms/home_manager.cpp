/*
 * Builds, replaces and tears down the rooms of the home, and sets up the measures they are built
 * with. Each loading method checks its coach ids and layouts first, then creates rooms through
 * CreateRoom, puts them into `rooms` and only then loads the furniture. Start must come before
 * RefreshData and AddRoom, because room positions use `measures`; LoadRoom calls it itself.
 * DestroyRooms is the common way out for Clear and for both methods that replace the whole home.
 */
#include "home/rooms/home_manager.h"

#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/manager/data_manager.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/camera/home_camera.h"
#include "home/rooms/home_records.h"
#include "home/rooms/render_layer.h"
#include "records/coach_ca.h"
#include "records/home_config.h"
#include "records/home_config_ca.h"
#include "records/playground_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

namespace {

RoomLayout CheckRoomPlan(std::int32_t coachId, const String& layout) {
    // The record itself isn't needed: the call is made so that an unknown coach id throws before
    // any room is touched.
    GetRecord<CoachCA>("HomeCoachFactory", coachId);
    return ParseCheckedLayout(layout);
}

}  // namespace

void HomeManager::Clear() {
    HOT_PATCH(HomeManager, Clear);
    ManagerBase::Clear();
    cameraModes.Clear();
    // The parts let go of their state while the rooms and furniture they work on still exist, so
    // they come before DestroyRooms.
    editor.Clear();
    drag.Clear();
    meal.Clear();
    pictures.Clear();
    DestroyRooms();
    homeTran = nullptr;
    if (ai::BehaviorTreeMgr::IsExist()) ai::BehaviorTreeMgr::instance()->Clear();
}

void HomeManager::Destroy() {
    HOT_PATCH(HomeManager, Destroy);
    ReleaseAllAssets(*this);
    ManagerBase::Destroy();
}

void HomeManager::Start() {
    HOT_PATCH(HomeManager, Start);
    measures.Read(Config());
    meal.effectPath = Config().eatEffect;
    cameraModes.lastCameraType = "";
    // A parent that is already set is kept. Clear resets it, so the next Start searches for it
    // again.
    if (homeTran) return;
    if (const auto* root = engine::GameObject::Find("HomeMain/Home")) homeTran = root->GetTransform();
}

void HomeManager::UpdateDefaultInfoByPlayground(std::int32_t playgroundId) {
    HOT_PATCH(HomeManager, UpdateDefaultInfoByPlayground, playgroundId);
    playgroundCA = FindRecord<PlaygroundCA>("PlaygroundFactory", playgroundId);
    // Without a record the measures stay as they are. Start reads the general settings again, so
    // this call belongs after it.
    if (playgroundCA) measures.Read(*playgroundCA);
}

void HomeManager::SetCamera(HomeCamera* c) { cam = c; }

void HomeManager::RefreshData(const std::vector<std::int32_t>& roomid, const std::vector<String>& data) {
    HOT_PATCH(HomeManager, RefreshData, roomid, data);
    if (roomid.size() < data.size()) {
        throw ArgumentException(Format("{0} room layouts came with only {1} coach ids", data.size(), roomid.size()));
    }
    std::vector<RoomLayout> layouts;
    // All layouts are parsed before the old rooms go, so a bad one leaves the home as it was.
    // Surplus coach ids are ignored.
    for (std::size_t i = 0; i < data.size(); ++i) layouts.push_back(CheckRoomPlan(roomid[i], data[i]));
    DestroyRooms();
    if (auto* creatures = CBus::Instance().Find<CreatureKeeper>()) creatures->ClearInfo();

    const auto count = static_cast<std::int32_t>(data.size());
    float x = 0;
    // Runs from the last room to the first, because each position depends on the sizes behind it.
    // Three rooms of size 10 with a gap of 1 get x = 0 for index 2, 11 for index 1 and 22 for
    // index 0.
    for (std::size_t i = data.size(); i-- > 0;) {
        const auto index = static_cast<std::int32_t>(i);
        rooms.insert(rooms.begin(), CreateRoom(index, count - 1 - index, roomid[i], {x, 0, 0}));
        rooms.front()->coachLen = count;
        x += rooms.front()->GetSize() + measures.cabinConnectWidth;
    }
    // Inserting at the front means that an index matches its place in `rooms` only when the list
    // is complete, so furniture waits until now.
    for (std::int32_t i = count; i-- > 0;) RoomAt(i).LoadBuilds(layouts[static_cast<std::size_t>(i)]);
}

void HomeManager::AddRoom(std::int32_t roomId, const String& data, std::int32_t layer) {
    HOT_PATCH(HomeManager, AddRoom, roomId, data, layer);
    const RoomLayout layout = CheckRoomPlan(roomId, data);
    // Throws if the home has no rooms: a room can only be added to an existing one.
    RoomVO& last = RoomAt(RoomCount() - 1);
    const auto cells = static_cast<float>(GetRecord<CoachCA>("HomeCoachFactory", roomId).CoachX);
    const float length = measures.CellX * cells + measures.cabinConnectWidth;
    const Shared<RoomVO> room =
        CreateRoom(RoomCount(), 0, roomId, last.GetLocalPosition() - engine::Vector3{length, 0, 0});
    // The neighbour's door changes only after CreateRoom has succeeded, so a failed creation
    // leaves it alone.
    last.ShowLeftDoor(false);
    rooms.push_back(room);
    if (cam) cam->_leftx -= length;
    room->LoadBuilds(layout);
    // Comes after LoadBuilds so that objects the layout puts under the model are covered too.
    // Layer 0 leaves the layers alone here, while LoadRoom applies it.
    if (layer > 0) SetLayer(*room, layer);
}

void HomeManager::LoadRoom(std::int32_t roomId, const String& data, std::int32_t layer) {
    HOT_PATCH(HomeManager, LoadRoom, roomId, data, layer);
    const RoomLayout layout = CheckRoomPlan(roomId, data);
    Start();
    DestroyRooms();
    const Shared<RoomVO> room = CreateRoom(0, 1, roomId, {});
    rooms.push_back(room);
    room->coachLen = 1;
    room->layer = layer;
    room->LoadBuilds(layout);
    SetLayer(*room, layer);
}

void HomeManager::LoadJson(std::int32_t idx, const String& json) {
    HOT_PATCH(HomeManager, LoadJson, idx, json);
    RoomVO& room = RoomAt(idx);
    const RoomLayout layout = ParseCheckedLayout(json);
    // Drag and selection may refer to pieces that CleanRoom is about to remove, so both are
    // released first.
    drag.ReleaseMoveFurniture();
    editor.ReleaseSelectFurniture();
    room.CleanRoom();
    room.LoadBuilds(layout);
    editor.RefreshTiles(idx);
    editor.HideAll();
}

std::string HomeManager::GetRoomJson(std::int32_t idx) const { return WriteClientLayout(RoomAt(idx).Layout()); }
std::string HomeManager::GetServerRoomJson(std::int32_t idx) const { return WriteServerLayout(RoomAt(idx).Layout()); }

void HomeManager::SetLayer(RoomVO& room, std::int32_t layer) const { SetLayerOfTree(*room.model, layer); }

void HomeManager::InitView(std::int32_t roomID) {
    // GetRoom clamps, so a bad index acts on the nearest room instead of throwing.
    if (RoomVO* room = GetRoom(roomID)) room->InitView(nullptr);
}

void HomeManager::RefreshRoomPileUpData() {
    HOT_PATCH(HomeManager, RefreshRoomPileUpData);
    for (std::int32_t i = 0; i < RoomCount(); ++i) RefreshSpecialRoomPileUpData(i);
}

void HomeManager::RefreshSpecialRoomPileUpData(std::int32_t idx) {
    HOT_PATCH(HomeManager, RefreshSpecialRoomPileUpData, idx);
    if (idx >= 0 && idx < RoomCount()) RoomAt(idx).ResetPileUpFurnitureShow();
}

const HomeConfigCA& HomeManager::Config() {
    const HomeConfig* config = CBus::Instance().Get<DataManager>().homeConfig.Get();
    if (config == nullptr) throw InvalidOperationException("the configuration table has no home settings");
    return config->ca();
}

train::InnerCamera* HomeManager::RoomCamera() const { return cam.Get(); }
const engine::Transform* HomeManager::ListenerTransform() const { return cam ? &cam->GetTransform() : nullptr; }

LuaManager& HomeManager::Scripts() const { return CBus::Instance().Get<LuaManager>(); }

void HomeManager::DestroyRooms() {
    // The list is emptied before the first Destroy, so code that runs during the teardown finds no
    // half-destroyed rooms in it.
    for (const Shared<RoomVO>& room : std::exchange(rooms, {})) room->Destroy();
}

Shared<RoomVO> HomeManager::CreateRoom(std::int32_t index, std::int32_t viewIndex, std::int32_t coachId,
                                       engine::Vector3 position) const {
    auto room = MakeShared<RoomVO>();
    try {
        room->SetHomeManager();
        room->Init(index, viewIndex, coachId, position, true);
        room->InitView(nullptr);
    } catch (...) {
        // The room isn't in `rooms` yet, so DestroyRooms couldn't reach it. For the same reason a
        // caller that never adds the returned room has to destroy it itself.
        room->Destroy();
        throw;
    }
    return room;
}

}  // namespace rail::home
