#pragma once

#include <array>
#include <cstdint>

#include "engine/math/rect.h"
#include "engine/scene/transform.h"

namespace rail::engine {

enum class RectAxis : std::uint8_t { Horizontal, Vertical };

constexpr float Along(const Vector2& vector, RectAxis axis) {
    return axis == RectAxis::Horizontal ? vector.x : vector.y;
}
constexpr float& Along(Vector2& vector, RectAxis axis) { return axis == RectAxis::Horizontal ? vector.x : vector.y; }

// A rectangle anchored to its parent's. Anchors are fractions of the parent: if they coincide, the rectangle has a
// fixed size; otherwise it stretches with the parent.
class RectTransform final : public Transform {
public:
    Rect GetRect() const;                         // in local space, relative to the pivot
    std::array<Vector3, 4> LocalCorners() const;  // lower left, upper left, upper right, lower right
    std::array<Vector3, 4> WorldCorners() const;

    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    Vector2 Pivot() const { return _pivot; }                        // as a fraction of the rectangle
    Vector2 AnchoredPosition() const { return _anchoredPosition; }  // the pivot's offset from the anchors
    Vector2 SizeDelta() const { return _sizeDelta; }                // the size minus the distance between the anchors
    void SetAnchorMin(Vector2 anchor);
    void SetAnchorMax(Vector2 anchor);
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 size);
    void SetSize(RectAxis axis, float size);  // the actual size, regardless of anchors

    // The offsets of the lower left and upper right corners from their anchors.
    Vector2 OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2::one - _pivot); }
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }

    // Queues the automatic layout that this rectangle is part of, if any.
    void InvalidateLayout();

private:
    friend class LayoutController;
    friend class Layouts;

    void PositionSet() override;
    void ParentSet() override { Refresh(); }
    void ChildrenChanged() override;

    void SetOffsets(Vector2 lowerLeft, Vector2 upperRight);
    RectTransform* ParentRectangle() const;
    bool IsInGroup() const;
    Rect ParentRect() const;
    Vector2 AnchorPoint(const Rect& parent) const;  // the origin of the anchored position
    void Refresh();                                 // call after this or the parent changes

    Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    Vector2 _size{100, 100};
    int _groupCount = 0, _fitterCount = 0;  // the enabled layout controllers on this object
    bool _isLayoutQueued = false;
};

}  // namespace rail::engine
