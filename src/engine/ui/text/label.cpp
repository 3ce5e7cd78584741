/*
 * Lays out a text in its rectangle and turns the glyphs into quads, with a selection and a caret
 * if one is shown. Measuring and drawing build on the same settings, so a text gets the lines it
 * was measured with. Sizes are cached until the text changes or, for the height, the width does.
 * Rich labels also draw sprites in place of glyphs.
 */
#include "engine/ui/text/label.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "engine/ui/image.h"

namespace rail::engine {

void TextGraphic::SetText(String text) { Change(_text, text.IsNull() ? String("") : std::move(text)); }

void TextGraphic::Changed() {
    _preferredWidth.reset();
    _wrappedSize.reset();
    SetVerticesDirty();
    if (IsAdded()) InvalidateLayout(*this);
}

TextSettings TextGraphic::Settings() const {
    return {.face = _font ? &_font->face : nullptr,
            .style = {.size = static_cast<float>(_fontSize), .color = GetColor()},
            .markup = _isRichText ? _markup : Markup::None,
            .alignment = _alignment,
            .lineSpacing = _lineSpacing,
            .wraps = _wraps,
            .truncates = _truncates};
}

// The width the text would take on unbroken lines, so the current rectangle plays no part and the
// cache needn't depend on it.
float TextGraphic::PreferredWidth() const {
    if (!_preferredWidth) {
        TextSettings settings = Settings();
        settings.wraps = false;
        _preferredWidth = LayOutText(DisplayText(), settings, {}).size.x;
    }
    return *_preferredWidth;
}

// The height depends on where lines wrap, so the cached size remembers the width it was measured
// for. The rectangle must have its final width before this is asked.
float TextGraphic::PreferredHeight() const {
    const Rect box = Rectangle().GetRect();
    if (!_wrappedSize || _wrappedSize->x != box.width) _wrappedSize = {box.width, LayOut(DisplayText(), box).size.y};
    return _wrappedSize->y;
}

LayoutSize TextGraphic::Measure(RectAxis axis) const {
    return {.preferred = axis == RectAxis::Horizontal ? PreferredWidth() : PreferredHeight()};
}

void TextGraphic::ShowSelection(std::optional<Selection> selection) {
    if (std::exchange(_selection, selection) != selection) SetVerticesDirty();
}

// The selected text's background and the caret.
void TextGraphic::AddSelection(WidgetMesh& mesh, const TextLayout& layout) const {
    constexpr Color background{0.66f, 0.81f, 1, 0.75f};
    constexpr float caretWidth = 1.0f / 15;  // of the font size
    const auto placeOf = [&](int index) {
        // Finds the first line that starts after the index and steps back one. With lines starting
        // at 0, 10 and 20, index 12 falls in the second; so does 10, which puts a caret at a break
        // at the start of the new line.
        const auto after = std::ranges::upper_bound(layout.lines, index, {}, &TextLayout::Line::start);
        const TextLayout::Line& line = after == layout.lines.begin() ? *after : *std::prev(after);
        Rect place = line.box;
        // An index past the end stops after the last character.
        const auto end = std::min(static_cast<std::size_t>(index), layout.advances.size());
        for (auto i = static_cast<std::size_t>(line.start); i < end; ++i) place.x += layout.advances[i];
        return place;
    };
    // The caret lies before the anchor when text is selected backwards, so the two are sorted.
    const Rect from = placeOf(std::min(_selection->anchor, _selection->caret));
    const Rect to = placeOf(std::max(_selection->anchor, _selection->caret));
    if (from.y == to.y && from.x < to.x) mesh.AddQuad({from.x, from.y, to.x - from.x, from.height}, {}, background);
    const Rect caret = placeOf(_selection->caret);
    mesh.AddQuad({caret.x, caret.y, caretWidth * static_cast<float>(_fontSize), caret.height}, {}, GetColor());
}

void TextGraphic::FillMesh(WidgetMesh& mesh) {
    // An empty text with a selection still goes on, as its caret must show.
    if (_text.IsNullOrEmpty() && !_selection) return;
    const TextLayout layout = LayOut(DisplayText(), Rectangle().GetRect());
    // Added before the glyphs, so that the background lies behind them.
    if (_selection) AddSelection(mesh, layout);
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        if (glyph.place.width > 0) AddGlyph(mesh, glyph);
    }
}

// Italics are slanted by moving the quad just added: a vertex 10 above the lower edge goes 2 to
// the right, and the lower edge stays.
void AddLetter(WidgetMesh& mesh, const TextLayout::Glyph& glyph) {
    mesh.AddInset(glyph.place, {0, 0, 1, 1}, glyph.letter.color, glyph.letter);
    if (!glyph.isItalic) return;
    constexpr float slant = 0.2f;
    for (WidgetMesh::Vertex& vertex : std::span(mesh.vertices).last(4)) {
        vertex.position.x += (vertex.position.y - glyph.place.y) * slant;
    }
}

void RichLabel::AddGlyph(WidgetMesh& mesh, const TextLayout::Glyph& glyph) const {
    // A negative number marks an ordinary letter. A number without a sprite draws nothing, though
    // the layout has kept its place.
    if (glyph.sprite < 0) return TextGraphic::AddGlyph(mesh, glyph);
    const auto number = static_cast<std::size_t>(glyph.sprite);
    if (number >= sprites.size() || !sprites[number]) return;
    const Sprite& sprite = *sprites[number];
    // White keeps the sprite's own colours. Only the letter's alpha is used, so sprites fade with
    // the text.
    mesh.AddInset(glyph.place, TexturePartOf(&sprite), {1, 1, 1, glyph.letter.color.a}, sprite.texture);
}

}  // namespace rail::engine
