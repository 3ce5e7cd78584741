/*
 * Measures a sprite in world units with its pivot at the origin.
 */
#include "engine/render/sprite.h"

#include <utility>

namespace rail::engine {

Sprite::Sprite(Shared<Texture2D> givenTexture, const Rect& givenRect, Vector2 givenPivot, float givenPixelsPerUnit)
    : texture(std::move(givenTexture)), rect(givenRect), pivot(givenPivot), pixelsPerUnit(givenPixelsPerUnit) {}

Bounds Sprite::GetBounds() const {
    const Vector2 size = rect.Size() / pixelsPerUnit;
    // At 100 pixels per unit, a 200 x 100 region with a centred pivot runs from (-1, -0.5) to (1,
    // 0.5).
    return Bounds::FromCorners(ToVector3(pivot * size * -1.0f), ToVector3((Vector2::one - pivot) * size));
}

}  // namespace rail::engine
