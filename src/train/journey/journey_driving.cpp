/*
 * Passes speeds, places and states on to the coach controllers and the event controller, which do
 * the actual moving. Each train has its own state machine, and the inner train has a second one
 * for strikes. Where a call sets data or a target speed along with a new state, it writes them
 * first and switches the state last. TargetSpeed, RushSpeed and ServerSpeed hold values already
 * divided by SpeedRatio, so code that writes them directly must divide too.
 */
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/coaches/trailer_train_ctrl.h"
#include "train/events/event_ctrl.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

void InternalTrainManager::ChangeBasicState(TrainState state, int pathIndex, float remainDis, float currSpeed,
                                            float targetSpeed) {
    HOT_PATCH(InternalTrainManager, ChangeBasicState, state, pathIndex, remainDis, currSpeed, targetSpeed);
    InnerTrainCtrl->SetTrainInfo(pathIndex, remainDis);
    SetInnerPathIndex(pathIndex);  // after the coaches, whose places its events depend on
    // If SpeedRatio were 10, a currSpeed of 50 would reach the coaches as 5.
    InnerTrainCtrl->SetCurrSpeed(currSpeed / SpeedRatio);
    InnerTrainCtrl->TargetSpeed = targetSpeed / SpeedRatio;
    // Comes last, so that the new state starts with its segment, remaining distance and both
    // speeds in place.
    InnerTrainCtrl->StateCtrl.ChangeState(state);
}

void InternalTrainManager::ChangeState(TrainState state, const Shared<Callable>& cb) {
    HOT_PATCH(InternalTrainManager, ChangeState, state, cb);
    // The callback is stored under the state's own text, so callbacks for different states don't
    // share a key. It has to be stored before the switch to be there when the state begins.
    // Without a callback, nothing is written and data already under that key stays.
    if (cb) InnerTrainCtrl->StateCtrl.CurrFsm.SetData(Format("{0}", state), cb);
    InnerTrainCtrl->StateCtrl.ChangeState(state);
}

void InternalTrainManager::SetData(const std::map<String, Value>& param) {
    HOT_PATCH(InternalTrainManager, SetData, param);
    // Only hands data to the inner train's state machine. The state itself doesn't change, so data
    // meant for the start of a state has to be set before ChangeState.
    for (const auto& [key, value] : param) InnerTrainCtrl->StateCtrl.CurrFsm.SetData(key, value);
}

void InternalTrainManager::ChangeDisplayState(DisplayTrainState state) {
    HOT_PATCH(InternalTrainManager, ChangeDisplayState, state);
    DisplayTrainCtrl->StateCtrl.ChangeState(state);
}

void InternalTrainManager::TrailerStart(TrailerTrainState state) {
    HOT_PATCH(InternalTrainManager, TrailerStart, state);
    TrailerTrainCtrl->StateCtrl.ChangeState(state);
}

void InternalTrainManager::ChangeStrikeState(StrikeState state) {
    HOT_PATCH(InternalTrainManager, ChangeStrikeState, state);
    InnerTrainCtrl->StrikeStateCtrl.ChangeState(state);
}

void InternalTrainManager::Drive(float targetSpeed) {
    HOT_PATCH(InternalTrainManager, Drive, targetSpeed);
    // Writes the field directly instead of calling SetTargetSpeed, which would drop the new speed
    // while the train is stopped, the very case in which it has to start.
    InnerTrainCtrl->TargetSpeed = targetSpeed / SpeedRatio;
    InnerTrainCtrl->StateCtrl.ChangeState(TrainState::AddSpeed);
}

void InternalTrainManager::Rush(float currSpeed, float targetSpeed, float rushTime, bool isRushView, float fieldView) {
    HOT_PATCH(InternalTrainManager, Rush, currSpeed, targetSpeed, rushTime, isRushView, fieldView);
    InnerStateCtrl& states = InnerTrainCtrl->StateCtrl;
    states.CurrFsm.SetData("rushTime", rushTime);
    states.CurrFsm.SetData("passTime", rushTime);
    // The view settings are in place before the switch below, so the Rush state can read them from
    // its start.
    rushView._isRushView = isRushView;
    rushView._fieldViewBase = fieldView;
    InnerTrainCtrl->TargetSpeed = targetSpeed / SpeedRatio;
    states.ChangeState(TrainState::Rush);
}

// Changes the target only while the train may follow it. In the five states listed, which stop the
// train or move it astern, the request is dropped and not kept for later.
void InternalTrainManager::SetTargetSpeed(float speed) {
    HOT_PATCH(InternalTrainManager, SetTargetSpeed, speed);
    switch (CurrTrainState()) {
        case TrainState::Stop:
        case TrainState::Stopping:
        case TrainState::Arrive:
        case TrainState::Arriving:
        case TrainState::Astern: return;
        default: InnerTrainCtrl->TargetSpeed = speed / SpeedRatio;
    }
}

void InternalTrainManager::SetServerSpeed(float speed) {
    HOT_PATCH(InternalTrainManager, SetServerSpeed, speed);
    // Kept on the journey itself. The inner train's target speed is not touched.
    ServerSpeed = speed / SpeedRatio;
}

void InternalTrainManager::SetRushSpeed(float speed) {
    HOT_PATCH(InternalTrainManager, SetRushSpeed, speed);
    InnerTrainCtrl->RushSpeed = speed / SpeedRatio;
}

void InternalTrainManager::SetSpeed(float speed) {
    HOT_PATCH(InternalTrainManager, SetSpeed, speed);
    InnerTrainCtrl->SetCurrSpeed(speed);
}

void InternalTrainManager::SetAccerlationRatio(float ratio) {
    HOT_PATCH(InternalTrainManager, SetAccerlationRatio, ratio);
    InnerTrainCtrl->AccelerationRatio = ratio;
}

float InternalTrainManager::GetAccerlationRatio() const { return InnerTrainCtrl->AccelerationRatio; }

void InternalTrainManager::UpdateTrainAcceleratedSpeed(bool isRush) {
    HOT_PATCH(InternalTrainManager, UpdateTrainAcceleratedSpeed, isRush);
    constexpr int acceleration = 1, deceleration = 2;
    _AcceleratedSpeedAdd = Lua().GetTrainAcceleratedSpeedChange(acceleration, isRush);
    _AcceleratedSpeedReduce = Lua().GetTrainAcceleratedSpeedChange(deceleration, isRush);
}

void InternalTrainManager::DeleteBoxByIndex(int index) {
    HOT_PATCH(InternalTrainManager, DeleteBoxByIndex, index);
    EventCtrl->BoxCtrl.DeleteBoxByIndex(index);
}

void InternalTrainManager::MaskAllEvent(bool isMask) {
    HOT_PATCH(InternalTrainManager, MaskAllEvent, isMask);
    EventCtrl->IsMaskEvent = isMask;
}

// Gives None while there is no inner train, so the state can be asked for before the coaches
// exist.
TrainState InternalTrainManager::CurrTrainState() const {
    return InnerTrainCtrl ? InnerTrainCtrl->StateCtrl.CurrState() : TrainState::None;
}

StrikeState InternalTrainManager::CurrStrikeState() const {
    return InnerTrainCtrl ? InnerTrainCtrl->StrikeStateCtrl.CurrState() : StrikeState::None;
}

// Only None and Arrive count as not running. A train in Stop, Stopping or Arriving is still
// running by this test.
bool InternalTrainManager::IsRunning() const {
    return CurrTrainState() != TrainState::None && CurrTrainState() != TrainState::Arrive;
}

}  // namespace rail::train
