/*
 * Sets up the room of one coach, takes it down again, and holds the small operations on its doors,
 * tags and characters. `Init` binds the manager and the record and places the room's object before
 * it creates the maps, because those read all of these; doors and bays follow. The maps are made
 * as a pair, and the floor's presence tells whether the room is built.
 */
#include "home/rooms/room.h"

#include <algorithm>
#include <utility>

#include "base/value/conversion.h"
#include "core/settings/game_setting.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/home_records.h"
#include "records/bay_info.h"
#include "records/coach_ca.h"

namespace rail::home {

using engine::GameObject;

// `Init` fetches the manager again but not the parent, so the parent must be set before it, here
// or by `SetDefaultParent`.
void RoomVO::SetHomeManager() {
    _homeManager = CBus::Instance().Get<HomeManager>();
    defaultParent = _homeManager->homeTran;
}

void RoomVO::Init(std::int32_t idx, std::int32_t viewidx, std::int32_t coachid, engine::Vector3 roomPos, bool isInit) {
    // A call without `isInit` leaves the map unset, so a full one may still follow; it reuses the
    // object made by the first.
    if (_floorMap) throw InvalidOperationException("a room can be built only once");
    _homeManager = CBus::Instance().Get<HomeManager>();
    // An unknown coach throws here, before an object is created.
    _ca = GetRecord<CoachCA>("HomeCoachFactory", coachid);
    index = idx;
    viewIndex = viewidx;
    if (!model) model = GameObject::Create("Room");
    model->GetTransform().SetParent(defaultParent.Get());
    SetLocalPosition(roomPos);
    if (!isInit) return;

    _wallMap = std::make_unique<HomeMap>(*this, MapType::wall, ca().CoachX, ca().CoachY);
    _floorMap = std::make_unique<HomeMap>(*this, MapType::floor, ca().CoachX, ca().CoachZ);
    for (const ValueMap& passage : Manager().measures.passagewayList) {
        for (const auto& entry : passage.items) {
            leftPos.push_back({0, ToNumber<std::int32_t>(entry.second)});
            // The right end has the same row: in a coach of 20 columns, row 3 gives (0, 3) and
            // (19, 3).
            rightPos.push_back({ca().CoachX - 1, leftPos.back().y});
        }
    }
    // Sets the door references, so hiding the left door has to come after it.
    InitBay();
    if (viewidx != 0) ShowLeftDoor(false);  // the neighbour's right door stands in the same place
}

void RoomVO::InitView(GameObject* p) {
    if (GameSetting::Instance().useDynamicGrid) return;
    const Ref<GameObject> parent = p;
    floorMap().InitView(parent.Get());
    wallMap().InitView(parent.Get());
}

void RoomVO::Destroy() {
    for (FurnitureList* list : {&floorFurniture, &wallFurniture, &lstDoorAndBay}) {
        // A recycled piece takes itself off the room's lists, so the loop runs over a copy that
        // was moved out.
        for (const Ref<HomeFurniture>& piece : std::exchange(*list, {})) {
            if (piece) piece->Recycle();
        }
    }
    GameObject::Destroy(model.Get());
    GameObject::Destroy(go_roomLinkbg.Get());
    // A room without `isInit` has no maps. Existing ones lose only their views here, so `Init`
    // still refuses to run again.
    if (_floorMap) _floorMap->ClearView();
    if (_wallMap) _wallMap->ClearView();
    tagsDic.clear();
}

CoachCA& RoomVO::ca() const { return *_ca; }
HomeManager& RoomVO::Manager() const { return *_homeManager; }

HomeMap& RoomVO::Map(MapType type) const {
    // The floor is created last, so if it exists, the wall does too.
    if (!_floorMap) throw InvalidOperationException("the room hasn't been built yet");
    return type == MapType::wall ? *_wallMap : *_floorMap;
}

float RoomVO::GetSize() const { return Manager().measures.CellX * static_cast<float>(ca().CoachX); }
// A negative limit counts as 0: with 8 rows, a limit of 2 leaves 6, and -1 leaves all 8.
std::int32_t RoomVO::GetLimitFloorYInDesign() const { return ca().CoachZ - std::max(ca().limitFloorYInDesign, 0); }

std::int32_t RoomVO::UsableRows(MapType type) const {
    return type == MapType::floor ? GetLimitFloorYInDesign() : ca().CoachY;
}

engine::Vector3 RoomVO::GetLocalPosition() const { return model->GetTransform().LocalPosition(); }
void RoomVO::SetLocalPosition(engine::Vector3 position) { model->GetTransform().SetLocalPosition(position); }

void RoomVO::ShowLeftDoor(bool isShown) {
    if (_leftDoor) _leftDoor->SetActive(isShown);
}

void RoomVO::ShowRightDoor(bool isShown) {
    if (_rightDoor) _rightDoor->SetActive(isShown);
}

std::int32_t RoomVO::FindTag(const String& key) const {
    const auto found = tagsDic.find(key);
    return found == tagsDic.end() ? 0 : found->second;
}

void RoomVO::DeleteTag(const String& key) {
    // A tag that was never added isn't created.
    if (tagsDic.contains(key)) tagsDic[key] = 0;
}

void RoomVO::SetCharacter(std::int32_t x, std::int32_t y, Occupant& c) {
    HomeMapVO& floor = floorMap().vo;
    TileVO* const tile = floor.GetTileVO(engine::Clamp(x, 0, floor.maxX - 1), engine::Clamp(y, 0, floor.maxY - 1));
    TileVO* const old = c.curTile();
    // Even a clamped cell has no tile if the floor has no cells.
    if (tile == nullptr || tile == old) return;
    // Tiles with furniture are skipped, so dragging across a piece keeps the last free tile. This
    // comes before `StandOn`, which changes the character's tile.
    if (old != nullptr && old->isEmpty()) c.TempOldTile = old;
    c.StandOn(*tile);
}

std::int32_t RoomVO::GetCharacterCount() const {
    const auto* roster = CBus::Instance().Find<OccupantRoster>();
    return roster == nullptr ? 0 : roster->GetRoleCountByRoomIdx(index);
}

void RoomVO::InitBay() {
    // The doors stand just outside the grid: at columns -1 and 20 for a coach of 20 columns.
    _leftDoor = BuildFixture(ca().doorLeftFurniture.id, -1);
    _rightDoor = BuildFixture(ca().doorRightFurniture.id, ca().CoachX);
    for (const BayInfo& bay : ca().bayInfos) {
        if (bay.offsetX >= 1) BuildFixture(bay.bayFurniture.id, bay.offsetX);
    }
}

HomeFurniture* RoomVO::BuildFixture(std::int32_t id, std::int32_t column) {
    // An id below 1 means that the coach has no such piece.
    if (id < 1) return nullptr;
    HomeFurniture& piece = CreateFurniture(id, "", 0);
    // Being in this list is what gets the piece recycled in `Destroy`.
    lstDoorAndBay.emplace_back(piece);
    piece.GetTran().SetParent(&model->GetTransform());
    piece.LoadBuild(column, 0, index, this);
    return &piece;
}

}  // namespace rail::home
