#pragma once

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "engine/math/bounds.h"
#include "engine/math/rect.h"
#include "engine/render/texture_2d.h"

namespace rail::engine {

// A region of a texture, shown by images and sprite renderers.
class Sprite final : public Asset {
public:
    Sprite() = default;
    // `rect` is in pixels; `pivot` is a fraction of it.
    Sprite(Shared<Texture2D> texture, const Rect& rect, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100);

    Shared<Texture2D> texture;
    Rect rect;
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    Vector4 border;  // nine-slice border: left, bottom, right, top

    Bounds GetBounds() const;  // relative to the pivot, in world units
};

}  // namespace rail::engine
