#pragma once

#include <functional>

#include "base/text/string.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::engine {

// A text input field.
class InputField final : public Behaviour, public PointerHandler {
public:
    InputField() : PointerHandler({PointerAct::Click, PointerAct::Select, PointerAct::Deselect}) {}

    const String& Text() const { return _text; }
    void SetText(String text);  // fires `valueChanged` if the text differs
    bool IsFocused() const { return _isFocused; }
    void Activate();  // focuses the field

    bool interactable = true;
    std::function<void(String text)> valueChanged;
    std::function<void(String text)> endEdit;

private:
    void OnPointerClick(PointerEvent&) override { Activate(); }
    void OnSelect(PointerEvent&) override { _isFocused = interactable; }
    void OnDeselect(PointerEvent&) override;

    String _text = "";
    bool _isFocused = false;
};

}  // namespace rail::engine
