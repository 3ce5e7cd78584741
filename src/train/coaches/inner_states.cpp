/*
 * Holds most states of the player's train: starting, running, braking, arriving, and reversing
 * with its two closing states. On entry a state usually calls the base, which deals with its
 * sound, and works out its speed steps; its update then changes the speed step by step until it
 * asks for the next state. Scripts pass mute flags and callbacks through the state machine's
 * board, and these are used once. A script called from a state may change the state at once, so
 * code that follows such a call checks the current state where it matters.
 */
#include "train/coaches/inner_states.h"

#include <cmath>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "engine/time/clock.h"
#include "records/train_config_ca.h"
#include "ui/panels/ui_manager.h"

namespace rail::train {
namespace {

// Needs a first coach with a segment. The distance is given without a sign, so the scripts learn
// the side only from isAstern.
void ReportStop(const InnerTrainCtrl& train, bool isAstern) {
    const Train& head = *train.FirstTrain;
    train.Owner.Lua().TrainStop(head.CurrInfo->targetId, std::abs(head.TargetPosition - head.Position()), isAstern);
}

// Whether the scripts have asked for no stop sound, to put a train in place. The request holds for one entry.
bool TakeMuteRequest(Fsm& board) {
    const bool isSilent = board.GetData<bool>("IsNotPlayMusic");
    if (isSilent) board.SetData("IsNotPlayMusic", false);
    return isSilent;
}

class TrainNone final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override { Board().ClearParam(); }
};

class TrainStop final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        // Set before the base entry, which uses it for the sound; afterwards the request would
        // come too late.
        IsPlayMusic = !TakeMuteRequest(Board());
        InnerTrainBase::OnEnter();
        // Read before the next line clears it, as the report has to say how the train was moving
        // when it stopped.
        const bool wasAstern = Owner.IsAstern();
        Owner.SetControllerAsternState(false);
        Owner.Halt();
        ReportStop(Owner, wasAstern);
    }
};

class TrainRunning final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        _curTrainShakeTime = _trainShakeTime = static_cast<float>(Journey.TrainCA->trainShakeTime);
        InnerTrainBase::OnEnter();
        Owner.SetControllerAsternState(false);  // the scripts may resume a journey that was reversing
    }
    void OnUpdate() override {
        _curTrainShakeTime -= engine::Clock::Get().DeltaTime();
        Journey.rushView.ResertPostProcessVolume();
        if (_curTrainShakeTime < 0) {
            _curTrainShakeTime = _trainShakeTime;
            Owner.RandomShake();
        }
        // Running follows a target that changes meanwhile, but leaves differences up to 0.02
        // alone: 5.01 against 5.00 is not written.
        if (std::abs(Owner.CurrSpeed() - Owner.TargetSpeed) > 0.02f) Owner.SetCurrSpeed(Owner.TargetSpeed);
    }

private:
    float _curTrainShakeTime = 0, _trainShakeTime = 0;
};

class TrainArrive final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        IsPlayMusic = !TakeMuteRequest(Board());
        InnerTrainBase::OnEnter();
        Owner.Halt();
        _isTipWaiting = true;
        // Tries at once, so the tip opens on arrival if the main panel is open. Otherwise each
        // later update tries again.
        OnUpdate();
        // The tip's script may have ended the journey, or begun the next.
        if (Owner.StateCtrl.CurrState() != TrainState::Arrive || !Owner.LastTrain) return;
        // A train that is longer than the last segment stays as it stands.
        const int segment = Owner.LastTrain->PathIndex();
        // The coaches are set anew only when the first and last stand on the same segment.
        if (segment == Owner.FirstTrain->PathIndex()) Owner.SetTrainInfo(segment, 1);
    }
    void OnUpdate() override {
        if (!_isTipWaiting || !IsMainPanelOpen()) return;
        // Cleared before the call, so the tip opens once even if its script leads back into this
        // state.
        _isTipWaiting = false;
        Lua().OpenArriveTip();
    }

private:
    bool _isTipWaiting = false;
};

class TrainAddSpeed final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        InnerTrainBase::OnEnter();
        _frameDec = BrakingPerStep();
        _frameAcce = PerStep(Owner.AccelerationRatio * Journey.SpeedAdd());
        _isAstern = Owner.IsAstern();
    }
    void OnUpdate() override {
        // A reversing train first brakes to a halt and has its coaches turned round. Only then
        // does it gather speed forwards, within the same state.
        if (_isAstern) return StopReversing();
        if (AccelerateToTarget(Owner, _frameAcce)) ChangeTo(TrainState::Running);
    }

