#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "engine/assets/asset.h"
#include "engine/math/color.h"
#include "engine/math/rect.h"
#include "engine/render/texture_2d.h"

namespace rail::engine {

class AssetFormats;

inline constexpr float boldWidening = 1.0f / 24;  // of a glyph, in fractions of the font size

// In fractions of the font size.
struct GlyphMetrics {
    float advance = 0;
    Rect box;                // relative to the pen on the baseline; empty for white space
    bool isMissing = false;  // the face lacks the character, and this is its replacement box
};

// A glyph as it looks at one size.
struct GlyphPicture {
    Shared<Texture2D> texture;  // white, and transparent where the glyph isn't; null for white space
    Rect place;                 // in pixels, relative to the pen on the baseline
};

// The glyphs of a scalable font, measured in fractions of the font size. They are read on first use, on the main
// thread.
class FontFace {
public:
    explicit FontFace(std::string bytes);  // throws FormatException unless it is a scalable font
    ~FontFace();
    // The system font, which covers Latin, Chinese, Japanese and Korean. Throws if it isn't installed.
    static const FontFace& Default();

    const GlyphMetrics& Glyph(char32_t character) const;
    // Draws a glyph whose strokes are wider by a fraction of the font size. Valid until the next call.
    const GlyphPicture& Picture(char32_t character, float fontSize, float widening = 0) const;
    float Ascent() const { return _ascent; }
    float LineHeight() const { return _lineHeight; }

private:
    struct Handles;

    GlyphMetrics Read(char32_t character) const;
    GlyphPicture Draw(char32_t character, long size, long widening) const;

    std::unique_ptr<Handles> _handles;
    float _ascent = 0, _lineHeight = 0;
    mutable std::array<std::optional<GlyphMetrics>, 128> _ascii;
    mutable std::unordered_map<char32_t, GlyphMetrics> _others;
    mutable std::unordered_map<std::uint64_t, GlyphPicture> _pictures;  // by character, size and widening
};

// A character of a text, with all that decides its look.
struct Letter {
    const FontFace* face;  // the one that has the character
    char32_t code;
    float size;
    Color color;
    float widening;  // of its strokes, in fractions of the size
};

// A font file.
class Font final : public Asset {
public:
    explicit Font(std::string bytes) : face(std::move(bytes)) {}

    const FontFace face;
};

void AddFontFormats(AssetFormats& formats);

}  // namespace rail::engine
