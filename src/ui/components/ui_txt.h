#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/text/label.h"
#include "ui/components/kill_tween.h"
#include "ui/components/ui_base.h"

namespace rail::ui {

// What the text components have in common. Operations throw if the object has no text widget.
class UITextBase : public UIBase {
public:
    void SetColor(engine::Color color) { Txt().SetColor(color); }
    void SetColor(const String& colorStr);  // ignores an empty string
    void SetAlpha(float alpha) override;    // of the text's colour, not of a canvas group
    void SetTextEnable(bool isEnabled) { Txt().SetEnabled(isEnabled); }
    void SetAlignment(std::int32_t index);  // 0 to 8: left to right, then top to bottom
    void SetTxtFontSize(std::int32_t size) { Txt().SetFontSize(size); }
    // Without an argument these fit the text's rectangle to the text.
    using UIBase::SetHeight;
    void SetHeight();
    void SetWidth();
    void SetWidth(float width);

    engine::TextGraphic& Txt();
    float GetHeight();  // the preferred size
    float GetWidth();
    float GetLength();  // without tags

    std::int32_t TextId = 0;  // the text record to show at first, or 0

protected:
    String StartingText() const;  // null without a record

    Ref<engine::TextGraphic> m_Text;
};

// A panel's text, with typesetting rules for Chinese, a typewriter and fades.
class UITxt : public UITextBase {
public:
    void InitPrivate() override;
    void Clear() override;

    virtual void SetText(const String& text);
    void SetTextCallback(const String& text, std::vector<std::function<void()>> actions);
    void SetTextAlpha(float alpha) { SetAlpha(alpha); }
    void OnTextChange();  // makes all spaces non-breaking, in any language

    // For the rich text that replaces the ordinary one if `GameSetting.isDialogUseTMP` is on.
    void TMPSetText(const String& text);
    void TMPSetAlpha(float alpha);
    void TMPSetColor(engine::Color color);
    void TMPSetColor(const String& colorStr);

    // `luaFunction` runs on completion. `speed` is in seconds per character; 0 uses `perCharSpeed`.
    void SetTweenContent(const String& content, std::function<void()> luaFunction, float speed);
    void SetTweenFade(float alpha, float duration, std::function<void()> luaFunction);
    void CompleteTween() { ForBothTweens(&engine::Tween::Complete); }
    void PauseTween() { ForBothTweens(&engine::Tween::Pause); }
    void PlayTween() { ForBothTweens(&engine::Tween::Play); }

    engine::RichLabel* Tmp();  // may be null
    String emojiText();        // with a placeholder for each icon token
    // The two steps of `SetText`.
    virtual std::string FilterText(const String& text);
    std::string SetupNonBreakingSpace(std::string_view text) const;

    float perCharSpeed = 0.02f;
    bool IsNonBreakSpaceDisabled = false;

protected:
    virtual engine::Label* FindLabel() const;

private:
    void ForBothTweens(void (engine::Tween::*act)());

    Ref<engine::RichLabel> m_Tmp;
    Shared<engine::Tween> contentTween, fadeTween;
    std::vector<std::function<void()>> _actions;
};

// A text that scrolls endlessly if it is wider than this object. The text widget is on the first child.
class UITxtScroll final : public UITxt {
public:
    void InitPrivate() override;
    void Clear() override;

    void SetText(const String& text) override;
    std::string FilterText(const String& text) override { return text.Str(); }  // its one line needs no breaks
    void ContentScroll(const String& content);

    float unitSpeed = 0.8f;  // seconds per character
    bool isRecycle = true;   // the text follows itself without a jump

private:
    void OnEnable() override { StartScrolling(); }
    void OnDisable() override { KillTween(moveTween); }
    engine::Label* FindLabel() const override;
    void StartScrolling();

    Shared<engine::Tween> moveTween;
    float _distance = 0;  // of a round; 0 while the text fits
    float _seconds = 0;
};

}  // namespace rail::ui
