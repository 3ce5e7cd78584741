/*
 * Finds renderers' local bounds from their meshes, with empty bounds if there is none.
 */
#include "engine/render/mesh_renderer.h"

#include <utility>

#include "engine/scene/game_object.h"

namespace rail::engine {

Bounds MeshRenderer::LocalBounds() const {
    // Searches by interface, so components other than `MeshFilter` can supply the shape.
    const auto* shape = GetComponent<HasShape>();
    return shape != nullptr ? shape->ShapeBounds() : Bounds();
}

Bounds SkinnedMeshRenderer::LocalBounds() const { return sharedMesh ? sharedMesh->GetBounds() : Bounds(); }

}  // namespace rail::engine
