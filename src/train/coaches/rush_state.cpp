/*
 * Runs a rush: a delay, then a timed burst towards the target speed with camera shake, speed
 * effects and a distorted view. The times come from the state machine's board, so they must be
 * there before the state is entered. OnUpdate counts the delay down first, starts the effects
 * once, and then changes the speed and reports progress until the time is up. OnLeave takes the
 * effects back.
 */
#include <cmath>

#include "engine/time/clock.h"
#include "records/train_config_ca.h"
#include "resources/lod/free_camera.h"
#include "train/coaches/inner_states.h"

namespace rail::train {

void TrainRush::OnEnter() {
    InnerTrainBase::OnEnter();
    Owner.SetControllerAsternState(false);
    Lua().TrainRushEnter();
    if (!IsCurrent()) return;
    const float boost = NumberColumn(*Journey.TrainCA, "accelerationRatio");
    _frameAcce = PerStep(Owner.AccelerationRatio * Journey.SpeedAdd() * boost);
    _frameDec = BrakingPerStep();
    _rushTime = Board().GetData<float>("rushTime");
    // Holds the time that is left, not the time gone by: OnUpdate counts it down.
    _passTime = Board().GetData<float>("passTime");
    _delayTime = static_cast<float>(Journey.TrainCA->rushDelay);
    _isDelayComplete = _isSwitching = false;
    Journey.rushView.StartRampIn();
}

// The scripts may end the rush from any of their calls; the step then ends too.
void TrainRush::OnUpdate() {
    const float stepTime = engine::Clock::Get().fixedDeltaTime;
    // Remembers that the train map was left, so that ReportProgress starts the effects again,
    // once, on the return.
    if (!Journey.IsInTrainMap) _isSwitching = true;
    if (_delayTime > 0) {
        _delayTime -= stepTime;
        Journey.rushView.SetPostProcessVolume();
        return;
    }
    if (!_isDelayComplete) {
        _isDelayComplete = true;
        StartEffects();
        Lua().TrainRushDelayComplete();
        if (!IsCurrent()) return;
    }
    const float speed = Owner.CurrSpeed();
    // The band of 0.1 stops the speed from hunting around its target; Finish removes the small
    // difference that may remain.
    if (std::abs(speed - Owner.TargetSpeed) > 0.1f) {
        Owner.SetCurrSpeed(speed < Owner.TargetSpeed ? speed + _frameAcce : speed - _frameDec);
    }
    if (_passTime > 0) ReportProgress();
    _passTime -= stepTime;
    // With 0.5 left and steps of 0.25, progress is reported at 0.5 and 0.25; the third step starts
    // at 0, reports nothing and finishes.
    if (_passTime < 0 && IsCurrent()) Finish();
}

void TrainRush::StartEffects() {
    if (Journey.FreeCamera) Journey.FreeCamera->Shake(0.5f, 1, 0.5f, 0);
    Journey.SetSpeedEffect(true);
    Journey.SetBrakeEffect(false);
    Journey.rushView.StartRampIn();
    Lua().TrainRushEffectShow(true);
}

void TrainRush::ReportProgress() {
    Lua().TrainRush(_passTime, _rushTime);
    if (!IsCurrent() || !Journey.IsInTrainMap) return;
    if (std::exchange(_isSwitching, false)) StartEffects();
    Journey.rushView.SetPostProcessVolume();
}

void TrainRush::Finish() {
    // A train that is still too fast brakes in ReduceSpeed, which finds the flag on the board.
    // Otherwise the speed is set exactly.
    if (Owner.CurrSpeed() > Owner.TargetSpeed) {
        Board().SetData("isRushReduce", true);
        ChangeTo(TrainState::ReduceSpeed);
    } else {
        Owner.SetCurrSpeed(Owner.TargetSpeed);
        ChangeTo(TrainState::Running);
    }
}

void TrainRush::OnLeave() {
    InnerTrainBase::OnLeave();
    Lua().TrainRush(0, _rushTime);
    Journey.SetSpeedEffect(false);
    Journey.rushView.StartRampOut();
    Journey.rushView.ResertPostProcessVolume();
    Lua().TrainRushLeave();
    Lua().TrainRushEffectShow(false);
}

}  // namespace rail::train
