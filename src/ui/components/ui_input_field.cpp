/*
 * Wraps a text field for panels and restricts what can be entered. `InitPrivate` installs a
 * validator according to `Custom`, and the field passes it the typed characters. `CheckText`
 * instead judges the whole text when asked. The operations reach the field through `Input`, which
 * initializes the view first.
 */
#include "ui/components/ui_input_field.h"

#include <algorithm>

#include "base/text/utf16.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/ui/text/label.h"

namespace rail::ui {

namespace {

constexpr std::int32_t accountNameLimit = 20;
constexpr std::u16string_view forbiddenInNames =
    u" []^-_*()$%~!@#&+=<>?:`,.;/'\"{}\r\n\t×―＠＃…￥—《》！？：•·、。，；（）‘’“”";

bool IsSurrogate(char16_t unit) { return unit >= 0xD800 && unit <= 0xDFFF; }

// Each half of a surrogate pair is half of its character's four bytes.
std::size_t Utf8SizeOfUnit(char16_t unit) { return unit < 0x80 ? 1 : unit < 0x800 || IsSurrogate(unit) ? 2 : 3; }

}  // namespace

void UIInputField::InitPrivate() {
    _input = GetComponent<engine::InputField>();
    if (_input && Custom == InputFieldCustom::CharLimit) {
        _input->validator = [self = Ref(this)](const String& text, int index, char16_t typed) {
            return self->ValidateCharLimit(text, index, typed);
        };
    } else if (_input && Custom == InputFieldCustom::Special) {
        _input->validator = MyValidate;
        // This mode brings its own limit, whereas `CharLimit` works with the one set on the field.
        _input->SetCharacterLimit(accountNameLimit);
    }
    Img = GetComponent<engine::Image>();
    UIAssetView::InitPrivate();
}

void UIInputField::Clear() {
    HOT_PATCH(UIInputField, Clear);
    UIAssetView::Clear();
    // Tests the stored reference instead of calling `Input`, so that clearing neither initializes
    // the view nor fails without a field.
    if (!_input) return;
    _input->validator = nullptr;
    // Listeners are registered under this object, so those of other owners stay.
    _input->valueChanged.Remove(*this);
}

void UIInputField::SetText(const String& text) {
    HOT_PATCH(UIInputField, SetText, text);
    Input().SetText(text);
}

void UIInputField::SetPlaceHolder(const String& placeHolder) {
    // A placeholder that isn't a text graphic is left alone.
    if (auto* label = dynamic_cast<engine::TextGraphic*>(Input().placeholder.Get())) label->SetText(placeHolder);
}

void UIInputField::SetSprite(const String& url) {
    HOT_PATCH(UIInputField, SetSprite, url);
    Init();
    if (Img && NeedsLoad(url, IsLoaded(Img->GetSprite().Get()))) Img->SetSprite(SwapRes<engine::Sprite>(url));
}

void UIInputField::ShowPassword(bool isShow) {
    HOT_PATCH(UIInputField, ShowPassword, isShow);
    Input().SetContent(isShow ? engine::InputContent::Standard : engine::InputContent::Password);
    Input().Select();
}

void UIInputField::OnValueChange(std::function<void()> callback) {
    if (callback) Input().valueChanged.Add(*this, [callback = std::move(callback)](const String&) { callback(); });
}

engine::InputField& UIInputField::Input() {
    Init();
    return *_input;
}

std::int32_t UIInputField::GetLength() { return static_cast<std::int32_t>(utf16::Length(GetText())); }

UIInputField::TextCheck UIInputField::CheckText(std::int32_t maxByteCount) {
    HOT_PATCH(UIInputField, CheckText, maxByteCount);
    const String text = GetText();
    // Sizes are in UTF-8 bytes, so a single ASCII letter is too short, while a single Chinese
    // character, with three bytes, passes.
    if (text.Size() < 2) return TextCheck::TooShort;
    // Compares by value despite the different signedness: a negative maximum makes the text too
    // long instead of turning into a huge limit.
    if (std::cmp_greater(text.Size(), maxByteCount)) return TextCheck::TooLong;
    // Searched in UTF-16, where each forbidden character is one unit. A search for single bytes
    // could match a part of some other character.
    const bool isForbidden = utf16::FromUtf8(text).find_first_of(forbiddenInNames) != std::u16string::npos;
    return isForbidden ? TextCheck::ForbiddenCharacter : TextCheck::Acceptable;
}

char16_t UIInputField::MyValidate(const String&, std::int32_t, char16_t ch) {
    const bool isLetter = (ch >= u'A' && ch <= u'Z') || (ch >= u'a' && ch <= u'z');
    return isLetter || (ch >= u'0' && ch <= u'9') || ch == u'_' ? ch : u'\0';
}

// Counts the bytes that would remain after the edit and adds those of the new character. With a
// limit of 6 and the text "ab中" (5 bytes), typing "é" makes 7 and is rejected. If "中" is selected,
// 2 bytes are kept, the sum is 4 and the character is accepted.
char16_t UIInputField::ValidateCharLimit(const String& curText, std::int32_t, char16_t ch) {
    const engine::InputField& field = Input();
    // A limit below 1 means no limit.
    if (field.CharacterLimit() < 1) return ch;
    // The anchor lies behind the caret when the user selected backwards, so the two are put in
    // order.
    const int start = std::min(field.SelectionAnchor(), field.Caret());
    const int end = std::max(field.SelectionAnchor(), field.Caret());
    std::size_t kept = curText.Size();
    if (start != end) {  // the selection is about to be replaced
        kept = 0;
        // Selection positions count UTF-16 units, so the text is converted before they are applied
        // to it.
        const std::u16string units = utf16::FromUtf8(curText);
        for (int i = 0; i < std::ssize(units); ++i) {
            if (i < start || i >= end) kept += Utf8SizeOfUnit(units[static_cast<std::size_t>(i)]);
        }
    }
    const std::size_t added = IsSurrogate(ch) ? 4 : Utf8SizeOfUnit(ch);  // the field adds both halves or none
    return std::cmp_greater(kept + added, field.CharacterLimit()) ? u'\0' : ch;
}

}  // namespace rail::ui
