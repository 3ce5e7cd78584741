/*
 * Moves a trailer train up to the player's last coach and stops it close behind. Each update first
 * measures the gap between the two facing coaches, which may switch the train to braking or to a
 * full stop, and then lets the current state adjust the speed. The states keep the speed and its
 * target on the controller, so whatever sets them there is seen by the next state too. `Init` has
 * to run before the first update, because it creates the states.
 */
#include "train/coaches/trailer_train_ctrl.h"

#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/home_coach_skin_ca.h"
#include "records/train_config_ca.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail::train {
namespace {

using TrailerTrainBase = TrainBase<TrailerTrainCtrl>;

class TrailerTrainNone final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
};

class TrailerTrainWaiting final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
};

class TrailerTrainRunning final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
};

class TrailerTrainAddSpeed final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
    void OnEnter() override {
        TrailerTrainBase::OnEnter();
        // Worked out on each entry, because `SpeedAdd` is a public field that may change after the
        // states are created.
        _frameAcce = PerStep(Owner.SpeedAdd);
    }
    void OnUpdate() override {
        if (AccelerateToTarget(Owner, _frameAcce)) Owner.StateCtrl.ChangeState(TrailerTrainState::Running);
    }

private:
    float _frameAcce = 0;
};

class TrailerTrainStopping final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
    void OnUpdate() override { Owner.SetCurrSpeed(Owner.CurrSpeed() <= 0 ? 0 : Owner.CurrSpeed() - _frameAcce); }

private:
    const float _frameAcce = PerStep(Journey.SpeedReduce());  // the player's base rate, without later extras
};

class TrailerTrainStop final : public TrailerTrainBase {
public:
    using TrailerTrainBase::TrailerTrainBase;
    void OnEnter() override {
        TrailerTrainBase::OnEnter();
        Owner.SetCurrSpeed(0);
        Owner.TargetSpeed = 0;
        // `TrailerTrainCtrl::OnUpdate` returns early in this state, so the scripts are told once
        // for each entry.
        Journey.Lua().TrainTrailerStop();
    }
};

template <class Number>
Number HalfLength(const Train& coach, const TrainConfigCA& config) {
    // A size of 10 at a scale of 0.5 gives 2.5.
    return static_cast<Number>(coach.SkinRecord().skinSize) * Number(0.5) * static_cast<Number>(config.trainScale);
}

}  // namespace

void TrailerStateCtrl::Init() {
    auto& train = static_cast<TrailerTrainCtrl&>(Owner);
    CurrFsm.Add<TrailerTrainNone>(train);
    CurrFsm.Add<TrailerTrainStopping>(train);
    CurrFsm.Add<TrailerTrainStop>(train);
    CurrFsm.Add<TrailerTrainRunning>(train);
    CurrFsm.Add<TrailerTrainAddSpeed>(train);
    CurrFsm.Add<TrailerTrainWaiting>(train);
    ChangeState(TrailerTrainState::None);
}

TrailerTrainCtrl::TrailerTrainCtrl(InternalTrainManager& journey)
    : TrainBaseCtrl(journey, "TrailerTrain", ClassIn(slotOf<TrailerTrain>)) {}

void TrailerTrainCtrl::OnUpdate() {
    HOT_PATCH(TrailerTrainCtrl, OnUpdate);
    const TrailerTrainState state = StateCtrl.CurrState();
    if (state == TrailerTrainState::None || state == TrailerTrainState::Stop) return;
    if (const Train* ahead = Owner.InnerTrainCtrl->LastTrain.Get(); ahead != nullptr && FirstTrain) WatchGap(*ahead);
    StateCtrl.OnUpdate();
}

void TrailerTrainCtrl::WatchGap(const Train& ahead) {
    const TrainConfigCA& config = *Owner.TrainCA;
    const float gap = GapTo(ahead);
    // The gap runs from centre to centre, so half of each facing coach belongs to it. With a
    // tolerance of 1 and halves of 2.5 and 2, the train stops once the gap is below 5.5.
    const double closedUp =
        config.trainTolerance + HalfLength<double>(ahead, config) + HalfLength<double>(*FirstTrain, config);
    // It stays on its segment, so at the end of that it is as close as it gets.
    if (closedUp > gap || FirstTrain->Position() == FirstTrain->TargetPosition) {
        StateCtrl.ChangeState(TrailerTrainState::Stop);
    } else if (ahead.Spline() == FirstTrain->Spline() && DecelerationDistance() > gap) {
        // With `SpeedDec` at 0 the braking distance is NaN and this branch isn't taken.
        StateCtrl.ChangeState(TrailerTrainState::Stopping);
    }
}

float TrailerTrainCtrl::GapTo(const Train& ahead) const {
    if (ahead.PathIndex() == FirstTrain->PathIndex()) return std::abs(ahead.Position() - FirstTrain->Position());
    // Positions on different segments have no common origin, so the distances to the route's end
    // are compared: 130 and 100 left make a gap of 30.
    return std::abs(RemainDistance() - Owner.InnerTrainCtrl->LastTrainRemainDistance());
}

float TrailerTrainCtrl::DecelerationDistance() const {
    // Needs both facing coaches, which `OnUpdate` checks before it calls `WatchGap`. Speed 10 at a
    // rate of 2 takes 25 to brake; halves of 2.5 and 2 make that 29.5.
    return BrakingDistance(CurrSpeed(), SpeedDec) +
           HalfLength<float>(*Owner.InnerTrainCtrl->LastTrain, *Owner.TrainCA) +
           HalfLength<float>(*FirstTrain, *Owner.TrainCA);
}

}  // namespace rail::train
