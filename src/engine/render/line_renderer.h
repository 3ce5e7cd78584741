#pragma once

#include <vector>

#include "engine/render/ribbon_renderer.h"

namespace rail::engine {

// A ribbon through a list of points.
class LineRenderer final : public RibbonRenderer {
public:
    static constexpr int maxPositions = 1 << 16;

    int PositionCount() const { return static_cast<int>(positions.size()); }
    // These three throw OutOfRangeException. New points are at the origin.
    void SetPositionCount(int count);
    Vector3 GetPosition(int index) const;
    void SetPosition(int index, Vector3 position);

    float Length() const;
    Bounds LocalBounds() const override;
    std::vector<Vector3> WorldPoints() const override;

    std::vector<Vector3> positions{Vector3(), Vector3::forward};
    bool useWorldSpace = true;

private:
    std::size_t CheckedIndex(int index) const;
};

}  // namespace rail::engine
