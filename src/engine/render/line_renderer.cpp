/*
 * Stores a line's points and derives its length, bounds and world points from them.
 * `useWorldSpace` decides which space the points are in, so the bounds convert world points to
 * local ones and `WorldPoints` converts the other way.
 */
#include "engine/render/line_renderer.h"

#include <string>

#include "base/error/exception.h"
#include "engine/scene/transform.h"

namespace rail::engine {

void LineRenderer::SetPositionCount(int count) {
    // Both 0 and 65536 are allowed. Shrinking drops points from the end.
    if (count < 0 || count > maxPositions)
        throw OutOfRangeException("a line can't have " + std::to_string(count) + " points");
    positions.resize(static_cast<std::size_t>(count));
}

Vector3 LineRenderer::GetPosition(int index) const { return positions[CheckedIndex(index)]; }
void LineRenderer::SetPosition(int index, Vector3 position) { positions[CheckedIndex(index)] = position; }

// Measured in the space of the points, so the transform's scale doesn't count for local ones.
// Fewer than two points give 0.
float LineRenderer::Length() const {
    float length = 0;
    for (std::size_t i = 1; i < positions.size(); ++i) length += Distance(positions[i - 1], positions[i]);
    return length;
}

Bounds LineRenderer::LocalBounds() const {
    if (positions.empty()) return {};
    const auto local = [&](Vector3 point) {
        return useWorldSpace ? GetTransform().InverseTransformPoint(point) : point;
    };
    // Starts at the first point, as a box started at the origin would include the origin too.
    Bounds bounds{.center = local(positions.front()), .extents = {}};
    for (const Vector3& point : positions) bounds.Enclose(local(point));
    // Half the width on each side: a multiplier of 0.2 adds 0.1 to the extents.
    bounds.extents += Vector3::one * (widthMultiplier / 2);
    return bounds;
}

std::vector<Vector3> LineRenderer::WorldPoints() const {
    if (useWorldSpace) return positions;
    std::vector<Vector3> points;
    for (const Vector3& point : positions) points.push_back(GetTransform().TransformPoint(point));
    return points;
}

std::size_t LineRenderer::CheckedIndex(int index) const {
    // Checked before the cast, which would turn -1 into a huge index.
    if (index < 0 || index >= PositionCount()) {
        throw OutOfRangeException("a line of " + std::to_string(PositionCount()) + " points has no point " +
                                  std::to_string(index));
    }
    return static_cast<std::size_t>(index);
}

}  // namespace rail::engine
