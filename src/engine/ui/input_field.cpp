/*
 * Edits one line of text that is converted to UTF-16 for each change and back to UTF-8. While the
 * field is focused, `Update` passes on typed text and keys; inserting and erasing both end in
 * `ReplaceSelection`, which changes the text, puts the caret behind the change, shows it and then
 * notifies. `Neighbour` keeps moved positions within the text and out of surrogate pairs. Editing
 * ends through `EndEditing`, whatever the cause.
 */
#include "engine/ui/input_field.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/text/utf16.h"
#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/ui/event_system.h"

namespace rail::engine {

namespace {

bool IsTrailSurrogate(char16_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; }

}  // namespace

void InputField::SetText(String text) {
    std::string_view kept = text.View();
    // The limit counts UTF-16 units but the view holds bytes, hence the conversion.
    if (_limit > 0) kept = kept.substr(0, utf16::OffsetOf(kept, static_cast<std::size_t>(_limit)));
    if (_text == kept) return;
    _text = std::string(kept);
    SetSelection(Length(), Length());
    valueChanged.Notify(String(_text));
}

void InputField::SetCharacterLimit(int limit) {
    _limit = std::max(limit, 0);
    SetText(_text);
}

void InputField::SetContent(InputContent content) {
    _content = content;
    Show();
}

String InputField::DisplayText() const {
    // One asterisk per UTF-16 unit, so anchor and caret fit the masked text too.
    return _content == InputContent::Password ? String(std::string(utf16::Length(_text), '*')) : _text;
}

void InputField::Activate() {
    if (!IsActiveAndEnabled() || !IsInteractable()) return;
    Select();
    _isFocused = EventSystem::Current() != nullptr;  // it may still be selected from an edit that has ended
    Show();
}

void InputField::Type(std::string_view typed) {
    const std::u16string units = utf16::FromUtf8(typed);
    const Ref<InputField> self = this;  // a listener may destroy the field
    for (std::size_t i = 0; i < units.size() && self;) {
        // A surrogate pair goes in as one piece, so the limit can't split it.
        const std::size_t size = i + 1 < units.size() && IsTrailSurrogate(units[i + 1]) ? 2 : 1;
        if (units[i] >= u' ') Insert(std::u16string_view(units).substr(i, size));
        i += size;
    }
}

void InputField::SetSelection(int anchor, int caret) {
    _anchor = Neighbour(anchor, 0);
    _caret = Neighbour(caret, 0);
    Show();
}

void InputField::OnPointerClick(PointerEvent& event) {
    if (Accepts(event)) Activate();
}

void InputField::OnSelect(PointerEvent& event) {
    Selectable::OnSelect(event);
    _isFocused = IsInteractable();
    Show();
}

void InputField::OnDeselect(PointerEvent& event) {
    Selectable::OnDeselect(event);
    EndEditing();
}

void InputField::OnDisable() {
    Selectable::OnDisable();
    EndEditing();
}

void InputField::Update() {
    if (!_isFocused) return;
    if (!IsInteractable()) return EndEditing();
    const Input& input = Input::Get();
    const auto move = [&](Key key, int to) {
        if (!input.WasKeyPressed(key)) return;
        const bool isSelecting = input.IsKeyHeld(Key::LeftShift) || input.IsKeyHeld(Key::RightShift);
        // Shift leaves the anchor behind; otherwise both ends move and the selection collapses.
        SetSelection(isSelecting ? _anchor : to, to);
    };
    Type(input.TypedText());
    move(Key::Left, Neighbour(_caret, -1));
    move(Key::Right, Neighbour(_caret, 1));
    move(Key::Home, 0);
    move(Key::End, Length());
    if (input.WasKeyPressed(Key::Backspace)) Erase(-1);
    if (input.WasKeyPressed(Key::Delete)) Erase(1);
    if (input.WasKeyPressed(Key::Return) || input.WasKeyPressed(Key::Escape)) EndEditing();
}

int InputField::Length() const { return static_cast<int>(utf16::Length(_text)); }

int InputField::Neighbour(int position, int step) const {
    position = std::clamp(position + step, 0, Length());
    // In a text of one letter and one pair, position 2 is inside the pair: stepping right from 1
    // gives 3, and stepping left from 3 gives 1.
    if (!IsTrailSurrogate(utf16::UnitAt(_text, static_cast<std::size_t>(position)))) return position;
    return position + (step > 0 ? 1 : -1);
}

void InputField::Insert(std::u16string_view character) {
    // The selection is about to be replaced, so it doesn't count: with a limit and length of 5 and
    // 2 units selected, 3 are kept and the character fits.
    const int kept = Length() - std::abs(_caret - _anchor);
    if (_limit > 0 && kept + static_cast<int>(character.size()) > _limit) return;
    std::u16string accepted(character);
    // Copied, so that the function outlives its call even if it replaces `validator`.
    if (const Validator validate = validator) {
        for (char16_t& unit : accepted) {
            unit = validate(_text, std::min(_anchor, _caret), unit);
            // Each half of a pair is validated, and rejecting either drops both.
            if (unit == 0) return;
        }
    }
    ReplaceSelection(accepted);
}

void InputField::Erase(int step) {
    // Selects the neighbouring character first. At the end of the text in that direction the
    // neighbour is the caret itself, so nothing is changed or notified.
    if (_anchor == _caret) _anchor = Neighbour(_caret, step);
    if (_anchor != _caret) ReplaceSelection({});
}

void InputField::ReplaceSelection(std::u16string_view with) {
    const int start = std::min(_anchor, _caret);
    std::u16string units = utf16::FromUtf8(_text);
    units.replace(static_cast<std::size_t>(start), static_cast<std::size_t>(std::abs(_caret - _anchor)), with);
    _text = utf16::ToUtf8(units);
    _anchor = _caret = start + static_cast<int>(with.size());
    Show();
    // Comes last, since a listener may destroy the field.
    valueChanged.Notify(String(_text));
}

void InputField::EndEditing() {
    // Cleared before the notification, so a listener that disables the field doesn't end the edit
    // twice.
    if (!std::exchange(_isFocused, false)) return;
    Show();
    endEdit.Notify(String(_text));
}

void InputField::Show() const {
    if (textComponent) {
        using Selection = TextGraphic::Selection;
        textComponent->SetText(DisplayText());
        textComponent->ShowSelection(_isFocused ? std::optional(Selection{_anchor, _caret}) : std::nullopt);
    }
    if (placeholder) placeholder->SetEnabled(_text.IsNullOrEmpty());
}

}  // namespace rail::engine
