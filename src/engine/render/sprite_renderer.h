#pragma once

#include "engine/render/renderer.h"
#include "engine/render/sprite.h"

namespace rail::engine {

// Draws a sprite in the world.
class SpriteRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override { return sprite ? sprite->GetBounds() : Bounds(); }

    Shared<Sprite> sprite;
    Color color = Color::white;
    Vector2 size{1, 1};  // for sliced and tiled sprites
    bool flipX = false;
    bool flipY = false;
};

}  // namespace rail::engine
