/*
 * Plays animator states for a panel and reports their end. For the panel's own animator, the
 * state's name and callback are stored, and a later check compares them with the animator's
 * current state. For the animator of a part, the callback goes to the `UIAnimator` beside it
 * instead. The panel's own path holds one awaited state, so a new request replaces the pending
 * callback without calling it.
 */
#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/animation/animator.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/panel_parts.h"

namespace rail::ui {

using engine::Animator;

namespace {

Animator& AnimatorOfPart(const engine::Component& part, std::string_view state) {
    auto* animator = part.GetComponent<Animator>();
    if (animator == nullptr)
        throw NullReferenceException(Format("{0} can't play {1}: it has no animator", part.Owner().name, state));
    return *animator;
}

}  // namespace

void LuaBehaviour::PlayAnim(const String& name, Callback onComplete, float speed) {
    HOT_PATCH(LuaBehaviour, PlayAnim, name, onComplete, speed);
    // Without an animator the callback is dropped, not called, so a caller must not wait for it.
    // An animator without a controller is different: there the callback runs at once.
    if (!_animator) return;
    if (!_animator->HasController()) {
        engine::Log::Warning(
            Format("{0}的animator：{1}没有runtimeAnimatorController：{2}，请检查程序或者素材，已跳过动画直接执行回调",
                   panelName(), name, animatorControllerPath));
        if (onComplete) onComplete();
        return;
    }
    // The speed stays on the animator. After `PlayAnim` at speed 2, `PlayAnimOnce` also runs at 2
    // unless something resets it.
    _animator->speed = speed;
    AwaitState(name, std::move(onComplete));
    _animator->Play(name);
}

void LuaBehaviour::PlayAnimOnce(const String& name, Callback onComplete) {
    HOT_PATCH(LuaBehaviour, PlayAnimOnce, name, onComplete);
    if (!_animator) return;
    AwaitState(name, std::move(onComplete));
    _animator->Play(name, 0, 0);
}

void LuaBehaviour::AwaitState(const String& name, Callback onComplete) {
    _animator->SetEnabled(true);
    _animatorName = name;
    _animatorCompleteCallBack = std::move(onComplete);
    IsPlayAnimator = true;
}

void LuaBehaviour::CheckAwaitedState() {
    if (!IsPlayAnimator || !_animator) return;
    const Animator::StateInfo state = _animator->CurrentState();
    // A normalized time of 1 is one full pass: 0.5 keeps waiting, 1.2 counts as done. The name is
    // compared too, because the animator may still report an earlier state that has already passed
    // 1.
    if (state.normalizedTime < 1 || !state.IsName(_animatorName)) return;
    // Cleared before the callback, which may start another state and set the flag again.
    IsPlayAnimator = false;
    if (const Callback callback = _animatorCompleteCallBack) callback();  // a copy: it may play the next state
}

void LuaBehaviour::SelectPlayAnim(UIBase& uiBase, const String& name, Callback onComplete) {
    HOT_PATCH(LuaBehaviour, SelectPlayAnim, uiBase, name, onComplete);
    Animator& animator = AnimatorOfPart(uiBase, name);
    if (animator.HasController()) return PlayOnPart(animator, name, std::move(onComplete));
    engine::Log::Warning(
        Format("{0}的{1}的animator：{2}没有runtimeAnimatorController，请检查程序或者素材，已跳过动画直接执行回调",
               panelName(), uiBase.Owner().name, name));
    if (onComplete) onComplete();
}

void LuaBehaviour::PlayAnimCallBack(const String& name, Callback onCallBack) {
    HOT_PATCH(LuaBehaviour, PlayAnimCallBack, name, onCallBack);
    PlayOnPart(AnimatorOfPart(*this, name), name, std::move(onCallBack));
}

void LuaBehaviour::PlayOnPart(Animator& animator, const String& name, Callback onComplete) {
    // If the part has no `UIAnimator`, the state still plays but the callback is dropped.
    if (auto* receiver = animator.GetComponent<UIAnimator>()) {
        receiver->SetCallBack(std::move(onComplete));
        receiver->SetCanvasGroup(_canvasGroup.Get());
    }
    // One part is remembered, so `SetEnableAnimator` reaches the latest one.
    _animator_select = animator;
    animator.SetEnabled(true);
    animator.Play(name);
    IsSelectPlayAnimator = true;
}

void LuaBehaviour::RefreshAnimator() {
    HOT_PATCH(LuaBehaviour, RefreshAnimator);
    if (_animator && _animator->HasController()) _animator->Rebind();
}

void LuaBehaviour::SetEnableAnimator(bool isEnabled) {
    HOT_PATCH(LuaBehaviour, SetEnableAnimator, isEnabled);
    if (_animator) _animator->SetEnabled(isEnabled);
    if (_animator_select) _animator_select->SetEnabled(isEnabled);
}

bool LuaBehaviour::CanPlayAnim(std::string_view name) const {
    // The check for empty layers protects `front()` below. States of further layers are not
    // searched.
    if (!_animator || !_animator->HasController() || _animator->controller->layers.empty()) return false;
    return std::ranges::any_of(_animator->controller->layers.front().states,
                               [&](const engine::AnimatorState& state) { return state.name == name; });
}

}  // namespace rail::ui
