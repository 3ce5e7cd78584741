#include "engine/ui/input_field.h"

#include <utility>

#include "engine/scene/game_object.h"
#include "engine/time/notify.h"
#include "engine/ui/event_system.h"

namespace rail::engine {

void InputField::SetText(String text) {
    if (text.IsNull()) text = "";
    if (text == _text) return;
    _text = std::move(text);
    Notify(valueChanged, _text);
}

void InputField::Activate() {
    EventSystem* system = EventSystem::Current();
    if (interactable && system != nullptr) system->SetSelected(&Owner());
}

void InputField::OnDeselect(PointerEvent&) {
    if (std::exchange(_isFocused, false)) Notify(endEdit, _text);
}

}  // namespace rail::engine
