#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/time/listeners.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::engine {

enum class SelectionState : std::uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };

// The base of controls: tracks hovering, pressing and focus. Overrides of the handlers call the base.
class Selectable : public Behaviour, public PointerHandler {
public:
    void Select();  // takes the focus

    // False if the control or an enclosing canvas group is switched off.
    bool IsInteractable() const;
    SelectionState State() const;
    Color Tint() const;  // shows the state: multiplies the colours of this object's graphics

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;

    bool interactable = true;

protected:
    explicit Selectable(std::initializer_list<PointerAct> moreActs);

    // Whether the control should react: it is usable, and the event comes from a finger or the left button.
    bool Accepts(const PointerEvent& event) const;

    void OnDisable() override;

private:
    bool _isHovered = false;
    bool _isPressed = false;
    bool _isSelected = false;
};

class Button : public Selectable {
public:
    Button() : Selectable({PointerAct::Click}) {}

    void OnPointerClick(PointerEvent& event) override;

    Listeners<> onClick;
};

// A check box.
class Toggle final : public Selectable {
public:
    Toggle() : Selectable({PointerAct::Click}) {}

    bool IsOn() const { return _isOn; }
    void SetIsOn(bool isOn);  // notifies `valueChanged` if the state changes

    void OnPointerClick(PointerEvent& event) override;

    Ref<Graphic> checkMark;  // enabled while the toggle is on
    Listeners<bool> valueChanged;

private:
    void OnEnable() override { ShowCheckMark(); }
    void ShowCheckMark() const;

    bool _isOn = false;
};

}  // namespace rail::engine
