#pragma once

#include <compare>
#include <cstddef>

namespace rail::engine {

// The sort key of what a camera draws. Smaller keys are drawn first, and so lie behind.
struct DrawOrder {
    bool isTransparent = false;  // what is opaque comes first
    int layer = 0;               // the sorting layer's place, not its id
    int order = 0;
    float nearness = 0;            // the negative distance from the camera
    std::size_t place = 0;         // in the hierarchy
    std::size_t placeInGroup = 0;  // among the members of a sorting group, which share all of the above

    friend auto operator<=>(const DrawOrder&, const DrawOrder&) = default;
};

}  // namespace rail::engine
