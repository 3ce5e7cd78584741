#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/color.h"

// Rich text: <b>, <i>, <size=30> and <color=#ff0000> with their closing tags, and <sprite=3>. Anything else in angle
// brackets is ordinary text. Indices and lengths count UTF-16 code units.
namespace rail::engine {

enum class Markup : std::uint8_t { None, Styles, StylesAndSprites };

struct TextStyle {
    float size = 14;
    Color color = Color::white;
    bool isBold = false;
    bool isItalic = false;
};

struct StyledCharacter {
    char32_t code;    // U+FFFC for a sprite
    int index;        // in the source text, tags included
    int sprite = -1;  // the number in a sprite tag
    TextStyle style;
};

// The characters outside tags. A tag's colour is multiplied by the alpha of `base`, so that a fade affects all text.
std::vector<StyledCharacter> ParseMarkup(std::u16string_view text, Markup markup, const TextStyle& base);

// The length without tags. A sprite counts as one.
int VisibleLength(std::string_view text);
// The first `length` visible units, with the tags that are open at that point closed. Never splits a surrogate pair.
std::string CutKeepingTags(std::string_view text, int length);

}  // namespace rail::engine
