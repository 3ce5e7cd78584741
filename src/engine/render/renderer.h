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

// A component whose shape the renderer on the same object shows.
class HasShape {
public:
    virtual Bounds ShapeBounds() const = 0;

protected:
    ~HasShape() = default;
};

// A component that shows something.
class Renderer : public Behaviour {
public:
    // The box around it in the world.
    Bounds GetBounds() const;
    virtual Bounds LocalBounds() const = 0;

    // The first one. `OwnMaterial` makes it a copy that no other renderer shares, once.
    Shared<Material> SharedMaterial() const { return sharedMaterials.empty() ? nullptr : sharedMaterials.front(); }
    void SetSharedMaterial(Shared<Material> material);
    Shared<Material> OwnMaterial();

    // Each block takes the place of the last; an empty one gives the materials' values back.
    void SetPropertyBlock(const PropertyBlock& block) { _block = block; }
    const PropertyBlock& GetPropertyBlock() const { return _block; }

    std::vector<Shared<Material>> sharedMaterials;  // one a sub-mesh; some may be null
    ShadowCasting shadowCasting = ShadowCasting::On;
    bool receiveShadows = true;
    bool forceOff = false;
    ProbeUse lightProbeUse = ProbeUse::BlendProbes;
    ProbeUse reflectionProbeUse = ProbeUse::BlendProbes;
    int sortingLayer = 0;  // its id
    int sortingOrder = 0;

private:
    PropertyBlock _block;
    bool _ownsMaterial = false;
};

}  // namespace rail::engine
