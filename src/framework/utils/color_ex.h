#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/math/color.h"

namespace rail {

// Colours by name for tools and debug displays, and colours as text.
class ColorEx {
public:
    struct NamedColor {
        std::string_view name;
        engine::Color color;
    };
    static std::span<const NamedColor> NamedColors();
    static std::span<const NamedColor> Colors();      // the palette: those that are easy to tell apart
    static engine::Color Get(std::string_view name);  // throws MissingKey

    // A colour of the palette by chance, none twice before all were given out.
    static engine::Color GetAvailableColor();

    static std::string ConvertColorToHexStr(const engine::Color& iColor);                 // "#F5F5F5FF", always opaque
    static std::string ConvertColorToHexStrA(const engine::Color& iColor);                // with its alpha
    static bool IsSameColor(const engine::Color& iColor1, const engine::Color& iColor2);  // whatever their alphas
};

}  // namespace rail
