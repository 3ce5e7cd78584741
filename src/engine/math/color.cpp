/*
 * Turns HTML-style colour text into a Color. Text after "#" is expanded to eight hex digits, and
 * anything else is looked up by name in a fixed table. Both paths end in one packed RGBA integer,
 * whose bytes FromRgba divides by 255.
 */
#include "engine/math/color.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <iterator>
#include <string>

#include "base/text/lower_case.h"

namespace rail::engine {

namespace {

struct NamedColor {
    std::string_view name;
    std::uint32_t rgb;
};

// Names must be lower case, since the text is lowered before the lookup.
constexpr NamedColor namedColors[] = {
    {.name = "aqua", .rgb = 0x00ffff},    {.name = "black", .rgb = 0x000000},     {.name = "blue", .rgb = 0x0000ff},
    {.name = "brown", .rgb = 0xa52a2a},   {.name = "cyan", .rgb = 0x00ffff},      {.name = "darkblue", .rgb = 0x0000a0},
    {.name = "fuchsia", .rgb = 0xff00ff}, {.name = "gray", .rgb = 0x808080},      {.name = "green", .rgb = 0x008000},
    {.name = "grey", .rgb = 0x808080},    {.name = "lightblue", .rgb = 0xadd8e6}, {.name = "lime", .rgb = 0x00ff00},
    {.name = "magenta", .rgb = 0xff00ff}, {.name = "maroon", .rgb = 0x800000},    {.name = "navy", .rgb = 0x000080},
    {.name = "olive", .rgb = 0x808000},   {.name = "orange", .rgb = 0xffa500},    {.name = "purple", .rgb = 0x800080},
    {.name = "red", .rgb = 0xff0000},     {.name = "silver", .rgb = 0xc0c0c0},    {.name = "teal", .rgb = 0x008080},
    {.name = "white", .rgb = 0xffffff},   {.name = "yellow", .rgb = 0xffff00},
};

Color FromRgba(std::uint32_t rgba) {
    const auto channel = [rgba](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255.0f; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

std::optional<Color> ParseDigits(std::string_view digits) {
    std::string all(digits);
    if (digits.size() == 3 || digits.size() == 4) {
        // The short form doubles each digit.
        all.clear();
        for (char digit : digits) all.append(2, digit);
    }
    // Without alpha digits the colour is opaque, so "#f00" becomes "ff0000" and then "ff0000ff".
    if (all.size() == 6) all += "ff";
    if (all.size() != 8) return std::nullopt;

    std::uint32_t rgba = 0;
    const char* end = all.data() + all.size();
    // Parsing stops at the first character that is not a hex digit, so anything short of the end
    // means bad input. Eight digits always fit in 32 bits.
    if (std::from_chars(all.data(), end, rgba, 16).ptr != end) return std::nullopt;
    return FromRgba(rgba);
}

}  // namespace

std::optional<Color> Color::ParseHtml(std::string_view text) {
    if (text.starts_with('#')) return ParseDigits(text.substr(1));

    const std::string name = ToLowerAscii(text);
    const auto* found = std::ranges::find(namedColors, name, &NamedColor::name);
    if (found == std::end(namedColors)) return std::nullopt;
    // The table has no alpha, so shift it in as opaque: 0xff0000 becomes 0xff0000ff.
    return FromRgba(found->rgb << 8 | 0xff);
}

}  // namespace rail::engine
