/*
 * Opens immediate-mode GUI groups, or changes shared styles and the GUI matrix, for the lifetime
 * of a C++ object. The group guards build a GuiElement and hand it to GuiGroupScope, whose
 * constructor begins the group and whose destructor ends it with the same kind. They all act on
 * the one Gui from Gui::Get(), so nested guards must end in reverse order, which block scope
 * ensures by itself.
 */
#include "ui/imgui/gui_scopes.h"

#include "base/value/conversion.h"
#include "core/util/class_extend.h"

namespace rail::ui {

using engine::Gui;
using engine::GuiElement;
using engine::GuiElementKind;
using engine::GuiOptions;
using engine::Matrix4x4;

namespace {

// Carries the scroll position in x and y of the place, whose other members keep their defaults. A
// kind or place already set in the view is overwritten.
GuiElement ScrollViewAt(GuiElement view, engine::Vector2 position) {
    view.kind = GuiElementKind::ScrollView;
    view.place = {.x = position.x, .y = position.y};
    return view;
}

}  // namespace

// A null style name begins the area without a style; other names are looked up in the Gui.
AutoBeginArea::AutoBeginArea(const engine::Rect& area, const String& content, const String& style)
    : GuiGroupScope({.kind = GuiElementKind::Area,
                     .place = area,
                     .text = content,
                     .style = style.IsNull() ? nullptr : Gui::Get().Style(style)}) {}

AutoBeginScrollView::AutoBeginScrollView(engine::Vector2 scrollPosition, const GuiOptions& options)
    : AutoBeginScrollView(GuiElement{.options = options}, scrollPosition) {}

AutoBeginScrollView::AutoBeginScrollView(engine::Vector2 scrollPosition, Style style, const GuiOptions& options)
    : AutoBeginScrollView(GuiElement{.style = std::move(style), .options = options}, scrollPosition) {}

AutoBeginScrollView::AutoBeginScrollView(engine::Vector2 scrollPosition, Style horizontalScrollBar,
                                         Style verticalScrollBar, const GuiOptions& options)
    : AutoBeginScrollView(GuiElement{.options = options,
                                     .horizontalBar = std::move(horizontalScrollBar),
                                     .verticalBar = std::move(verticalScrollBar)},
                          scrollPosition) {}

AutoBeginScrollView::AutoBeginScrollView(engine::Vector2 scrollPosition, bool alwaysShowHorizontal,
                                         bool alwaysShowVertical, const GuiOptions& options)
    : AutoBeginScrollView(GuiElement{.options = options,
                                     .alwaysShowsHorizontalBar = alwaysShowHorizontal,
                                     .alwaysShowsVerticalBar = alwaysShowVertical},
                          scrollPosition) {}

// The public overloads delegate here and differ only in the GuiElement fields they fill.
AutoBeginScrollView::AutoBeginScrollView(GuiElement view, engine::Vector2 scrollPosition)
    : GuiGroupScope(ScrollViewAt(std::move(view), scrollPosition)), Scroll(scrollPosition) {}

// The clip is given in unzoomed units, hence the division: at zoom 2, a guiRect 200 wide gives a
// clip 100 wide, which is the content that fills it once doubled. zoomScale must not be zero.
AutoBeginZoomGroup::AutoBeginZoomGroup(const engine::Rect& guiRect, float zoomScale)
    : GuiGroupScope(
          {.kind = GuiElementKind::Clip, .place = ClassExtend::ScaleSizeBy(guiRect, 1 / zoomScale, guiRect.Min())}) {
    const Matrix4x4 toCorner = Matrix4x4::Translate({guiRect.x, guiRect.y, 0});
    // Moves the corner to the origin, scales and moves back, so the corner stays fixed. With
    // guiRect.x = 50 and zoom 2, x = 60 becomes 50 + 10 * 2 = 70.
    Gui::Get().matrix = toCorner * Matrix4x4::Scale({zoomScale, zoomScale, 1}) * Inverse(toCorner) * prevGuiMatrix;
}

AutoContent::AutoContent() {
    Gui& gui = Gui::Get();
    gui.Begin({.kind = GuiElementKind::Horizontal});
    gui.Begin({.kind = GuiElementKind::Horizontal, .style = gui.Style("AS TextArea"), .options = {.minHeight = 10}});
    gui.Begin({.kind = GuiElementKind::Vertical});
    gui.Space(2);
}

// Closes the groups in the reverse of the order in which the constructor began them. Each space
// falls into the group still open: below the content, then beside the frame, then after the whole
// box.
AutoContent::~AutoContent() {
    Gui& gui = Gui::Get();
    gui.Space(3);
    gui.End(GuiElementKind::Vertical);
    gui.End(GuiElementKind::Horizontal);
    gui.Space(3);
    gui.End(GuiElementKind::Horizontal);
    gui.Space(3);
}

AutoFontSize::AutoFontSize(float size, std::vector<Shared<engine::GuiStyle>> ps) {
    if (ps.empty()) {
        for (const char* name : {"label", "button", "toggle"}) ps.push_back(Gui::Get().Style(name));
    }
    // All sizes are saved before the first one changes. With a single loop, a style listed twice
    // would save its new size the second time and keep it after the restore.
    for (const auto& style : ps) _oldSizes.emplace_back(style, style->fontSize);
    for (const auto& style : ps) style->fontSize = ToNumber<int>(size, Rounding::Truncate);
}

AutoFontSize::~AutoFontSize() {
    for (const auto& [style, size] : _oldSizes) style->fontSize = size;
}

// Padding and overflow left out are read from the style itself, which therefore must not be null.
// This relies on _style being declared before the other members. The destructor applies the same
// values again, overriding changes made within the scope.
AutoStyleMargin::AutoStyleMargin(Shared<engine::GuiStyle> style, engine::Margins margin,
                                 std::optional<engine::Margins> padding, std::optional<engine::Margins> overflow)
    : _style(std::move(style)),
      _margin(margin),
      _padding(padding.value_or(_style->padding)),
      _overflow(overflow.value_or(_style->overflow)) {
    Apply();
}

void AutoStyleMargin::Apply() const {
    _style->margin = _margin;
    _style->padding = _padding;
    _style->overflow = _overflow;
}

}  // namespace rail::ui
