#pragma once

#include <optional>

#include "core/lua/lua_manager.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail {
class CABase;
}

// The states of the player's train that have sources of their own, and their base. A state works out its change of
// speed per step when it is entered.
namespace rail::train {

class InnerTrainBase : public TrainBase<InnerTrainCtrl> {
public:
    using TrainBase::TrainBase;

protected:
    void ChangeTo(TrainState state) const { Owner.StateCtrl.ChangeState(state); }
    void CallAndRemove(std::string_view key) const;  // the script function that came with the change of state

    // A column that the scripts add to a table. Throws if it is missing.
    static float NumberColumn(const CABase& record, std::string_view column);
    Fsm& Board() const { return Owner.StateCtrl.CurrFsm; }
    LuaManager& Lua() const { return Journey.Lua(); }
    float BrakingPerStep() const { return PerStep(Owner.AccelerationRatio * Journey.SpeedReduce()); }
};

bool IsMainPanelOpen();  // it shows the scripts' reports, which wait for it

class TrainRush final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override;
    void OnUpdate() override;
    void OnLeave() override;

private:
    void StartEffects();
    void ReportProgress();
    void Finish();
    bool IsCurrent() const { return Owner.StateCtrl.CurrState() == TrainState::Rush; }

    float _delayTime = 0, _passTime = 0, _rushTime = 0;  // seconds; the first two count down
    float _frameAcce = 0, _frameDec = 0;
    bool _isDelayComplete = false;
    bool _isSwitching = false;  // the map was hidden, so the effects have to start again
};

class TrainEventing final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override;
    void OnUpdate() override;
    void OnLeave() override;

private:
    float _frameAcce = 0;
    std::optional<PathEvent> _currEvent;
};

class TrainEvent final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override;
    void OnLeave() override;
};

class TrainEventFinish final : public InnerTrainBase {
public:
    using InnerTrainBase::InnerTrainBase;
    void OnEnter() override;
};

}  // namespace rail::train
