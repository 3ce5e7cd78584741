/*
 * Reports the bounds of the posed skeleton, or default bounds while there is none.
 */
#include "engine/skeleton/skeleton_animation.h"

namespace rail::engine {

Bounds SkeletonAnimation::ShapeBounds() const {
    const Skeleton* figure = player.Find();
    return figure != nullptr ? figure->GetBounds() : Bounds();
}

}  // namespace rail::engine
