#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/lua/value.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "train/journey/ctrl_base.h"
#include "train/journey/route.h"
#include "train/journey/rush_view.h"
#include "train/journey/train_states.h"

namespace rail {
class FreeCamera;
class LuaManager;
class TrainCameraConfigCA;
class TrainCameraListFVO;
}  // namespace rail

namespace rail::engine {
class Scene;
}

namespace rail::train {

class DisplayTrainCtrl;
class EventCtrl;
class InnerTrainCtrl;
class PoolCtrl;
class RoadCtrl;
class StreamCtrl;
class TrailerTrainCtrl;

enum class LogCategory : std::int32_t { Normal, FSM };

// The journey on the train map: its route, and the controllers of its trains and route events. Scripts drive it
// through `TrainManager`, and may do so from inside any call that it makes to them.
//
// Scripts and the server give speeds in outside units; controllers use those divided by `SpeedRatio`.
class InternalTrainManager : public engine::Behaviour {
    using Table = Shared<engine::LuaTable>;
    using SkinIds = std::vector<std::int32_t>;

public:
    InternalTrainManager();
    ~InternalTrainManager() override;

    void StartInit();  // creates the controllers; later calls do nothing
    void InnerUpdate();
    void TravelOver();
    void TravelReset();  // drops the display train and the route events only
    void Destroy();

    // Set-up. `InitBasicEnv` logs a failure instead of throwing it.
    void InitBasicEnv(const SkinIds& skinIds, const Table& strike, const Table& path, int pathIndex, float remainDis);
    void SetAutoTrailerIds(const SkinIds& skinIds);
    void InitBasicDisplayTrainEnv(const Table& playerData, int luaIndex, bool isPlayer);
    void NextPlayerDisplayTrainEnv(const Table& playerData, int luaIndex);
    // Its speeds are in internal units.
    void InitBasicTrailerTrain(const SkinIds& skinIds, float currSpeed, float targetSpeed, float speedAdd,
                               float speedDec, float helpDis);
    void SetPolluteData(const Table& t);
    void SetResidentData(const Table& t);
    void SetDungeonData(const Table& t);

    // States and speeds (journey_driving.cpp)
    void ChangeBasicState(TrainState state, int pathIndex, float remainDis, float currSpeed, float targetSpeed);
    void ChangeState(TrainState state, const Shared<Callable>& cb = {});  // the new state may call `cb`
    void SetData(const std::map<String, Value>& param);
    void ChangeDisplayState(DisplayTrainState state);
    void TrailerStart(TrailerTrainState state);
    void ChangeStrikeState(StrikeState state);
    void Drive(float targetSpeed);
    // `currSpeed` is ignored: the rush begins at the train's own speed.
    void Rush(float currSpeed, float targetSpeed, float rushTime, bool isRushView, float fieldView);
    void SetTargetSpeed(float speed);  // ignored while the train stops, arrives or reverses
    void SetServerSpeed(float speed);
    void SetRushSpeed(float speed);
    void SetSpeed(float speed);  // in internal units, unlike the others
    void SetAccerlationRatio(float ratio);
    float GetAccerlationRatio() const;
    void UpdateTrainAcceleratedSpeed(bool isRush);
    void DeleteBoxByIndex(int index);
    void MaskAllEvent(bool isMask);

    TrainState CurrTrainState() const;
    StrikeState CurrStrikeState() const;
    bool IsRunning() const;
    // The rates include the scripts' extras; the setters change only the base.
    float SpeedAdd() const { return _speedAdd + _AcceleratedSpeedAdd; }
    float SpeedReduce() const { return _speedReduce + _AcceleratedSpeedReduce; }
    void SetSpeedAdd(float rate) { _speedAdd = rate; }
    void SetSpeedReduce(float rate) { _speedReduce = rate; }

    // Segments (journey_segments.cpp). A train is on a segment once all its coaches have entered it.
    const Route& GetRoute() const { return _route; }
    std::vector<Shared<PathInfo>> PathInfos() const { return _route.Segments(); }
    Shared<PathInfo> GetPathInfo(int index) const;  // null past the end; throws for a negative index
    int InnerPathIndex() const { return _innerPathIndex; }
    void SetInnerPathIndex(int index);
    void OnLastCoachEntered();  // another segment, going forwards
    int DisplayPathIndex() const { return _displayPathIndex; }
    void SetDisplayPathIndex(int index);
    // The coach of this follower has crossed into another segment.
    void GetNextInfo(engine::SplineFollower& controller);
    void GetBeforeInfo(engine::SplineFollower& controller);
    void GetDisplayNextInfo(engine::SplineFollower& controller);

