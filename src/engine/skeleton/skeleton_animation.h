#pragma once

#include "engine/render/renderer.h"
#include "engine/skeleton/skeleton_player.h"

namespace rail::engine {

// A skeleton in the world, drawn by the mesh renderer on the same object.
class SkeletonAnimation final : public Behaviour, public HasShape {
public:
    Bounds ShapeBounds() const override;

    SkeletonPlayer player;

protected:
    void Awake() override { player.Initialize(Overwrite::No); }
};

}  // namespace rail::engine
