/*
 * Computes a renderer's world bounds and switches its first material slot between a shared
 * material and a private copy.
 */
#include "engine/render/renderer.h"

#include <cmath>
#include <utility>

#include "engine/scene/transform.h"

namespace rail::engine {

Bounds Renderer::GetBounds() const {
    const Bounds local = LocalBounds();
    const Matrix4x4& toWorld = GetTransform().LocalToWorld();
    Bounds world{.center = toWorld.MultiplyPoint(local.center), .extents = {}};
    // Each world extent is the sum of the rotated box's projected half-edges.
    const auto reach = [&](int row) {
        const float* m = toWorld.m[row];
        // Absolute values keep turned or mirrored axes from cancelling out: extents (1, 2, 0)
        // under a row of (0, -1, 0) reach 2.
        return std::abs(m[0]) * local.extents.x + std::abs(m[1]) * local.extents.y + std::abs(m[2]) * local.extents.z;
    };
    world.extents = {reach(0), reach(1), reach(2)};
    return world;
}

void Renderer::SetSharedMaterial(Shared<Material> material) {
    if (sharedMaterials.empty()) sharedMaterials.emplace_back();
    sharedMaterials.front() = std::move(material);
    _ownsMaterial = false;
}

Shared<Material> Renderer::OwnMaterial() {
    const Shared<Material> shared = SharedMaterial();
    if (!shared || _ownsMaterial) return shared;
    auto own = MakeShared<Material>(*shared);
    own->name = shared->name.Str() + " (Instance)";
    SetSharedMaterial(own);
    // Set after SetSharedMaterial, which clears the flag; in the other order every call would make
    // another copy.
    _ownsMaterial = true;
    return own;
}

}  // namespace rail::engine
