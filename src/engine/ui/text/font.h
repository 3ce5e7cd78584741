#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

#include "engine/assets/asset.h"
#include "engine/math/rect.h"

namespace rail::engine {

class AssetFormats;

// In fractions of the font size.
struct GlyphMetrics {
    float advance = 0;
    Rect box;                // relative to the pen on the baseline; empty for white space
    bool isMissing = false;  // the face lacks the character, and this is its replacement box
};

// The measurements of a scalable font, in fractions of the font size. Glyphs are read on first use, on the main thread.
class FontFace {
public:
    explicit FontFace(std::string bytes);  // throws FormatException unless it is a scalable font
    ~FontFace();
    // The system font, which covers Latin, Chinese, Japanese and Korean. Throws if it isn't installed.
    static const FontFace& Default();

    const GlyphMetrics& Glyph(char32_t character) const;
    float Ascent() const { return _ascent; }
    float LineHeight() const { return _lineHeight; }

private:
    struct Handles;

    GlyphMetrics Read(char32_t character) const;

    std::unique_ptr<Handles> _handles;
    float _ascent = 0, _lineHeight = 0;
    mutable std::array<std::optional<GlyphMetrics>, 128> _ascii;
    mutable std::unordered_map<char32_t, GlyphMetrics> _others;
};

// A font file.
class Font final : public Asset {
public:
    explicit Font(std::string bytes) : face(std::move(bytes)) {}

    const FontFace face;
};

void AddFontFormats(AssetFormats& formats);

}  // namespace rail::engine
