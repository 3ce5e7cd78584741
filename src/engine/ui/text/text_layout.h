#pragma once

#include <string_view>
#include <vector>

#include "engine/math/rect.h"
#include "engine/ui/layout/alignment.h"
#include "engine/ui/text/font.h"
#include "engine/ui/text/markup.h"

namespace rail::engine {

struct TextSettings {
    const FontFace* face = nullptr;  // null for the system font, which also supplies the characters that a face lacks
    TextStyle style{};
    Markup markup = Markup::Styles;
    Alignment alignment = Alignment::UpperLeft;
    float lineSpacing = 1;   // a factor on the distance between lines
    bool wraps = true;       // breaks lines at the box's width
    bool truncates = false;  // drops the glyphs of lines below the box, but never those of the first
};

// Where the characters of a text go. Indices count UTF-16 code units of the source text, tags included.
struct TextLayout {
    struct Line {
        int start;  // the index of its first character outside tags
        Rect box;   // without the spaces at which it was wrapped; empty for a truncated line
    };
    struct Glyph {
        int index;
        Rect place;  // empty for white space
        Letter letter;
        int sprite;  // -1 for a letter
        bool isItalic;
    };

    std::vector<Line> lines;      // at least one
    std::vector<float> advances;  // per code unit; 0 for tags and line feeds
    std::vector<Glyph> glyphs;    // one per character outside tags
    Vector2 size;                 // of all lines, truncated or not
};

// Lines break at line feeds, after spaces and hyphens, and around Chinese and Japanese characters. A word that is wider
// than the box breaks anywhere.
TextLayout LayOutText(std::string_view text, const TextSettings& settings, const Rect& box);

}  // namespace rail::engine
