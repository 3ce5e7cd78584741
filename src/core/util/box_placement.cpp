#include <algorithm>
#include <iterator>
#include <limits>
#include <string>

#include "core/util/math_util.h"
#include "engine/scene/game_object.h"
#include "engine/ui/rect_transform.h"

namespace rail {

using engine::Quaternion;
using engine::Rect;
using engine::RectTransform;
using engine::ToVector2;
using engine::Vector2;
using engine::Vector3;

namespace {

// Corners are numbered clockwise from the lower left.
struct Corner {
    Vector2 outwards;
    Vector2 oppositePivot;  // the pivot that makes a box touch the corner from outside
};
constexpr Corner corners[] = {
    {.outwards = {-1, -1}, .oppositePivot = {1, 1}},
    {.outwards = {-1, 1}, .oppositePivot = {1, 0}},
    {.outwards = {1, 1}, .oppositePivot = {0, 0}},
    {.outwards = {1, -1}, .oppositePivot = {0, 1}},
};
constexpr int cornersByPreference[] = {1, 2, 3, 0};

Rect Spanned(const Vector3& a, const Vector3& b) { return MathUtil::GetRectByTwoPoint(ToVector2(a), ToVector2(b)); }

void Place(RectTransform& box, Vector2 position) { box.SetPosition(engine::ToVector3(position, box.Position().z)); }

Vector2 ScaleOf(const RectTransform& box) { return ToVector2(box.LossyScale()); }

// Returns the index of the first smallest distance, or -1 if none is finite.
template <std::size_t N>
int Nearest(const float (&distances)[N]) {
    int nearest = -1;
    float least = std::numeric_limits<float>::max();
    for (int i = 0; i < static_cast<int>(N); ++i) {
        if (!(distances[i] < least)) continue;
        nearest = i;
        least = distances[i];
    }
    return nearest;
}

}  // namespace

Rect MathUtil::GetRectInWorldSpace(const RectTransform& rt) {
    const Rect rect = rt.GetRect();
    return Spanned(rt.TransformPoint(engine::ToVector3(rect.Min())), rt.TransformPoint(engine::ToVector3(rect.Max())));
}

Vector3 MathUtil::GetCenterInWorldSpace(const RectTransform& rt) {
    return engine::ToVector3(GetRectInWorldSpace(rt).Center());
}

void MathUtil::CalcAlignPos(const RectTransform& outerBox, const RectTransform& innerBox, RectTransform& moveBox,
                            Vector2 padding) {
    const auto outer = outerBox.WorldCorners();
    const auto inner = innerBox.WorldCorners();
    const auto moved = moveBox.WorldCorners();
    const Rect outerRect = Spanned(outer[0], outer[2]);
    const Vector2 size = Spanned(moved[0], moved[2]).Size();

    const auto hasRoom = [&](int number) {
        const auto i = static_cast<std::size_t>(number);
        const Vector2 room = Spanned(inner[i], outer[i]).Size();
        return outerRect.Contains(ToVector2(inner[i])) && size.x <= room.x && size.y <= room.y;
    };
    const auto* found = std::ranges::find_if(cornersByPreference, hasRoom);
    const auto chosen =
        static_cast<std::size_t>(found == std::end(cornersByPreference) ? *cornersByPreference : *found);

    const Corner& corner = corners[chosen];
    moveBox.SetPivot(corner.oppositePivot);
    const Vector2 position = ToVector2(inner[chosen]) + padding * corner.outwards * ScaleOf(moveBox);
    moveBox.SetPosition(engine::ToVector3(position, moved[0].z));
}

void MathUtil::AlignCtrl(const RectTransform& outerBox, const RectTransform& innerBox, RectTransform& moveBox,
                         Vector2 padding, bool allowRotate) {
    const Rect outer = GetRectInWorldSpace(outerBox);
    const Rect inner = GetRectInWorldSpace(innerBox);
    const Vector2 size = GetRectInWorldSpace(moveBox).Size();
    const Vector2 pivot = moveBox.Pivot();
    const Vector2 gap = padding * ScaleOf(moveBox);

    struct Side {
        Vector2 position;
        float angle;
    };
    const Side awayFrom[] = {
        {.position = {inner.Max().x + size.x * pivot.x + gap.x, inner.Center().y}, .angle = 90},   // left
        {.position = {inner.Center().x, inner.y - size.y * (1 - pivot.y) - gap.y}, .angle = 0},    // top
        {.position = {inner.x - size.x * (1 - pivot.x) - gap.x, inner.Center().y}, .angle = -90},  // right
        {.position = {inner.Center().x, inner.Max().y + size.y * pivot.y + gap.y}, .angle = 180},  // bottom
    };
    const float distances[] = {inner.x - outer.x, outer.Max().y - inner.Max().y, outer.Max().x - inner.Max().x,
                               inner.y - outer.y};
    const int nearest = Nearest(distances);
    const Side& side = awayFrom[nearest < 0 ? 2 : nearest];
    Place(moveBox, side.position);
    if (allowRotate) moveBox.SetLocalRotation(Quaternion::Euler(0, 0, side.angle));
}

MathUtil::CornerType MathUtil::AlignCtrlToCornerOfSquare(const RectTransform& outerBox, const RectTransform& innerBox,
                                                         RectTransform& moveBox, Vector2 padding, bool allowRotate) {
    const Rect outer = GetRectInWorldSpace(outerBox);
    const Rect inner = GetRectInWorldSpace(innerBox);
    const Vector2 center = inner.Center();

    struct Away {
        CornerType type;
        Vector2 direction;
        Vector2 padding;  // for the unrotated box; a quarter turn swaps the axes
        float angle;
    };
    const Vector2 turned{padding.y, padding.x};
    const Away awayFrom[] = {
        {.type = CornerType::leftTop, .direction = {-1, 1}, .padding = padding, .angle = 0},        // lower right
        {.type = CornerType::leftBottom, .direction = {-1, -1}, .padding = turned, .angle = 90},    // upper right
        {.type = CornerType::rightBottom, .direction = {1, -1}, .padding = padding, .angle = 180},  // upper left
        {.type = CornerType::rightTop, .direction = {1, 1}, .padding = turned, .angle = 270},       // lower left
        {.type = CornerType::none, .direction = {}, .padding = {}, .angle = 0},
    };
    const auto distance = [center](float x, float y) { return engine::SquaredLength(Vector2{x, y} - center); };
    const float distances[] = {distance(outer.Max().x, outer.y), distance(outer.Max().x, outer.Max().y),
                               distance(outer.x, outer.Max().y), distance(outer.x, outer.y)};
    const int nearest = Nearest(distances);
    const Away& away = awayFrom[nearest < 0 ? 4 : nearest];

    const float half = std::min(inner.width, inner.height) * 0.5f;
    Place(moveBox, center + away.direction * half + ScaleOf(moveBox) * away.direction * away.padding);
    if (allowRotate) moveBox.SetLocalRotation(Quaternion::Euler(0, 0, away.angle));
    return away.type;
}

void MathUtil::CenterCtrl(const RectTransform& targetBox, RectTransform& moveBox, Vector2 offsetFromCenter) {
    Place(moveBox, GetRectInWorldSpace(targetBox).Center() + offsetFromCenter * ScaleOf(moveBox));
}

void MathUtil::TestWorldCorners(RectTransform& r) {
    const auto places = r.WorldCorners();
    for (std::size_t i = 0; i < places.size(); ++i) {
        auto& mark = engine::GameObject::Create(std::to_string(i)).AddComponent<RectTransform>();
        mark.SetParent(&r, engine::Placement::KeepLocal);
        mark.SetPosition(places[i]);
    }
}

}  // namespace rail
