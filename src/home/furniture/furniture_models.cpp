/*
 * Changes parts of a loaded furniture model and works out the boxes around it. Parts are found by
 * their place among the children, so the order of children in a model matters, and a part that is
 * not there is skipped without an error. The methods that change a part need the view to exist.
 * The boxes come from the colliders in viewPart, and the stacking code takes its heights from
 * them.
 */
#include "core/hotpatch/hot_patch.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::Bounds;
using engine::Transform;

namespace {

// Follows child indices downwards. Null if the model has no such part.
Transform* ModelPart(Transform* part, std::initializer_list<int> path) {
    for (const int index : path) {
        // Once a step fails, the part stays null for the rest of the path, so callers check only
        // the end result.
        part = part != nullptr && index >= 0 && index < part->ChildCount() ? &part->GetChild(index) : nullptr;
    }
    return part;
}

template <class Component>
Component* ComponentOfPart(const Transform* part) {
    return part == nullptr ? nullptr : part->GetComponent<Component>();
}

Bounds BoundsOfColliders(const BoxColliderList& colliders) {
    // Starts without a value, so that a default box at the origin does not widen the result. With
    // no colliders the default box is returned.
    std::optional<Bounds> all;
    for (const Ref<engine::BoxCollider>& collider : colliders) {
        if (!collider) continue;
        const Bounds box{.center = collider->GetTransform().Position() + collider->center,
                         .extents = collider->size / 2};
        if (all) {
            all->Enclose(box);
        } else {
            all = box;
        }
    }
    return all.value_or(Bounds());
}

}  // namespace

void HomeFurniture::SetActive(bool isActive) {
    if (container) container->SetActive(isActive);
}

bool HomeFurniture::CheckInSafeArea() const {
    // Without a camera or a creature keeper there is nothing to test against, and the piece counts
    // as inside.
    return !Manager().cam || !_homeCreatureManager || _homeCreatureManager->IsInCamera(*this);
}

bool HomeFurniture::CheckHideInDesign() const {
    return ca().isHideInDesign && Manager().homeMode == HomeMode::DesignMode;
}

void HomeFurniture::RefreshFurPhotoFrame(std::int32_t index, bool state, const String& iconPath) {
    HOT_PATCH(HomeFurniture, RefreshFurPhotoFrame, index, state, iconPath);
    Transform* slot = ModelPart(&view->GetTransform(), {index});
    if (slot == nullptr) return;
    // The slot is switched before the icon is looked for, so it follows the state even in a model
    // without a bubble.
    slot->Owner().SetActive(state);
    const Transform* frame = ModelPart(slot, {0});
    Transform* bubble = frame == nullptr ? nullptr : frame->Find("ToolBubble");
    if (auto* icon = ComponentOfPart<engine::SpriteRenderer>(ModelPart(bubble, {0}))) {
        icon->sprite = LoadAsset<engine::Sprite>(iconPath, *this);
    }
}

void HomeFurniture::ChangeLight(engine::Color color) {
    HOT_PATCH(HomeFurniture, ChangeLight, color);
    // The lamp is the first child of the view's first child, and the light must sit in a child of
    // it named "Point Light".
    const Transform* lamp = ModelPart(&view->GetTransform(), {0, 0});
    if (auto* light = ComponentOfPart<engine::Light>(lamp == nullptr ? nullptr : lamp->Find("Point Light"))) {
        light->color = color;
    }
}

void HomeFurniture::ChangeMaterial(const String& path) {
    HOT_PATCH(HomeFurniture, ChangeMaterial, path);
    if (auto* renderer = ComponentOfPart<engine::MeshRenderer>(ModelPart(&view->GetTransform(), {0, 1}))) {
        renderer->SetSharedMaterial(LoadAsset<engine::Material>(path, *this));
    }
}

Bounds HomeFurniture::BoxBounds() const { return BoundsOfColliders(viewPart.boxColliders); }
Bounds HomeFurniture::BaseBoxBounds() const { return BoundsOfColliders(viewPart.baseBoxColliders); }

Bounds HomeFurniture::VisibleBounds() const {
    Bounds bounds = BoxBounds();
    const BoxColliderList& base = viewPart.baseBoxColliders;
    // Upper pieces of a stack have their base switched off by SettleStack, and a hidden base must
    // not enlarge the box. The first base collider stands for the whole base.
    if (!base.empty() && base.front() && base.front()->Owner().IsActiveInHierarchy()) bounds.Enclose(BaseBoxBounds());
    return bounds;
}

void HomeFurniture::EnableColliders(bool isEnabled, bool setGroup) {
    for (const BoxColliderList* colliders : {&viewPart.boxColliders, &viewPart.baseBoxColliders}) {
        for (const Ref<engine::BoxCollider>& collider : *colliders) {
            if (collider) collider->SetEnabled(isEnabled);
        }
    }
    if (!setGroup) return;
    // Passing false stops the call at the members. Each of them lists this piece in its own
    // furGroup, so passing true would recurse without end.
    for (const Ref<HomeFurniture>& member : furGroup) member->EnableColliders(isEnabled, false);
}

}  // namespace rail::home
