/*
 * Builds a table of named colours at compile time from packed RGB numbers, then serves lookups,
 * random picks and hex text from it. The first 128 rows form the palette; the rest can be found by
 * name but are never picked at random. The table lives as long as the program, so spans over it
 * and addresses of its colours stay valid. The one piece of changing state is the pool of colours
 * not yet handed out.
 */
#include "framework/utils/color_ex.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/math/random.h"

namespace rail {

using engine::Color;

namespace {

// Counts the rows from the top down to "VividGreen". A row added to or removed from that part must
// change this number too, or the palette would lose its last colour or take in "LightPink0".
constexpr std::size_t paletteSize = 128;

// Red, green and blue share one number, eight bits each with red highest, so the rows read like
// hex colour codes.
struct Row {
    std::string_view name;
    std::uint32_t rgb;
};

// Names must be unique, as a lookup stops at the first match. Values need not be: "OrangeRed" and
// "Coral" are both 0xFF4500.
constexpr Row rows[] = {
    // The palette.
    {"WhiteSmoke", 0xF5F5F5},
    {"Beige", 0xA3947B},
    {"SlateAsh", 0x708069},
    {"Pink", 0xFFC0CB},
    {"HotPink0", 0xFF6EB4},
    {"HotPink1", 0xEE6AA7},
    {"HotPink2", 0xCD6090},
    {"HotPink3", 0x8B3A62},
    {"DeepPink0", 0xFF1493},
    {"DeepPink1", 0xEE1289},
    {"DeepPink2", 0xCD1076},
    {"DeepPink3", 0x8B0A50},
    {"Yellow0", 0xFFFF00},
    {"Yellow1", 0xEEEE00},
    {"Yellow2", 0xCDCD00},
    {"Yellow3", 0x8B8B00},
    {"Golden0", 0xFFD700},
    {"Golden1", 0xEEC900},
    {"Golden2", 0xCDAD00},
    {"Golden3", 0x8B7500},
    {"Crimson", 0xDC143C},
    {"Orange", 0xFF6100},
    {"WitheredYellow", 0xFF8000},
    {"CanaryYellow", 0xF5DEB3},
    {"Moccasin", 0xFFE4B5},
    {"DarkOrange", 0xFF8C00},
    {"OrangeRed", 0xFF4500},
    {"Lycopene", 0xFF6347},
    {"IndianRed0", 0xFF6A6A},
    {"IndianRed1", 0xEE6363},
    {"IndianRed2", 0xCD5555},
    {"IndianRed3", 0x8B3A3A},
    {"Brown0", 0xFF4040},
    {"Brown1", 0xEE3B3B},
    {"Brown2", 0xCD3333},
    {"Brown3", 0x8B2323},
    {"FireBrick0", 0xB22222},
    {"FireBrick1", 0xFF3030},
    {"FireBrick2", 0xEE2C2C},
    {"FireBrick3", 0xCD2626},
    {"FireBrick4", 0x8B1A1A},
    {"Maroon0", 0xFF34B3},
    {"Maroon1", 0xEE30A7},
    {"Maroon2", 0xCD2990},
    {"Maroon3", 0x8B1C62},
    {"Salmon", 0xFA8072},
    {"CoralHertz", 0xC12D1F},
    {"LightCoral", 0xF08080},
    {"Coral", 0xFF4500},
    {"Plum", 0xDDA0DD},
    {"Violet", 0xEE82EE},
    {"DarkViolet", 0x9400D3},
    {"BlueViolet", 0x8A2BE2},
    {"VioletRed0", 0xFF3E96},
    {"VioletRed1", 0xEE3A8C},
    {"VioletRed2", 0xCD3278},
    {"VioletRed3", 0x8B2250},
    {"Orchid0", 0xFF83FA},
    {"Orchid1", 0xEE7AE9},
    {"Orchid2", 0xCD69C9},
    {"Orchid3", 0x8B4789},
    {"MediumOrchid0", 0xE066FF},
    {"MediumOrchid1", 0xD15FEE},
    {"MediumOrchid2", 0xB450CD},
    {"MediumOrchid3", 0x7A378B},
    {"Magenta0", 0xFF00FF},
    {"Magenta1", 0xEE00EE},
    {"Magenta2", 0xCD00CD},
    {"Magenta3", 0x8B008B},
    {"LightGreyBlue", 0xB0E0E6},
    {"ReddishBlue", 0x4169E1},
    {"SlateBlue0", 0x836FFF},
    {"SlateBlue1", 0x7A67EE},
    {"SlateBlue2", 0x6959CD},
    {"SlateBlue3", 0x473C8B},
    {"RoyalBlue0", 0x4876FF},
    {"RoyalBlue1", 0x436EEE},
    {"RoyalBlue2", 0x3A5FCD},
    {"RoyalBlue3", 0x27408B},
    {"CornflowerBlue", 0x6495ED},
    {"DodgerBlue0", 0x1E90FF},
    {"DodgerBlue1", 0x1C86EE},
    {"DodgerBlue2", 0x1874CD},
    {"DodgerBlue3", 0x104E8B},
    {"SkyBlue0", 0x87CEFF},
    {"SkyBlue1", 0x7EC0EE},
    {"SkyBlue2", 0x6CA6CD},
    {"SkyBlue3", 0x4A708B},
    {"LightSkyBlue0", 0xB0E2FF},
    {"LightSkyBlue1", 0xA4D3EE},
    {"LightSkyBlue2", 0x8DB6CD},
    {"LightSkyBlue3", 0x607B8B},
    {"DeepSkyBlue0", 0x00BFFF},
    {"DeepSkyBlue1", 0x00B2EE},
    {"DeepSkyBlue2", 0x009ACD},
    {"DeepSkyBlue3", 0x00688B},
    {"DarkCyan", 0x008B8B},
    {"Teal", 0x008080},
    {"Berlin", 0x0067A6},
    {"TurkishJade", 0x008080},
    {"LightSeaGreen", 0x20B2AA},
    {"PaleTurquoise0", 0xBBFFFF},
    {"PaleTurquoise1", 0xAEEEEE},
    {"PaleTurquoise2", 0x96CDCD},
    {"PaleTurquoise3", 0x668B8B},
    {"Turquoise0", 0x00F5FF},
    {"Turquoise1", 0x00E5EE},
    {"Turquoise2", 0x00C5CD},
    {"Turquoise3", 0x00868B},
    {"DarkTurquoise", 0x00CED1},
    {"Chartreuse0", 0x7FFF00},
    {"Chartreuse1", 0x76EE00},
    {"Chartreuse2", 0x66CD00},
    {"Chartreuse3", 0x458B00},
    {"PaleGreen", 0x98FB98},
    {"LawnGreen", 0x7CFC00},
    {"LimeGreen", 0x32CD32},
    {"Honeydew", 0xF0FFF0},
    {"SpringGreen0", 0x00FF7F},
    {"SpringGreen1", 0x00EE76},
    {"SpringGreen2", 0x00CD66},
    {"SpringGreen3", 0x008B45},
    {"SpringGreenMedium", 0x00FF9A},
    {"Aquamarine", 0x7FFFD4},
    {"AquamarineMedium", 0x00FF9A},
    {"EmeraldGreen", 0x7FFFD4},
    {"ForestGreen", 0x228B22},
    {"VividGreen", 0x00FF7F},
    // Not in the palette: too similar to other colours.
    {"LightPink0", 0xFFAEB9},
    {"LightPink1", 0xEEA2AD},
    {"LightPink2", 0xCD8C95},
    {"LightPink3", 0x8B5F65},
    {"Goldenrod0", 0xFFC125},
    {"Goldenrod1", 0xEEB422},
    {"Goldenrod2", 0xCD9B1D},
    {"Goldenrod3", 0x8B6914},
    {"DarkGoldenrod0", 0xFFB90F},
    {"DarkGoldenrod1", 0xEEB90F},
    {"DarkGoldenrod2", 0xCD950C},
    {"DarkGoldenrod3", 0x8B6508},
    {"Sienna0", 0xFF8247},
    {"Sienna1", 0xEE7942},
    {"Sienna2", 0xCD6839},
    {"Sienna3", 0x8B4726},
    {"DarkOrchid0", 0xBF3EFF},
    {"DarkOrchid1", 0xB23AEE},
    {"DarkOrchid2", 0x9A32CD},
    {"DarkOrchid3", 0x68228B},
    {"Purple0", 0x9B30FF},
    {"Purple1", 0x912CEE},
    {"Purple2", 0x7D26CD},
    {"Purple3", 0x551A8B},
    {"MediumPurple0", 0xAB82FF},
    {"MediumPurple1", 0x9F79EE},
    {"MediumPurple2", 0x8968CD},
    {"MediumPurple3", 0x5D478B},
    {"OliveDrab0", 0xC0FF3E},
    {"OliveDrab1", 0xB3EE3A},
    {"OliveDrab2", 0x9ACD32},
    {"OliveDrab3", 0x698B22},
};

constexpr auto colors = [] {
    // The extra place is for the transparent entry, since a row can't hold alpha.
    std::array<ColorEx::NamedColor, std::size(rows) + 1> made{};
    for (std::size_t i = 0; i < std::size(rows); ++i) {
        // The shift binds tighter than the mask. For "Beige", 0xA3947B >> 16 & 255 is 0xA3, or
        // 163, and 163 / 255 gives a red of about 0.64.
        const auto channel = [&](int shift) { return static_cast<float>(rows[i].rgb >> shift & 255) / 255; };
        made[i] = {rows[i].name, Color(channel(16), channel(8), channel(0))};
    }
    made.back() = {"Transparent", Color::clear};
    return made;
}();

// Drops the fraction instead of rounding: 0.5 becomes 127. Nothing is clamped, so channels must
// lie between 0 and 1 to fit two hex digits.
int Byte(float channel) { return static_cast<int>(channel * 255); }

}  // namespace

std::span<const ColorEx::NamedColor> ColorEx::NamedColors() { return colors; }

std::span<const ColorEx::NamedColor> ColorEx::Colors() { return NamedColors().first(paletteSize); }

Color ColorEx::Get(std::string_view name) {
    // A linear search for the exact name, case included. It covers the whole table, so
    // "LightPink0" and "Transparent" are found although the palette leaves them out.
    const auto found = std::ranges::find(colors, name, &NamedColor::name);
    if (found == colors.end()) throw MissingKeyException("there is no colour named " + std::string(name));
    return found->color;
}

Color ColorEx::GetAvailableColor() {
    // All callers draw from this one pool. It has no lock, so calls must not overlap.
    static std::vector<Color> available;
    // Refills on the first call and again after 128 picks. The last colour of one round can come
    // up first in the next, and a value listed under two names can come up twice in a round.
    if (available.empty()) {
        for (const NamedColor& named : Colors()) available.push_back(named.color);
    }
    // The upper bound must be exclusive, since an index equal to the size would be past the end.
    const auto picked = available.begin() + engine::Random::Range(0, static_cast<int>(available.size()));
    // Copied before the erase, which makes the iterator invalid.
    const Color color = *picked;
    available.erase(picked);
    return color;
}

std::string ColorEx::ConvertColorToHexStr(const Color& iColor) {
    // Passes 1 for alpha, which becomes "FF" whatever the colour's own alpha is.
    return ConvertColorToHexStrA({iColor.r, iColor.g, iColor.b, 1});
}

std::string ColorEx::ConvertColorToHexStrA(const Color& iColor) {
    return Format("#{0:X2}{1:X2}{2:X2}{3:X2}", Byte(iColor.r), Byte(iColor.g), Byte(iColor.b), Byte(iColor.a));
}

bool ColorEx::IsSameColor(const Color& iColor1, const Color& iColor2) {
    // Compares the floats exactly, so two colours with the same hex text can still differ here.
    return iColor1.r == iColor2.r && iColor1.g == iColor2.g && iColor1.b == iColor2.b;
}

}  // namespace rail
