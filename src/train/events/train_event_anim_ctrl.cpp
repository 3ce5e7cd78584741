/*
 * Plays a route event's clips through a small state machine. SetAnimator stores the animator in
 * the machine's data, and Stand and Play fetch it on entry, so it has to be set before they are
 * entered. Play may also hold a camera trace and an input mask, which it gives back when the clip
 * ends, when the state is left or when it is destroyed.
 */
#include "train/events/train_event_anim_ctrl.h"

#include "core/bus/cbus.h"
#include "resources/lod/free_camera.h"
#include "train/events/train_base_event.h"
#include "train/journey/internal_train_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::train {
namespace {

constexpr const char* inputMaskPanel = "UI/Common/CommonMask";

class TrainEventBase : public FsmState {
public:
    explicit TrainEventBase(TrainBaseEvent& owner) : Owner(owner) {}

protected:
    Ref<engine::Animator> PlayState(const String& name) const {
        const auto animator = Owner.AnimCtrl()->CurrFsm.GetData<Ref<engine::Animator>>("Anim");
        // Without an animator nothing is played, and the caller can tell by the null result.
        if (animator) animator->Play(name);
        return animator;
    }

    TrainBaseEvent& Owner;
};

// Overrides nothing, so entering it leaves the model's current clip alone.
class TrainEventNone final : public TrainEventBase {
public:
    using TrainEventBase::TrainEventBase;
};

class TrainEventStand final : public TrainEventBase {
public:
    using TrainEventBase::TrainEventBase;
    void OnEnter() override { PlayState(Owner.ca().animNameStand); }
};

class TrainEventPlay final : public TrainEventBase {
public:
    using TrainEventBase::TrainEventBase;
    void OnEnter() override {
        _anim = PlayState(Owner.ca().animNamePlay);
        if (!_anim) return;  // no clip would ever end the mask
        // The trace is optional: with no journey or camera the clip still plays.
        if (FreeCamera* camera = Owner.ca().isCamera ? MapCamera() : nullptr) {
            // The camera follows the model's first child, so a model used with isCamera needs one.
            camera->BeginTrace(Owner.GetChild().GetChild(0));
        }
        if (Owner.ca().isUnClick) CBus::Instance().Get<ui::UIManager>().Open(inputMaskPanel);
    }
    void OnUpdate() override {
        if (!_anim) return;
        const engine::Animator::StateInfo state = _anim->CurrentState(0);
        // A normalized time of 1 means played through once; 0.5 is halfway. The name test keeps
        // the finished time of another animator state from counting as the end of this clip.
        if (state.normalizedTime < 1 || !state.IsName(Owner.ca().animNamePlay)) return;
        // Null makes later updates return at once, so the release below is not repeated in each
        // step.
        _anim = nullptr;
        // This gives back mask and camera but does not change the state. The machine is still in
        // Play and may call OnLeave again, so that must bear repetition.
        OnLeave();
    }
    void OnLeave() override {
        // Only what the record asks for is released, so that another user's mask or trace is left
        // alone.
        if (Owner.ca().isUnClick) CloseMask();
        if (Owner.ca().isCamera) StopTrace();
    }
    void OnDestroy() override {
        // Here both are released whatever the record says.
        CloseMask();
        StopTrace();
    }

private:
    FreeCamera* MapCamera() const {
        // FindJourney may return null, whereas Journey would dereference it; this also runs during
        // teardown.
        const InternalTrainManager* journey = Owner.FindJourney();
        return journey != nullptr ? journey->FreeCamera.Get() : nullptr;
    }
    void StopTrace() const {
        if (FreeCamera* camera = MapCamera()) camera->StopTrace();
    }
    static void CloseMask() {
        if (auto* panels = CBus::Instance().Find<ui::UIManager>()) panels->CloseTip(inputMaskPanel);
    }

    Ref<engine::Animator> _anim;  // null once the clip has played
};

}  // namespace

void TrainEventAnimCtrl::Init() {
    // The states are added without a number but selected by enum value, so keep this order in line
    // with TrainEventState.
    CurrFsm.Add<TrainEventNone>(Owner);
    CurrFsm.Add<TrainEventStand>(Owner);
    CurrFsm.Add<TrainEventPlay>(Owner);
    // This has to follow the additions, since ChangeState does nothing while state 0 is absent.
    ChangeState(TrainEventState::None);
}

void TrainEventAnimCtrl::Destroy() { CurrFsm.Dispose(); }

void TrainEventAnimCtrl::SetAnimator(engine::Animator* anim) { CurrFsm.SetData("Anim", anim); }

void TrainEventAnimCtrl::ChangeState(TrainEventState state, bool force) {
    if (IsAlive()) CurrFsm.ChangeState(static_cast<int>(state), force);
}

TrainEventState TrainEventAnimCtrl::CurrState() const {
    // After Destroy the machine has no current state to ask, so None is reported.
    return IsAlive() ? static_cast<TrainEventState>(CurrFsm.CurrStateType()) : TrainEventState::None;
}

}  // namespace rail::train
