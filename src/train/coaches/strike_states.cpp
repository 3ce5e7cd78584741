/*
 * Decides whether the player's train can ram the event ahead, and carries out the attempt.
 * StrikeTrigger makes the decision on entry and moves on to Ready, Fail, NoUse or NoHave, which
 * inform the player through the scripts. StrikeStart speeds the train up and reports the impact
 * when the front coach reaches the event. Script calls may change the state at once, so the code
 * checks that its state is still current before it goes on.
 */
#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "engine/time/clock.h"
#include "records/strike_tag_fvo.h"
#include "records/train_camera_list_fvo.h"
#include "records/train_config_ca.h"
#include "records/train_level_event_ca.h"
#include "train/bodies/home_weapon.h"
#include "train/coaches/inner_states.h"
#include "train/events/event_ctrl.h"

namespace rail::train {
namespace {

// Ids of the tips' texts.
constexpr std::int32_t tooWeakTip = 80601983, tooWornTip = 80601502;
constexpr std::int32_t noRamTips[] = {80601501, 80601977};

class StrikeStateBase : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;

protected:
    // Changes the ram's machine; the train's own state is changed through Journey.
    void ChangeTo(StrikeState state) const { Owner.StrikeStateCtrl.ChangeState(state); }
    Fsm& StrikeBoard() const { return Owner.StrikeStateCtrl.CurrFsm; }
    bool IsRushing() const { return Journey.CurrTrainState() == TrainState::Rush; }
    const TrainLevelEventCA& EventRow() const {
        const auto* row = Board().GetData<TrainLevelEventCA*>(levelEventKeys.row);
        // States that need the event can't work without its row, so a missing one ends in an
        // exception and not in a null reference.
        if (row == nullptr) throw InvalidOperationException("there is no level event to ram");
        return *row;
    }
};

class StrikeNone final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
};

// Has no behaviour of its own, but must keep its place in Init.
class StrikeFinish final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
};

// Runs its first step on entry and the others at intervals of real time, until the train stands at the event.
class TimedStrikeState : public StrikeStateBase {
public:
    TimedStrikeState(InnerTrainCtrl& train, int stepCount) : StrikeStateBase(train), _stepCount(stepCount) {}
    void OnEnter() override {
        StrikeStateBase::OnEnter();
        _step = 0;
        NextStep();
    }
    void OnUpdate() override {
        // Comes before the timer, so no further step runs once the train stands at the event.
        if (Journey.CurrTrainState() == TrainState::Event) return ChangeTo(StrikeState::None);
        if (_step < _stepCount &&
            engine::Clock::Get().RealtimeSinceStartup() - _currTime > Journey.TrainCA->strikeTipCd) {
            NextStep();
        }
    }

private:
    virtual void RunStep(int step) = 0;
    void NextStep() {
        // The wait is counted from the previous step: with strikeTipCd 2, the steps run at about
        // 0, 2 and 4 seconds.
        _currTime = engine::Clock::Get().RealtimeSinceStartup();
        // _step is raised before RunStep begins and nothing is written afterwards, so a call that
        // enters the state anew isn't overwritten.
        RunStep(_step++);
    }

    const int _stepCount;
    int _step = 0;
    double _currTime = 0;
};

class StrikeReady final : public TimedStrikeState {
public:
    // The number of steps follows the array, so a step added there is run without further changes.
    explicit StrikeReady(InnerTrainCtrl& train) : TimedStrikeState(train, std::ssize(steps)) {}

private:
    static constexpr std::array steps{&LuaManager::TrainStrikeReadyStep1, &LuaManager::TrainStrikeReadyStep2,
                                      &LuaManager::TrainStrikeReadyStep3};

    void RunStep(int step) override {
        // Read once and kept, so the later steps don't depend on the row still being on the board.
        if (step == 0) _eventId = EventRow().id;
        InternalTrainManager::LogFsm("StrikeReady:执行步骤{0}", {step});
        (Lua().*steps[step])(_eventId, Owner.CurrInfo->lineId);
    }

