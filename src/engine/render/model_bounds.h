#pragma once

#include <optional>

#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

// The world-space box around the active mesh renderers of a subtree, or nullopt if it has none.
template <class Kind = MeshRenderer>
std::optional<Bounds> ModelBounds(const GameObject& model) {
    std::optional<Bounds> bounds;
    for (const Kind* renderer : model.GetComponentsInChildren<Kind>()) {
        if (!bounds) bounds = renderer->GetBounds();
        bounds->Enclose(renderer->GetBounds());
    }
    return bounds;
}

}  // namespace rail::engine
