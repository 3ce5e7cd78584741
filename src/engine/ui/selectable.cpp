/*
 * Keeps three flags, for hovering, pressing and focus, which pointer events set and clear, and
 * derives a control's state and tint from them on demand. Pressing also asks the event system for
 * the focus; the flag for it follows when the select event arrives. The button and the toggle
 * build on this and react to a click only if it passes the same check as a press.
 */
#include "engine/ui/selectable.h"

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"

namespace rail::engine {

Selectable::Selectable(std::initializer_list<PointerAct> moreActs)
    : PointerHandler({PointerAct::Enter, PointerAct::Exit, PointerAct::Down, PointerAct::Up, PointerAct::Select,
                      PointerAct::Deselect}) {
    AlsoHandle(moreActs);
}

void Selectable::Select() {
    if (EventSystem* system = EventSystem::Current()) system->SetSelected(&Owner());
}

// Climbs from the control to the root. Groups that are disabled don't count, and one that ignores
// its parents ends the climb, so a blocked group further up has no effect.
bool Selectable::IsInteractable() const {
    if (!interactable) return false;
    for (const Transform* place = &GetTransform(); place != nullptr; place = place->Parent()) {
        const auto* group = place->GetComponent<CanvasGroup>();
        if (group == nullptr || !group->IsEnabled()) continue;
        if (!group->interactable) return false;
        if (group->ignoreParentGroups) break;
    }
    return true;
}

// The order decides when several flags are set: a control that is pressed, focused and hovered
// counts as pressed.
SelectionState Selectable::State() const {
    if (!IsInteractable()) return SelectionState::Disabled;
    if (_isPressed) return SelectionState::Pressed;
    if (_isSelected) return SelectionState::Selected;
    return _isHovered ? SelectionState::Highlighted : SelectionState::Normal;
}

Color Selectable::Tint() const {
    switch (State()) {
        case SelectionState::Pressed: return {0.78f, 0.78f, 0.78f};
        case SelectionState::Disabled: return {0.78f, 0.78f, 0.78f, 0.5f};
        // Highlighted and selected controls look like normal ones.
        default: return Color::white;
    }
}

void Selectable::OnPointerEnter(PointerEvent&) { _isHovered = true; }
void Selectable::OnPointerExit(PointerEvent&) { _isHovered = false; }

void Selectable::OnPointerDown(PointerEvent& event) {
    if (!Accepts(event)) return;
    _isPressed = true;
    Select();
}

// Not checked with Accepts, so a control that stops being interactable during a press is still
// released.
void Selectable::OnPointerUp(PointerEvent&) { _isPressed = false; }
void Selectable::OnSelect(PointerEvent&) { _isSelected = true; }
void Selectable::OnDeselect(PointerEvent&) { _isSelected = false; }

bool Selectable::Accepts(const PointerEvent& event) const {
    return event.button == PointerButton::Left && IsActiveAndEnabled() && IsInteractable();
}

// A disabled control gets no more events, so it would otherwise stay pressed or focused.
void Selectable::OnDisable() {
    _isHovered = _isPressed = _isSelected = false;
    EventSystem* system = EventSystem::Current();
    // Clears the focus only if this object has it, or disabling one control would take it from
    // another.
    if (system != nullptr && system->Selected() == &Owner()) system->SetSelected(nullptr);
}

void Button::OnPointerClick(PointerEvent& event) {
    if (Accepts(event)) onClick.Notify();
}

void Toggle::SetIsOn(bool isOn) {
    // Setting the same state again notifies nobody, so two toggles that set each other from their
    // listeners don't loop.
    if (isOn == _isOn) return;
    _isOn = isOn;
    ShowCheckMark();
    valueChanged.Notify(isOn);
}

void Toggle::OnPointerClick(PointerEvent& event) {
    if (Accepts(event)) SetIsOn(!_isOn);
}

void Toggle::ShowCheckMark() const {
    if (checkMark) checkMark->SetEnabled(_isOn);
}

}  // namespace rail::engine
