#pragma once

#include <deque>

#include "engine/render/ribbon_renderer.h"

namespace rail::engine {

// A ribbon along the path that its object has recently taken.
class TrailRenderer final : public RibbonRenderer {
public:
    void Clear() { _points.clear(); }
    int PositionCount() const { return static_cast<int>(_points.size()); }
    Bounds LocalBounds() const override;
    std::vector<Vector3> WorldPoints() const override;

    float time = 5;  // seconds that a point stays

private:
    struct Point {
        Vector3 position;
        double time;
    };

    void LateUpdate() override;

    std::deque<Point> _points;  // oldest first
};

}  // namespace rail::engine
