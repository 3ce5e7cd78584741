#pragma once

#include "train/journey/ctrl_base.h"
#include "train/journey/fsm.h"
#include "train/journey/train_states.h"

namespace rail::engine {
class Animator;
}

namespace rail::train {

class TrainBaseEvent;

// Animates a route event's model. While `Play` runs, the camera may follow the model and input may be blocked.
class TrainEventAnimCtrl final : public CtrlBase<TrainBaseEvent> {
public:
    using CtrlBase::CtrlBase;
    void Init() override;
    void OnUpdate() override { CurrFsm.OnUpdate(); }
    void Destroy() override;

    void SetAnimator(engine::Animator* anim);
    void ChangeState(TrainEventState state, bool force = false);  // does nothing after `Destroy`
    TrainEventState CurrState() const;

    Fsm CurrFsm;

private:
    bool IsAlive() const { return CurrFsm.GetState(0) != nullptr; }
};

}  // namespace rail::train
