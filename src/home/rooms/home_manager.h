#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "home/camera/camera_modes.h"
#include "home/camera/room_pictures.h"
#include "home/design/drag.h"
#include "home/design/room_editor.h"
#include "home/rooms/home_measures.h"
#include "home/rooms/room.h"
#include "home/scene/meal_performance.h"
#include "train/world/home_peers.h"
#include "ui/audio/sound_behaviours.h"

namespace rail {
class HomeConfigCA;
class LuaManager;
class PlaygroundCA;
}  // namespace rail

namespace rail::home {

class HomeCamera;

enum class HomeMode : std::int32_t {
    None,
    TrainMode,       // the train from outside
    TrainInnerMode,  // inside the coaches
    DesignMode,      // editing one room
    FocusMode,       // a close-up of one piece
};

// The rooms of the home, and the way to everything else in it. Scripts and patches see the members of its parts, like
// `cameraModes`, as the manager's own. The rooms lie along x: the last at 0, the head of the train furthest right.
// Operations throw for a room index that doesn't exist, unless they say otherwise.
class HomeManager : public ManagerBase, public train::HomeExtent, public ui::HomeListener {
public:
    using train::HomeExtent::busName;

    void Clear() override;
    void Destroy() override;

    void Start();  // reads the configuration
    void UpdateDefaultInfoByPlayground(std::int32_t playgroundId);
    void SetCamera(HomeCamera* c);

    // Building rooms from coach ids and layout texts. If any of those is bad, they throw and change nothing.
    void RefreshData(const std::vector<std::int32_t>& roomid, const std::vector<String>& data);
    void AddRoom(std::int32_t roomId, const String& data, std::int32_t layer);
    void LoadRoom(std::int32_t roomId, const String& data, std::int32_t layer);  // a home of one coach
    Shared<RoomVO> CreateRoom(std::int32_t index, std::int32_t viewIndex, std::int32_t coachId,
                              engine::Vector3 position) const;  // without adding it
    void LoadJson(std::int32_t idx, const String& json);
    std::string GetRoomJson(std::int32_t idx) const;
    std::string GetServerRoomJson(std::int32_t idx) const;
    void SetLayer(RoomVO& room, std::int32_t layer) const;
    void InitView(std::int32_t roomID);
    void RefreshRoomPileUpData();
    void RefreshSpecialRoomPileUpData(std::int32_t idx);  // ignores an unknown index

    // Look-ups (home_lookups.cpp).
    RoomVO& RoomAt(std::int32_t index) const;
    RoomVO* GetRoom(std::int32_t roomID) const;  // logs and clamps a bad index; null without rooms
    RoomVO& GetCurRoom() const { return RoomAt(camRoom); }
    std::int32_t RoomCount() const { return static_cast<std::int32_t>(rooms.size()); }
    float GetRoomSize(std::int32_t idx) const;  // 0 for an unknown index
    float GetTotalRoomSize() const override;    // with the gaps
    engine::Vector3 GetLocalPosition(float x, float y, MapType mapType) const;
    engine::Vector3 GetPostion(float x, float y, MapType mapType, std::int32_t index) const;
    HomeFurniture* GetFurnitureByUfid(const String& ufid) const;
    FurnitureList GetFurnitureByCaId(std::int32_t caId) const;  // of the first room that has any
    engine::Vector3 GetCurRoomFurnitureTruePos(std::int32_t furId) const;
    TileVO* GetRandomWalkTile(std::int32_t roomIndex) const;
    HomeFurniture* GetRandomToOpFurniture(const Occupant& character) const;
    // These forward to the pieces that the first argument finds, if any.
    void SetSubViewNum(std::int32_t caId, std::int32_t num);
    void SetFurnitureTL(std::int32_t caId, const String& tlPath);
    void SetFurnitureEffectVisible(std::int32_t caId, bool isVisible);
    void RefreshFurPhotoFrame(const String& ufid, std::int32_t index, bool state, const String& iconPath);
    void ChangeFurLight(const String& ufid, engine::Color color);
    void ChangeFurMaterial(const String& ufid, const String& path);
    void HideAllFurnitureTip();
    void ShowAllFurnitureTip();
    void SetPlaygroundScenePosX(float x);

    train::InnerCamera* RoomCamera() const override;
    const engine::Transform* ListenerTransform() const override;

    static const HomeConfigCA& Config();
    LuaManager& Scripts() const;

    HomeMode homeMode = HomeMode::None;
    std::vector<Shared<RoomVO>> rooms;  // by coach; never null
    std::int32_t camRoom = 0;           // the room that the player looks at
    Ref<engine::Transform> homeTran;    // the parent of rooms and characters
    Ref<HomeCamera> cam;
    Ref<PlaygroundCA> playgroundCA;
    Ref<engine::GameObject> playgroundSceneObj;
    std::int32_t TileIdxParam = 1000;
    bool emptyCheckCharacter = true;  // a tile with a character isn't free

    // The parts.
    HomeMeasures measures;
    CameraModes cameraModes{*this};
    RoomEditor editor{*this};
    Drag drag{*this};
    MealPerformance meal{*this};
    RoomPictures pictures{*this};

private:
    void DestroyRooms();
};

}  // namespace rail::home
