#include "home/rooms/home_manager.h"

#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/manager/data_manager.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_records.h"
#include "home/rooms/render_layer.h"
#include "records/coach_ca.h"
#include "records/home_config.h"
#include "records/home_config_ca.h"
#include "records/playground_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/components/kill_tween.h"

namespace rail::home {

namespace {

// A setting of the manager, and the columns that it comes from.
struct HomeSetting {
    float HomeManager::*field;
    double HomeConfigCA::*column;
    double PlaygroundCA::*playgroundColumn;
};

constexpr HomeSetting homeSettings[] = {
    {&HomeManager::CellX, &HomeConfigCA::CellX, &PlaygroundCA::cellX},
    {&HomeManager::CellY, &HomeConfigCA::CellY, &PlaygroundCA::cellY},
    {&HomeManager::CellZ, &HomeConfigCA::CellZ, &PlaygroundCA::cellZ},
    {&HomeManager::floorTileOffset, &HomeConfigCA::floorTileOffset, &PlaygroundCA::floorTileOffset},
    {&HomeManager::wallTileOffset, &HomeConfigCA::wallTileOffset, &PlaygroundCA::wallTileOffset},
    {&HomeManager::TileAngleX, &HomeConfigCA::tileAngleX, nullptr},
    {&HomeManager::YChangeZ, &HomeConfigCA::yChangeZ, nullptr},
    {&HomeManager::yChangeZFurniture, &HomeConfigCA::yChangeZFurniture, nullptr},
    {&HomeManager::characterDefaultHeight, &HomeConfigCA::characterDefaultHeight, nullptr},
    {&HomeManager::cameraDefaultOffsetX, nullptr, &PlaygroundCA::cameraDefaultOffsetX},
    {&HomeManager::camLeftDragOffsetX, nullptr, &PlaygroundCA::camLeftDragOffsetX},
    {&HomeManager::camRightDragOffsetX, nullptr, &PlaygroundCA::camRightDragOffsetX},
    {&HomeManager::HomeDesignFloorCameraPosY, &HomeConfigCA::HomeDesignFloorCameraY, &PlaygroundCA::designCamYPos},
    {&HomeManager::HomeDesignFloorCameraPosZ, &HomeConfigCA::HomeDesignFloorCameraZ, &PlaygroundCA::designCamZPos},
    {&HomeManager::HomeDesginCameraPosY, &HomeConfigCA::HomeDesginCameraY, &PlaygroundCA::designCamYPos},
    {&HomeManager::HomeDesignCameraPosZ, &HomeConfigCA::HomeDesignCameraZ, &PlaygroundCA::designCamZPos},
    {&HomeManager::HomeCameraPosY, &HomeConfigCA::HomeCameraY, &PlaygroundCA::cameraYPos},
    {&HomeManager::HomeCameraPosZ, &HomeConfigCA::HomeCameraZ, &PlaygroundCA::cameraZPos},
    {&HomeManager::CameraPosY, &HomeConfigCA::CameraY, &PlaygroundCA::cameraYPos},
    {&HomeManager::CameraPosZ, &HomeConfigCA::CameraZ, &PlaygroundCA::cameraZPos},
};

// The columns that the configuration and playgrounds name alike.
template <class Record>
void ReadCoachLinks(HomeManager& home, const Record& record) {
    home.CabinConnectWidthCell = record.CabinConnectWidthCell;
    home.cabinConnectWidth = home.CellX * static_cast<float>(home.CabinConnectWidthCell);
    home.camMoveLimitCellFurPlace = record.camMoveLimitCellFurPlace;
    home.passagewayList = record.passagewayList;
}

RoomLayout CheckRoomPlan(std::int32_t coachId, const String& layout) {
    GetRecord<CoachCA>("HomeCoachFactory", coachId);
    return ParseCheckedLayout(layout);
}

}  // namespace

void HomeManager::Clear() {
    HOT_PATCH(HomeManager, Clear);
    ManagerBase::Clear();
    _selectFurniture = _moveFurniture = focusFurniture = curFocusViewFurniture = nullptr;
    _moveCharacter = nullptr;
    exitFurnitureLst.clear();
    DestoryTempPileUpObj();
    DestroyRooms();
    DestroyTempViews();
    DestroyMealProp();
    lockRoomIndex = -1;
    homeTran = nullptr;
    // The store gives this camera back later, so it must not stay locked by a flight that never arrives.
    if (cam && (isTween || (cameraMoveTween && cameraMoveTween->IsActive()))) CameraLock(false);
    for (auto* tween : {&focusSeq, &cameraMoveTween, &_typeSwitch, &_focusShift}) ui::KillTween(*tween);
    isTween = false;
    if (ai::BehaviorTreeMgr::IsExist()) ai::BehaviorTreeMgr::instance()->Clear();
}

void HomeManager::Destroy() {
    HOT_PATCH(HomeManager, Destroy);
    ReleaseAllAssets(*this);
    ManagerBase::Destroy();
}

void HomeManager::Start() {
    HOT_PATCH(HomeManager, Start);
    const HomeConfigCA& config = Config();
    for (const HomeSetting& setting : homeSettings) {
        this->*setting.field = setting.column == nullptr ? 0 : static_cast<float>(config.*setting.column);
    }
    HomeDesignFloorCameraAngleX = static_cast<float>(config.HomeDesignFloorCameraX);
    HomeDesignCameraAngleX = static_cast<float>(config.HomeDesignCameraX);
    HomeCameraAngleX = static_cast<float>(config.HomeCameraX);
    CameraAngleX = static_cast<float>(config.CameraX);
    ReadCoachLinks(*this, config);
    fishTankRespondRadius = config.fishTankRespondRadius;
    effectPath = config.eatEffect;
    lastCameraType = "";
    if (homeTran) return;
    if (const auto* root = engine::GameObject::Find("HomeMain/Home")) homeTran = root->GetTransform();
}

void HomeManager::UpdateDefaultInfoByPlayground(std::int32_t playgroundId) {
    HOT_PATCH(HomeManager, UpdateDefaultInfoByPlayground, playgroundId);
    playgroundCA = FindRecord<PlaygroundCA>("PlaygroundFactory", playgroundId);
    if (!playgroundCA) return;
    const PlaygroundCA& playground = *playgroundCA;
    for (const HomeSetting& setting : homeSettings) {
        if (setting.playgroundColumn) this->*setting.field = static_cast<float>(playground.*setting.playgroundColumn);
    }
    HomeDesignFloorCameraAngleX = HomeDesignCameraAngleX = static_cast<float>(playground.designCamXAngle);
    HomeCameraAngleX = CameraAngleX = static_cast<float>(playground.cameraXAngle);
    ReadCoachLinks(*this, playground);
}

void HomeManager::SetCamera(HomeCamera* c) { cam = c; }

void HomeManager::RefreshData(const std::vector<std::int32_t>& roomid, const std::vector<String>& data) {
    HOT_PATCH(HomeManager, RefreshData, roomid, data);
    if (roomid.size() < data.size()) {
        throw ArgumentException(Format("{0} room layouts came with only {1} coach ids", data.size(), roomid.size()));
    }
    std::vector<RoomLayout> layouts;
    for (std::size_t i = 0; i < data.size(); ++i) layouts.push_back(CheckRoomPlan(roomid[i], data[i]));
    DestroyRooms();
    if (auto* creatures = CBus::Instance().Find<CreatureKeeper>()) creatures->ClearInfo();

    const auto count = static_cast<std::int32_t>(data.size());
    float x = 0;
    for (std::size_t i = data.size(); i-- > 0;) {
        const auto index = static_cast<std::int32_t>(i);
        rooms.insert(rooms.begin(), CreateRoom(index, count - 1 - index, roomid[i], {x, 0, 0}));
        rooms.front()->coachLen = count;
        x += rooms.front()->GetSize() + cabinConnectWidth;
    }
    for (std::int32_t i = count; i-- > 0;) RoomAt(i).LoadBuilds(layouts[static_cast<std::size_t>(i)]);
}

void HomeManager::AddRoom(std::int32_t roomId, const String& data, std::int32_t layer) {
    HOT_PATCH(HomeManager, AddRoom, roomId, data, layer);
    const RoomLayout layout = CheckRoomPlan(roomId, data);
    RoomVO& last = RoomAt(RoomCount() - 1);
    const auto cells = static_cast<float>(GetRecord<CoachCA>("HomeCoachFactory", roomId).CoachX);
    const float length = CellX * cells + cabinConnectWidth;
    const Shared<RoomVO> room =
        CreateRoom(RoomCount(), 0, roomId, last.GetLocalPosition() - engine::Vector3{length, 0, 0});
    last.ShowLeftDoor(false);
    rooms.push_back(room);
    if (cam) cam->_leftx -= length;
    room->LoadBuilds(layout);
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
    _moveFurniture = _selectFurniture = nullptr;
    room.CleanRoom();
    room.LoadBuilds(layout);
    RefreshTiles(idx, false);
    HideAll();
}

std::string HomeManager::GetRoomJson(std::int32_t idx) const { return WriteClientLayout(RoomAt(idx).Layout()); }
std::string HomeManager::GetServerRoomJson(std::int32_t idx) const { return WriteServerLayout(RoomAt(idx).Layout()); }

void HomeManager::SetLayer(RoomVO& room, std::int32_t layer) const { SetLayerOfTree(*room.model, layer); }

void HomeManager::InitView(std::int32_t roomID) {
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
    const HomeConfig* config = CBus::Instance().Get<DataManager>().homeConfig;
    if (config == nullptr) throw InvalidOperationException("the configuration table has no home settings");
    return config->ca();
}

LuaManager& HomeManager::Scripts() const { return CBus::Instance().Get<LuaManager>(); }

void HomeManager::DestroyRooms() {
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
        room->Destroy();
        throw;
    }
    return room;
}

}  // namespace rail::home