private:
    void StopReversing() {
        // The speed is positive in reverse too, so braking subtracts here as it does going
        // forward.
        if (Owner.CurrSpeed() > 0) return Owner.SetCurrSpeed(Owner.CurrSpeed() - _frameDec);
        Owner.SetCurrSpeed(0);
        _isAstern = false;
        Owner.SetControllerAsternState(false);
    }

    float _frameAcce = 0, _frameDec = 0;
    bool _isAstern = false;
};

// Brakes until the speed is below the target, then takes the target and changes to the next state.
class BrakingState : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        InnerTrainBase::OnEnter();
        _frameAcce = BrakingPerStep();
    }
    void OnUpdate() override {
        Journey.rushView.ResertPostProcessVolume();
        // The speed has to fall below the target, not just meet it. With target 2, speed 2.5 and a
        // step of 0.2 it goes 2.3, 2.1, 1.9; the next update sets exactly 2 and changes state.
        if (!(Owner.CurrSpeed() < Owner.TargetSpeed)) return Owner.SetCurrSpeed(Owner.CurrSpeed() - _frameAcce);
        Owner.SetCurrSpeed(Owner.TargetSpeed);
        ChangeTo(NextState());
    }
    void OnLeave() override {
        InnerTrainBase::OnLeave();
        Journey.SetBrakeEffect(false);
    }

private:
    virtual TrainState NextState() const = 0;

    float _frameAcce = 0;
};

class TrainReduceSpeed final : public BrakingState {
public:
    using BrakingState::BrakingState;
    void OnEnter() override {
        // A slowdown marked as coming from a rush has no brake sound. The key is removed so that
        // the next slowdown is heard again.
        IsPlayMusic = !Board().GetData<bool>("isRushReduce");
        Board().RemoveKey("isRushReduce");
        BrakingState::OnEnter();
        Journey.SetBrakeEffect(true);
        Journey.SetSpeedEffect(false);
        Journey.rushView.StartRampOut();
    }

private:
    // Asked when braking is over, so a target changed to zero on the way still leads to Stop.
    TrainState NextState() const override { return Owner.TargetSpeed != 0 ? TrainState::Running : TrainState::Stop; }
};

class TrainStopping final : public BrakingState {
public:
    using BrakingState::BrakingState;
    void OnEnter() override {
        BrakingState::OnEnter();
        Owner.TargetSpeed = 0;
        // Called after the target is zero, so the script's function finds the train already set to
        // stop, and a target it sets itself is not overwritten here.
        CallAndRemove("Stopping");
    }

private:
    TrainState NextState() const override { return TrainState::Stop; }
};

class TrainArriving final : public BrakingState {
public:
    using BrakingState::BrakingState;
    void OnEnter() override {
        BrakingState::OnEnter();
        Owner.KillRushTween();
        Owner.TargetSpeed = 0;
        Lua().TrainArriving();
    }

private:
    TrainState NextState() const override { return TrainState::Arrive; }
};

// Brakes if the train is moving, reverses the configured distance and brakes again. The coaches keep reversing until
// another state turns them round.
class TrainAstern final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        InnerTrainBase::OnEnter();
        CallAndRemove("Astern");
        // The script's function may have changed the state. Going on would then turn the coaches
        // round in a state that does not expect it.
        if (Owner.StateCtrl.CurrState() != TrainState::Astern) return;
        _reduceAcce = BrakingPerStep();
        _speedReverse = Journey.SpeedReverse;
        _isReduceSpeed = Owner.CurrSpeed() > 0;
        if (!_isReduceSpeed) StartReversing();
    }
    void OnUpdate() override {
        Journey.rushView.ResertPostProcessVolume();
        _isReduceSpeed ? Brake() : Reverse();
    }

