/*
 * Gives a creature its figure and shows, hides and destroys it. InitParams() loads the view,
 * RecyclePrivate() only hides it, and the next LoadRes() shows the same one again; Destroy() gives
 * up the view and the assets. SetOwner() and SetLocalPostion() go through GetTran(), which needs a
 * view, so they must come after LoadRes().
 */
#include "home/creatures/home_creature.h"

#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/physics/collider.h"
#include "engine/render/mesh_renderer.h"
#include "engine/skeleton/skeleton_animation.h"
#include "resources/loading/held_assets.h"
#include "train/touch/touch_handler.h"

namespace rail::home {

void HomeCreature::InitParams() {
    HOT_PATCH(HomeCreature, InitParams);
    Product::InitParams();
    LoadRes();
}

void HomeCreature::RecyclePrivate() {
    HOT_PATCH(HomeCreature, RecyclePrivate);
    Hide();
    Product::RecyclePrivate();
}

void HomeCreature::Destroy() {
    HOT_PATCH(HomeCreature, Destroy);
    isLoaded = false;
    owner = nullptr;
    ReleaseAllAssets(*this);
    engine::GameObject::Destroy(std::exchange(_view, nullptr).Get());
    Product::Destroy();
}

void HomeCreature::SetOwner(HomeFurniture* fur) {
    HOT_PATCH(HomeCreature, SetOwner, fur);
    owner = fur;
    GetTran().SetParent(&owner->viewPart.LoadViewCreature());
    // Relative to the new parent, so any position set before is lost and SetLocalPostion() has to
    // follow SetOwner().
    GetTran().SetLocalPosition({});
}

void HomeCreature::SetLocalPostion(engine::Vector3 pos) {
    HOT_PATCH(HomeCreature, SetLocalPostion, pos);
    GetTran().SetLocalPosition(pos);
}

void HomeCreature::LoadRes() {
    HOT_PATCH(HomeCreature, LoadRes);
    if (!_view) _view = CreateView();  // also when a pooled one's view was unloaded with its scene
    _view->SetActive(true);
    isLoaded = true;
}

void HomeCreature::Hide() {
    HOT_PATCH(HomeCreature, Hide);
    // The flag is cleared even if the view is gone, and a second call does nothing.
    if (!std::exchange(isLoaded, false) || !_view) return;
    _view->SetActive(false);
    // A pooled creature must not stay under the view of its last owner.
    GetTran().SetParent(nullptr);
}

engine::GameObject& HomeCreature::CreateView() {
    const Shared<engine::SkeletonData> skeleton(BusResources().GetSkeletonData(ca().resDir, *this));
    // Thrown before the object is created, so a missing skeleton leaves no empty model behind.
    if (!skeleton) throw ArgumentException(Format("{0}: there is no skeleton \"{1}\"", ca().DebugName(), ca().resDir));
    engine::GameObject& view = engine::GameObject::Create("model");
    view.AddComponent<engine::MeshRenderer>().sortingOrder = -1;
    auto& figure = view.AddComponent<engine::SkeletonAnimation>();
    figure.player.data = skeleton;
    figure.player.Initialize(engine::Overwrite::Yes);

    // It takes touches, so that they don't reach what is behind it.
    view.AddComponent<train::TouchHandler>().data = this;
    auto& box = view.AddComponent<engine::BoxCollider>();
    // Measured after Initialize(), since the shape comes from the skeleton set up there.
    const engine::Bounds shape = figure.ShapeBounds();
    box.center = shape.center;
    box.size = shape.Size();
    // Each bound replaces the measured size on its own axis, and 0 keeps it: a shape of 2 by 3
    // with a boundX of 5 and a boundY of 0 gets a box of 5 by 3.
    if (ca().boundX != 0) box.size.x = static_cast<float>(ca().boundX);
    if (ca().boundY != 0) box.size.y = static_cast<float>(ca().boundY);
    return view;
}

void HomePlant::LoadRes() {
    HOT_PATCH(HomePlant, LoadRes);
    HomeCreature::LoadRes();
    // The base call must come first, because it makes the view. The animation is set on every
    // load, also when the view was kept.
    _view->GetComponent<engine::SkeletonAnimation>()->player.Tracks().Set(0, ca().animationName, true);
}

}  // namespace rail::home
