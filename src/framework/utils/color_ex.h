#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/math/color.h"

namespace rail {

// Colours by name for tools and debug displays, and colours as text.
class ColorEx {
public:
    static constexpr std::size_t paletteSize = 128;

    struct NamedColor {
        std::string_view name;
        engine::Color color;
    };
    // Those of the palette first.
    static std::span<const NamedColor> Colors();
    static engine::Color Get(std::string_view name);  // throws MissingKey

    // A colour of the palette by chance, none twice before all were given out.
    static engine::Color GetAvailableColor();

    static std::string ConvertColorToHexStr(const engine::Color& iColor);   // "#F5F5F5FF", always opaque
    static std::string ConvertColorToHexStrA(const engine::Color& iColor);  // with its alpha
    static bool IsSameColor(const engine::Color& iColor1, const engine::Color& iColor2);  // whatever their alphas
};

}  // namespace rail
