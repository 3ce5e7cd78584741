#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/transform.h"
#include "home/rooms/home_map.h"
#include "home/rooms/room_layout.h"

namespace rail {
class CoachCA;
}

namespace rail::home {

class HomeManager;

using FurnitureList = std::vector<Ref<HomeFurniture>>;

// The room in one coach: a floor grid, a wall grid and the furniture on them. Create it with `MakeShared`, then call
// `Init`; most operations throw before that.
class RoomVO final : public Object {
public:
    explicit RoomVO(std::int32_t id = 0) : templateID(id) {}

    void SetHomeManager();  // also makes the home's root the parent
    void SetDefaultParent(engine::Transform* parent) { defaultParent = parent; }
    // Without `isInit` the room only gets its record and its object. Throws for an unknown coach.
    void Init(std::int32_t idx, std::int32_t viewidx, std::int32_t coachid, engine::Vector3 roomPos, bool isInit);
    void InitView(engine::GameObject* p);  // does nothing if grids build their views on demand
    void InitLayer(std::int32_t newLayer) { layer = newLayer; }
    void Destroy();

    CoachCA& ca() const;
    HomeManager& Manager() const;
    HomeMap& floorMap() const { return Map(MapType::floor); }
    HomeMap& wallMap() const { return Map(MapType::wall); }
    HomeMap& Map(MapType type) const;
    float GetSize() const;                        // its length in world units
    std::int32_t GetLimitFloorYInDesign() const;  // the number of floor rows that furniture may use
    std::int32_t UsableRows(MapType type) const;
    engine::Vector3 GetLocalPosition() const;
    void SetLocalPosition(engine::Vector3 position);
    void ShowLeftDoor(bool isShown);
    void ShowRightDoor(bool isShown);

    // Counters for behaviour trees. A missing one reads as 0.
    void AddTag(const String& key, std::int32_t value) { tagsDic[key] = value; }
    std::int32_t FindTag(const String& key) const;
    void DeleteTag(const String& key);  // sets it to 0
    const std::map<String, std::int32_t>& GetTags() const { return tagsDic; }

    void SetCharacter(std::int32_t x, std::int32_t y, Occupant& c);  // for dragging; clamps to the floor
    std::int32_t GetCharacterCount() const;

    // Adding, moving and removing furniture (room_furnishing.cpp). The cell (-1, -1) means "anywhere": the middle when
    // loading, a free place near the camera when adding.
    void LoadBuilds(std::string_view json);  // adds to what is there; a bad text changes nothing
    void LoadBuilds(const RoomLayout& layout);
    void LoadBuilds(std::int32_t templateId);
    // Walls first, then what characters here are carrying, without the coach's default coverings.
    RoomLayout Layout() const;
    HomeFurniture& FirstInitFurniture(std::int32_t id, std::int32_t x, std::int32_t y, std::int32_t z,
                                      const String& ufid, std::int32_t skinId);
    // A reception, floor covering or wallpaper replaces the room's current one, whose ufid goes to `lastFurid`.
    HomeFurniture& InitFurniture(std::int32_t id, const String& ufid, String& lastFurid, std::int32_t x, std::int32_t y,
                                 std::int32_t skinId);
    void CheckWalFloor();  // adds the coach's default coverings where there are none
    // These two also move the rest of its stack, unless `setGroup` is false. The second finds the nearest allowed cell.
    void SetFurniture(const TileVO& tile, HomeFurniture& f, bool setGroup = true);
    void SetFurniture(std::int32_t x, std::int32_t y, HomeFurniture& f, bool setGroup = true);
    void MoveFurniture(HomeFurniture& f, Cell cell, bool setGroup);  // exactly there, from any room
    void PutDown(HomeFurniture& f, const TileVO& tile);              // there, or on the nearest free tiles
    void RemoveFurniture(HomeFurniture& f, bool removeGroup = false);
    String RemoveFurnitureByType(std::int32_t typeId);  // returns the last ufid that isn't a default piece's, or ""
    void CleanRoom();
    void CleanRoomWithoutRep();           // keeps the reception and what can't be stored
    void ResetPileUpFurnitureShow();      // rebuilds the stacks after loading
    void Unlist(const HomeFurniture& f);  // for a piece that is leaving

