/*
 * Derives a rectangle's size and local position from its anchors, pivot, anchored position and
 * size delta. Most setters store a value and call Refresh, which recomputes both and goes on to
 * the child rectangles, as they depend on their parent's size. PositionSet works the other way,
 * from a local position back to the anchored one. Changes that can affect automatic layout also
 * queue it.
 */
#include "engine/ui/rect_transform.h"

#include <utility>

#include "engine/scene/game_object.h"
#include "engine/ui/layout/layout.h"

namespace rail::engine {

Rect RectTransform::GetRect() const {
    // The pivot is the local origin: size 100 by 40 with pivot 0.5, 0.5 starts at -50, -20.
    const Vector2 lowerLeft = _pivot * _size * -1.0f;
    return {lowerLeft.x, lowerLeft.y, _size.x, _size.y};
}

std::array<Vector3, 4> RectTransform::LocalCorners() const {
    const Vector2 low = GetRect().Min(), high = GetRect().Max();
    return {Vector3{low.x, low.y, 0}, Vector3{low.x, high.y, 0}, Vector3{high.x, high.y, 0}, Vector3{high.x, low.y, 0}};
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    std::array<Vector3, 4> corners = LocalCorners();
    for (Vector3& corner : corners) corner = TransformPoint(corner);
    return corners;
}

void RectTransform::InvalidateLayout() {
    // Does nothing unless this object has a group or fitter, or its parent has a group.
    if (_groupCount > 0 || _fitterCount > 0 || IsInGroup()) Layouts::Get().Invalidate(*this);
}

void RectTransform::ChildrenChanged() {
    if (_groupCount > 0) InvalidateLayout();
}

RectTransform* RectTransform::ParentRectangle() const {
    return Parent() == nullptr ? nullptr : ComponentCast<RectTransform>(Parent());
}

bool RectTransform::IsInGroup() const {
    const RectTransform* parent = ParentRectangle();
    return parent != nullptr && parent->_groupCount > 0;
}

Rect RectTransform::ParentRect() const {
    const RectTransform* parent = ParentRectangle();
    return parent != nullptr ? parent->GetRect() : Rect();
}

Vector2 RectTransform::AnchorPoint(const Rect& parent) const {
    // The pivot also picks the point between the anchors. For a parent from -100 to 100, anchors
    // 0.25 and 0.75 and pivot 0.5 give -100 + 200 * 0.5 = 0.
    return parent.Min() + parent.Size() * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
}

void RectTransform::Refresh() {
    const Rect parent = ParentRect();
    // A parent width of 200, anchors 0 and 1 and a delta of -20 give 180.
    const Vector2 size = parent.Size() * (_anchorMax - _anchorMin) + _sizeDelta;
    const Vector2 place = AnchorPoint(parent) + _anchoredPosition;
    PlaceAt({place.x, place.y, LocalPosition().z});
    // The new size must be stored before the loop, because the children read it through
    // ParentRect.
    if (std::exchange(_size, size) != size) InvalidateLayout();
    for (int i = 0; i < ChildCount(); ++i) {
        if (auto* child = ComponentCast<RectTransform>(&GetChild(i))) child->Refresh();
    }
}

void RectTransform::PositionSet() { _anchoredPosition = ToVector2(LocalPosition()) - AnchorPoint(ParentRect()); }

void RectTransform::SetAnchorMin(Vector2 anchor) {
    _anchorMin = anchor;
    Refresh();
}

void RectTransform::SetAnchorMax(Vector2 anchor) {
    _anchorMax = anchor;
    Refresh();
}

void RectTransform::SetPivot(Vector2 pivot) {
    _pivot = pivot;
    // A new pivot leaves the size alone, so Refresh wouldn't queue the layout by itself.
    InvalidateLayout();
    Refresh();
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    _anchoredPosition = position;
    const Vector2 place = AnchorPoint(ParentRect()) + position;
    // Only the place changes, so neither the children nor the layout need a refresh.
    PlaceAt({place.x, place.y, LocalPosition().z});
}

void RectTransform::SetSizeDelta(Vector2 size) {
    _sizeDelta = size;
    Refresh();
}

void RectTransform::SetSize(RectAxis axis, float size) {
    // Takes off what the anchors already contribute: for size 150 in a parent of 200 with anchors
    // 0 and 0.5 the delta is 50.
    const Vector2 stretched = ParentRect().Size() * (_anchorMax - _anchorMin);
    Vector2 delta = _sizeDelta;
    if (axis == RectAxis::Horizontal) delta.x = size - stretched.x;
    if (axis == RectAxis::Vertical) delta.y = size - stretched.y;
    SetSizeDelta(delta);
}

void RectTransform::SetOffsets(Vector2 lowerLeft, Vector2 upperRight) {
    _sizeDelta = upperRight - lowerLeft;
    // Uses the new delta, so it must come second. Offsets 10 and -20 with pivot 0.5 give delta -30
    // and position -5.
    _anchoredPosition = lowerLeft + _sizeDelta * _pivot;
    Refresh();
}

}  // namespace rail::engine
