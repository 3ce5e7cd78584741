#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

// A 2D polygon for hit tests.
class PolygonCollider final : public Behaviour {
public:
    // Tests a world point, projected along z. An outline inside another is a hole.
    bool Contains(Vector2 world) const;

    std::vector<std::vector<Vector2>> paths;  // outlines in local space
    Vector2 offset;
};

}  // namespace rail::engine
