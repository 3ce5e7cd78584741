/*
 * Answers questions about the rooms of the home and the furniture in them, and passes small
 * changes on to the pieces it finds. An index is either handed to RoomAt, which throws if there is
 * no such room, or tested first and turned into a nearby room, a zero or an empty result.
 * Furniture is searched room by room from index 0, and the setters that take an id act on what
 * this search returns, so an unknown id changes nothing. Sizes and positions rest on `measures`,
 * so Start has to have run before they mean anything.
 */
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "records/coach_ca.h"

namespace rail::home {

using engine::Vector3;

namespace {

// The last candidate is drawn only if it is the only one.
template <class T>
T* DrawCandidate(const std::vector<T*>& candidates) {
    // An empty list would give the draw an upper bound of -1 and then index into nothing. Both
    // random look-ups hand this null on to their callers.
    if (candidates.empty()) return nullptr;
    return candidates[static_cast<std::size_t>(engine::Random::Range(0, static_cast<int>(candidates.size()) - 1))];
}

}  // namespace

RoomVO& HomeManager::RoomAt(std::int32_t index) const {
    if (index < 0 || index >= RoomCount()) {
        throw OutOfRangeException(Format("the home has {0} rooms, and none with the index {1}", RoomCount(), index));
    }
    return *rooms[static_cast<std::size_t>(index)];
}

RoomVO* HomeManager::GetRoom(std::int32_t roomID) const {
    if (roomID < 0 || roomID >= RoomCount()) {
        engine::Log::Error(Format("GetRoom RoomIdx OutOfRange roomId : {0}  roomLength : {1}", roomID, RoomCount()));
    }
    // The empty test comes before the clamp, whose upper bound would be -1 without rooms. With 4
    // rooms, index 7 gives room 3 and -1 gives room 0.
    return rooms.empty() ? nullptr : &RoomAt(engine::Clamp(roomID, 0, RoomCount() - 1));
}

float HomeManager::GetRoomSize(std::int32_t idx) const {
    return idx >= 0 && idx < RoomCount() ? RoomAt(idx).GetSize() : 0;
}

float HomeManager::GetTotalRoomSize() const {
    float total = 0;
    // The gap is added in front of every room but the first: three rooms of size 10 with a gap of
    // 1 make 32, and no rooms make 0.
    for (const Shared<RoomVO>& room : rooms)
        total += room->GetSize() + (room == rooms.front() ? 0 : measures.cabinConnectWidth);
    return total;
}

Vector3 HomeManager::GetLocalPosition(float x, float y, MapType mapType) const {
    return mapType == MapType::wall ? Vector3{measures.CellX * x, measures.CellY * y, 0}
                                    : Vector3{measures.CellX * x, 0, -measures.CellZ * y};
}

Vector3 HomeManager::GetPostion(float x, float y, MapType mapType, std::int32_t index) const {
    Vector3 position = GetLocalPosition(x, y, mapType);
    // On a wall the index is never looked at, so a bad one throws for the other map types only.
    if (mapType == MapType::wall) return position;
    position.x += measures.CellX * static_cast<float>(RoomAt(index).ca().CoachX + measures.CabinConnectWidthCell) *
                  static_cast<float>(index);
    return position;
}

HomeFurniture* HomeManager::GetFurnitureByUfid(const String& ufid) const {
    for (const Shared<RoomVO>& room : rooms) {
        if (HomeFurniture* piece = room->GetFurniture(ufid)) return piece;
    }
    return nullptr;
}

FurnitureList HomeManager::GetFurnitureByCaId(std::int32_t caId) const {
    for (const Shared<RoomVO>& room : rooms) {
        if (FurnitureList found = room->GetFurnitureByCaId(caId); !found.empty()) return found;
    }
    return {};
}

Vector3 HomeManager::GetCurRoomFurnitureTruePos(std::int32_t furId) const {
    // The range is tested first because GetCurRoom throws for a bad camRoom. Such a room and a
    // record without a piece both end in a zero vector.
    const FurnitureList found =
        camRoom >= 0 && camRoom < RoomCount() ? GetCurRoom().GetFurnitureByCaId(furId) : FurnitureList();
    if (found.empty()) return {};
    const HomeFurniture& piece = *found.front();
    const auto x = static_cast<float>(piece.PosX), y = static_cast<float>(piece.PosY);
    return GetCurRoom().GetLocalPosition() + (piece.IsFloor() ? Vector3{measures.CellX * x, 0, measures.CellZ * y}
                                                              : Vector3{measures.CellX * x, measures.CellY * y, 0});
}

TileVO* HomeManager::GetRandomWalkTile(std::int32_t roomIndex) const {
    // GetRoom clamps, so a bad index draws a tile from the nearest room. Null means no rooms or no
    // empty tile.
    const RoomVO* room = GetRoom(roomIndex);
    if (room == nullptr) return nullptr;
    std::vector<TileVO*> free;
    for (TileVO& tile : room->floorMap().vo.Tiles()) {
        if (tile.isEmpty()) free.push_back(&tile);
    }
    return DrawCandidate(free);
}

HomeFurniture* HomeManager::GetRandomToOpFurniture(const Occupant& character) const {
    const RoomVO* room = character.curTile() == nullptr ? nullptr : GetRoom(character.curTile()->roomIdx);
    if (room == nullptr) return nullptr;
    std::vector<HomeFurniture*> usable;
    for (const Ref<HomeFurniture>& piece : room->floorFurniture) {
        // Pieces with another PosZ are passed over even if they could take the character.
        if (piece->PosZ == 0 && piece->CanAddUser(character)) usable.push_back(piece.Get());
    }
    return DrawCandidate(usable);
}

void HomeManager::SetSubViewNum(std::int32_t caId, std::int32_t num) {
    HOT_PATCH(HomeManager, SetSubViewNum, caId, num);
    // The search stops at the first room with a match, so pieces of the same record in later rooms
    // keep their number.
    for (const Ref<HomeFurniture>& piece : GetFurnitureByCaId(caId)) piece->SetSubViewNum(num);
}

void HomeManager::SetFurnitureTL(std::int32_t caId, const String& tlPath) {
    HOT_PATCH(HomeManager, SetFurnitureTL, caId, tlPath);
    for (const Ref<HomeFurniture>& piece : GetFurnitureByCaId(caId)) piece->SetFurnitureTL(tlPath);
}

void HomeManager::SetFurnitureEffectVisible(std::int32_t caId, bool isVisible) {
    HOT_PATCH(HomeManager, SetFurnitureEffectVisible, caId, isVisible);
    for (const Ref<HomeFurniture>& piece : GetFurnitureByCaId(caId)) piece->SetFurnitureEffectVisible(isVisible);
}

void HomeManager::RefreshFurPhotoFrame(const String& ufid, std::int32_t index, bool state, const String& iconPath) {
    HOT_PATCH(HomeManager, RefreshFurPhotoFrame, ufid, index, state, iconPath);
    if (HomeFurniture* piece = GetFurnitureByUfid(ufid)) piece->RefreshFurPhotoFrame(index, state, iconPath);
}

void HomeManager::ChangeFurLight(const String& ufid, engine::Color color) {
    HOT_PATCH(HomeManager, ChangeFurLight, ufid, color);
    if (HomeFurniture* piece = GetFurnitureByUfid(ufid)) piece->ChangeLight(color);
}

void HomeManager::ChangeFurMaterial(const String& ufid, const String& path) {
    HOT_PATCH(HomeManager, ChangeFurMaterial, ufid, path);
    if (HomeFurniture* piece = GetFurnitureByUfid(ufid)) piece->ChangeMaterial(path);
}

void HomeManager::HideAllFurnitureTip() {
    for (const Shared<RoomVO>& room : rooms) room->HideAllTip();
}

void HomeManager::ShowAllFurnitureTip() {
    for (const Shared<RoomVO>& room : rooms) room->ShowAllTip();
}

void HomeManager::SetPlaygroundScenePosX(float x) {
    HOT_PATCH(HomeManager, SetPlaygroundScenePosX, x);
    if (!playgroundSceneObj) return;
    engine::Transform& scenery = playgroundSceneObj->GetTransform();
    // Only x changes; y and z are read back and written as they were.
    scenery.SetLocalPosition({x, scenery.LocalPosition().y, scenery.LocalPosition().z});
}

}  // namespace rail::home
