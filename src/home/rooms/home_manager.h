#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "data/framework/record_list.h"
#include "engine/render/camera.h"
#include "engine/render/texture_2d.h"
#include "engine/tween/tween.h"
#include "home/rooms/room.h"
#include "train/world/home_peers.h"
#include "ui/audio/sound_behaviours.h"

namespace rail {
class HomeConfigCA;
class LuaManager;
class PlaygroundCA;
}  // namespace rail

namespace rail::home {

class HomeCamera;
class HomeCharacter;

enum class HomeMode : std::int32_t {
    None,
    TrainMode,       // the train from outside
    TrainInnerMode,  // inside the coaches
    DesignMode,      // editing one room
    FocusMode,       // a close-up of one piece
};

// The hub of the home, and its interface for scripts. The rooms lie along x: the last at 0, the head of the train
// furthest right. Operations throw for a room index that doesn't exist, unless they say otherwise.
class HomeManager : public ManagerBase, public train::HomeExtent, public ui::HomeListener {
public:
    using train::HomeExtent::busName;
    using Callback = std::function<void()>;
    using Picture = Shared<engine::Texture2D>;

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

    // Design mode (design/design_mode.cpp). The grid operations do nothing while no room is locked.
    std::int32_t DesignMode();  // locks the room under the camera and returns its index
    void FreeMode();
    void ShowFloorGrid();
    void ShowWallGrid();
    void HideFloorGrid(bool isShowError);
    void HideWallGrid(bool isShowError);
    void HideAll();  // both grids, except for conflicts
    void FloorFuniture(bool sta);
    void WallFurniture(bool sta);
    HomeFurniture* selectFurniture() const;
    void SetSelectFurniture(HomeFurniture* fur);
    void ReleaseSelectFurniture() { SetSelectFurniture(nullptr); }
    HomeFurniture* moveFurniture() const;
    void SetMoveFurniture(HomeFurniture* fur);  // starts a drag, and selects the piece
    void ReleaseMoveFurniture() { SetMoveFurniture(nullptr); }
    Occupant* moveCharacter() const { return _moveCharacter.Get(); }
    void SetMoveCharacter(Occupant* character);
    // `offset` is how far the pointer has moved in the world since the drag began.
    void SetFurniturePosOffset(HomeFurniture& fur, engine::Vector3 offset);
    void SetCharacterPosOffset(Occupant& character, engine::Vector3 offset, float originY);
    void ResetSelectFurniturePos(std::int32_t roomIdx);
    void InstantiateTempPileUpObj(HomeFurniture& fur, HomeFurniture& toFur);  // previews one stack on another
    void DestoryTempPileUpObj();
    bool CheckReception() const;
    bool SetReception(std::int32_t id, std::int32_t x, std::int32_t y) const;  // only checks; places nothing
    HomeFurniture* FindFurnitureByView(const engine::GameObject* view) const;
    engine::Vector2 GetUIPosition(engine::Vector3 pos) const;  // on the panels' canvas

    // Editing (design/editing.cpp). The strings returned are the ufids of what left the room, or "".
    String AddFurniture(std::int32_t roomIdx, std::int32_t id, const String& ufid, bool isCameraMove);
    void UpGradeFurniture(std::int32_t roomIdx, const String& ufid, std::int32_t id);         // room -1 is the one
    bool ChangeFurnitureSkin(std::int32_t roomIdx, const String& ufid, std::int32_t skinId);  // under the camera
    String RemoveSelectFurniture(std::int32_t roomIdx);  // the whole stack, as {"1":"ufid",...}
    String RemoveSelectFurnitureTop(std::int32_t roomIdx);
    String SplitSelectFurnitureTop(std::int32_t roomIdx);  // unstacks the top piece and returns its ufid
    String RemoveSelectFurnitureByType(std::int32_t roomIdx, std::int32_t type);
    std::int32_t RemoveFloor(std::int32_t roomIdx);  // returns the covering's record id, or 0
    std::int32_t RemoveWallParper(std::int32_t roomIdx);
    void CleanRoom(std::int32_t idx);
    void CleanRoomWithoutRep(std::int32_t idx);

    // Conflicts (design/conflicts.cpp). The refresh works only in design mode and returns whether it found any. With
    // `isDesign`, floor and wall pieces also get in each other's way.
    bool RefreshTiles(std::int32_t index, bool isDesign);
    bool IsRoomTileError(std::int32_t idx) const;  // on the floor only