private:
    void StartReversing() {
        _isReduceSpeed = false;
        // The distance left grows while the train reverses, so this start value lets Reverse work
        // out how far it has gone.
        _targetDistance = Owner.LastTrainRemainDistance();
        Owner.SetControllerAsternState(true);
    }
    void Brake() {
        if (Owner.CurrSpeed() > 0) return Owner.SetCurrSpeed(Owner.CurrSpeed() - _reduceAcce);
        Owner.SetCurrSpeed(0);
        StartReversing();
        // The halt before reversing happens inside this state and never passes through TrainStop,
        // so it is reported here.
        ReportStop(Owner, true);
    }
    void Reverse() {
        const float speed = Owner.CurrSpeed();
        const float toStart = std::abs(Owner.LastTrain->Position() - Owner.StartPosition);
        // On the first segment the way back is limited. Once the braking distance covers what is
        // left to the start, Backing takes over, however little has been reversed.
        if (Owner.FirstTrain->PathIndex() == 0 && BrakingDistance(speed, Journey.SpeedReduce()) >= toStart) {
            ChangeTo(TrainState::Backing);
        } else if (Owner.LastTrainRemainDistance() - _targetDistance <
                   static_cast<float>(Journey.TrainCA->disReverse)) {
            // Speeds up to the reverse speed; a step can overshoot once and is then corrected: 1.9
            // with a step of 0.2 and a limit of 2 gives 2.1, then 2. If reversing began with 300
            // left and disReverse is 50, this lasts until 350 are left.
            Owner.SetCurrSpeed(speed < _speedReverse ? speed + _reduceAcce : _speedReverse);
        } else if (speed < 0) {
            // The distance is done and braking has taken the speed below zero, so the train can
            // stop.
            ChangeTo(TrainState::Stop);
        } else {
            Owner.SetCurrSpeed(speed - _reduceAcce);
        }
    }

    float _reduceAcce = 0, _speedReverse = 0;
    float _targetDistance = 0;  // the last coach's remaining distance when it began to reverse
    bool _isReduceSpeed = false;
};

class TrainBacking final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        InnerTrainBase::OnEnter();
        Owner.SetControllerAsternState(true);
        _reduceAcce = BrakingPerStep();
        Lua().TrainBacking.CallIfBound();
    }
    void OnUpdate() override {
        // Changes state while the speed is still less than one step, so it is not taken below
        // zero: 0.3 with a step of 0.2 becomes 0.1, and then Back halts the train.
        if (Owner.CurrSpeed() < _reduceAcce) return ChangeTo(TrainState::Back);
        Owner.SetCurrSpeed(Owner.CurrSpeed() - _reduceAcce);
    }

private:
    float _reduceAcce = 0;
};

class TrainBack final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override {
        InnerTrainBase::OnEnter();
        Owner.Halt();
        Lua().TrainBack();
    }
};

}  // namespace

void InnerStateCtrl::Init() {
    // InnerTrainCtrl is the owner the states are written for. The second argument names the
    // state's sound; None, Event and EventFinish have none. The states are added before None is
    // entered.
    auto& train = static_cast<InnerTrainCtrl&>(Owner);
    CurrFsm.Add<TrainNone>(train);
    CurrFsm.Add<TrainStop>(train, "soundStop");
    CurrFsm.Add<TrainRunning>(train, "soundDrive");
    CurrFsm.Add<TrainArrive>(train, "soundStop");
    CurrFsm.Add<TrainEvent>(train);
    CurrFsm.Add<TrainAddSpeed>(train, "soundDrive");
    CurrFsm.Add<TrainReduceSpeed>(train, "soundBrake");
    CurrFsm.Add<TrainAstern>(train, "soundDrive");
    CurrFsm.Add<TrainRush>(train, "soundDrive");
    CurrFsm.Add<TrainStopping>(train, "soundBrake");
    CurrFsm.Add<TrainArriving>(train, "soundBrake");
    CurrFsm.Add<TrainEventing>(train, "soundBrake");
    CurrFsm.Add<TrainEventFinish>(train);
    CurrFsm.Add<TrainBack>(train, "soundStop");
    CurrFsm.Add<TrainBacking>(train, "soundBrake");
    ChangeState(TrainState::None);
}

// Removed first, so that the function can store another under the same key.
void InnerTrainBase::CallAndRemove(std::string_view key) const {
    // The local copy keeps the function alive after its key is removed.
    const auto callback = Board().GetData<Shared<Callable>>(key);
    Board().RemoveKey(key);
    if (callback) callback->Call({});
}

float InnerTrainBase::NumberColumn(const CABase& record, std::string_view column) {
    const Value value = record.GetValue(column);
    // A missing or non-numeric column raises an error that names the record and the column,
    // instead of passing on as zero.
    if (!value.IsNumber()) throw MissingKeyException(Format("{0} has no number {1}", record.DebugName(), column));
    return ToNumber<float>(value);
}

bool IsMainPanelOpen() {
    auto* panels = CBus::Instance().Find<ui::UIManager>();
    // Without a UI manager the panel counts as closed, so a waiting tip goes on waiting.
    return panels != nullptr && panels->IsPanelOpened("UI/MainUI/MainUI");
}

}  // namespace rail::train
