#include "engine/ui/gui.h"

#include "base/text/utf16.h"
#include "engine/input/input.h"
#include "engine/log/log.h"
#include "engine/platform/screen.h"
#include "engine/time/clock.h"

namespace rail::engine {

void Gui::Begin(GuiElement group) {
    Add(std::move(group));
    _openGroups.push_back(_elements.size() - 1);
}

void Gui::End(GuiElementKind kind) {
    if (_openGroups.empty() || _elements[_openGroups.back()].kind != kind) {
        return Log::Error("GUI groups must end in the reverse order of their beginning");
    }
    _openGroups.pop_back();
}

void Gui::Space(float pixels) { Add({.kind = GuiElementKind::Space, .place = {.width = pixels}}); }

void Gui::Label(const Rect& place, const String& text) {
    Add({.kind = GuiElementKind::Label, .place = place, .text = text, .style = Style("label")});
}

bool Gui::Button(const Rect& place, const String& text) {
    Add({.kind = GuiElementKind::Button, .place = place, .text = text, .style = Style("button")});
    const Input& input = Input::Get();
    return input.WasButtonReleased() && _lastPress && Contains(place, *_lastPress) &&
           Contains(place, input.MousePosition());
}

String Gui::TextField(const Rect& place, const String& text, std::size_t maxLength) {
    Add({.kind = GuiElementKind::TextField, .place = place, .text = text, .style = Style("textField")});
    if (!_lastPress || !Contains(place, *_lastPress)) return text;
    const Input& input = Input::Get();
    const std::string typed = text.Str() + std::string(input.TypedText());
    const std::size_t length = std::min(utf16::Length(typed), maxLength);
    return utf16::Cut(typed, 0, length > 0 && input.WasKeyPressed(Key::Backspace) ? length - 1 : length);
}

const Shared<GuiStyle>& Gui::Style(std::string_view name) {
    Shared<GuiStyle>& style = _skin[name];
    if (!style) {
        style = MakeShared<GuiStyle>();
        if (name == "button") style->alignment = Alignment::MiddleCenter;
    }
    return style;
}

const std::vector<GuiElement>& Gui::Elements() {
    BeginFrame();
    return _elements;
}

// Done on first use, so that frames without a GUI cost nothing.
void Gui::BeginFrame() {
    const std::int64_t frame = Clock::Get().FrameCount();
    if (std::exchange(_frame, frame) == frame) return;
    _elements.clear();
    _openGroups.clear();
    if (Input::Get().WasButtonPressed()) _lastPress = Input::Get().MousePosition();
}

void Gui::Add(GuiElement element) {
    BeginFrame();
    element.depth = static_cast<int>(_openGroups.size());
    element.matrix = matrix;
    element.textColor = color * contentColor;
    element.backgroundColor = color * backgroundColor;
    _elements.push_back(std::move(element));
}

bool Gui::Contains(const Rect& place, Vector2 screenPoint) const {
    const auto screenHeight = static_cast<float>(Screen::Get().resolution.height);
    const Vector3 unscaled = Inverse(matrix).MultiplyPoint({screenPoint.x, screenHeight - screenPoint.y, 0});
    Vector2 point{unscaled.x, unscaled.y};
    for (const std::size_t index : _openGroups) {
        const GuiElement& group = _elements[index];
        if (group.kind == GuiElementKind::ScrollView) point = point + group.place.Min();
        if (group.kind != GuiElementKind::Area && group.kind != GuiElementKind::Clip) continue;
        if (!group.place.Contains(point)) return false;
        point = point - group.place.Min();
    }
    return place.Contains(point);
}

}  // namespace rail::engine
