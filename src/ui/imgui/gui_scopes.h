#pragma once

#include <vector>

#include "engine/ui/gui.h"

// Scope guards for the immediate-mode GUI: each opens a group or changes a setting, and undoes that when destroyed.
//
//     const AutoBeginHorizontal row;
//     const AutoChangeColor warning(Color::red);
namespace rail::ui {

class GuiScope {
protected:
    GuiScope() = default;
    GuiScope(const GuiScope&) = delete;
    GuiScope& operator=(const GuiScope&) = delete;
    ~GuiScope() = default;
};

class GuiGroupScope : GuiScope {
protected:
    explicit GuiGroupScope(engine::GuiElement group) : _kind(group.kind) { engine::Gui::Get().Begin(std::move(group)); }
    ~GuiGroupScope() { engine::Gui::Get().End(_kind); }

private:
    engine::GuiElementKind _kind;
};

template <engine::GuiElementKind kind>
class GuiLayoutScope : GuiGroupScope {
public:
    explicit GuiLayoutScope(const engine::GuiOptions& layoutOptions = {}) : GuiLayoutScope(nullptr, layoutOptions) {}
    GuiLayoutScope(Shared<engine::GuiStyle> guiStyle, const engine::GuiOptions& layoutOptions)
        : GuiGroupScope({.kind = kind, .style = std::move(guiStyle), .options = layoutOptions}) {}
};
using AutoBeginHorizontal = GuiLayoutScope<engine::GuiElementKind::Horizontal>;
using AutoBeginVertical = GuiLayoutScope<engine::GuiElementKind::Vertical>;

class AutoBeginArea : GuiGroupScope {
public:
    explicit AutoBeginArea(const engine::Rect& area, const String& content = {}, const String& style = {});
};

class AutoBeginScrollView : GuiGroupScope {
public:
    using Style = Shared<engine::GuiStyle>;

    explicit AutoBeginScrollView(engine::Vector2 scrollPosition, const engine::GuiOptions& options = {});
    AutoBeginScrollView(engine::Vector2 scrollPosition, Style style, const engine::GuiOptions& options = {});
    AutoBeginScrollView(engine::Vector2 scrollPosition, Style horizontalScrollBar, Style verticalScrollBar,
                        const engine::GuiOptions& options = {});
    AutoBeginScrollView(engine::Vector2 scrollPosition, bool alwaysShowHorizontal, bool alwaysShowVertical,
                        const engine::GuiOptions& options);

    engine::Vector2 Scroll;  // pass it in again in the next frame

private:
    AutoBeginScrollView(engine::GuiElement view, engine::Vector2 scrollPosition);
};

// Clips to `guiRect` and enlarges the content about its upper left corner.
class AutoBeginZoomGroup : GuiGroupScope {
public:
    AutoBeginZoomGroup(const engine::Rect& guiRect, float zoomScale);
    ~AutoBeginZoomGroup() { engine::Gui::Get().matrix = prevGuiMatrix; }

private:
    engine::Matrix4x4 prevGuiMatrix = engine::Gui::Get().matrix;
};

// A framed box with vertical content.
class AutoContent : GuiScope {
public:
    AutoContent();
    ~AutoContent();
};

template <engine::Color engine::Gui::*setting>
class GuiColorScope : GuiScope {
public:
    explicit GuiColorScope(const engine::Color& newColor)
        : PreviousColor(std::exchange(engine::Gui::Get().*setting, newColor)) {}
    ~GuiColorScope() { engine::Gui::Get().*setting = PreviousColor; }

    engine::Color PreviousColor;
};
using AutoChangeColor = GuiColorScope<&engine::Gui::color>;
using AutoChangeBkColor = GuiColorScope<&engine::Gui::backgroundColor>;
using AutoChangeContentColor = GuiColorScope<&engine::Gui::contentColor>;

class AutoFontSize : GuiScope {
public:
    // Without styles, changes the skin's label, button and toggle.
    explicit AutoFontSize(float size, std::vector<Shared<engine::GuiStyle>> ps = {});
    ~AutoFontSize();

private:
    std::vector<std::pair<Shared<engine::GuiStyle>, int>> _oldSizes;
};

class AutoLabelAlign : GuiScope {
public:
    explicit AutoLabelAlign(engine::Alignment a) : _old(std::exchange(_label->alignment, a)) {}
    ~AutoLabelAlign() { _label->alignment = _old; }

private:
    Shared<engine::GuiStyle> _label = engine::Gui::Get().Style("label");
    engine::Alignment _old;
};

// Unlike the others, this one doesn't restore anything: the style ends up with the given values.
class AutoStyleMargin : GuiScope {
public:
    AutoStyleMargin(Shared<engine::GuiStyle> style, engine::Margins margin, std::optional<engine::Margins> padding = {},
                    std::optional<engine::Margins> overflow = {});
    ~AutoStyleMargin() { Apply(); }

private:
    void Apply() const;

    Shared<engine::GuiStyle> _style;
    engine::Margins _margin, _padding, _overflow;
};

// These have their effect only in the editor. They exist so that code shared with it compiles.
struct AutoEditorTipButton : AutoBeginHorizontal {
    AutoEditorTipButton(const String& /*tip*/, bool /*end*/) {}
};
struct AutoBeginHandles : GuiScope {
    AutoBeginHandles() {}
};
struct AutoEditorDisabledGroup : GuiScope {
    explicit AutoEditorDisabledGroup(bool /*disable*/) {}
};
struct AutoEditorIndentLevel : GuiScope {
    explicit AutoEditorIndentLevel(int /*add*/) {}
};
struct AutoEditorToggleGroup : GuiScope {
    AutoEditorToggleGroup(bool /*toggle*/, const String& /*name*/) {}
};
struct AutoLabelWidth : GuiScope {
    explicit AutoLabelWidth(float /*w*/) {}
};

}  // namespace rail::ui
