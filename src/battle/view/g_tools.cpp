/*
 * Measures distance from x and z alone, so that height does not count, and resets a transform to
 * its parent's place, turn and size.
 */
#include "battle/view/g_tools.h"

#include <cmath>

#include "engine/scene/transform.h"

namespace rail::battle {

float GTools::DistanceIgnoreY(engine::Vector3 a, engine::Vector3 b) {
    return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z));
}

void GTools::NormalizeTransform(engine::Transform& transform) {
    transform.SetLocalPosition({0, 0, 0});
    transform.SetLocalEulerAngles({0, 0, 0});
    transform.SetLocalScale({1, 1, 1});
}

}  // namespace rail::battle
