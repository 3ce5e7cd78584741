#include "engine/render/mesh_renderer.h"

#include <utility>

#include "engine/scene/game_object.h"

namespace rail::engine {

Shared<Mesh> MeshFilter::OwnMesh() {
    if (sharedMesh && !std::exchange(_ownsMesh, true)) {
        sharedMesh = MakeShared<Mesh>(*sharedMesh);
        sharedMesh->name = sharedMesh->name.Str() + " Instance";
    }
    return sharedMesh;
}

void MeshFilter::SetMesh(Shared<Mesh> mesh) {
    sharedMesh = std::move(mesh);
    _ownsMesh = true;
}

Bounds MeshRenderer::LocalBounds() const {
    const auto* shape = GetComponent<HasShape>();
    return shape != nullptr ? shape->ShapeBounds() : Bounds();
}

Bounds SkinnedMeshRenderer::LocalBounds() const { return sharedMesh ? sharedMesh->GetBounds() : Bounds(); }

}  // namespace rail::engine
