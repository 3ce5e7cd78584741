#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/math/color.h"

namespace rail {

// Named colours for tools and debug displays, and colour formatting.
class ColorEx {
public:
    struct NamedColor {
        std::string_view name;
        engine::Color color;
    };
    static std::span<const NamedColor> NamedColors();
    static std::span<const NamedColor> Colors();      // a palette of easily distinguished colours
    static engine::Color Get(std::string_view name);  // throws MissingKeyException

    // Returns a random palette colour, without repeats until all have been used.
    static engine::Color GetAvailableColor();

    static std::string ConvertColorToHexStr(const engine::Color& iColor);                 // "#F5F5F5FF", always opaque
    static std::string ConvertColorToHexStrA(const engine::Color& iColor);                // includes alpha
    static bool IsSameColor(const engine::Color& iColor1, const engine::Color& iColor2);  // ignores alpha
};

}  // namespace rail
