#pragma once

#include <cstdint>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/bounds.h"
#include "engine/render/material.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

enum class ShadowCasting : std::uint8_t { Off, On, TwoSided, ShadowsOnly };
enum class ProbeUse : std::uint8_t { Off, BlendProbes, BlendProbesAndSkybox, Simple };

// A component that supplies geometry to the renderer on the same object.
class HasShape {
public:
    virtual Bounds ShapeBounds() const = 0;

protected:
    ~HasShape() = default;
};

// The base of components that draw something.
class Renderer : public Behaviour {
public:
    // The bounding box in world space.
    Bounds GetBounds() const;
    virtual Bounds LocalBounds() const = 0;

    // The first material. The first call of `OwnMaterial` replaces it with a private copy.
    Shared<Material> SharedMaterial() const { return sharedMaterials.empty() ? nullptr : sharedMaterials.front(); }
    void SetSharedMaterial(Shared<Material> material);
    Shared<Material> OwnMaterial();

    // Replaces the previous block. An empty block restores the materials' values.
    void SetPropertyBlock(const PropertyBlock& block) { _block = block; }
    const PropertyBlock& GetPropertyBlock() const { return _block; }

    std::vector<Shared<Material>> sharedMaterials;  // one per sub-mesh; entries may be null
    ShadowCasting shadowCasting = ShadowCasting::On;
    bool receiveShadows = true;
    bool forceOff = false;
    ProbeUse lightProbeUse = ProbeUse::BlendProbes;
    ProbeUse reflectionProbeUse = ProbeUse::BlendProbes;
    int sortingLayer = 0;  // the layer's id
    int sortingOrder = 0;

private:
    PropertyBlock _block;
    bool _ownsMaterial = false;
};

}  // namespace rail::engine
