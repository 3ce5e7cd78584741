#pragma once

#include <optional>
#include <span>

#include "engine/math/matrix.h"
#include "engine/paint/raster.h"
#include "engine/ui/graphic.h"

namespace rail::engine {

class Camera;

// A camera's view, or the overlay canvases', onto a picture. Draws triangles that are placed in the world.
class Stage {
public:
    Stage(Raster& raster, const Camera& camera);
    Stage(Raster& raster, const Rect& pixels);  // one unit is one pixel
    Stage(Raster& raster, const Matrix4x4& toClip, const Rect& pixels)
        : _raster(raster), _toClip(toClip), _area(pixels) {}

    void Draw(std::span<const WidgetMesh::Vertex> vertices, std::span<const int> corners, const Matrix4x4& toWorld,
              const Brush& brush);

    // Where a point of `toWorld` is on the picture, in pixels.
    Vector2 PixelOf(const Vector3& point, const Matrix4x4& toWorld) const;
    // The smallest rectangle of whole pixels around a rectangle in the plane z = 0 of `toWorld`.
    Rect PixelsOf(const Rect& rectangle, const Matrix4x4& toWorld) const;
    Raster& GetRaster() { return _raster; }
    const Rect& Area() const { return _area; }

    std::optional<Vector3> sunlight;  // its direction

private:
    Vector3 OnPicture(const Vector4& clip) const;

    Raster& _raster;
    Matrix4x4 _toClip;
    Rect _area;
};

}  // namespace rail::engine