    std::int32_t _eventId = 0;
};

class StrikeNoHave final : public TimedStrikeState {
public:
    explicit StrikeNoHave(InnerTrainCtrl& train) : TimedStrikeState(train, std::ssize(noRamTips)) {}

private:
    void RunStep(int step) override {
        InternalTrainManager::LogFsm("StrikeNoHave:执行步骤{0} :textId : {1}", {step, noRamTips[step]});
        // The last argument is true only for the final tip: with two tips, step 0 passes false and
        // step 1 true.
        Lua().OpenStrikeTip(noRamTips[step], nullptr, step + 1 == std::ssize(noRamTips));
    }
};

// The attempt: the train speeds up, and the scripts decide what the impact does. The view is distorted as in a rush.
class StrikeStart final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
    void OnEnter() override {
        StrikeStateBase::OnEnter();
        _isFinishing = false;
        Lua().TrainStrikeStart(EventRow().id, Owner.CurrInfo->lineId);
        // The scripts may already have ended the attempt, and the change to AddSpeed may do so
        // too, hence the second test below.
        if (IsCurrent()) {
            KeepMoving();
            Journey.ChangeState(TrainState::AddSpeed);
        }
        // During a rush the view belongs to the rush state, so this state neither starts, updates
        // nor ramps it out.
        if (IsCurrent() && !IsRushing()) StartView();
    }
    void OnUpdate() override {
        if (!IsRushing()) Journey.rushView.SetPostProcessVolume();
        OpenEvent* target = Journey.EventCtrl->LevelCtrl.Current();
        // With an event distance of 5, nothing happens while the front coach is 6 away; at 5 the
        // impact is reported. Without a current event the state just waits.
        if (_isFinishing || target == nullptr || !Owner.HasReached(target->event)) return;
        // Set before the script call, so that the impact is reported once per attempt, even if the
        // state lasts for more updates.
        _isFinishing = true;
        target->SetReported();
        Lua().TrainStrike(Owner.CurrInfo->targetId, target->event.id, std::abs(Owner.CurrSpeed() * Journey.SpeedRatio));
    }
    void OnLeave() override {
        StrikeStateBase::OnLeave();
        if (!IsRushing()) Journey.rushView.StartRampOut();
    }

private:
    // Asks about the ram's machine, since the train's own state changes during the attempt.
    bool IsCurrent() const { return Journey.CurrStrikeState() == StrikeState::Start; }
    // A train that brakes for the event or its arrival has no target speed, and would halt before the impact.
    void KeepMoving() const {
        constexpr float slowest = 1;
        // A target of 0 becomes the current speed, such as 12; a train that crawls at 0.3 gets 1
        // instead.
        if (!(Owner.TargetSpeed > 0)) Owner.TargetSpeed = std::max(Owner.CurrSpeed(), slowest);
    }
    void StartView() const {
        const TrainCameraListFVO& camera = Journey.CameraPreset();
        // The defaults go in first, so that the values of the camera preset replace them.
        Journey.rushView.SetDefalutValue(*Journey.TrainCA);
        Journey.rushView._isRushView = camera.isRushView;
        Journey.rushView._fieldViewBase = static_cast<float>(camera.fieldView);
        Journey.rushView.StartRampIn();
    }

    bool _isFinishing = false;
};

class StrikeFail final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
    void OnEnter() override {
        StrikeStateBase::OnEnter();
        const auto textId = StrikeBoard().GetData<std::int32_t>("FailId");
        // Removed once read, so that a later failure can't show the reason for this one.
        StrikeBoard().RemoveKey("FailId");
        Lua().OpenStrikeTip(textId != 0 ? textId : tooWornTip, nullptr, true);
    }
};

class StrikeNoUse final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
    void OnEnter() override {
        StrikeStateBase::OnEnter();
        Lua().TrainStrikeFail(EventRow().id, false);
    }
};

