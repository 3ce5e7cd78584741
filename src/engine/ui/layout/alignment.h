#pragma once

#include <cstdint>

#include "engine/math/vector.h"

namespace rail::engine {

// Where text or a group's children go in a rectangle that is larger than they are.
enum class Alignment : std::uint8_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};

// The part of the spare room that goes to the left of the content, and above it.
constexpr Vector2 FractionsOf(Alignment alignment) {
    const int number = Clamp(static_cast<int>(alignment), 0, 8);
    return {static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
}

// Empty space inside a rectangle's edges.
struct Margins {
    int left = 0, right = 0, top = 0, bottom = 0;

    constexpr Vector2 Start() const { return {static_cast<float>(left), static_cast<float>(top)}; }
    constexpr Vector2 Total() const { return Start() + Vector2{static_cast<float>(right), static_cast<float>(bottom)}; }
    friend constexpr bool operator==(const Margins&, const Margins&) = default;
};

}  // namespace rail::engine
