#pragma once

#include "base/object/ref.h"
#include "engine/physics/polygon_collider.h"
#include "engine/ui/image.h"

namespace rail {

// An invisible widget whose hit area is its object's polygon collider.
class PolygonExtention : public engine::Image {
public:
    PolygonExtention() { useLegacyMeshGeneration = true; }

    bool IsHitValid(engine::Vector2 screen, const engine::Camera* camera) const override;

protected:
    void FillMesh(engine::WidgetMesh& mesh) override { mesh.Clear(); }

private:
    const engine::PolygonCollider& polygon() const;

    mutable Ref<engine::PolygonCollider> _polygon;
};

}  // namespace rail
