#pragma once

#include <string_view>

#include "data/framework/product_use.h"
#include "train/coaches/train_base_ctrl.h"
#include "train/journey/fsm.h"

namespace rail::ui {
class Sound;
}

namespace rail::train {

// One state machine of a train. Its `Init` adds the states in the order of their enumeration.
class StateBaseCtrl : public CtrlBase<TrainBaseCtrl> {
public:
    using CtrlBase::CtrlBase;
    void OnUpdate() override { CurrFsm.OnUpdate(); }

    // For scripts: the machine's blackboard.
    void SetData(std::string_view key, Value data) { CurrFsm.SetData(key, std::move(data)); }
    Value GetData(std::string_view key) const { return CurrFsm.FindData(key); }
    void RemoveKey(std::string_view key) { CurrFsm.RemoveKey(key); }
    void ClearParam() { CurrFsm.ClearParam(); }

    Fsm CurrFsm;
};

template <class State>
class StateCtrlOf : public StateBaseCtrl {
public:
    using StateBaseCtrl::StateBaseCtrl;
    void Dispose() override { ChangeState(State::None); }

    // A train that has stopped never goes back to `Stopping`, even when forced.
    void ChangeState(State state, bool force = false) {
        if constexpr (requires { State::Stopping; }) {
            if (state == State::Stopping && CurrState() == State::Stop) return;
        }
        CurrFsm.ChangeState(static_cast<int>(state), force);
    }
    State CurrState() const { return static_cast<State>(std::max(CurrFsm.CurrStateType(), 0)); }
};

// The lines that a train's states write to the journey's log. {0} is the state, {1} its sound.
struct StateLogLines {
    std::string_view enter, leave;
};

// A state of a train. It may play a sound while it lasts, named by a column of the train configuration.
class TrainStateBase : public FsmState {
public:
    void OnEnter() override;
    void OnLeave() override;

protected:
    TrainStateBase(InternalTrainManager& journey, StateLogLines logLines, std::string_view soundName)
        : Journey(journey), _logLines(logLines), _soundName(soundName) {}

    static float PerStep(float ratePerSecond);

    InternalTrainManager& Journey;
    bool IsPlayMusic = true;

private:
    void StartSound();
    void Log(std::string_view line) const;

    StateLogLines _logLines;
    std::string_view _soundName;
    Ref<Object> _soundLife;  // a change of scene frees sounds, which a `ProductUse` doesn't notice
    ProductUse<ui::Sound> _sound;
};

template <class T>
class TrainBase : public TrainStateBase {
public:
    explicit TrainBase(T& owner, std::string_view soundName = "")
        : TrainStateBase(owner.Owner, T::logLines, soundName), Owner(owner) {}

protected:
    T& Owner;
};

// Takes one step towards the train's target speed. Returns true if it had reached it.
bool AccelerateToTarget(TrainBaseCtrl& train, float amount);

}  // namespace rail::train
