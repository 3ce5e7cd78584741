/*
 * Measures the model at the origin, without rotation and at unit scale, so that the bounds found
 * can be used unchanged as the collider's own centre and size.
 */
#include "home/furniture/box_fitting.h"

#include "engine/physics/collider.h"
#include "engine/render/model_bounds.h"
#include "ui/support/extension.h"

namespace rail::home {

bool FitBoxCollider(engine::GameObject& model) {
    engine::Transform& place = model.GetTransform();
    const engine::Quaternion rotation = place.Rotation();
    const engine::Vector3 scale = place.LocalScale();
    place.SetLocalScale(engine::Vector3::one);
    place.SetPosition({});
    place.SetRotation({});
    std::optional<engine::Bounds> bounds = engine::ModelBounds(model);
    if (!bounds) bounds = engine::ModelBounds<engine::SkinnedMeshRenderer>(model);
    // Scale and rotation return before the check for missing meshes, so a failed fit changes only
    // the position.
    place.SetLocalScale(scale);
    place.SetRotation(rotation);
    if (!bounds) return false;
    auto& collider = ui::Extension::GetOrAddComponent<engine::BoxCollider>(model);
    collider.center = bounds->center;
    collider.size = bounds->Size();
    return true;
}

}  // namespace rail::home
