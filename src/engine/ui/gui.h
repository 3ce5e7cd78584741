#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/math/color.h"
#include "engine/math/matrix.h"
#include "engine/math/rect.h"
#include "engine/time/service.h"
#include "engine/ui/layout/alignment.h"

namespace rail::engine {

class GuiStyle final : public Object {
public:
    int fontSize = 0;  // 0 for the font's own
    Alignment alignment = Alignment::UpperLeft;
    Margins margin, padding, overflow;
};

// Size constraints of a layout group, in pixels.
struct GuiOptions {
    std::optional<float> width, height, minWidth, minHeight, maxWidth, maxHeight;
    bool expandsWidth = false, expandsHeight = false;
};

enum class GuiElementKind : std::uint8_t {
    Area,
    Horizontal,
    Vertical,
    ScrollView,
    Clip,
    Space,
    Label,
    Button,
    TextField
};

struct GuiElement {
    GuiElementKind kind = GuiElementKind::Label;
    Rect place;  // for a space, only its width; for a scroll view, only the scroll position
    String text;
    Shared<GuiStyle> style;
    GuiOptions options;
    Shared<GuiStyle> horizontalBar, verticalBar;
    bool alwaysShowsHorizontalBar = false, alwaysShowsVerticalBar = false;
    // Set by `Gui`:
    int depth = 0;  // the number of enclosing groups
    Matrix4x4 matrix = Matrix4x4::identity;
    Color textColor, backgroundColor;
};

// The immediate-mode interface for developer screens, which code describes anew in every frame. Elements are recorded
// for the painter, and layout groups don't place their content. Coordinates are pixels from the upper left of the
// innermost area or clip group.
class Gui : public Service<Gui> {
public:
    void Begin(GuiElement group);
    void End(GuiElementKind kind);  // logs an error unless the innermost group is of that kind
    void Space(float pixels);
    void Label(const Rect& place, const String& text);
    bool Button(const Rect& place, const String& text);  // true in the frame in which the pointer is released on it
    // Returns the text with this frame's typing applied, if the last press was on the field.
    String TextField(const Rect& place, const String& text, std::size_t maxLength);

    const Shared<GuiStyle>& Style(std::string_view name);  // of the skin; created on first use
    const std::vector<GuiElement>& Elements();             // this frame's, in order

    Color color = Color::white;
    Color backgroundColor = Color::white;
    Color contentColor = Color::white;
    Matrix4x4 matrix = Matrix4x4::identity;

private:
    void BeginFrame();
    void Add(GuiElement element);
    bool Contains(const Rect& place, Vector2 screenPoint) const;

    OrderedMap<String, Shared<GuiStyle>> _skin;
    std::vector<GuiElement> _elements;
    std::vector<std::size_t> _openGroups;  // indices into `_elements`
    std::optional<Vector2> _lastPress;
    std::int64_t _frame = -1;
};

}  // namespace rail::engine