    // Finding and showing furniture (room_contents.cpp). Searches look at the floor first, and may return null.
    FurnitureList AllFurniture() const;
    HomeFurniture* GetReception() const;
    HomeFurniture* GetRandomFurniture() const;  // on the floor, and not the reception
    HomeFurniture* FindFurnitureByType(std::int32_t id) const;
    HomeFurniture* GetFurniture(const String& ufid) const;
    HomeFurniture* FindFurnitureByView(const engine::GameObject* view) const;
    FurnitureList GetFurnitureByCaId(std::int32_t caId) const;
    void HideAllFurniture(const HomeFurniture& exceptFur);  // but not its stack or the coverings
    void ReShowAllHide();
    void HideAllTip();
    void ShowAllTip();
    void HideFurnitureCollider(std::int32_t typeId);
    void HideAllFurnitureCollider();
    void CalcBoxCollider(engine::GameObject& go) const;

    // Finding free tiles (room_searches.cpp). All may return null.
    TileVO* GetEmptySideTile(bool isright) const;
    TileVO* GetOutTile() const;
    TileVO* GetRandomTile() const;  // off the border; free or not
    TileVO* GetEmptyAroundTile(const TileVO& vo, std::int32_t r) const;
    TileVO* GetEmptySizeTile(std::int32_t sizeX, std::int32_t sizeY) const;
    TileVO* GetNearTile(float x, float y, MapType mapType) const;
    std::int32_t GetEmptyTilesCount() const;
    // Moves (x, y) to the nearest cell where the piece fits without covering a reserved one. If there is none, returns
    // false and moves it into the nearest compartment that the piece may stand in.
    bool GetFurniturePlacePos(const HomeFurniture& f, std::int32_t& x, std::int32_t& y,
                              const std::vector<Cell>& reserved = {}) const;

    std::int32_t index = 0;      // 0 is the head of the train
    std::int32_t viewIndex = 0;  // 0 is the leftmost room
    std::int32_t coachLen = 0;   // the number of coaches
    std::int32_t templateID;
    std::int32_t layer = 0;
    String modelLayer;  // the render layer of furniture models, or null
    Ref<engine::GameObject> model;
    Ref<engine::GameObject> go_roomLinkbg;  // the link to the next coach; destroyed with the room
    std::vector<Cell> leftPos, rightPos;    // where the passages meet the ends of the coach
    // In placing order. A recycled piece removes itself from all of these.
    FurnitureList floorFurniture, wallFurniture, hideFurniture;
    FurnitureList lstDoorAndBay;           // part of the coach, and in none of the lists above
    Ref<HomeFurniture> floorFur, wallFur;  // the coverings

private:
    void ForeachCarried(const std::function<void(HomeFurniture& piece, const TileVO& tile)>& action) const;
    void InitBay();
    HomeFurniture* BuildFixture(std::int32_t id, std::int32_t column);
    HomeFurniture& CreateFurniture(std::int32_t id, const String& ufid, std::int32_t skinId) const;
    void Place(HomeFurniture& f, Cell cell);
    Cell AllowedCell(const HomeFurniture& f, Cell wished) const;
    Cell FreeCellNear(const HomeFurniture& f, const TileVO& tile, const std::vector<Cell>& reserved) const;
    Cell CellNearCamera(const HomeFurniture& f) const;

    Ref<CoachCA> _ca;
    Ref<HomeManager> _homeManager;
    Ref<engine::Transform> defaultParent;
    std::unique_ptr<HomeMap> _floorMap, _wallMap;
    Ref<HomeFurniture> _leftDoor, _rightDoor;
    std::map<String, std::int32_t> tagsDic;
};

}  // namespace rail::home
