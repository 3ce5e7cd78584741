#pragma once

#include <array>
#include <cstdint>

#include "engine/math/rect.h"
#include "engine/scene/transform.h"

namespace rail::engine {

enum class RectAxis : std::uint8_t { Horizontal, Vertical };

// A rectangle that hangs on its parent's. The anchors are points in parts of the parent: where both
// are one, the rectangle has a size of its own; where they lie apart, it grows with the parent.
class RectTransform final : public Transform {
public:
    Rect GetRect() const;                         // about the pivot, in its own space
    std::array<Vector3, 4> LocalCorners() const;  // lower left, upper left, upper right, lower right
    std::array<Vector3, 4> WorldCorners() const;

    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    Vector2 Pivot() const { return _pivot; }                        // its own point that is placed, in parts of it
    Vector2 AnchoredPosition() const { return _anchoredPosition; }  // of the pivot, from the anchors
    Vector2 SizeDelta() const { return _sizeDelta; }                // how much larger it is than the anchors' distance
    void SetAnchorMin(Vector2 anchor);
    void SetAnchorMax(Vector2 anchor);
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 size);
    void SetSize(RectAxis axis, float size);  // the whole size, wherever the anchors are

    // From the anchors to its corners: lower left and upper right.
    Vector2 OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2::one - _pivot); }
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }

private:
    void PositionSet() override;
    void ParentSet() override { Refresh(); }

    void SetOffsets(Vector2 lowerLeft, Vector2 upperRight);
    Rect ParentRect() const;
    Vector2 AnchorPoint(const Rect& parent) const;  // from where the anchored position counts
    void Refresh();                                 // after a change of its own or the parent's

    Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    Vector2 _size{100, 100};
};

}  // namespace rail::engine
