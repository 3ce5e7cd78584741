#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/math/scalar.h"

namespace rail::engine {

// Channels range from 0 to 1, but may exceed 1. The default is transparent black.
struct Color {
    float r = 0, g = 0, b = 0, a = 0;

    constexpr Color() = default;
    constexpr Color(float r_, float g_, float b_, float a_ = 1) : r(r_), g(g_), b(b_), a(a_) {}

    static const Color clear, black, white, red, green, blue;

    // Parses "#" with 3, 4, 6 or 8 hex digits, or a colour name. Returns nullopt for anything else.
    static std::optional<Color> ParseHtml(std::string_view text);

    friend constexpr bool operator==(const Color&, const Color&) = default;
};

inline constexpr Color Color::clear{0, 0, 0, 0}, Color::black{0, 0, 0}, Color::white{1, 1, 1};
inline constexpr Color Color::red{1, 0, 0}, Color::green{0, 1, 0}, Color::blue{0, 0, 1};

constexpr Color operator+(const Color& a, const Color& b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
constexpr Color operator-(const Color& a, const Color& b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
constexpr Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr Color operator*(const Color& color, float factor) {  // scales alpha too
    return {color.r * factor, color.g * factor, color.b * factor, color.a * factor};
}

constexpr Color Lerp(const Color& from, const Color& to, float part) {
    return from + (to - from) * Clamp(part, 0.0f, 1.0f);
}

void AppendText(std::string& out, const Color& color, std::string_view pattern);

}  // namespace rail::engine
