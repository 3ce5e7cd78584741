#pragma once

#include "engine/render/mesh.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// Which mesh the object's renderer shows.
class MeshFilter final : public Component, public HasShape {
public:
    Bounds ShapeBounds() const override { return sharedMesh ? sharedMesh->GetBounds() : Bounds(); }
    // A copy that belongs to this filter alone, made when it is first asked for.
    Shared<Mesh> OwnMesh();
    void SetMesh(Shared<Mesh> mesh);

    Shared<Mesh> sharedMesh;

private:
    bool _ownsMesh = false;
};

class MeshRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;  // of the filter's mesh, or of what else has a shape there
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
