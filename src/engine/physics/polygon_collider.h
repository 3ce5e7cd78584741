#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// A flat area on its object, for what a finger or a point may touch.
class PolygonCollider final : public Behaviour {
public:
    // Whether a point of the world, seen along z, lies in it. A second outline within the first is a hole.
    bool Contains(Vector2 world) const;

    std::vector<std::vector<Vector2>> paths;  // outlines, in the object's space
    Vector2 offset;
};

}  // namespace rail::engine
