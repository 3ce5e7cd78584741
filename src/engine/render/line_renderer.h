#pragma once

#include <vector>

#include "engine/math/curve.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// A ribbon through a list of points.
class LineRenderer final : public Renderer {
public:
    static constexpr int maxPositions = 1 << 16;

    int PositionCount() const { return static_cast<int>(positions.size()); }
    // These three throw OutOfRangeException. New points are at the origin.
    void SetPositionCount(int count);
    Vector3 GetPosition(int index) const;
    void SetPosition(int index, Vector3 position);

    float Length() const;
    Bounds LocalBounds() const override;

    std::vector<Vector3> positions{Vector3(), Vector3::forward};
    bool useWorldSpace = true;
    float widthMultiplier = 1;
    AnimationCurve widthCurve;  // from 0 at the first point to 1 at the last; an empty one is a constant width
    Color startColor = Color::white;
    Color endColor = Color::white;

private:
    std::size_t CheckedIndex(int index) const;
};

}  // namespace rail::engine
