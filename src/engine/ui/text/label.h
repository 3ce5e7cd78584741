#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/render/sprite.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout/layout.h"
#include "engine/ui/text/font.h"
#include "engine/ui/text/text_layout.h"

namespace rail::engine {

// Adds a letter's quad, slanted if it is italic.
void AddLetter(WidgetMesh& mesh, const TextLayout::Glyph& glyph);

// The base of widgets that show text.
class TextGraphic : public Graphic, public LayoutSource {
public:
    const String& Text() const { return _text; }  // never null
    void SetText(String text);
    Shared<Font> GetFont() const { return _font; }  // null for the system font
    void SetFont(Shared<Font> font) { Change(_font, std::move(font)); }
    int FontSize() const { return _fontSize; }
    void SetFontSize(int size) { Change(_fontSize, std::max(size, 0)); }
    Alignment GetAlignment() const { return _alignment; }
    void SetAlignment(Alignment alignment) { Change(_alignment, alignment); }
    float LineSpacing() const { return _lineSpacing; }
    void SetLineSpacing(float factor) { Change(_lineSpacing, factor); }
    bool IsRichText() const { return _isRichText; }
    void SetRichText(bool isRichText) { Change(_isRichText, isRichText); }
    bool Wraps() const { return _wraps; }
    void SetWraps(bool wraps) { Change(_wraps, wraps); }
    bool Truncates() const { return _truncates; }
    void SetTruncates(bool truncates) { Change(_truncates, truncates); }

    float PreferredWidth() const;   // without wrapping
    float PreferredHeight() const;  // at the rectangle's current width
    // Lays out any text with this widget's settings.
    TextLayout LayOut(std::string_view text, const Rect& box) const { return LayOutText(text, Settings(), box); }
    LayoutSize Measure(RectAxis axis) const override;

    // Where the player edits the text, as indices of UTF-16 code units.
    struct Selection {
        int anchor, caret;
        friend bool operator==(const Selection&, const Selection&) = default;
    };
    void ShowSelection(std::optional<Selection> selection);  // null hides the caret

protected:
    explicit TextGraphic(Markup markup) : _markup(markup) {}

    // What is measured and drawn. An override must depend on `Text()` alone.
    virtual std::string DisplayText() const { return _text.Str(); }
    virtual void AddGlyph(WidgetMesh& mesh, const TextLayout::Glyph& glyph) const { AddLetter(mesh, glyph); }
    void FillMesh(WidgetMesh& mesh) override;  // a quad for each glyph that isn't white space
    void OnEnable() override { InvalidateLayout(*this); }
    void OnDisable() override { InvalidateLayout(*this); }

private:
    template <class T>
    void Change(T& setting, T value) {
        if (setting == value) return;
        setting = std::move(value);
        Changed();
    }
    void Changed();
    TextSettings Settings() const;
    void AddSelection(WidgetMesh& mesh, const TextLayout& layout) const;

    const Markup _markup;
    String _text = "";
    Shared<Font> _font;
    int _fontSize = 14;
    float _lineSpacing = 1;
    Alignment _alignment = Alignment::UpperLeft;
    bool _isRichText = true;
    bool _wraps = true;
    bool _truncates = false;
    std::optional<Selection> _selection;
    mutable std::optional<float> _preferredWidth;
    mutable std::optional<Vector2> _wrappedSize;  // the last width asked for, and the height at that width
};

// Ordinary text.
class Label : public TextGraphic {
public:
    Label() : TextGraphic(Markup::Styles) {}
};

// Text that may contain sprites, and whose material draws outline, shadow and glow. An object may have both kinds.
class RichLabel final : public TextGraphic {
public:
    RichLabel() : TextGraphic(Markup::StylesAndSprites) {}

    std::vector<Shared<Sprite>> sprites;  // by the number in a sprite tag; a missing one leaves a gap

private:
    void AddGlyph(WidgetMesh& mesh, const TextLayout::Glyph& glyph) const override;
};

}  // namespace rail::engine
