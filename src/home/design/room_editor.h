#pragma once

#include <cstdint>

#include "home/rooms/room.h"

namespace rail::home {

class HomeManager;

// Furnishes one room in design mode: its grids, the selected piece, and what is added, changed or removed.
class RoomEditor {
public:
    explicit RoomEditor(HomeManager& home) : _home(home) {}
    void Clear();

    // Design mode (design_mode.cpp). The grid operations do nothing while no room is locked.
    std::int32_t DesignMode();  // locks the room under the camera and returns its index
    void FreeMode();
    void ShowFloorGrid();
    void ShowWallGrid();
    void HideFloorGrid(bool isShowError = false);  // `isShowError` leaves the tiles in conflict visible
    void HideWallGrid(bool isShowError = false);
    void HideAll();                // both grids, except for conflicts
    void FloorFuniture(bool sta);  // these two show or hide the pieces of all rooms, except the coverings
    void WallFurniture(bool sta);
    HomeFurniture* selectFurniture() const;
    void SetSelectFurniture(HomeFurniture* fur);
    void ReleaseSelectFurniture() { SetSelectFurniture(nullptr); }
    bool CheckReception() const;
    bool SetReception(std::int32_t id, std::int32_t x, std::int32_t y) const;  // only checks; places nothing
    HomeFurniture* FindFurnitureByView(const engine::GameObject* view) const;

    // Editing (editing.cpp). The strings returned are the ufids of what left the room, or "".
    String AddFurniture(std::int32_t roomIdx, std::int32_t id, const String& ufid, bool isCameraMove);
    // Room -1 is the one under the camera.
    void UpGradeFurniture(std::int32_t roomIdx, const String& ufid, std::int32_t id);
    bool ChangeFurnitureSkin(std::int32_t roomIdx, const String& ufid, std::int32_t skinId);

    String RemoveSelectFurniture(std::int32_t roomIdx);  // the whole stack, as {"1":"ufid",...}
    String RemoveSelectFurnitureTop(std::int32_t roomIdx);
    String SplitSelectFurnitureTop(std::int32_t roomIdx);  // unstacks the top piece and returns its ufid
    String RemoveSelectFurnitureByType(std::int32_t roomIdx, std::int32_t type);
    std::int32_t RemoveFloor(std::int32_t roomIdx);  // returns the covering's record id, or 0
    std::int32_t RemoveWallParper(std::int32_t roomIdx);
    void CleanRoom(std::int32_t idx);
    void CleanRoomWithoutRep(std::int32_t idx);

    // Conflicts (conflicts.cpp). The refresh works only in design mode and returns whether it found any. With
    // `isDesign`, floor and wall pieces also get in each other's way.
    bool RefreshTiles(std::int32_t index, bool isDesign = false);
    bool IsRoomTileError(std::int32_t idx) const;  // on the floor only

    std::int32_t lockRoomIndex = -1;  // the room being designed

private:
    RoomVO* LockedRoom() const;
    void ShowGrid(MapType type);
    void HideGrid(MapType type, bool isShowError);
    HomeFurniture* FindForEditing(std::int32_t roomIdx, const String& ufid) const;
    HomeFurniture* TakeTopOfSelection();
    std::int32_t RemoveCovering(RoomVO& room, const HomeFurniture* covering);
    void RefreshAfterRemoval(std::int32_t roomIdx);

    HomeManager& _home;
    Ref<HomeFurniture> _selectFurniture;
};

}  // namespace rail::home