    // Camera positions (camera/camera_modes.cpp). The types are "Floor", "Wall", "TrainInner" and "Train".
    void OpenTrain();
    void OpenHome(std::int32_t index);
    void OpenHomeAni(std::int32_t index, std::int32_t innerIndex);
    float GetTrainCenterX(std::int32_t index) const;
    bool SetCameraType(const String& place, bool needTween, bool fitX);  // false if it is the current type
    void SetCameraTypeStr(const String& place) { lastCameraType = place; }
    bool IsChangeCameraType(const String& place) const { return place != lastCameraType; }
    std::int32_t LockRoomSide(bool sta, float cameraZ);  // shows one room and returns its index, or all and -1
    std::int32_t GetCamRoomIndex() const;
    void SetRange(float left, float right);
    void CameraLock(bool sta);
    void ResetCameraPos();
    void HomeCameraMoveXTween(engine::Vector3 targetPos, float time, Callback completeCallBack);
    train::InnerCamera* RoomCamera() const override;
    const engine::Transform* ListenerTransform() const override;

    // Close-ups (camera/focus.cpp).
    void CamFocusToFurniture(const String& ufid, engine::Vector3 posOffset, float focusTime, bool bAllCenter,
                             bool bCamMove, Callback callBack);
    void CamFocusEnd(Callback callBack);  // flies back
    void CloseCamAni();                   // ends the mode, but leaves the camera and the room as they are
    String GetFocusFurnitureUfid();       // also centres the camera on that piece
    float GetFocusOffsetZ(const engine::Camera& c, engine::Bounds b, float offset) const;

    // A meal that scripts stage at the dining table (scene/meal_performance.cpp). Staging replaces an earlier meal, and
    // does nothing without the table. The second diner is optional, and `action` is never called.
    void SetFoodPath(const String& path) { FastFoodPath = path; }
    void SetFastFoodCam(std::int32_t genderId, std::int32_t tempId, const Callback& action);
    void PlayGenerAnim(const String& animName, Callback act);  // the first diner, once
    void PauseGenerAnim();
    void PlayTempAnim(const String& animName);  // the second diner, looping
    void PauseTempAnim();
    void ShowEffect(bool isShow);
    void ReSetFoodCam();  // brings back the camera and the residents, but leaves the diners
    void ClearRole();     // removes the diners and the prop

    // Pictures of rooms (camera/thumbnails.cpp). The screenshot is cut from the middle of the view, then scaled to the
    // thumbnail's size unless its height is 0.
    Shared<engine::RenderTexture> CameraViewCoach(engine::Vector3 camPos);  // a live view that the player can turn
    void EndCameraViewCoach();
    Picture GetThumbnail(engine::Vector3 camPos, engine::Quaternion rotation, int screenshotX, int screenshotY,
                         int thumbnailX, int thumbnailY);
    Picture GetThumbnailByRoomIdx(int idx, int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                                  int thumbnailX, int thumbnailY);
    Picture GetCurRoomThumbnail(int screenshotX, int screenshotY, float camOffsetX, float camOffsetY, int thumbnailX,
                                int thumbnailY);
    Picture GetCurRoomThumbnailSameRoomCam(int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                                           int thumbnailX, int thumbnailY);
    Picture GetThumbnailByRoomJson(const String& json, int screenshotX, int screenshotY, float camOffsetX,
                                   float camOffsetY, int thumbnailX, int thumbnailY);

    static const HomeConfigCA& Config();
    LuaManager& Scripts() const;

    HomeMode homeMode = HomeMode::None;
    std::vector<Shared<RoomVO>> rooms;  // by coach; never null
    std::int32_t camRoom = 0;           // the room that the player looks at
    std::int32_t lockRoomIndex = -1;    // the room being designed
    Ref<engine::Transform> homeTran;    // the parent of rooms and characters
    Ref<HomeCamera> cam;
    Ref<PlaygroundCA> playgroundCA;
    Ref<engine::GameObject> playgroundSceneObj;
    Ref<engine::GameObject> weather;  // shown with the train; set by scripts
    std::int32_t TileIdxParam = 1000;
    bool emptyCheckCharacter = true;  // a tile with a character isn't free

