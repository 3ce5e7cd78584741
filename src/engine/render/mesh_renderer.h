#pragma once

#include "engine/render/mesh.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// Holds the mesh for the object's renderer.
class MeshFilter final : public Component, public HasShape {
public:
    Bounds ShapeBounds() const override { return sharedMesh ? sharedMesh->GetBounds() : Bounds(); }

    Shared<Mesh> sharedMesh;
};

class MeshRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;  // from the mesh filter or another `HasShape` component
    int subMeshStart = 0;
};

// A mesh that follows bones.
class SkinnedMeshRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;

    Shared<Mesh> sharedMesh;
    Ref<Transform> rootBone;
    std::vector<Ref<Transform>> bones;
};

}  // namespace rail::engine
