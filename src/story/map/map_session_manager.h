#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/framework/manager_base.h"
#include "data/framework/product.h"
#include "engine/math/quaternion.h"
#include "script/dynamic/dynamic_object.h"
#include "story/map/map_pin.h"

namespace rail {
class FactoryOrder;
class LuaManager;
class MapNeedleCA;
}  // namespace rail

namespace rail::engine {
class Camera;
class Tween;
}  // namespace rail::engine

namespace rail::story {

class MapEventProtocol;
class MapSessionBase;

// The world map: the stack of sessions (the places that the player has entered), the camera's moves between them, and
// the pins. The session panel's script drives a visit: `SessionOnInit`, `MoveTo`, `SessionOnEnd`, and later `Goback`.
// Every callback may re-enter the manager.
class MapSessionManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "MapSessionManager";
    using Callback = std::function<void()>;

    // What a pin's touch handler passes to `OnClickNeddle`.
    struct TouchCallbackArgs {
        std::int32_t needleId = 0;
        std::int32_t caid = -1;  // the record that a tap applies
        Value args;
        std::int32_t type = 0;  // 1 makes `ClearGlobalNeedles` destroy the pin
        Value debugInfo;
    };

    static inline const String DefaultCameraSystemPath = "Event_Camera_System";
    static inline const String defaultNeddlePath = "Environment/Env_UI/Env_Icon/Env_UI_Icon_Tinche";

    static MapSessionManager& OnBus();

    void Init() override;
    void InitParams() override;
    void Clear() override;

    // The stack
    void ShowSession(MapSessionBase& mapSession);     // pushes it and opens its panel
    void PushMapSession(MapSessionBase& mapSession);  // throws if it is on the stack already
    void Goback();                                    // by the current session's leave action
    void GobackToMainScene();
    void ClearSessions();                        // leaves the camera and the panels alone
    void ExitToSession(std::int32_t sessionId);  // abandons the stack, with its pins
    void OpenSessionUI();

    // Events. Single-shot ones run again after a return to the world view.
    Value SessionOnInit();
    Value SessionOnEnd(const Value& returnValue);  // runs the enter event, which ends the session, or ends it now
    // Applies a new product of any table, with this manager as its context. The first throws for an unknown id.
    Value ApplyProduct(std::int32_t id, const Value& args, const Product::OnEnd& onEnd = {},
                       const Product::OnCancel& onCancel = {}, const Product::OnError& onError = {});
    Value ApplyProduct(CABase& ca, const Value& args, const Product::OnEnd& onEnd = {},
                       const Product::OnCancel& onCancel = {}, const Product::OnError& onError = {});

    // Flags. Global ones outlive the manager, and hold only numbers, bools and strings.
    static Shared<as3r::AS3DynamicObject> globalFlagObj();
    static Value SetGlobalFlag(const String& key, const Value& value);
    void SetFlagToServer(MapEventProtocol& protocol);
    void GetGroup(MapEventProtocol& protocol);
    // Answers the event with that number. An answer that nobody waits for drops the latest waiting event.
    void ProtocolCallback(std::int32_t sid, const String& method, const String& json);

    // The camera (camera_moves.cpp). A move replaces the one under way, whose callback is never called. Without a
    // world camera the setters throw, and the rest does nothing.
    void FindCamera();
    void EnableFreeCameraInput(bool enabled);
    void EnableSessionCameraInput(bool enabled, std::int32_t rotationMinX = 0, std::int32_t rotationMaxX = 0,
                                  std::int32_t rotationMinY = 0, std::int32_t rotationMaxY = 0);
    void MoveTo(Callback completeCallback);  // to the current session's view
    // To a camera below the map's camera system; throws if there is none. Outside the map it never completes.
    void MoveTo(const String& targetPath, bool useTween, float duration, Callback completeCallback);
    void ResetCamera(bool useTween, float tweenTime);
    void SetPosition(engine::Vector3 pos, bool isTween, float tweenTime);
    void SetRotation(engine::Quaternion rotation, bool isTween, float tweenTime);
    void SetLoacalPosition(float tX, float tY, float tZ, bool isTween, float tweenTime);
    void SetLocalRotation(float tX, float tY, float tZ, bool isTween, float tweenTime);
    void SetFieldOfView(float fov, bool isTween, float tweenTime);
    void SetFarClipPlane(float far, bool isTween, float tweenTime);
    // Kills the transform's tweens or, if it has none, the lens's. Returns their number.
    std::int32_t DoKillTween(bool checkIsPlaying);
    void OnMoveCompeleted();

    // Pins (pin_placement.cpp). The global ones belong to the world view.
    engine::GameObject* CreateNeddle(const MapNeedleCA& mapNeedleCA);  // null if its icon can't be loaded
    // Skips a pin without a name or position, and one that is on the map already. Returns false if its icon can't be
    // loaded.
    bool PlacePin(std::int32_t mapNeedleId, std::vector<MapPin>& pins);
    void ShowPin(const MapPin& pin, bool visible);  // only if the script agrees
    void SetGlobalNeedle(std::int32_t mapNeedleId);
    engine::GameObject* GetGlobalNeddleByIndex(std::int32_t index) const;
    void SetGlobalNeddlesVisibleByIndex(std::int32_t index, bool visible);
    void SetGlobalNeddlesVisible(bool visible);
    void ClearGlobalNeedles();  // leaves them in the scene, where they no longer react
    bool CheckNeedleShow(std::int32_t mapNeedleId);
    virtual void OnClickNeddle(const Value& o_args);
    void InvokeNeedleEvent(std::int32_t eventId);  // applies the trigger of a stop on the route
    void onEnterFrame();
    void LookAt();  // shows the global pins that are in view, and turns all shown pins to the camera

    Ref<MapSessionBase> rootSession, currentSession;
    Shared<as3r::AS3DynamicObject> sessionFlagObj;  // scripts get those that start with "$"
    MapEventProtocol* waitingMapEvent() const;      // the latest
    String defaultSessionUIPath = "UI/MapSession/MapSession";

private:
    static bool IsMapActive();

    void LockCamera();
    void OpenSessionUIAfterMainPanel();
    void OpenAwaitedSessionUI();
    void CheckLeavingMainPanel();
    void ReturnToParent(bool useTween);
    CABase* DueEvent(const FactoryOrder& event, bool isSingleShot) const;
    LuaManager& Lua();

    void LeaveTrain();
    void BoardTrain();

    engine::Camera* MainCamera();
    engine::Camera& RequireCamera();
    bool MoveToNamedView(const String& targetPath, bool useTween, float duration);  // false outside the map
    void CompleteMoveAfter(engine::Tween& tween);
    void StopMove();

    std::unordered_map<std::int32_t, std::int32_t> _visitTimeDic;  // by record id: applications inside sessions
    std::vector<MapPin> _globalNeddles;
    Ref<engine::Camera> _mainCamera;
    Ref<engine::Transform> _coach;  // that the camera's rig has left
    engine::Vector3 _placeOnCoach;
    engine::Quaternion _turnOnCoach;
    Ref<LuaManager> _lua;
    Callback _onCompleted;
    bool _isMainPanelLeaving = false;  // the session's panel opens once it has left, or another covers it
    std::vector<Ref<MapEventProtocol>> _waitingMapEvents;
};

}  // namespace rail::story
