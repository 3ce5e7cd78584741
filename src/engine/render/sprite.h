#pragma once

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/math/bounds.h"
#include "engine/math/rect.h"
#include "engine/render/texture_2d.h"

namespace rail::engine {

// A cut-out of a texture that images and sprite renderers show.
class Sprite final : public Asset {
public:
    Sprite() = default;
    // The rectangle is in pixels, the pivot in parts of it.
    Sprite(Shared<Texture2D> texture, const Rect& rect, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100);

    Shared<Texture2D> texture;
    Rect rect;
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    Vector4 border;  // left, bottom, right, top: what stays as it is when the rest is stretched

    Bounds GetBounds() const;  // about the pivot, in units of space
};

}  // namespace rail::engine
