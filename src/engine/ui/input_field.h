#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/text/string.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text/label.h"

namespace rail::engine {

enum class InputContent : std::uint8_t { Standard, Password };

// A single line of editable text. Positions and lengths count UTF-16 code units.
class InputField final : public Selectable {
public:
    // Returns the character to insert at `index`, or 0 to reject it.
    using Validator = std::function<char16_t(const String& text, int index, char16_t typed)>;

    InputField() : Selectable({PointerAct::Click}) {}

    const String& GetText() const { return _text; }
    // Cuts the text to the limit, but doesn't validate it. Notifies `valueChanged` if the text differs.
    void SetText(String text);
    int CharacterLimit() const { return _limit; }  // 0 is unlimited
    void SetCharacterLimit(int limit);
    InputContent Content() const { return _content; }
    void SetContent(InputContent content);
    String DisplayText() const;  // masked for a password

    bool IsFocused() const { return _isFocused; }
    void Activate();  // focuses the field
    // Inserts at the caret as the keyboard does, replacing the selection.
    void Type(std::string_view typed);

    // The selection lies between the anchor and the caret.
    int SelectionAnchor() const { return _anchor; }
    int Caret() const { return _caret; }
    void SetSelection(int anchor, int caret);

    void OnPointerClick(PointerEvent& event) override;
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;

    Ref<TextGraphic> textComponent;  // shows the text
    Ref<Graphic> placeholder;        // enabled while the text is empty
    Validator validator;
    Listeners<const String&> valueChanged;
    Listeners<const String&> endEdit;

private:
    void OnEnable() override { Show(); }
    void OnDisable() override;
    void Update() override;

    int Length() const;
    int Neighbour(int position, int step) const;  // never inside a surrogate pair
    void Insert(std::u16string_view character);
    void Erase(int step);
    void ReplaceSelection(std::u16string_view with);
    void EndEditing();
    void Show() const;

    String _text = "";
    int _limit = 0;
    int _anchor = 0, _caret = 0;
    InputContent _content = InputContent::Standard;
    bool _isFocused = false;
};

}  // namespace rail::engine
