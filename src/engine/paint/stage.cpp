#include "engine/paint/stage.h"

#include <algorithm>
#include <cmath>

#include "engine/render/camera.h"

namespace rail::engine {

namespace {

constexpr float deepest = 100'000;  // of what overlay canvases draw before and behind their plane

struct ClippedCorner {
    Vector4 clip;
    WidgetMesh::Vertex source;
};

ClippedCorner Between(const ClippedCorner& from, const ClippedCorner& to, float part) {
    return {.clip = LerpUnclamped(from.clip, to.clip, part),
            .source = {.position = {},
                       .color = Lerp(from.source.color, to.source.color, part),
                       .uv = LerpUnclamped(from.source.uv, to.source.uv, part)}};
}

}  // namespace

Stage::Stage(Raster& raster, const Camera& camera)
    : _raster(raster), _toClip(camera.ProjectionMatrix() * camera.WorldToCameraMatrix()), _area(camera.PixelRect()) {}

Stage::Stage(Raster& raster, const Rect& pixels)
    : _raster(raster),
      _toClip(Matrix4x4::Orthographic(pixels.x, pixels.Max().x, pixels.y, pixels.Max().y, -deepest, deepest)),
      _area(pixels) {}

Corner Stage::OnPicture(const Vector4& clip, const WidgetMesh::Vertex& source) const {
    return {.place = {_area.x + (clip.x / clip.w + 1) / 2 * _area.width,
                      _area.y + (clip.y / clip.w + 1) / 2 * _area.height, clip.z / clip.w},
            .nearness = 1 / clip.w,
            .uv = source.uv,
            .color = source.color};
}

void Stage::Draw(std::span<const WidgetMesh::Vertex> vertices, std::span<const int> corners, const Matrix4x4& toWorld,
                 const Brush& brush) {
    const Matrix4x4 toClip = _toClip * toWorld;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<ClippedCorner, 3> triangle;
        for (std::size_t k = 0; k < 3; ++k) {
            const auto vertex = static_cast<std::size_t>(corners[i + k]);
            if (vertex >= vertices.size()) return;  // a damaged mesh
            const Vector3& place = vertices[vertex].position;
            triangle[k] = {.clip = toClip * Vector4{place.x, place.y, place.z, 1}, .source = vertices[vertex]};
        }
        // Cut off what is nearer than the near plane.
        std::array<Corner, 4> kept;
        std::size_t count = 0;
        for (std::size_t k = 0; k < 3; ++k) {
            const ClippedCorner& from = triangle[k];
            const ClippedCorner& to = triangle[(k + 1) % 3];
            const float fromDepth = from.clip.z + from.clip.w, toDepth = to.clip.z + to.clip.w;
            if (fromDepth >= 0) kept[count++] = OnPicture(from.clip, from.source);
            if ((fromDepth >= 0) != (toDepth >= 0)) {
                const ClippedCorner cut = Between(from, to, fromDepth / (fromDepth - toDepth));
                kept[count++] = OnPicture(cut.clip, cut.source);
            }
        }
        for (std::size_t k = 2; k < count; ++k) _raster.Fill({kept[0], kept[k - 1], kept[k]}, brush);
    }
}

Vector2 Stage::PixelOf(const Vector3& point, const Matrix4x4& toWorld) const {
    return ToVector2(OnPicture(_toClip * toWorld * Vector4{point.x, point.y, point.z, 1}, {}).place);
}

Rect Stage::PixelsOf(const Rect& rectangle, const Matrix4x4& toWorld) const {
    const Matrix4x4 toClip = _toClip * toWorld;
    Vector2 low = _area.Max(), high = _area.Min();
    for (const Vector2 corner : {rectangle.Min(), rectangle.Max(), Vector2{rectangle.x, rectangle.Max().y},
                                 Vector2{rectangle.Max().x, rectangle.y}}) {
        const Vector3 place = OnPicture(toClip * Vector4{corner.x, corner.y, 0, 1}, {}).place;
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    const auto onPicture = [&](Vector2 point) {
        return Vector2{Clamp(std::round(point.x), _area.x, _area.Max().x),
                       Clamp(std::round(point.y), _area.y, _area.Max().y)};
    };
    return Rect::FromCorners(onPicture(low), onPicture(high));
}

}  // namespace rail::engine
