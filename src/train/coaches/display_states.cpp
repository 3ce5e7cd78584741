/*
 * Moves the display train through its states: it gathers speed, runs, brakes for its stop point
 * and stands until the next entry replaces it. DisplayTrainCtrl fills in speeds, direction and
 * stop point before it changes to AddSpeed, because the states turn the rates into a step per
 * update when they are entered. AddSpeed and Running look for both the braking point and arrival,
 * while Stopping looks for arrival and its own speed.
 */
#include "records/train_config_ca.h"
#include "train/coaches/display_train_ctrl.h"

namespace rail::train {
namespace {

class DisplayTrainBase : public TrainBase<DisplayTrainCtrl> {
public:
    using TrainBase::TrainBase;

protected:
    void ChangeTo(DisplayTrainState state) const { Owner.StateCtrl.ChangeState(state); }

    // Braking starts only in the stop segment, once the braking distance reaches past StopPos in
    // the direction of travel. Forward with StopPos 500 and a braking distance of 45, position 455
    // is not yet due, since 500 < 500 fails, but 456 is.
    void CheckStop() const {
        const Train& head = *Owner.FirstTrain;
        if (head.PathIndex() != Owner.StopPathIndex) return;
        const float braking = Owner.DecelerationDistance();
        const bool isDue = head.Direction == Direction::Forward ? Owner.StopPos < head.Position() + braking
                                                                : head.Position() < Owner.StopPos + braking;
        if (isDue) ChangeTo(DisplayTrainState::Stopping);
    }
    void CheckArrival() const {
        if (Journey.TrainCA->trainTolerance >= Owner.RemainDistance()) ChangeTo(DisplayTrainState::Stop);
    }
};

class DisplayTrainNone final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
    void OnEnter() override { Owner.StateCtrl.CurrFsm.ClearParam(); }
};

class DisplayTrainWaiting final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
};

class DisplayTrainAddSpeed final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
    void OnEnter() override {
        DisplayTrainBase::OnEnter();
        _frameAcce = PerStep(Owner.SpeedAdd);
        if (!Owner.PlayerData) return InternalTrainManager::LogFsm("当前Owner.PlayerData 为空");
        InternalTrainManager::LogFsm("当前是{0}波次的展示列车 / 总波次{1}",
                                     {Owner.CurrLuaIndex, Owner.PlayerData->Length()});
    }
    void OnUpdate() override {
        if (AccelerateToTarget(Owner, _frameAcce)) return ChangeTo(DisplayTrainState::Running);
        // Both checks run, so a train already within the tolerance ends in Stop even if CheckStop
        // has just asked for Stopping.
        CheckStop();
        CheckArrival();
    }

private:
    float _frameAcce = 0;
};

class DisplayTrainRunning final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
    void OnUpdate() override {
        CheckStop();
        CheckArrival();
    }
};

class DisplayTrainStopping final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
    void OnEnter() override {
        DisplayTrainBase::OnEnter();
        Owner.TargetSpeed = 0;
        _frameAcce = PerStep(Owner.SpeedDec);
    }
    void OnUpdate() override {
        CheckArrival();
        const float speed = Owner.CurrSpeed();
        if (speed < Owner.TargetSpeed) return ChangeTo(DisplayTrainState::Stop);
        Owner.SetCurrSpeed(speed <= 0 ? 0 : speed - _frameAcce);
    }

private:
    float _frameAcce = 0;
};

class DisplayTrainStop final : public DisplayTrainBase {
public:
    using DisplayTrainBase::DisplayTrainBase;
    void OnEnter() override {
        DisplayTrainBase::OnEnter();
        // CheckArrival can lead here straight from AddSpeed or Running, so the train may still be
        // moving.
        Owner.SetCurrSpeed(0);
        Owner.TargetSpeed = 0;
    }
    // The controller's own update returns early in Stop, so the move to the next entry has to come
    // from here.
    void OnUpdate() override { Owner.AdvanceIfFarAway(); }
};

}  // namespace

void DisplayStateCtrl::Init() {
    // The cast holds because DisplayTrainCtrl constructs this object with itself as the owner.
    // None is entered only after the states have been added.
    auto& train = static_cast<DisplayTrainCtrl&>(Owner);
    CurrFsm.Add<DisplayTrainNone>(train);
    CurrFsm.Add<DisplayTrainStopping>(train);
    CurrFsm.Add<DisplayTrainStop>(train);
    CurrFsm.Add<DisplayTrainRunning>(train);
    CurrFsm.Add<DisplayTrainAddSpeed>(train);
    CurrFsm.Add<DisplayTrainWaiting>(train);
    ChangeState(DisplayTrainState::None);
}

}  // namespace rail::train
