/*
 * Registers the journey's enumerations, route data, state machine, controllers and manager with
 * the class registry, so that they can be reached by name at run time. `DescribeJourney` is the
 * entry point: it adds the enumerations first, then the small classes, and last the manager, whose
 * rows come partly from a shared list of operations and partly from the chain below. Each string
 * is the name that outside callers use and is independent of the C++ identifier beside it.
 * Renaming a member therefore leaves callers alone, while changing a string, even one with odd
 * spelling, breaks those that use it.
 */
#include "base/registry/class_builder.h"
#include "engine/render/camera.h"
#include "records/train_camera_config_ca.h"
#include "records/train_config_ca.h"
#include "resources/effects/vj_uber.h"
#include "resources/lod/free_camera.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/coaches/trailer_train_ctrl.h"
#include "train/describe.h"
#include "train/events/event_ctrl.h"
#include "train/journey/fsm.h"
#include "train/journey/internal_train_manager.h"
#include "train/journey/journey_operations.h"
#include "train/journey/member_object.h"
#include "train/journey/pool_ctrl.h"
#include "train/journey/road_ctrl.h"

namespace rail::train {

namespace {

// Wraps a method pointer in a type, because `AddJourneyOperations` takes a template that tells it
// what to call for each operation. `auto` lets one template accept methods of any signature.
template <auto method>
struct OwnMethod {
    // The method itself, with no adapter around it, so a registered operation runs directly on the
    // `InternalTrainManager` it is called on.
    static constexpr auto Call = method;
};

}  // namespace

// Every name is paired with its enumerator by hand, so an enumerator added to one of these types
// stays unknown to the registry until it gets a row here.
static void DescribeJourneyStates(ClassRegistry& classes) {
    // The type that `ChangeState` and `CurrTrainState` of the manager use. The order of the rows
    // sets no value, as each name carries its own enumerator.
    classes.AddEnumeration<TrainState>("Dravn.TrainState", {{"None", TrainState::None},
                                                            {"Stop", TrainState::Stop},
                                                            {"Running", TrainState::Running},
                                                            {"Arrive", TrainState::Arrive},
                                                            {"Event", TrainState::Event},
                                                            {"AddSpeed", TrainState::AddSpeed},
                                                            {"ReduceSpeed", TrainState::ReduceSpeed},
                                                            {"Astern", TrainState::Astern},
                                                            {"Rush", TrainState::Rush},
                                                            {"Stopping", TrainState::Stopping},
                                                            {"Arriving", TrainState::Arriving},
                                                            {"Eventing", TrainState::Eventing},
                                                            {"EventFinish", TrainState::EventFinish},
                                                            {"Back", TrainState::Back},
                                                            {"Backing", TrainState::Backing}});
    // Passed to `ChangeStrikeState` and returned by `CurrStrikeState`, separately from the state
    // of the train itself.
    classes.AddEnumeration<StrikeState>("Dravn.StrikeState", {{"None", StrikeState::None},
                                                              {"Ready", StrikeState::Ready},
                                                              {"Start", StrikeState::Start},
                                                              {"Finish", StrikeState::Finish},
                                                              {"Fail", StrikeState::Fail},
                                                              {"Trigger", StrikeState::Trigger},
                                                              {"NoUse", StrikeState::NoUse},
                                                              {"NoHave", StrikeState::NoHave}});
    // Has the same six names as the trailer's enumeration below, but is a separate C++ type, so it
    // needs a registration of its own. `ChangeDisplayState` takes this one.
    classes.AddEnumeration<DisplayTrainState>("Dravn.DisplayTrainState", {{"None", DisplayTrainState::None},
                                                                          {"Stopping", DisplayTrainState::Stopping},
                                                                          {"Stop", DisplayTrainState::Stop},
                                                                          {"Running", DisplayTrainState::Running},
                                                                          {"AddSpeed", DisplayTrainState::AddSpeed},
                                                                          {"Waiting", DisplayTrainState::Waiting}});
    // `TrailerStart` takes this type, and `InitBasicTrailerTrain` puts a new trailer into
    // `Waiting`. A state added for the display train doesn't appear here by itself.
    classes.AddEnumeration<TrailerTrainState>("Dravn.TrailerTrainState", {{"None", TrailerTrainState::None},
                                                                          {"Stopping", TrailerTrainState::Stopping},
                                                                          {"Stop", TrailerTrainState::Stop},
                                                                          {"Running", TrailerTrainState::Running},
                                                                          {"AddSpeed", TrailerTrainState::AddSpeed},
                                                                          {"Waiting", TrailerTrainState::Waiting}});
    classes.AddEnumeration<TrainEventState>(
        "Dravn.TrainEventState",
        {{"None", TrainEventState::None}, {"Stand", TrainEventState::Stand}, {"Play", TrainEventState::Play}});
    // The manager's header declares this type without explicit values, so `Normal` is 0 and `FSM`
    // is 1. An enumerator inserted before them would shift both numbers.
    classes.AddEnumeration<LogCategory>("Dravn.LogCategory",
                                        {{"Normal", LogCategory::Normal}, {"FSM", LogCategory::FSM}});
}

void DescribeJourney(ClassRegistry& classes) {
    DescribeJourneyStates(classes);
    // These fields are writable from outside, unlike those of `PathInfo` below, which can only be
    // read.
    classes.Add<PathEvent>("Dravn.PathEvent")
        .Field("id", &PathEvent::id)
        .Field("areaId", &PathEvent::areaId)
        .Field("distance", &PathEvent::distance)
        .Field("lv", &PathEvent::lv);
    // Read-only because the journey relies on these values after reading the route: `ReadRoute`
    // looks up the spline by `name`, and `InitBasicTrailerTrain` subtracts `length` to find the
    // trailer's place on the segment before.
    classes.Add<PathInfo>("Dravn.PathInfo")
        .ReadOnlyField("name", &PathInfo::name)
        .ReadOnlyField("isForward", &PathInfo::isForward)
        .ReadOnlyField("targetId", &PathInfo::targetId)
        .ReadOnlyField("beginId", &PathInfo::beginId)
        .ReadOnlyField("length", &PathInfo::length)
        .ReadOnlyField("events", &PathInfo::events)
        .ReadOnlyField("needleEvents", &PathInfo::needleEvents)
        .ReadOnlyField("box_events", &PathInfo::box_events)
        .ReadOnlyField("click_level_events", &PathInfo::click_level_events)
        .ReadOnlyField("lineId", &PathInfo::lineId);
    // The name `GetData` leads to `FindData`, since the C++ `GetData` is a template and has no
    // single address to register. Outside callers thus get the stored value as it is, or null for
    // a missing key, and never the exception for a wrong type. `ChangeState` has no row, so a
    // state machine can't be switched through this class.
    classes.Add<Fsm>("Dravn.Fsm")
        .Property("CurrStateType", &Fsm::CurrStateType)
        .Method("SetData", &Fsm::SetData)
        .Method("GetData", &Fsm::FindData)
        .Method("RemoveKey", &Fsm::RemoveKey)
        .Method("ClearParam", &Fsm::ClearParam);
    // `CtrlBase` is a template with a different type for each owner, so the plain base `Ctrl` is
    // registered under that name. `Dispose` is virtual, and a call through the method pointer
    // still reaches the override of the actual controller.
    classes.Add<Ctrl>("Dravn.CtrlBase").ReadOnlyField("Go", &Ctrl::Go).Method("Dispose", &Ctrl::Dispose);
    // The second template argument names the registered base, which holds the rows for `Go` and
    // `Dispose`, so only the controller's own method is listed. The same goes for `PoolCtrl`.
    classes.Add<RoadCtrl, Ctrl>("Dravn.RoadCtrl").Method("GetSpline", &RoadCtrl::GetSpline);
    classes.Add<PoolCtrl, Ctrl>("Dravn.PoolCtrl").Method("Pop", &PoolCtrl::Pop);
    // Two of the fields can be written from outside in spite of their leading underscore. The
    // flags `isSpeed` and `isReduce` can only be read.
    classes.Add<RushView>("Dravn.RushView")
        .ReadOnlyField("PostProcessVol", &RushView::PostProcessVol)
        .ReadOnlyField("MainCamera", &RushView::MainCamera)
        .ReadOnlyField("isSpeed", &RushView::isSpeed)
        .ReadOnlyField("isReduce", &RushView::isReduce)
        .Field("_isRushView", &RushView::_isRushView)
        .Field("_fieldViewBase", &RushView::_fieldViewBase)
        .Method("SetPostProcessVolume", &RushView::SetPostProcessVolume)
        .Method("ResertPostProcessVolume", &RushView::ResertPostProcessVolume);
    // Kept in a variable because the rows are added in two steps, first by the shared list and
    // then by the chain.
    auto journeyRows = classes.Add<InternalTrainManager, engine::Behaviour>("Dravn.InternalTrainManager");
    // Adds the operations listed in the shared header. A manager method without a row in the chain
    // below, such as `InitBasicEnv`, is registered here or not at all.
    AddJourneyOperations<OwnMethod>(journeyRows);
    // The controllers are read-only because `_controllers` owns them, and a replaced reference
    // would no longer match that list. `SpeedAdd` and `SpeedReduce` go through accessors that read
    // the sum but write the base: with a base of 2 and an extra of 0.5 a caller reads 2.5, and
    // writing that back makes the next read 3. The path indices also use their setters, so that a
    // write does the setter's work. The lambdas forward to `rushView`, and the unary plus turns
    // each into a plain function pointer. `SetDefalutValue` dereferences `TrainCA`, so it needs
    // `StartInit` first.
    journeyRows.ReadOnlyField("InnerTrainCtrl", &InternalTrainManager::InnerTrainCtrl)
        .ReadOnlyField("DisplayTrainCtrl", &InternalTrainManager::DisplayTrainCtrl)
        .ReadOnlyField("TrailerTrainCtrl", &InternalTrainManager::TrailerTrainCtrl)
        .ReadOnlyField("RoadCtrl", &InternalTrainManager::RoadCtrl)
        .ReadOnlyField("EventCtrl", &InternalTrainManager::EventCtrl)
        .ReadOnlyField("StreamCtrl", &InternalTrainManager::StreamCtrl)
        .ReadOnlyField("PoolCtrl", &InternalTrainManager::PoolCtrl)
        .ReadOnlyField("TrainCA", &InternalTrainManager::TrainCA)
        .ReadOnlyField("TrainCameraCA", &InternalTrainManager::TrainCameraCA)
        .ReadOnlyField("TranCamera", &InternalTrainManager::TranCamera)
        .ReadOnlyField("FreeCamera", &InternalTrainManager::FreeCamera)
        .ReadOnlyField("MainCameraTransform", &InternalTrainManager::MainCameraTransform)
        .ReadOnlyField("GoBrakeEffect", &InternalTrainManager::GoBrakeEffect)
        .ReadOnlyField("GoLightingEffect", &InternalTrainManager::GoLightingEffect)
        .ReadOnlyField("GoSpeedEffect", &InternalTrainManager::GoSpeedEffect)
        .ReadOnlyField("GoSpeedHide", &InternalTrainManager::GoSpeedHide)
        .ReadOnlyField("Spline", &InternalTrainManager::Spline)
        .ReadOnlyField("curTime", &InternalTrainManager::curTime)
        .ReadOnlyField("dayDuration", &InternalTrainManager::dayDuration)
        .Property("rushView", memberObject<&InternalTrainManager::rushView>)
        .Field("IsInTrainMap", &InternalTrainManager::IsInTrainMap)
        .Field("SpeedRatio", &InternalTrainManager::SpeedRatio)
        .Field("SpeedReverse", &InternalTrainManager::SpeedReverse)
        .Field("ServerSpeed", &InternalTrainManager::ServerSpeed)
        .Field("ExtraBoxClickDistance", &InternalTrainManager::ExtraBoxClickDistance)
        .Field("ExtraMonsterClickDistance", &InternalTrainManager::ExtraMonsterClickDistance)
        .Field("IsAutoPickGoods", &InternalTrainManager::IsAutoPickGoods)
        .Property("SpeedAdd", &InternalTrainManager::SpeedAdd, &InternalTrainManager::SetSpeedAdd)
        .Property("SpeedReduce", &InternalTrainManager::SpeedReduce, &InternalTrainManager::SetSpeedReduce)
        .Property("InnerPathIndex", &InternalTrainManager::InnerPathIndex, &InternalTrainManager::SetInnerPathIndex)
        .Property("DisplayPathIndex", &InternalTrainManager::DisplayPathIndex,
                  &InternalTrainManager::SetDisplayPathIndex)
        .Property("PathInfos", &InternalTrainManager::PathInfos)
        .Property("CurrTrainState", &InternalTrainManager::CurrTrainState)
        .Property("CurrStrikeState", &InternalTrainManager::CurrStrikeState)
        .Property("IsRunning", &InternalTrainManager::IsRunning)
        .Method("GetPathInfo", &InternalTrainManager::GetPathInfo)
        .Method("GetNextInfo", &InternalTrainManager::GetNextInfo)
        .Method("GetBeforeInfo", &InternalTrainManager::GetBeforeInfo)
        .Method("GetDisplayNextInfo", &InternalTrainManager::GetDisplayNextInfo)
        .Method("GetAccerlationRatio", &InternalTrainManager::GetAccerlationRatio)
        .Method(
            "SetDefalutValue",
            +[](InternalTrainManager& journey) { journey.rushView.SetDefalutValue(*journey.TrainCA); })
        .Method(
            "SetPostProcessVolume", +[](InternalTrainManager& journey) { journey.rushView.SetPostProcessVolume(); })
        .Method(
            "ResertPostProcessVolume",
            +[](InternalTrainManager& journey) { journey.rushView.ResertPostProcessVolume(); })
        .Method("TrailerStart", &InternalTrainManager::TrailerStart)
        .Method("InitBase", &InternalTrainManager::InitBase)
        .Method("InitResidentSkin", &InternalTrainManager::InitResidentSkin)
        .Method("InitAllBoxSkin", &InternalTrainManager::InitAllBoxSkin)
        .Method("ClearPolluteSkin", &InternalTrainManager::ClearPolluteSkin)
        .Method("ClearDungeonSkin", &InternalTrainManager::ClearDungeonSkin)
        .Method("ClearResidentSkin", &InternalTrainManager::ClearResidentSkin)
        .Method("ClearAllBoxSkin", &InternalTrainManager::ClearAllBoxSkin)
        .Method("SetSpeedEffect", &InternalTrainManager::SetSpeedEffect)
        .Method("SetBrakeEffect", &InternalTrainManager::SetBrakeEffect)
        .Method("SetSpotLightActive", &InternalTrainManager::SetSpotLightActive)
        .Static("SetObjActive", &InternalTrainManager::SetObjActive);
}

}  // namespace rail::train
