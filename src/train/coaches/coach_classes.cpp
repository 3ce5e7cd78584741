/*
 * Registers the coaches, their state controllers and the controllers of whole trains under fixed
 * names, so that they can be reached by name at run time. Each derived class is added after its
 * base where both are described here, and lists only what it adds to that base. A Field can be
 * written directly, a ReadOnlyField cannot, and a Property goes through functions, with a setter
 * only where a second one is given.
 */
#include "base/registry/class_builder.h"
#include "train/bodies/home_coach_skin.h"
#include "train/coaches/display_train.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/coaches/trailer_train_ctrl.h"
#include "train/describe.h"
#include "train/journey/member_object.h"

namespace rail::train {

void DescribeCoaches(ClassRegistry& classes) {
    // The function is handed over, not called, so the registry decides how and when it runs.
    classes.Include(DescribeJourney);
    // The registered name need not match the member: "Owner" stands for `Ctrl`. Position and Speed
    // have getters only and are changed through SetPosition and SetSpeed, whereas PathIndex takes
    // a setter and can be assigned. `StrikeId` and `StrikeUid` are plain fields, so writing them
    // runs none of the coach's methods and does not by itself touch `Strike`.
    classes.Add<Train, engine::Behaviour>("Dravn.Train")
        .ReadOnlyField("Controller", &Train::Controller)
        .ReadOnlyField("Owner", &Train::Ctrl)
        .ReadOnlyField("CurrInfo", &Train::CurrInfo)
        .ReadOnlyField("Direction", &Train::Direction)
        .ReadOnlyField("StartPosition", &Train::StartPosition)
        .ReadOnlyField("TargetPosition", &Train::TargetPosition)
        .ReadOnlyField("Index", &Train::Index)
        .ReadOnlyField("IsHaveSkin", &Train::IsHaveSkin)
        .ReadOnlyField("Skin", &Train::Skin)
        .ReadOnlyField("Strike", &Train::Strike)
        .Field("StrikeId", &Train::StrikeId)
        .Field("StrikeUid", &Train::StrikeUid)
        .Property("IsHaveStrike", &Train::IsHaveStrike)
        .Property("SkinId", &Train::SkinId)
        .Property("Spline", &Train::Spline)
        .Property("Position", &Train::Position)
        .Property("Speed", &Train::Speed)
        .Property("PathIndex", &Train::PathIndex, &Train::SetPathIndex)
        .Method("SetPosition", &Train::SetPosition)
        .Method("SetOffset", &Train::SetOffset)
        .Method("SetSpeed", &Train::SetSpeed)
        .Method("SetDirection", &Train::SetDirection)
        .Method("SetDirectionView", &Train::SetDirectionView)
        .Method("SwitchSpline", &Train::SwitchSpline)
        .Method("LoadSkin", &Train::LoadSkin)
        .Method("ClearSkin", &Train::ClearSkin)
        .Method("RandomShake", &Train::RandomShake);
    // Assigning IsAstern calls SetIsAstern, so whatever that setter does also happens for a write
    // made by name.
    classes.Add<InnerTrain, Train>("Dravn.InnerTrain")
        .Property("IsAstern", &InnerTrain::IsAstern, &InnerTrain::SetIsAstern);
    // `UI` is read-only: its content can be reached through it, but the member cannot be pointed
    // elsewhere by name.
    classes.Add<DisplayTrain, Train>("Dravn.DisplayTrain").ReadOnlyField("UI", &DisplayTrain::UI);
    // Adds no members, but the entry gives the class a name of its own and ties it to Train.
    classes.Add<TrailerTrain, Train>("Dravn.TrailerTrain");

    // SetData, GetData, RemoveKey and ClearParam are registered once here for the four state
    // controllers below, which name this class as their base. `CurrFsm` is exposed through
    // memberObject as a property without a setter, so it can be read but not replaced by name.
    classes.Add<StateBaseCtrl, Ctrl>("Dravn.StateBaseCtrl")
        .Property("CurrFsm", memberObject<&StateBaseCtrl::CurrFsm>)
        .Method("SetData", &StateBaseCtrl::SetData)
        .Method("GetData", &StateBaseCtrl::GetData)
        .Method("RemoveKey", &StateBaseCtrl::RemoveKey)
        .Method("ClearParam", &StateBaseCtrl::ClearParam);
    // A member pointer carries no default arguments, so the false that ChangeState falls back on
    // is given here. If the default in the class changes, this one has to be changed with it, as
    // in the three controllers that follow.
    classes.Add<InnerStateCtrl, StateBaseCtrl>("Dravn.InnerStateCtrl")
        .Property("CurrTrainState", &InnerStateCtrl::CurrState)
        .Method("ChangeState", &InnerStateCtrl::ChangeState, {false});
    // The current state is called CurrStrikeState here but CurrTrainState in the other three,
    // although the getter is CurrState in all of them. Code that handles the controllers alike
    // must allow for the two names.
    classes.Add<StrikeStateCtrl, StateBaseCtrl>("Dravn.StrikeStateCtrl")
        .Property("CurrStrikeState", &StrikeStateCtrl::CurrState)
        .Method("ChangeState", &StrikeStateCtrl::ChangeState, {false});
    classes.Add<DisplayStateCtrl, StateBaseCtrl>("Dravn.DisplayStateCtrl")
        .Property("CurrTrainState", &DisplayStateCtrl::CurrState)
        .Method("ChangeState", &DisplayStateCtrl::ChangeState, {false});
    classes.Add<TrailerStateCtrl, StateBaseCtrl>("Dravn.TrailerStateCtrl")
        .Property("CurrTrainState", &TrailerStateCtrl::CurrState)
        .Method("ChangeState", &TrailerStateCtrl::ChangeState, {false});

    // Holds what the three kinds of train have in common. `TargetSpeed` is a plain field, so a
    // write only stores the number, while a write to CurrSpeed goes through SetCurrSpeed. The
    // three distances come from getters and cannot be assigned. The list of coaches and its first
    // and last entries are read-only, so they cannot be replaced separately by name and fall out
    // of step.
    classes.Add<TrainBaseCtrl, Ctrl>("Dravn.TrainBaseCtrl")
        .ReadOnlyField("Trains", &TrainBaseCtrl::Trains)
        .ReadOnlyField("FirstTrain", &TrainBaseCtrl::FirstTrain)
        .ReadOnlyField("LastTrain", &TrainBaseCtrl::LastTrain)
        .ReadOnlyField("CarLength", &TrainBaseCtrl::CarLength)
        .ReadOnlyField("Length", &TrainBaseCtrl::Length)
        .ReadOnlyField("TrainTotalLength", &TrainBaseCtrl::TrainTotalLength)
        .ReadOnlyField("InnerIdx", &TrainBaseCtrl::InnerIdx)
        .ReadOnlyField("CurrInfo", &TrainBaseCtrl::CurrInfo)
        .ReadOnlyField("Direction", &TrainBaseCtrl::Direction)
        .ReadOnlyField("StartPosition", &TrainBaseCtrl::StartPosition)
        .ReadOnlyField("TargetPosition", &TrainBaseCtrl::TargetPosition)
        .Field("TargetSpeed", &TrainBaseCtrl::TargetSpeed)
        .Property("CurrSpeed", &TrainBaseCtrl::CurrSpeed, &TrainBaseCtrl::SetCurrSpeed)
        .Property("DecelerationDistance", &TrainBaseCtrl::DecelerationDistance)
        .Property("RemainDistance", &TrainBaseCtrl::RemainDistance)
        .Property("LastTrainRemainDistance", &TrainBaseCtrl::LastTrainRemainDistance)
        .Method("LoadTrainsBasic", &TrainBaseCtrl::LoadTrainsBasic)
        .Method("SetTrainInfo", &TrainBaseCtrl::SetTrainInfo)
        .Method("LoadTrainsSkin", &TrainBaseCtrl::LoadTrainsSkin)
        .Method("ClearSkin", &TrainBaseCtrl::ClearSkin)
        .Method("RandomShake", &TrainBaseCtrl::RandomShake)
        .Method("GetTrainByController", &TrainBaseCtrl::GetTrainByController);
    // This train has two state controllers, one for the train and one for the strike, and each is
    // read through its own property. The property StrikeStateCtrl shares its name with a class,
    // but the class is registered with a prefix, so the two names do not clash. The light and the
    // break effect are set and read through methods, while `SpotLight` itself is read-only.
    classes.Add<InnerTrainCtrl, TrainBaseCtrl>("Dravn.InnerTrainCtrl")
        .Property("StateCtrl", memberObject<&InnerTrainCtrl::StateCtrl>)
        .Property("StrikeStateCtrl", memberObject<&InnerTrainCtrl::StrikeStateCtrl>)
        .Field("AccelerationRatio", &InnerTrainCtrl::AccelerationRatio)
        .Field("RushSpeed", &InnerTrainCtrl::RushSpeed)
        .ReadOnlyField("SpotLight", &InnerTrainCtrl::SpotLight)
        .Method("LoadStrikeBasic", &InnerTrainCtrl::LoadStrikeBasic)
        .Method("SetControllerAsternState", &InnerTrainCtrl::SetControllerAsternState)
        .Method("KillRushTween", &InnerTrainCtrl::KillRushTween)
        .Method("SetLight", &InnerTrainCtrl::SetLight)
        .Method("SetBreakEffect", &InnerTrainCtrl::SetBreakEffect)
        .Method("GetLight", &InnerTrainCtrl::GetLight)
        .Method("GetBreakEffect", &InnerTrainCtrl::GetBreakEffect)
        .Method("ClearTrailerTrain", &InnerTrainCtrl::ClearTrailerTrain)
        .Method("ClearInnerTrain", &InnerTrainCtrl::ClearInnerTrain);
    // Most of what this class adds is writable fields, which are stored as given without a call
    // into the controller. Whoever sets several that belong together, such as `StopPathIndex` and
    // `StopPos`, has to write each of them. RealRemainTargetDistance is worked out by its getter
    // and cannot be set.
    classes.Add<DisplayTrainCtrl, TrainBaseCtrl>("Dravn.DisplayTrainCtrl")
        .Property("StateCtrl", memberObject<&DisplayTrainCtrl::StateCtrl>)
        .Field("PlayerData", &DisplayTrainCtrl::PlayerData)
        .Field("CurrLuaIndex", &DisplayTrainCtrl::CurrLuaIndex)
        .Field("IsPlayer", &DisplayTrainCtrl::IsPlayer)
        .Field("Title", &DisplayTrainCtrl::Title)
        .Field("IsSameDirection", &DisplayTrainCtrl::IsSameDirection)
        .Field("SpeedAdd", &DisplayTrainCtrl::SpeedAdd)
        .Field("SpeedDec", &DisplayTrainCtrl::SpeedDec)
        .Field("TriggerPos", &DisplayTrainCtrl::TriggerPos)
        .Field("StopPathIndex", &DisplayTrainCtrl::StopPathIndex)
        .Field("StopPos", &DisplayTrainCtrl::StopPos)
        .Field("RandomTrainDisBirth", &DisplayTrainCtrl::RandomTrainDisBirth)
        .Field("RandomTrainDisDestroy", &DisplayTrainCtrl::RandomTrainDisDestroy)
        .Property("RealRemainTargetDistance", &DisplayTrainCtrl::RealRemainTargetDistance)
        .Method("InitBasicDisplayTrainEnv", &DisplayTrainCtrl::InitBasicDisplayTrainEnv)
        .Method("NextPlayerEnv", &DisplayTrainCtrl::NextPlayerEnv)
        .Method("ClearBefore", &DisplayTrainCtrl::ClearBefore)
        .Method("TravelReset", &DisplayTrainCtrl::TravelReset);
    // `SpeedAdd` and `SpeedDec` are registered here and for DisplayTrainCtrl separately, not in
    // TrainBaseCtrl, so code that holds just any train controller cannot count on them.
    classes.Add<TrailerTrainCtrl, TrainBaseCtrl>("Dravn.TrailerTrainCtrl")
        .Property("StateCtrl", memberObject<&TrailerTrainCtrl::StateCtrl>)
        .Field("SpeedAdd", &TrailerTrainCtrl::SpeedAdd)
        .Field("SpeedDec", &TrailerTrainCtrl::SpeedDec);
}

}  // namespace rail::train
