/*
 * Puts texts into labels and runs their typing, fading and scrolling. UITxt::SetText sends a text
 * through FilterText, the non-breaking spaces and the line breaks before the widget gets it, while
 * SetTweenContent types it out over a time taken from its length. UITxtScroll leaves the filter
 * out, measures the label in ContentScroll and, if the text is wider than the box, moves it in an
 * endless tween. Txt() runs Init first, so the operations that go through it also work as the
 * first call. The tweens are kept as members so that Clear can end them.
 */
#include "ui/components/ui_txt.h"

#include <cmath>
#include <utility>

#include "base/text/utf16.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/text/markup.h"
#include "engine/ui/text/typing.h"
#include "ui/components/punctuation.h"
#include "ui/components/script_strings.h"
#include "ui/components/text_patterns.h"

namespace rail::ui {

using engine::RectAxis;
using engine::TextGraphic;

namespace {

std::string WithNonBreakingSpaces(std::string_view text) { return StringUtility::Replace(text, " ", "\u00A0"); }

}  // namespace

void UITextBase::SetColor(const String& colorStr) {
    if (!colorStr.IsNullOrEmpty()) SetColor(ParseColor(colorStr));
}

void UITextBase::SetAlpha(float alpha) { SetColor(WithAlpha(Txt().GetColor(), alpha)); }

void UITextBase::SetAlignment(std::int32_t index) {
    // Values outside the range go to the nearest end: -1 becomes 0 and 12 becomes 8.
    Txt().SetAlignment(static_cast<engine::Alignment>(engine::Clamp(index, 0, 8)));
}

void UITextBase::SetHeight() { Txt().Rectangle().SetSize(RectAxis::Vertical, Txt().PreferredHeight()); }
void UITextBase::SetWidth() { SetWidth(Txt().PreferredWidth()); }
void UITextBase::SetWidth(float width) { Txt().Rectangle().SetSize(RectAxis::Horizontal, width); }

TextGraphic& UITextBase::Txt() {
    Init();
    if (!m_Text) throw InvalidOperationException(Owner().name.Str() + " has no text widget");
    return *m_Text;
}

// Height is measured on this object's rectangle but width on the text's, which in UITxtScroll
// belongs to a child.
float UITextBase::GetHeight() { return engine::Measure(Rect(), RectAxis::Vertical).preferred; }
float UITextBase::GetWidth() { return engine::Measure(Txt().Rectangle(), RectAxis::Horizontal).preferred; }
float UITextBase::GetLength() { return static_cast<float>(LengthWithoutTags(Txt().Text())); }

String UITextBase::StartingText() const {
    if (TextId == 0) return nullptr;
    const auto record = CBus::Instance().Get<LuaManager>().GetCA(TextId, "TextFactory");
    return record ? record->GetOr<String>("text", nullptr) : nullptr;
}

void UITxt::InitPrivate() {
    const GameSetting& settings = GameSetting::Instance();
    perCharSpeed = settings.uiTxtPerCharSpeed;
    m_Text = FindLabel();
    m_Tmp = settings.isDialogUseTMP ? GetComponent<engine::RichLabel>() : nullptr;
    UITextBase::InitPrivate();
    if (!m_Text) return;
    if (const String text = StartingText(); !text.IsNullOrEmpty()) {
        // This goes straight to the widget, so neither FilterText nor an override of SetText runs
        // for the starting text.
        m_Text->SetText(UnescapeLineBreaks(SetupNonBreakingSpace(text)));
    }
    if (m_Tmp) m_Tmp->SetText(m_Text->Text());
    // With the setting on but no RichLabel on the object, the label is left as it is. Otherwise it
    // is enabled just when there is no RichLabel to take its place.
    if (m_Tmp || !settings.isDialogUseTMP) m_Text->SetEnabled(!m_Tmp);
}

void UITxt::Clear() {
    HOT_PATCH(UITxt, Clear);
    UITextBase::Clear();
    KillTween(contentTween);
    KillTween(fadeTween);
    _actions.clear();
}

void UITxt::SetText(const String& text) {
    HOT_PATCH(UITxt, SetText, text);
    // A text that is still being typed ends here, and whoever waits for its end is told.
    const Shared<engine::Tween> typing = std::exchange(contentTween, nullptr);
    // The callback is copied before Kill and runs last, so that a new text it sets isn't
    // overwritten by this one.
    const std::function<void()> typed = typing && typing->IsActive() ? typing->onComplete : nullptr;
    if (typing) typing->Kill();
    Txt().SetText(UnescapeLineBreaks(SetupNonBreakingSpace(FilterText(text))));
    engine::Notify(typed);
}

void UITxt::SetTextCallback(const String& text, std::vector<std::function<void()>> actions) {
    _actions = std::move(actions);
    SetText(text);
}

void UITxt::OnTextChange() { Txt().SetText(WithNonBreakingSpaces(Txt().Text())); }

void UITxt::TMPSetText(const String& text) {
    if (Tmp()) m_Tmp->SetText(text);
}

void UITxt::TMPSetAlpha(float alpha) {
    if (Tmp()) m_Tmp->SetColor(WithAlpha(m_Tmp->GetColor(), alpha));
}

void UITxt::TMPSetColor(engine::Color color) {
    if (Tmp()) m_Tmp->SetColor(color);
}

void UITxt::TMPSetColor(const String& colorStr) {
    if (!colorStr.IsNullOrEmpty()) TMPSetColor(ParseColor(colorStr));
}

void UITxt::SetTweenContent(const String& content, std::function<void()> luaFunction, float speed) {
    HOT_PATCH(UITxt, SetTweenContent, content, luaFunction, speed);
    KillTween(contentTween);
    const String text = FilterText(UnescapeLineBreaks(content));
    // Line breaks are unescaped before this, so that each counts as one character. Ten characters
    // at a speed of 0 and a perCharSpeed of 0.02 take 0.2 seconds.
    const float seconds = (speed == 0 ? perCharSpeed : speed) * static_cast<float>(utf16::Length(text));
    contentTween = engine::TypeText(Txt(), text, seconds);
    contentTween->onComplete = std::move(luaFunction);
}

void UITxt::SetTweenFade(float alpha, float duration, std::function<void()> luaFunction) {
    HOT_PATCH(UITxt, SetTweenFade, alpha, duration, luaFunction);
    TextGraphic* const label = &Txt();
    // The fade changes only alpha and reads the rest of the colour anew at each step, so a colour
    // set meanwhile is kept.
    fadeTween = engine::TweenTo(
        label, [label] { return label->GetColor().a; },
        [label](float now) { label->SetColor(WithAlpha(label->GetColor(), now)); }, alpha, duration);
    fadeTween->onComplete = std::move(luaFunction);
}

engine::RichLabel* UITxt::Tmp() {
    // Null if isDialogUseTMP was off at Init or the object has no RichLabel; the TMP methods then
    // do nothing.
    Init();
    return m_Tmp.Get();
}

String UITxt::emojiText() { return ReplaceIconTokens(Txt().Text()); }

std::string UITxt::FilterText(const String& text) {
    HOT_PATCH(UITxt, FilterText, text);
    const TextGraphic& label = Txt();
    const float width = Rect().GetRect().width;
    // This also keeps a font size of 0 out of the division below.
    if (!GameSetting::Instance().checkTxtPunctuation || !(width > 0) || label.FontSize() == 0) return text.Str();
    // A text with fewer characters than fit in one line can't wrap.
    const float perLine = std::trunc(std::trunc(width) / static_cast<float>(label.FontSize()));
    if (static_cast<float>(utf16::Length(text)) < perLine || HasBracePlaceholder(text)) return text.Str();
    return CheckPunctuationAtLineStart(UnescapeLineBreaks(text), [&](std::string_view changed) {
        return label.LayOut(changed, {0, 0, width, 1000});
    });
}

std::string UITxt::SetupNonBreakingSpace(std::string_view text) const {
    const bool applies = !IsNonBreakSpaceDisabled && GameSetting::Instance().isNonBreakingSpaceUsed();
    return applies ? WithNonBreakingSpaces(text) : std::string(text);
}

engine::Label* UITxt::FindLabel() const { return GetComponent<engine::Label>(); }

void UITxt::ForBothTweens(void (engine::Tween::*act)()) {
    for (const Shared<engine::Tween>& tween : {contentTween, fadeTween}) {  // copies: a callback may replace them
        if (tween) (tween.Get()->*act)();
    }
}

void UITxtScroll::InitPrivate() {
    UITxt::InitPrivate();
    if (m_Text) ContentScroll(String(m_Text->Text()));
}

void UITxtScroll::Clear() {
    UITxt::Clear();
    KillTween(moveTween);
}

void UITxtScroll::SetText(const String& text) {
    HOT_PATCH(UITxtScroll, SetText, text);
    UITxt::SetText(text);
    ContentScroll(text);
}

void UITxtScroll::ContentScroll(const String& content) {
    HOT_PATCH(UITxtScroll, ContentScroll, content);
    TextGraphic& label = Txt();
    KillTween(moveTween);
    engine::RectTransform& strip = label.Rectangle();
    const float boxWidth = Rect().GetRect().width;
    const float textWidth = label.PreferredWidth();
    strip.SetAnchoredPosition({0, strip.AnchoredPosition().y});
    SetWidth(boxWidth);
    _distance = 0;
    if (textWidth <= boxWidth) return;

    // For a text of 300 in a box of 200 this is 200, which brings the text's end to the middle of
    // the box if it started at the left edge.
    _distance = textWidth - boxWidth / 2;
    if (isRecycle) {
        constexpr int gap = 4;  // in spaces
        // Both copies stand on one line, so a line break is a space there.
        const std::string line = StringUtility::Replace(UnescapeLineBreaks(content), "\n", " ");
        label.SetText(line + std::string(gap, ' ') + line);
        const int roughSpaceWidth = label.FontSize() / 5 + 1;
        // This is one copy plus the gap. With a copy of 300 and spaces of 5, the label measures
        // 620, and (620 + 20) / 2 gives 320, where the second copy stands just where the first one
        // began.
        _distance = (label.PreferredWidth() + static_cast<float>(roughSpaceWidth) * gap) / 2;
    }
    SetWidth();
    // The time follows the content and not the doubled line: 20 characters at 0.8 take 16 seconds
    // a round.
    _seconds = unitSpeed * static_cast<float>(utf16::Length(content));
    StartScrolling();
}

void UITxtScroll::StartScrolling() {
    KillTween(moveTween);
    if (_distance == 0 || !m_Text) return;
    engine::RectTransform* const strip = &m_Text->Rectangle();
    // Each start begins at 0, so a text that was disabled halfway starts over.
    moveTween = engine::TweenTo(
        strip, [] { return 0.0f; },
        [strip](float x) {
            strip->SetAnchoredPosition({x, strip->AnchoredPosition().y});
        },
        -_distance, _seconds);
    moveTween->ease = engine::Ease::Linear;
    moveTween->loops = -1;
}

engine::Label* UITxtScroll::FindLabel() const {
    return GetTransform().ChildCount() == 0 ? nullptr : GetTransform().GetChild(0).GetComponent<engine::Label>();
}

}  // namespace rail::ui
