/*
 * Measures a model by enclosing the boxes of its renderers, and uses the result to fit a box
 * collider to it.
 */
#include "home/furniture/model_bounds.h"

#include "engine/physics/collider.h"
#include "engine/render/mesh_renderer.h"
#include "ui/support/extension.h"

namespace rail::home {

namespace {

template <class Renderer>
std::optional<engine::Bounds> BoundsOfAll(const engine::GameObject& model) {
    std::optional<engine::Bounds> all;
    for (const Renderer* renderer : model.GetComponentsInChildren<Renderer>()) {
        // Starts from the first renderer's box, since a zero box would stretch the result to the
        // origin.
        if (!all) all = renderer->GetBounds();
        all->Enclose(renderer->GetBounds());
    }
    return all;
}

}  // namespace

std::optional<engine::Bounds> MeasureModel(const engine::GameObject& model) {
    const std::optional<engine::Bounds> rigid = BoundsOfAll<engine::MeshRenderer>(model);
    return rigid ? rigid : BoundsOfAll<engine::SkinnedMeshRenderer>(model);
}

bool FitBoxCollider(engine::GameObject& model) {
    engine::Transform& place = model.GetTransform();
    const engine::Quaternion rotation = place.Rotation();
    const engine::Vector3 scale = place.LocalScale();
    // The measured box is in world space but the collider's is in the model's own, so the model's
    // pose is neutral while it is measured. Scale and rotation are put back before the result is
    // checked, so a model without meshes gets them back too.
    place.SetLocalScale(engine::Vector3::one);
    place.SetPosition({});
    place.SetRotation({});
    const std::optional<engine::Bounds> bounds = MeasureModel(model);
    place.SetLocalScale(scale);
    place.SetRotation(rotation);
    if (!bounds) return false;
    auto& collider = ui::Extension::GetOrAddComponent<engine::BoxCollider>(model);
    collider.center = bounds->center;
    collider.size = bounds->Size();
    return true;
}

}  // namespace rail::home
