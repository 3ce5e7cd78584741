/*
 * Chooses a level of detail from the share of the screen's height that the object takes up,
 * computed from its world size, its distance and the camera's lens.
 */
#include "engine/render/lod_group.h"

#include <algorithm>
#include <cmath>

#include "engine/render/camera.h"
#include "engine/render/quality_settings.h"
#include "engine/scene/transform.h"

namespace rail::engine {

int LODGroup::VisibleLevel(const Camera& camera) const {
    const float height = RelativeHeight(camera);
    // Takes the first level whose minimum is met, so heights must fall along the list. With 0.6,
    // 0.3 and 0.1, a height of 0.4 gives level 1 and 0.05 gives -1.
    const auto shown = std::ranges::find_if(levels, [&](const Level& level) { return level.height <= height; });
    return shown == levels.end() ? -1 : static_cast<int>(shown - levels.begin());
}

float LODGroup::RelativeHeight(const Camera& camera) const {
    const Vector3 place = GetTransform().TransformPoint(localReferencePoint);
    const float distance = Distance(place, camera.GetTransform().Position());
    // A bias of 2 halves the distance, so finer levels stay longer. Orthographic cameras ignore
    // it.
    return RelativeHeight(camera, distance / QualitySettings::Get().lodBias, WorldSize());
}

float LODGroup::RelativeHeight(const Camera& camera, float distance, float size) {
    if (camera.orthographic) return size / 2 / camera.orthographicSize;
    // With a field of view of 90 degrees the tangent is 1, so size 2 at distance 10 gives 0.1.
    return size / 2 / (std::tan(camera.fieldOfView * degreesToRadians / 2) * distance);
}

float LODGroup::WorldSize() const {
    const Vector3 scale = GetTransform().LossyScale();
    return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) * size;
}

}  // namespace rail::engine
