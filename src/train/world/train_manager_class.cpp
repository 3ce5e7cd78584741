#include "base/registry/class_builder.h"
#include "resources/lod/free_camera.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/describe.h"
#include "train/environment/train_effect_manager.h"
#include "train/events/event_ctrl.h"
#include "train/world/train_manager.h"

namespace rail::train {
namespace {

// The object behind the facade that has the operations of `Part`.
template <class Part>
Part& PartOf(const TrainManager& facade) {
    InternalTrainManager& journey = *facade.InternalTrainManager;
    if constexpr (std::is_same_v<Part, EventCtrl>) {
        return *journey.EventCtrl;
    } else if constexpr (std::is_same_v<Part, ResidentClickLevelCtrl>) {
        return journey.EventCtrl->ResidentClickLevelCtrl;
    } else if constexpr (std::is_same_v<Part, DisplayTrainCtrl>) {
        return *journey.DisplayTrainCtrl;
    } else if constexpr (std::is_base_of_v<Part, InnerTrainCtrl>) {
        return *journey.InnerTrainCtrl;
    } else if constexpr (std::is_same_v<Part, FreeCamera>) {
        return *journey.FreeCamera;
    } else {
        return journey;
    }
}

template <auto member>
struct Forwarder;

template <class Part, class R, class... A, R (Part::*method)(A...)>
struct Forwarder<method> {
    static R Call(TrainManager& facade, A... arguments) { return (PartOf<Part>(facade).*method)(arguments...); }
};

template <class Part, class R, R (Part::*getter)() const>
struct Forwarder<getter> {
    static R Call(const TrainManager& facade) { return (PartOf<Part>(facade).*getter)(); }
};

template <class Part, class F, F Part::*field>
    requires std::is_object_v<F>
struct Forwarder<field> {
    static F Call(const TrainManager& facade) { return PartOf<Part>(facade).*field; }
};

// A member of the journey or of one of its controllers, as a member of the facade.
template <auto member>
constexpr auto forwarded = &Forwarder<member>::Call;

}  // namespace

void DescribeTrainManager(ClassRegistry& classes) {
    using Journey = InternalTrainManager;
    classes.Add<TrainManager, ManagerBase>("TrainManager")
        .ReadOnlyField("InternalTrainManager", &TrainManager::InternalTrainManager)
        .ReadOnlyField("PolluteList", &TrainManager::PolluteList)
        .Property("IsTestDisplay", &TrainManager::IsTestDisplay)
        .Method("StartInit", &TrainManager::StartInit)
        .Method("SetCameraFar", &TrainManager::SetCameraFar)
        .Method("SetProfileIsBloom", &TrainManager::SetProfileIsBloom)
        .Method("SetProfileAntiAliasing", &TrainManager::SetProfileAntiAliasing)
        .Method("SetHuoInternalCheLeight", &TrainManager::SetHuoInternalCheLeight)
        .Method("GetHomeLinePollutePathObj", &TrainManager::GetHomeLinePollutePathObj)
        .Method("CleanPolluteEffect", &TrainManager::CleanPolluteEffect)
        .Method("OnPolluteLoad", &TrainManager::OnPolluteLoad)
        .Method("SetHomeLinePolluteEffect", &TrainManager::SetHomeLinePolluteEffect)

        .Property("TrainCtrl", forwarded<&Journey::InnerTrainCtrl>)
        .Property("DisplayTrainCtrl", forwarded<&Journey::DisplayTrainCtrl>)
        .Property("FreeCamera", forwarded<&Journey::FreeCamera>)
        .Property("CurrTrainState", forwarded<&Journey::CurrTrainState>)
        .Property("CurrStrikeState", forwarded<&Journey::CurrStrikeState>)
        .Property("IsInTrainMap", forwarded<&Journey::IsInTrainMap>)
        .Property("IsRunning", forwarded<&Journey::IsRunning>)
        .Property("RemainDistance", forwarded<&InnerTrainCtrl::RemainDistance>)
        .Property("CurrSpeed", forwarded<&InnerTrainCtrl::CurrSpeed>)
        .Property("TargetSpeed", forwarded<&InnerTrainCtrl::TargetSpeed>)

        .Method("InitBasicEnv", forwarded<&Journey::InitBasicEnv>)
        .Method("SetAutoTrailerIds", forwarded<&Journey::SetAutoTrailerIds>)
        .Method("InitBasicDisplayTrainEnv", forwarded<&Journey::InitBasicDisplayTrainEnv>)
        .Method("NextPlayerDisplayTrainEnv", forwarded<&Journey::NextPlayerDisplayTrainEnv>)
        .Method("InitBasicTrailerTrain", forwarded<&Journey::InitBasicTrailerTrain>)
        .Method("SetPolluteData", forwarded<&Journey::SetPolluteData>)
        .Method("SetDungeonData", forwarded<&Journey::SetDungeonData>)
        .Method("SetResidentData", forwarded<&Journey::SetResidentData>)
        .Method("TravelOver", forwarded<&Journey::TravelOver>)
        .Method("TravelReset", forwarded<&Journey::TravelReset>)
        .Method("ChangeBasicState", forwarded<&Journey::ChangeBasicState>)
        .Method("ChangeState", forwarded<&Journey::ChangeState>, {Value()})
        .Method("SetData", forwarded<&Journey::SetData>)
        .Method("ChangeDisplayState", forwarded<&Journey::ChangeDisplayState>)
        .Method("ChangeStrikeState", forwarded<&Journey::ChangeStrikeState>)
        .Method("Drive", forwarded<&Journey::Drive>)
        .Method("Rush", forwarded<&Journey::Rush>)
        .Method("SetTargetSpeed", forwarded<&Journey::SetTargetSpeed>)
        .Method("SetSpeed", forwarded<&Journey::SetSpeed>)
        .Method("SetRushSpeed", forwarded<&Journey::SetRushSpeed>)
        .Method("SetServerSpeed", forwarded<&Journey::SetServerSpeed>)
        .Method("SetAccerlationRatio", forwarded<&Journey::SetAccerlationRatio>)
        .Method("UpdateTrainAcceleratedSpeed", forwarded<&Journey::UpdateTrainAcceleratedSpeed>)
        .Method("GetNextInfo", forwarded<&Journey::GetNextInfo>)
        .Method("MaskAllEvent", forwarded<&Journey::MaskAllEvent>)
        .Method("DeleteBoxByIndex", forwarded<&Journey::DeleteBoxByIndex>)
        .Method("InitTrainSkin", forwarded<&Journey::InitTrainSkin>)
        .Method("InitDisplayTrainSkin", forwarded<&Journey::InitDisplayTrainSkin>)
        .Method("InitPolluteSkin", forwarded<&Journey::InitPolluteSkin>)
        .Method("InitDungeonSkin", forwarded<&Journey::InitDungeonSkin>)
        .Method("InitAllSkin", forwarded<&Journey::InitAllSkin>)
        .Method("ClearTrainSkin", forwarded<&Journey::ClearTrainSkin>)
        .Method("ClearDisplayTrainSkin", forwarded<&Journey::ClearDisplayTrainSkin>)
        .Method("ClearAllSkin", forwarded<&Journey::ClearAllSkin>)
        .Method("SetLightingEffect", forwarded<&Journey::SetLightingEffect>)
        .Method("SetTrainMapDayTime", forwarded<&Journey::SetTrainMapDayTime>)
        .Method(
            "GetAccerlationRatio", +[](TrainManager& facade) { return PartOf<Journey>(facade).GetAccerlationRatio(); })
        .Method(
            "TrailerStart",
            +[](TrainManager& facade) { PartOf<Journey>(facade).TrailerStart(TrailerTrainState::AddSpeed); })

        .Method("LevelEventFinish", forwarded<&EventCtrl::LevelEventFinish>)
        .Method("LevelEventNotFinish", forwarded<&EventCtrl::LevelEventNotFinish>)
        .Method("LevelEventMaybeFinish", forwarded<&EventCtrl::LevelEventMaybeFinish>)
        .Method("NeedleEventFinish", forwarded<&EventCtrl::NeedleEventFinish>)
        .Method("DeleteClickEventByIndex", forwarded<&ResidentClickLevelCtrl::DeleteClickEventByIndex>)
        .Method("CloseEventIndexUI", forwarded<&ResidentClickLevelCtrl::CloseEventIndexUI>)
        .Method("DisposeDisplay", forwarded<&DisplayTrainCtrl::Dispose>)
        .Method("SetHuoOutSideCheLeight", forwarded<&InnerTrainCtrl::SetLight>)
        .Method("SetOutSideTrainBreakEffect", forwarded<&InnerTrainCtrl::SetBreakEffect>)
        .Method("SetCameraAngle", forwarded<&FreeCamera::SetCameraAngle>);
}

}  // namespace rail::train