    // Models, effects and the camera (journey_view.cpp). Missing objects are skipped, and `goCar` is ignored.
    void InitBase(engine::GameObject* go_brakeEffect, engine::GameObject* goSpeedEffect,
                  engine::GameObject* goSpeedHide, engine::Transform* tranCamera, engine::GameObject* goCar,
                  engine::GameObject* goLightingEffect);
    void InitAllSkin();
    void InitTrainSkin();
    void InitDisplayTrainSkin();
    void InitPolluteSkin();
    void InitDungeonSkin();
    void InitResidentSkin();
    void InitAllBoxSkin();
    void ClearAllSkin();
    void ClearTrainSkin();
    void ClearDisplayTrainSkin();
    void ClearPolluteSkin();
    void ClearDungeonSkin();
    void ClearResidentSkin();
    void ClearAllBoxSkin();
    static void SetObjActive(engine::GameObject* obj, bool sta);
    void SetSpeedEffect(bool sta);
    void SetBrakeEffect(bool sta);
    void SetLightingEffect(bool sta);
    void SetSpotLightActive(bool isActive);
    void SetCameraFar(int far);
    void SetProfileIsBloom(bool isBloom);
    void SetProfileAntiAliasing(bool isAA);
    void SetTrainMapDayTime(float curTime, float dayDuration);
    const TrainCameraListFVO& CameraPreset() const;  // the one in use; throws if the table has none
    void FaceCamera(engine::Transform& label) const;
    // Moves the camera rig and the effects from this model back to the map, if that is still shown.
    void TakeMapObjectsOff(const engine::Transform& model) const;

    // These do nothing; they exist for hot patches to trace the journey.
    static void Log(LogCategory category, std::string_view message, const std::vector<Value>& args);
    static void LogFsm(std::string_view message, const std::vector<Value>& args = {});

    rail::LuaManager& Lua() const;

    // Null before `StartInit`.
    Ref<train::InnerTrainCtrl> InnerTrainCtrl;
    Ref<train::DisplayTrainCtrl> DisplayTrainCtrl;
    Ref<train::TrailerTrainCtrl> TrailerTrainCtrl;
    Ref<train::RoadCtrl> RoadCtrl;
    Ref<train::EventCtrl> EventCtrl;
    Ref<train::StreamCtrl> StreamCtrl;
    Ref<train::PoolCtrl> PoolCtrl;
    Ref<TrainConfigCA> TrainCA;
    Ref<TrainCameraConfigCA> TrainCameraCA;

    // These belong to the train map's scene.
    Ref<engine::Transform> TranCamera;  // the camera's rig
    Ref<rail::FreeCamera> FreeCamera;
    Ref<engine::Transform> MainCameraTransform;
    Ref<engine::GameObject> GoBrakeEffect, GoLightingEffect, GoSpeedEffect;
    Ref<engine::GameObject> GoSpeedHide;  // hidden while the speed lines show
    std::int32_t cameraIndex = 0;         // in the list of `TrainCameraCA`
    RushView rushView;
    bool IsInTrainMap = false;

    Ref<engine::Spline> Spline;  // of the player's train's segment
    float SpeedRatio = 0;
    float SpeedReverse = 0;
    float ServerSpeed = 0;
    float ExtraBoxClickDistance = 0, ExtraMonsterClickDistance = 0;
    bool IsAutoPickGoods = false;
    float curTime = 0, dayDuration = 0;  // the map's time of day

private:
    // Where an object of the map was before a coach took it.
    struct MapObject {
        Ref<engine::Transform> object, parent;
        Ref<engine::Scene> scene;
    };

    template <class T>
    T& AddCtrl();
    void InitCtrl();
    void JoinFrameDriver();
    void ReadRoute(const Table& path);
    void LeaveSegment();
    void FollowLastCoach();
    void ReportSegmentChange() const;
    engine::Transform* FindMainCamera();

    std::vector<std::unique_ptr<Ctrl>> _controllers;
    Ref<rail::LuaManager> _luaManager;
    Route _route;
    std::vector<MapObject> _mapObjects;
    int _innerPathIndex = -1, _displayPathIndex = 0;
    bool _isLastCoachAhead = false;  // on a later segment than `_innerPathIndex`
    float _speedAdd = 0, _AcceleratedSpeedAdd = 0;
    float _speedReduce = 0, _AcceleratedSpeedReduce = 0;
};

// Throws unless the script passed a table. `what` names it in the message.
const engine::LuaTable& RequireTable(const Value& value, std::string_view what);

}  // namespace rail::train