// Decides at once whether the event ahead can be rammed.
class StrikeTrigger final : public StrikeStateBase {
public:
    using StrikeStateBase::StrikeStateBase;
    void OnEnter() override {
        StrikeStateBase::OnEnter();
        const TrainLevelEventCA& event = EventRow();
        Lua().TrainStrikeDisTrigger(event.id);
        // Decides only if the script call above has left the state as it was.
        if (Journey.CurrStrikeState() == StrikeState::Trigger) ChangeTo(Decide(event));
    }

private:
    // The order sets which answer wins: an event that can't be rammed gives NoUse even without a
    // ram, and a missing or recycled ram gives NoHave before its event types are looked at.
    StrikeState Decide(const TrainLevelEventCA& event) const {
        if (!event.isStrike) return StrikeState::NoUse;
        const Ref<HomeStrike> ram = Owner.FirstTrain->IsHaveStrike() ? Owner.FirstTrain->Strike : nullptr;
        if (!ram || ram->isRecycled) return StrikeState::NoHave;
        if (std::ranges::count(ram->ca().hitEventType, event.tag, &StrikeTagFVO::id) == 0) return StrikeState::NoUse;
        const std::int32_t failId = TestStrength(event, ram->ca(), ram->Power());
        if (failId == 0) return StrikeState::Ready;
        // Must be on the board before the state changes, as StrikeFail reads it on entry.
        StrikeBoard().SetData("FailId", failId);
        return StrikeState::Fail;
    }

    // Returns the tip that says why the train would fail, or 0.
    std::int32_t TestStrength(const TrainLevelEventCA& event, const HomeStrikeCA& ram, float power) const {
        const float speed = Owner.TargetSpeed * Journey.SpeedRatio;
        // The extra speed of a rush helps to break through, but is left out here so that it
        // doesn't reduce the wear.
        const float ownSpeed = IsRushing() ? speed - Owner.RushSpeed * Journey.SpeedRatio : speed;
        const float durability = Lua().GetCurrentDurable();
        const Shared<engine::LuaTable> line = Lua().GetCA(Owner.CurrInfo->lineId, "HomeLineFactory");
        const float hp = RequireTable(line, "the road line").Get<float>("eventHpRatio") * static_cast<float>(event.hp);
        // With hp 100, a speed of 60 and a power of 50 make 110, which is enough; a speed of 40
        // would give tooWeakTip.
        if (speed + power < hp) return tooWeakTip;
        // Continuing with 110 against 100 and configWinPercent 0.2, the surplus is 0.1 and the
        // shortfall 0.8 - 0.1 = 0.7. A large surplus makes it negative, and the wear with it.
        const float shortfall = (1 - NumberColumn(ram, "configWinPercent")) - (ownSpeed + power - hp) / hp;
        const float wear = hp * NumberColumn(ram, "configNumMax") * NumberColumn(ram, "configNumPer") * shortfall;
        // With configNumMax 0.5 and configNumPer 0.4, the wear is 100 * 0.5 * 0.4 * 0.7 = 14. A
        // durability of 14 is too little, since it must exceed the wear; 15 passes.
        return durability <= wear ? tooWornTip : 0;
    }
};

}  // namespace

void StrikeStateCtrl::Init() {
    // The states need the members of InnerTrainCtrl, so this machine may only belong to a train of
    // that type.
    auto& train = static_cast<InnerTrainCtrl&>(Owner);
    // ChangeState passes the enumeration's number to the machine, so these lines must stay in the
    // order of StrikeState, or a change would enter the wrong state.
    CurrFsm.Add<StrikeNone>(train);
    CurrFsm.Add<StrikeReady>(train);
    CurrFsm.Add<StrikeStart>(train);
    CurrFsm.Add<StrikeFinish>(train);
    CurrFsm.Add<StrikeFail>(train);
    CurrFsm.Add<StrikeTrigger>(train);
    CurrFsm.Add<StrikeNoUse>(train);
    CurrFsm.Add<StrikeNoHave>(train);
    ChangeState(StrikeState::None);
}

}  // namespace rail::train
