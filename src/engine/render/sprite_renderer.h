#pragma once

#include "engine/render/renderer.h"
#include "engine/render/sprite.h"

namespace rail::engine {

// A flat picture in space.
class SpriteRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override { return sprite ? sprite->GetBounds() : Bounds(); }

    Shared<Sprite> sprite;
    Color color = Color::white;
    Vector2 size{1, 1};  // of sliced and tiled ones
    bool flipX = false;
    bool flipY = false;
};

}  // namespace rail::engine