    // From the configuration or the playground.
    float CellX = 1, CellY = 1, CellZ = 1;
    float TileAngleX = 0;
    float floorTileOffset = 0, wallTileOffset = 0;
    std::int32_t CabinConnectWidthCell = 0;
    float cabinConnectWidth = 0;                // the gap between coaches, in world units
    RecordList<ValueMap> passagewayList;        // each has the row of a floor passage under "z"
    float YChangeZ = 1, yChangeZFurniture = 1;  // the vertical drag that moves a character, or furniture, by a row
    float characterDefaultHeight = 0;
    std::int32_t fishTankRespondRadius = 0;     // in pixels
    std::int32_t camMoveLimitCellFurPlace = 0;  // the camera follows new furniture that is at least this far away
    float cameraDefaultOffsetX = 0, camLeftDragOffsetX = 0, camRightDragOffsetX = 0;
    float HomeDesignFloorCameraPosY = 0, HomeDesignFloorCameraPosZ = 0, HomeDesignFloorCameraAngleX = 0;
    float HomeDesginCameraPosY = 0, HomeDesignCameraPosZ = 0, HomeDesignCameraAngleX = 0;
    float HomeCameraPosY = 0, HomeCameraPosZ = 0, HomeCameraAngleX = 0;
    float CameraPosY = 0, CameraPosZ = 0, CameraAngleX = 0;
    String effectPath = "CommonEffect/Particle/Prafabs/Home/home_role_eat/home_role_eat_01";  // of eating

    // Where the current drag began, for the scene's touch routing.
    engine::Vector3 LastFurniturePos, LastFurnitureScreenPos, recordMouseDownFurPos;
    engine::Vector3 LastCharacterPos, LastCharacterScreenPos;
    float LastMousePositionY = 0;
    Cell lastSelectFurniturePos;
    bool isPressedOn = false;        // the dragged piece was, rather than handed over by a script
    bool isFloor = false;            // the dragged piece is a floor piece
    FurnitureList exitFurnitureLst;  // the pieces that the pointer has left since the last frame
    Ref<engine::GameObject> tempPileUpObj;

    String lastCameraType = "";
    bool isTween = false;      // the camera is flying, and touches are ignored
    bool camMoveLock = false;  // set by scripts to suppress `OpenHomeAni`
    Ref<HomeFurniture> focusFurniture, curFocusViewFurniture;

    // The meal.
    String FastFoodPath = "Home/Prefabs/LoveBento";  // the next prop
    Ref<engine::GameObject> spNode;                  // the prop
    Ref<HomeCharacter> gener_character, temp_character;
    std::vector<Ref<engine::GameObject>> effectList;

private:
    void DestroyRooms();
    RoomVO* LockedRoom() const;
    void ShowGrid(MapType type);
    void HideGrid(MapType type, bool isShowError);
    HomeFurniture* FindForEditing(std::int32_t roomIdx, const String& ufid) const;
    HomeFurniture* TakeTopOfSelection();
    std::int32_t RemoveCovering(RoomVO& room, const HomeFurniture* covering);
    void RefreshAfterRemoval(std::int32_t roomIdx);
    void FitCameraRangeToTrain(float halfViewWidth);
    std::int32_t ShowOneRoom(float halfViewWidth);
    void ShowRestOfFocusedRoom();
    void LeaveMode();
    void FlyCamera(engine::Vector3 localPosition, engine::Vector3 localAngles, float seconds, Callback onArrival);
    engine::Camera& PrepareTempCamera();
    Picture PhotographRoom(RoomVO& room, int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                           int thumbnailX, int thumbnailY);
    void DestroyTempViews();
    HomeCharacter* SeatDiner(std::int32_t id, int seatIndex);
    void DestroyMealProp();

    Ref<HomeFurniture> _selectFurniture, _moveFurniture;
    Ref<Occupant> _moveCharacter;
    Cell _lastSelectCharacterPos;
    Shared<engine::Tween> focusSeq, cameraMoveTween, _typeSwitch, _focusShift;
    bool _wasLockedBeforeMove = false;
    Ref<engine::Camera> tempCamera;
    Shared<engine::RenderTexture> rt;
    Shared<RoomVO> tempRoom;  // out of sight, for pictures of layouts
    String _propPath = "";    // of `spNode`
};

}  // namespace rail::home
