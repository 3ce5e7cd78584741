#pragma once

#include <cstdint>
#include <vector>

#include "engine/tween/tween.h"
#include "engine/ui/slider.h"
#include "ui/components/script_handler.h"

namespace rail::ui {

// Reports a toggle's changes to Lua.
class UIToggle final : public UIBase {
public:
    using Handler = ScriptHandler<UIToggle*, bool>;

    void InitPrivate() override;
    void Clear() override;
    std::vector<String> CallBackNames() override { return {ToggleEvent()}; }

    void SetToggleEvent(Handler::Function callback) { _luaToggleClick.Set(std::move(callback)); }
    void SetIsOn(bool isOn);  // a change calls the handler, as a click does
    void ToggleClick(bool isOn);

    engine::Toggle* Toggle();
    bool IsOn() { return Toggle() != nullptr && _toggle->IsOn(); }
    Handler::Function ToggleClickAction() const { return _luaToggleClick.FindIfBound(*this); }
    String ToggleEvent() const { return _luaToggleClick.Name(*this); }

private:
    Ref<engine::Toggle> _toggle;
    Handler _luaToggleClick{"Toggle"};
};

enum class SliderType : std::int32_t {
    None,
    Normal,
    Engine,  // a throttle: after release it slides down to the nearest notch
};

// Reports a slider's changes, presses and releases to Lua.
class UISlider final : public UIBase, public engine::PointerHandler {
public:
    using ValueHandler = ScriptHandler<UISlider*, float>;
    using PressHandler = ScriptHandler<UISlider*>;

    UISlider() : PointerHandler({engine::PointerAct::Down, engine::PointerAct::Up}) {}

    void InitPrivate() override;
    void Clear() override;
    std::vector<String> CallBackNames() override { return {SliderValueEvent(), SliderDownEvent(), SliderUpEvent()}; }

    void SetMinAndMaxValue(float min, float max, bool isWhole);
    void SetSliderValue(float value);  // a change calls the handler, as a drag does
    void SetSliderEvent(ValueHandler::Function sliderEvent, PressHandler::Function sliderDownEvent,
                        PressHandler::Function sliderUpEvent);

    void SliderValue(float value);
    void OnPointerDown(engine::PointerEvent& eventData) override;
    void OnPointerUp(engine::PointerEvent& eventData) override;

    engine::Slider* slider();
    String SliderValueEvent() const { return _sliderValueEvent.Name(*this); }
    String SliderDownEvent() const { return _sliderDownEvent.Name(*this); }
    String SliderUpEvent() const { return _sliderUpEvent.Name(*this); }

    SliderType sliderType = SliderType::Normal;
    std::vector<float> values;  // the notches, ascending
    float ScrollTime = 0;       // seconds to reach a notch
    bool IsUp = false;          // released since the last frame

private:
    void Update() override;
    void OnDisable() override;
    void Released();

    Ref<engine::Slider> _slider;
    Shared<engine::Tween> _snap;
    bool _isPressed = false;
    ValueHandler _sliderValueEvent{"Slider"};
    PressHandler _sliderDownEvent{"SliderDown"};
    PressHandler _sliderUpEvent{"SliderUp"};
};

}  // namespace rail::ui
