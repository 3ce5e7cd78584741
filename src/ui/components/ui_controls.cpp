/*
 * Links the engine's toggle and slider to script handlers, subscribing at initialization and
 * unsubscribing in `Clear`. The slider also follows the finger: a release, or being disabled while
 * pressed, calls the up handler and raises `IsUp`, and a later `Update` takes that flag and starts
 * a tween to a notch. That tween is kept in `_snap`, so a new press, a new snap or `Clear` can
 * stop it.
 */
#include "ui/components/ui_controls.h"

#include <algorithm>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/tween/value_tween.h"
#include "ui/components/kill_tween.h"

namespace rail::ui {

void UIToggle::InitPrivate() {
    _toggle = GetComponent<engine::Toggle>();
    // A missing toggle isn't an error: nothing is subscribed, and `SetIsOn` then does nothing.
    if (_toggle) _toggle->valueChanged.Add(*this, [this](bool isOn) { ToggleClick(isOn); });
    UIBase::InitPrivate();
}

void UIToggle::Clear() {
    HOT_PATCH(UIToggle, Clear);
    UIBase::Clear();
    // Has to precede the reset of `_toggle`, which is needed to unsubscribe.
    if (_toggle) _toggle->valueChanged.Remove(*this);
    _toggle = nullptr;
    SetToggleEvent({});
}

void UIToggle::SetIsOn(bool isOn) {
    HOT_PATCH(UIToggle, SetIsOn, isOn);
    if (Toggle()) _toggle->SetIsOn(isOn);
}

void UIToggle::ToggleClick(bool isOn) {
    HOT_PATCH(UIToggle, ToggleClick, isOn);
    _luaToggleClick.CallIfBound(*this, this, isOn);
}

engine::Toggle* UIToggle::Toggle() {
    // Runs first because `_toggle` is filled in by `InitPrivate`.
    Init();
    return _toggle.Get();
}

void UISlider::InitPrivate() {
    UIBase::InitPrivate();
    _slider = GetComponent<engine::Slider>();
    if (_slider) _slider->valueChanged.Add(*this, [this](float value) { SliderValue(value); });
    // Drops a release left from before initialization, which would otherwise start a snap in
    // `Update`.
    IsUp = false;
}

void UISlider::Clear() {
    HOT_PATCH(UISlider, Clear);
    UIBase::Clear();
    KillTween(_snap);
    if (_slider) _slider->valueChanged.Remove(*this);
    SetSliderEvent({}, {}, {});
}

void UISlider::SetMinAndMaxValue(float min, float max, bool isWhole) {
    HOT_PATCH(UISlider, SetMinAndMaxValue, min, max, isWhole);
    if (slider()) _slider->SetRange(min, max, isWhole);
}

void UISlider::SetSliderValue(float value) {
    HOT_PATCH(UISlider, SetSliderValue, value);
    if (slider()) _slider->SetValue(value);
}

void UISlider::SetSliderEvent(ValueHandler::Function sliderEvent, PressHandler::Function sliderDownEvent,
                              PressHandler::Function sliderUpEvent) {
    HOT_PATCH(UISlider, SetSliderEvent, sliderEvent, sliderDownEvent, sliderUpEvent);
    // The three handlers are replaced together, so an empty argument removes the earlier one.
    // `Clear` relies on this.
    _sliderValueEvent.Set(std::move(sliderEvent));
    _sliderDownEvent.Set(std::move(sliderDownEvent));
    _sliderUpEvent.Set(std::move(sliderUpEvent));
}

void UISlider::SliderValue(float value) {
    HOT_PATCH(UISlider, SliderValue, value);
    _sliderValueEvent.Call(*this, this, value);
}

void UISlider::OnPointerDown(engine::PointerEvent& eventData) {
    HOT_PATCH(UISlider, OnPointerDown, eventData);
    _isPressed = true;
    // Without this a snap still under way would pull the handle against the finger.
    KillTween(_snap);
    _sliderDownEvent.Call(*this, this);
}

void UISlider::OnPointerUp(engine::PointerEvent&) { Released(); }

void UISlider::OnDisable() {
    if (_isPressed) Released();  // a hidden slider doesn't hear the finger lift
}

void UISlider::Released() {
    // Reset before the handler is called: if the handler hides the slider, `OnDisable` finds it no
    // longer pressed and doesn't report a second release.
    _isPressed = false;
    _sliderUpEvent.Call(*this, this);
    IsUp = true;
}

engine::Slider* UISlider::slider() {
    Init();
    return _slider.Get();
}

void UISlider::Update() {
    // The exchange takes the flag, so one release causes at most one snap. For other slider types
    // the test stops earlier and `IsUp` stays as it is.
    if (sliderType != SliderType::Engine || !std::exchange(IsUp, false) || !_slider) return;
    engine::Slider* const control = _slider.Get();
    // Finds the first notch strictly above the value, and the tween goes to the one before it, so
    // `values` must be in ascending order. With notches 0, 0.5 and 1, a value of 0.7 finds 1 and
    // moves back to 0.5.
    const auto above = std::ranges::find_if(values, [&](float notch) { return notch > control->GetValue(); });
    // There is no snap below the first notch, at or beyond the last one, or with an empty list.
    // This also keeps `above - 1` within the list.
    if (above == values.begin() || above == values.end()) return;
    KillTween(_snap);
    _snap = engine::TweenTo(
        control, [control] { return control->GetValue(); }, [control](float value) { control->SetValue(value); },
        *(above - 1), ScrollTime);
}

}  // namespace rail::ui
