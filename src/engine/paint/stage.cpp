/*
 * Projects triangles from the world onto the picture and queues them in the raster. `Draw` takes
 * the vertices to clip space, cuts each triangle at the near and far planes with `Polygon`, and
 * only then divides by w in `OnPicture` to get pixels. The cut has to come before the division,
 * because points behind a perspective camera have a w that isn't positive and would land mirrored
 * on the picture. `PixelOf` and `PixelsOf` use the same projection without cutting, for callers
 * that need places rather than triangles.
 */
#include "engine/paint/stage.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/render/camera.h"

namespace rail::engine {

namespace {

constexpr float deepest = 100'000;  // how far from an overlay canvas its widgets still show

// A corner before the division by w. In this form position, texture coordinates and colour can all
// be interpolated linearly along an edge.
struct SeenCorner {
    Vector4 clip;
    Vector2 uv;
    Color color;
};

// A triangle from which the near and the far plane may cut corners.
class Polygon {
public:
    explicit Polygon(const std::array<SeenCorner, 3>& triangle) {
        std::ranges::copy(triangle, _corners.begin());
        _count = 3;
    }

    // Cuts off what lies behind a plane. `side` is 1 for the near one and -1 for the far one.
    void Cut(float side) {
        // Zero on the plane and positive on the side to keep. Passing both planes means -w <= z <=
        // w, which also rules out a negative w.
        const auto inside = [side](const SeenCorner& corner) { return corner.clip.w + side * corner.clip.z; };
        const std::span old = std::span(_corners).first(_count);
        if (std::ranges::all_of(old, [&](const SeenCorner& corner) { return inside(corner) >= 0; })) return;
        // A copy, since the loop overwrites `_corners` while it still needs the old ones.
        const std::array<SeenCorner, mostCorners> all = _corners;
        const std::size_t count = std::exchange(_count, 0);
        // Walks the edges in a circle: a corner inside is kept, and an edge that crosses the plane
        // adds the crossing point. With nothing inside, the polygon ends up empty.
        for (std::size_t i = 0; i < count; ++i) {
            const SeenCorner &from = all[i], &to = all[(i + 1) % count];
            const float first = inside(from), second = inside(to);
            if (first >= 0) _corners[_count++] = from;
            if ((first >= 0) == (second >= 0)) continue;
            // The share of the edge before the plane: values of 3 and -1 cross at 3 / (3 - -1) =
            // 0.75. The signs differ here, so the divisor isn't zero.
            const float part = first / (first - second);
            _corners[_count++] = {.clip = LerpUnclamped(from.clip, to.clip, part),
                                  .uv = LerpUnclamped(from.uv, to.uv, part),
                                  .color = Lerp(from.color, to.color, part)};
        }
    }

    std::span<const SeenCorner> Corners() const { return std::span(_corners).first(_count); }

private:
    // A plane adds at most one corner to a convex polygon, so two cuts turn 3 into 5 at most. A
    // third plane would need more room.
    static constexpr std::size_t mostCorners = 5;
    std::array<SeenCorner, mostCorners> _corners;
    std::size_t _count = 0;
};

}  // namespace

Stage::Stage(Raster& raster, const Camera& camera)
    : _raster(raster), _toClip(camera.ProjectionMatrix() * camera.WorldToCameraMatrix()), _area(camera.PixelRect()) {}

Stage::Stage(Raster& raster, const Rect& pixels)
    : _raster(raster),
      _toClip(Matrix4x4::Orthographic(pixels.x, pixels.Max().x, pixels.y, pixels.Max().y, -deepest, deepest)),
      _area(pixels) {}

Vector3 Stage::OnPicture(const Vector4& clip) const {
    // Maps -1 to 1 onto the area: with x = 100 and a width of 800, a clip.x / clip.w of 0 becomes
    // 100 + 0.5 * 800 = 500.
    return {_area.x + (clip.x / clip.w + 1) / 2 * _area.width, _area.y + (clip.y / clip.w + 1) / 2 * _area.height,
            clip.z / clip.w};
}

void Stage::Draw(std::span<const WidgetMesh::Vertex> vertices, std::span<const int> corners, const Matrix4x4& toWorld,
                 const Brush& brush) {
    const Matrix4x4 toClip = _toClip * toWorld;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<SeenCorner, 3> triangle;
        for (std::size_t k = 0; k < 3; ++k) {
            const auto index = static_cast<std::size_t>(corners[i + k]);
            // A negative index has become a huge unsigned one, so this catches it too. Triangles
            // queued before it stay queued.
            if (index >= vertices.size()) return;  // a damaged mesh
            const WidgetMesh::Vertex& vertex = vertices[index];
            triangle[k] = {.clip = toClip * Vector4{vertex.position.x, vertex.position.y, vertex.position.z, 1},
                           .uv = vertex.uv,
                           .color = vertex.color};
        }
        Polygon polygon(triangle);
        polygon.Cut(1);
        polygon.Cut(-1);
        const auto onPicture = [&](const SeenCorner& corner) {
            return Corner{
                .place = OnPicture(corner.clip), .nearness = 1 / corner.clip.w, .uv = corner.uv, .color = corner.color};
        };
        const std::span<const SeenCorner> kept = polygon.Corners();
        // A fan around the first corner: five corners give the triangles 0 1 2, 0 2 3 and 0 3 4,
        // and an empty polygon gives none.
        for (std::size_t k = 2; k < kept.size(); ++k) {
            _raster.Fill({onPicture(kept[0]), onPicture(kept[k - 1]), onPicture(kept[k])}, brush);
        }
    }
}

Vector2 Stage::PixelOf(const Vector3& point, const Matrix4x4& toWorld) const {
    return ToVector2(OnPicture(_toClip * toWorld * Vector4{point.x, point.y, point.z, 1}));
}

Rect Stage::PixelsOf(const Rect& rectangle, const Matrix4x4& toWorld) const {
    const Matrix4x4 toClip = _toClip * toWorld;
    // Starting from the opposite ends leaves a rectangle that lies wholly beside the area with no
    // width or height after clamping.
    Vector2 low = _area.Max(), high = _area.Min();
    // All four corners are needed, because a rotated rectangle may have its extremes at any of
    // them.
    for (const Vector2 corner : {rectangle.Min(), rectangle.Max(), Vector2{rectangle.x, rectangle.Max().y},
                                 Vector2{rectangle.Max().x, rectangle.y}}) {
        const Vector3 place = OnPicture(toClip * Vector4{corner.x, corner.y, 0, 1});
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    const auto onPicture = [&](Vector2 point) {
        // Rounds to the nearest pixel, so 10.4 becomes 10 and 10.6 becomes 11, then limits the
        // result to the area.
        return Vector2{Clamp(std::round(point.x), _area.x, _area.Max().x),
                       Clamp(std::round(point.y), _area.y, _area.Max().y)};
    };
    return Rect::FromCorners(onPicture(low), onPicture(high));
}

}  // namespace rail::engine
