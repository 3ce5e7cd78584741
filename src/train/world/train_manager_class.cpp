/*
 * Builds the script-facing description of TrainManager, mostly from member pointers instead of
 * handwritten wrappers. `forwarded` picks a Forwarder specialization by the kind of member, and
 * PartOf finds the target object by the class that the member belongs to. A script call on the
 * facade thus reaches the journey or one of its controllers. The lookup is repeated on each call,
 * so a controller that the journey has replaced is picked up without describing the class again.
 */
#include "base/registry/class_builder.h"
#include "resources/lod/free_camera.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/describe.h"
#include "train/environment/train_effect_manager.h"
#include "train/events/event_ctrl.h"
#include "train/journey/journey_operations.h"
#include "train/world/train_manager.h"

namespace rail::train {
namespace {

// The object behind the facade that has the operations of `Part`.
template <class Part>
Part& PartOf(const TrainManager& facade) {
    // Dereferenced without a check, like the controllers below: a forwarded row may be used only
    // while the journey and the controller it targets exist.
    InternalTrainManager& journey = *facade.InternalTrainManager;
    if constexpr (std::is_same_v<Part, EventCtrl>) {
        return *journey.EventCtrl;
    } else if constexpr (std::is_same_v<Part, ResidentClickLevelCtrl>) {
        return journey.EventCtrl->ResidentClickLevelCtrl;
    } else if constexpr (std::is_same_v<Part, DisplayTrainCtrl>) {
        return *journey.DisplayTrainCtrl;
    } else if constexpr (std::is_base_of_v<Part, InnerTrainCtrl>) {
        // A base of InnerTrainCtrl matches too, because a pointer to an inherited member has the
        // type of the class that declares it. A base shared with the journey would also end up
        // here.
        return *journey.InnerTrainCtrl;
    } else if constexpr (std::is_same_v<Part, FreeCamera>) {
        return *journey.FreeCamera;
    } else {
        return journey;
    }
}

// Left undefined, so a kind of member that no specialization covers, such as a const method with
// arguments, fails to compile.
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

// The constraint is needed because `F Part::*` also matches methods, with F as a function type.
// The value is returned as a copy, so assigning to the result doesn't change the journey.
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
    auto facadeRows = classes.Add<TrainManager, ManagerBase>("TrainManager");
    // Takes the template itself, so the shared list of journey operations is wrapped by the same
    // Forwarder as the rows below.
    AddJourneyOperations<Forwarder>(facadeRows);
    // Script names may differ from the members: "TrainCtrl" copies the journey's InnerTrainCtrl
    // reference, while "SetHuoOutSideCheLeight" dereferences it and calls SetLight. The two
    // lambdas call the journey directly, and "TrailerStart" fixes the state to AddSpeed, so
    // scripts pass no argument.
    facadeRows.ReadOnlyField("InternalTrainManager", &TrainManager::InternalTrainManager)
        .ReadOnlyField("PolluteList", &TrainManager::PolluteList)
        .Property("IsTestDisplay", &TrainManager::IsTestDisplay)
        .Method("StartInit", &TrainManager::StartInit)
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
