#pragma once

#include <cstdint>
#include <functional>

#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

enum class InputFieldCustom : std::int32_t {
    None,
    Special,  // up to 20 ASCII letters, digits and underscores
    Normal,
    CharLimit,  // the character limit also counts UTF-8 bytes
};

// A panel's text input. Operations throw if the object has no input field.
class UIInputField final : public UIAssetView {
public:
    enum class TextCheck : std::int32_t { Acceptable, ForbiddenCharacter, TooShort, TooLong };

    void InitPrivate() override;
    void Clear() override;

    void SetText(const String& text);
    void SetPlaceHolder(const String& placeHolder);
    void SetCharacterLimit(std::int32_t count) { Input().SetCharacterLimit(count); }
    void SetSprite(const String& url);  // the background
    void ShowPassword(bool isShow);
    void FocusInputField() { Input().Activate(); }
    void OnValueChange(std::function<void()> callback);  // adds one more listener
    void RemoveAllListeners() { Input().valueChanged = {}; }

    engine::InputField& Input();
    String GetText() { return Input().GetText(); }
    std::int32_t GetLength();                        // in UTF-16 code units
    TextCheck CheckText(std::int32_t maxByteCount);  // for names and messages

    // Validators: return the character, or 0 to reject it.
    static char16_t MyValidate(const String& input, std::int32_t charIndex, char16_t ch);
    char16_t ValidateCharLimit(const String& curText, std::int32_t charIndex, char16_t ch);

    InputFieldCustom Custom = InputFieldCustom::Special;  // read once, at initialization
    Ref<engine::Image> Img;

private:
    Ref<engine::InputField> _input;
};

}  // namespace rail::ui
