#pragma once

#include <cstdint>
#include <functional>

#include "engine/render/camera.h"
#include "engine/tween/tween.h"

namespace rail::home {

class HomeFurniture;
class HomeManager;

struct CameraSwitch {
    bool needTween = false;  // flies there
    bool fitX = false;       // ends in the range of a drag
};

// Shows the train from outside, its rooms, one room or one piece, and flies the home's camera between them.
class CameraModes {
public:
    using Callback = std::function<void()>;

    explicit CameraModes(HomeManager& home) : _home(home) {}
    void Clear();

    void OpenTrain();
    void OpenHome(std::int32_t index);
    void OpenHomeAni(std::int32_t index, std::int32_t innerIndex);  // `innerIndex` is ignored
    void LeaveMode();                                               // ends design mode or a close-up, if one is on
    float GetTrainCenterX(std::int32_t index) const;

    // The types are "Floor", "Wall", "TrainInner" and "Train". Returns false if it is the current type.
    bool SwitchCameraType(const String& place, CameraSwitch how = {}) {
        return SetCameraType(place, how.needTween, how.fitX);
    }
    bool SetCameraType(const String& place, bool needTween, bool fitX);  // the same for scripts and patches
    void SetCameraTypeStr(const String& place) { lastCameraType = place; }
    bool IsChangeCameraType(const String& place) const { return place != lastCameraType; }

    // True shows only the room in view, and returns its index. False shows all rooms, and returns -1.
    std::int32_t LockRoomSide(bool sta, float cameraZ);
    std::int32_t GetCamRoomIndex() const;
    void SetRange(float left, float right);
    void CameraLock(bool sta);
    void ResetCameraPos();
    void HomeCameraMoveXTween(engine::Vector3 targetPos, float time, Callback completeCallBack);
    engine::Vector2 GetUIPosition(engine::Vector3 pos) const;  // on the panels' canvas

    // Close-ups (focus.cpp).
    void CamFocusToFurniture(const String& ufid, engine::Vector3 posOffset, float focusTime, bool bAllCenter,
                             bool bCamMove, Callback callBack);
    void CamFocusEnd(Callback callBack);  // flies back
    void CloseCamAni();                   // ends the mode, but leaves the camera and the room as they are
    String GetFocusFurnitureUfid();       // also centres the camera on that piece
    float GetFocusOffsetZ(const engine::Camera& c, engine::Bounds b, float offset) const;

    String lastCameraType = "";
    bool isTween = false;             // the camera is flying, and touches are ignored
    bool camMoveLock = false;         // set by scripts to suppress `OpenHomeAni`
    Ref<engine::GameObject> weather;  // shown with the train; set by scripts
    Ref<HomeFurniture> focusFurniture, curFocusViewFurniture;

private:
    void FitCameraRangeToTrain(float halfViewWidth);
    std::int32_t ShowOneRoom(float halfViewWidth);
    void ShowRestOfFocusedRoom();
    void FlyCamera(engine::Vector3 localPosition, engine::Vector3 localAngles, float seconds, Callback onArrival);

    HomeManager& _home;
    Shared<engine::Tween> focusSeq, cameraMoveTween, _typeSwitch, _focusShift;
    bool _wasLockedBeforeMove = false;
};

}  // namespace rail::home
