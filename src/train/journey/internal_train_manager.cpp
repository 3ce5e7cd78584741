/*
 * Sets up, steps and ends a journey by handing the work to seven controllers that the manager
 * owns. `StartInit` reads the configuration, creates the controllers and registers `InnerUpdate`
 * as a frame step. `InitBasicEnv` then replaces the route and loads the inner train, behind which
 * a trailer can be placed later. `TravelOver` takes the frame step out and disposes controllers
 * for reuse, so the next journey begins at `InitBasicEnv` again, while `Destroy` ends them for
 * good.
 */
#include "train/journey/internal_train_manager.h"

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/manager/data_manager.h"
#include "engine/log/log.h"
#include "records/home_config.h"
#include "records/home_config_ca.h"
#include "records/train_camera_config.h"
#include "records/train_camera_config_ca.h"
#include "records/train_config.h"
#include "records/train_config_ca.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/coaches/trailer_train_ctrl.h"
#include "train/events/event_ctrl.h"
#include "train/events/stream_ctrl.h"
#include "train/journey/failure_text.h"
#include "train/journey/pool_ctrl.h"
#include "train/journey/road_ctrl.h"

namespace rail::train {
namespace {

template <class Data>
std::vector<Data> ReadClickAreas(const Shared<engine::LuaTable>& list) {
    // A value that is no table throws here, before the caller assigns the result, so the previous
    // areas stay.
    return Convert<std::vector<Data>>::Unbox(&RequireTable(list, "the click events"));
}

}  // namespace

const engine::LuaTable& RequireTable(const Value& value, std::string_view what) {
    // The cast yields null for a null pointer as well as for an object of another class, so both
    // end in the exception.
    const auto* table = dynamic_cast<const engine::LuaTable*>(value.GetObject());
    if (table == nullptr) throw ArgumentException(Format("{0}: expected a table, got {1}", what, Describe(value)));
    return *table;
}

InternalTrainManager::InternalTrainManager() = default;
InternalTrainManager::~InternalTrainManager() = default;

template <class T>
T& InternalTrainManager::AddCtrl() {
    auto made = std::make_unique<T>(*this);
    // The list owns the object on the heap, so this reference stays valid when the list grows.
    return static_cast<T&>(*_controllers.emplace_back(std::move(made)));
}

void InternalTrainManager::StartInit() {
    HOT_PATCH(InternalTrainManager, StartInit);
    if (!_controllers.empty()) return;
    const CBus& bus = CBus::Instance();
    const auto& data = bus.Get<DataManager>();
    // Checked before anything is created, so a call that throws here can be repeated once the data
    // is loaded.
    if (data.trainConfig == nullptr || data.trainCameraConfig == nullptr || data.homeConfig == nullptr) {
        throw InvalidOperationException("the journey can't start before the configuration is loaded");
    }
    TrainCA = data.trainConfig->ca();
    TrainCameraCA = data.trainCameraConfig->ca();
    // Has to come before the three rates, which divide by it: a `speedRatio` of 10 turns a
    // `speedAdd` of 25 into 2.5.
    SpeedRatio = static_cast<float>(data.homeConfig->ca().speedRatio);
    _speedAdd = static_cast<float>(TrainCA->speedAdd) / SpeedRatio;
    _speedReduce = static_cast<float>(TrainCA->speedReduce) / SpeedRatio;
    SpeedReverse = static_cast<float>(TrainCA->speedReverse) / SpeedRatio;
    _luaManager = bus.Get<rail::LuaManager>();

    DisplayTrainCtrl = AddCtrl<train::DisplayTrainCtrl>();
    InnerTrainCtrl = AddCtrl<train::InnerTrainCtrl>();
    TrailerTrainCtrl = AddCtrl<train::TrailerTrainCtrl>();
    RoadCtrl = AddCtrl<train::RoadCtrl>();
    EventCtrl = AddCtrl<train::EventCtrl>();
    PoolCtrl = AddCtrl<train::PoolCtrl>();
    StreamCtrl = AddCtrl<train::StreamCtrl>();
    // All seven controllers exist by now, so an `Init` can reach any other one through the
    // manager.
    InitCtrl();
    JoinFrameDriver();
}

void InternalTrainManager::InitCtrl() {
    InnerTrainCtrl->Init();
    DisplayTrainCtrl->Init();
    TrailerTrainCtrl->Init();
    rushView.SetDefalutValue(*TrainCA);
}

// `InitBasicEnv` calls this as well as `StartInit`, because `TravelOver` takes the step out. The
// callback holds a plain `this`, so the step must be removed before the manager goes away.
void InternalTrainManager::JoinFrameDriver() {
    OEF::Instance().Add(*this, {"InternalTrainManager.InnerUpdate", [this] { InnerUpdate(); }});
}

void InternalTrainManager::InnerUpdate() {
    HOT_PATCH(InternalTrainManager, InnerUpdate);
    rushView.ResertPostProcessVolume();
    InnerTrainCtrl->OnUpdate();
    DisplayTrainCtrl->OnUpdate();
    TrailerTrainCtrl->OnUpdate();
    EventCtrl->OnUpdate();
    // Runs after the trains and events have been stepped, so it works with their state from this
    // frame.
    FollowLastCoach();
    StreamCtrl->OnUpdate();
}

void InternalTrainManager::TravelOver() {
    HOT_PATCH(InternalTrainManager, TravelOver);
    // Comes first, so that no frame step meets the emptied route. `RoadCtrl` is the one controller
    // not disposed below.
    OEF::Instance().Remove(*this);
    _route.Clear();
    LeaveSegment();
    InnerTrainCtrl->Dispose();
    DisplayTrainCtrl->Dispose();
    EventCtrl->Dispose();
    StreamCtrl->Dispose();
    PoolCtrl->Dispose();
    TrailerTrainCtrl->Dispose();
    rushView.End();  // at once, because no step follows that would ramp it out
}

void InternalTrainManager::TravelReset() {
    HOT_PATCH(InternalTrainManager, TravelReset);
    LeaveSegment();
    // Indices start with 0, so -1 names no segment. The direct assignment bypasses the work of
    // `SetDisplayPathIndex`.
    _displayPathIndex = -1;
    DisplayTrainCtrl->Dispose();
    EventCtrl->Dispose();
    StreamCtrl->Dispose();
}

void InternalTrainManager::Destroy() {
    HOT_PATCH(InternalTrainManager, Destroy);
    // Stands before the early return, since the frame step has to go even when the controllers are
    // left alone.
    OEF::Instance().Remove(*this);
    // When the game ends, the scripts and tables that the controllers would call are gone already.
    if (!InnerTrainCtrl || CBus::Instance().IsDestroying) return;
    InnerTrainCtrl->Destroy();
    DisplayTrainCtrl->Destroy();
    RoadCtrl->Destroy();
    EventCtrl->Destroy();
    StreamCtrl->Destroy();
    PoolCtrl->Destroy();
    TrailerTrainCtrl->Destroy();
}

void InternalTrainManager::InitBasicEnv(const SkinIds& skinIds, const Table& strike, const Table& path, int pathIndex,
                                        float remainDis) {
    HOT_PATCH(InternalTrainManager, InitBasicEnv, skinIds, strike, path, pathIndex, remainDis);
    // A failure leaves the finished steps in place: if the third segment is no table, the first
    // two stay in the route and no train is loaded.
    try {
        ExtraBoxClickDistance = Lua().GetExtraBoxClickDistance();
        ExtraMonsterClickDistance = Lua().GetExtraMonsterClickDistance();
        IsAutoPickGoods = Lua().GetIsAutoPickGoods();
        _route.Clear();
        LeaveSegment();
        EventCtrl->ClearRouteEvents();
        JoinFrameDriver();
        // `pathIndex` counts the segments read here, so the route has to be filled before the
        // train is loaded.
        ReadRoute(path);
        InnerTrainCtrl->LoadTrainsBasic(skinIds, remainDis, pathIndex);
        // Without a strike table, or with an empty `u_bid`, no strike is loaded and its id isn't
        // parsed.
        if (const String uid = strike ? TextOf(strike->Get("u_bid")) : String(); !uid.IsNullOrEmpty()) {
            InnerTrainCtrl->LoadStrikeBasic(Parse<std::int32_t>(TextOf(strike->Get("id"))), uid);
        }
        SetInnerPathIndex(pathIndex);
    } catch (const Exception& error) {
        engine::Log::Error(MessageAndTrace(error));
    }
}

void InternalTrainManager::ReadRoute(const Table& path) {
    const std::size_t count = RequireTable(path, "the route").Count();
    for (std::size_t i = 0; i < count; ++i) {
        const Shared<PathInfo> segment = PathInfo::Read(RequireTable(path->At(i), "a segment of the route"));
        _route.Append(segment);
        RoadCtrl->GetSpline(segment->name);  // now, so that no coach has to load one at speed
    }
}

void InternalTrainManager::SetAutoTrailerIds(const SkinIds& skinIds) {
    HOT_PATCH(InternalTrainManager, SetAutoTrailerIds, skinIds);
    InnerTrainCtrl->SetAutoTrailerIds(skinIds);
}

void InternalTrainManager::InitBasicDisplayTrainEnv(const Table& playerData, int luaIndex, bool isPlayer) {
    HOT_PATCH(InternalTrainManager, InitBasicDisplayTrainEnv, playerData, luaIndex, isPlayer);
    // The controller's method takes no arguments, so these fields carry its input and must be set
    // first.
    DisplayTrainCtrl->CurrLuaIndex = luaIndex;
    DisplayTrainCtrl->IsPlayer = isPlayer;
    DisplayTrainCtrl->PlayerData = playerData;
    DisplayTrainCtrl->InitBasicDisplayTrainEnv();
}

void InternalTrainManager::NextPlayerDisplayTrainEnv(const Table& playerData, int luaIndex) {
    HOT_PATCH(InternalTrainManager, NextPlayerDisplayTrainEnv, playerData, luaIndex);
    // Lua indices start with 1, so with three trains index 3 is the last one, and 4 returns
    // without touching the controller.
    if (luaIndex > RequireTable(playerData, "the display trains").Length()) return;
    DisplayTrainCtrl->CurrLuaIndex = luaIndex;
    DisplayTrainCtrl->IsPlayer = true;
    DisplayTrainCtrl->PlayerData = playerData;
    DisplayTrainCtrl->NextPlayerEnv();
}

void InternalTrainManager::InitBasicTrailerTrain(const SkinIds& skinIds, float currSpeed, float targetSpeed,
                                                 float speedAdd, float speedDec, float helpDis) {
    HOT_PATCH(InternalTrainManager, InitBasicTrailerTrain, skinIds, currSpeed, targetSpeed, speedAdd, speedDec,
              helpDis);
    // Needs a loaded inner train, because the trailer's place is worked out from its last coach.
    const Train& last = *InnerTrainCtrl->LastTrain;
    int index = last.PathIndex();
    // Counts back from the last coach's target. With 30 left to it, a `helpDis` of 40 and a
    // segment 2 that is 50 long, 70 exceeds the segment, so the trailer starts on segment 1 with
    // 20 remaining.
    float remaining = std::abs(last.TargetPosition - last.Position()) + helpDis;
    // On the first segment the trailer can get no further back than its start.
    if (const float length = _route.Get(index).length; length < remaining && index > 0) {
        --index;
        remaining -= length;
    }
    train::TrailerTrainCtrl& trailer = *TrailerTrainCtrl;
    trailer.Direction = last.Direction;
    trailer.LoadTrainsBasic(skinIds, remaining, index);
    trailer.SetCurrSpeed(currSpeed);
    trailer.TargetSpeed = targetSpeed;
    trailer.SpeedAdd = speedAdd;
    trailer.SpeedDec = speedDec;
    trailer.StateCtrl.ChangeState(TrailerTrainState::Waiting);
    trailer.LoadTrainsSkin();
}

// The areas are stored in either case, but the skins are built at once only while `IsInTrainMap`
// is set. The next two setters work the same way.
void InternalTrainManager::SetPolluteData(const Table& t) {
    HOT_PATCH(InternalTrainManager, SetPolluteData, t);
    EventCtrl->PolluteClickEventCtrl.areas = ReadClickAreas<ClickData>(t);
    if (IsInTrainMap) InitPolluteSkin();
}

void InternalTrainManager::SetResidentData(const Table& t) {
    HOT_PATCH(InternalTrainManager, SetResidentData, t);
    EventCtrl->ResidentClickLevelCtrl.areas = ReadClickAreas<ClickData>(t);
    if (IsInTrainMap) InitResidentSkin();
}

void InternalTrainManager::SetDungeonData(const Table& t) {
    HOT_PATCH(InternalTrainManager, SetDungeonData, t);
    EventCtrl->DungeonClickEventCtrl.areas = ReadClickAreas<DungeonData>(t);
    if (IsInTrainMap) InitDungeonSkin();
}

void InternalTrainManager::Log(LogCategory category, std::string_view message, const std::vector<Value>& args) {
    HOT_PATCH_STATIC(InternalTrainManager, Log, category, message, args);
}

void InternalTrainManager::LogFsm(std::string_view message, const std::vector<Value>& args) {
    Log(LogCategory::FSM, message, args);
}

// Usable only after `StartInit`, which sets `_luaManager`.
rail::LuaManager& InternalTrainManager::Lua() const { return *_luaManager; }

}  // namespace rail::train
