#pragma once

#include "engine/math/vector.h"

namespace rail::engine {
class Transform;
}

namespace rail::battle {

// Small spatial helpers for views and scripts.
class GTools {
public:
    static float DistanceIgnoreY(engine::Vector3 a, engine::Vector3 b);
    static engine::Vector3 PosOnGround(engine::Vector3 a, float groundHight) { return {a.x, groundHight, a.z}; }
    static void NormalizeTransform(engine::Transform& transform);  // to its parent's origin, unrotated and unscaled
};

}  // namespace rail::battle
