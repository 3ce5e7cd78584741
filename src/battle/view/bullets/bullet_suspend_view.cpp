/*
 * Shows a hovering bullet through one scene object, filled either with a template instance under a
 * sorting group or with a skeleton and its mesh renderer. Init makes that choice from the record
 * and leaves the object hidden. InitParams then joins the sort layer and registers the frame step,
 * and the first SetPosition makes the object visible. RecyclePrivate hides it for reuse, and
 * Destroy gives up the asset and the object. The later drawing methods test which references Init
 * filled instead of asking the record again.
 */
#include "battle/view/bullets/bullet_suspend_view.h"

#include "battle/flow/battle_peers.h"
#include "battle/view/bullets/bullet_graphics.h"
#include "battle/view/product_assets.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "records/bullet_suspend_view_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

void BulletSuspendView::Init() {
    HOT_PATCH(BulletSuspendView, Init);
    Product::Init();
    RequireBattle(ca());
    _view = &CreateBulletObject(ca().idCN);
    _view->SetActive(false);
    const auto scale = static_cast<float>(ca().scale);
    _view->GetTransform().SetLocalScale({scale, scale, 1});
    if (ca().isPrefab) {
        _sortingGroup = &_view->AddComponent<engine::SortingGroup>();
        if (engine::GameObject* instance = InstantiateBulletTemplate(ca().resUrl, *_view, *this))
            instance->SetActive(true);
        return;
    }
    _render = &_view->AddComponent<engine::MeshRenderer>();
    _ani = &_view->AddComponent<engine::SkeletonAnimation>();
    BindSkeleton(*this, _ani->player, ca().resUrl);
}

void BulletSuspendView::InitParams() {
    HOT_PATCH(BulletSuspendView, InitParams);
    using enum Enum_Effect::Enum_EffectOrder;
    Product::InitParams();
    const Enum_Effect::Enum_EffectOrder order = ca().sortOrder;
    // Ground, Top, Front and Behind are handed to the layer as they are; every other order goes in
    // as nullopt.
    const bool isEffectLayer = order != Ground && order != Top && order != Front && order != Behind;
    _layer.Join(*this, isEffectLayer ? std::nullopt : std::optional(order));
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
}

void BulletSuspendView::RecyclePrivate() {
    HOT_PATCH(BulletSuspendView, RecyclePrivate);
    _layer.Leave(*this);
    SetActive(false);
    Product::RecyclePrivate();
}

void BulletSuspendView::Destroy() {
    HOT_PATCH(BulletSuspendView, Destroy);
    // The flag that chose the graphics in Init also chooses the release, so the two branches must
    // stay in step.
    ca().isPrefab ? ReleaseTemplate(ca().resUrl, *this) : ReleaseAsset(ca().resUrl, *this);
    engine::GameObject::DestroyImmediate(_view.Get());
    Product::Destroy();
}

void BulletSuspendView::SetPosition(engine::Vector3 inWorld, bool isTurned) {
    engine::Transform& transform = _view->GetTransform();
    transform.SetLocalPosition(inWorld);
    // The right factor acts first: the object is tilted to the view, then turned half round about
    // its parent's y axis.
    transform.SetLocalRotation(engine::Quaternion::Euler(0, isTurned ? 180 : 0, 0) * Peers().setting->viewRotation);
    // Tested first because SetActive(true) also restarts the animation, and a bullet that moves at
    // every step would stay stuck on its first frame.
    if (!_view->IsActiveSelf()) SetActive(true);
}

void BulletSuspendView::SetActive(bool isActive) {
    HOT_PATCH(BulletSuspendView, SetActive, isActive);
    if (!_view) return;  // the scene may have gone first
    _view->SetActive(isActive);
    if (isActive && _ani) PlaySkeleton(*this, _ani->player, ca().aniName, ca().isLoop);
}

void BulletSuspendView::Update() {
    HOT_PATCH(BulletSuspendView, Update);
    if (_ani) AdvanceBulletAnimation(_ani->player);
}

void BulletSuspendView::SetSortOrder(std::int32_t order) {
    if (_sortingGroup) _sortingGroup->sortingOrder = order;
    if (_render) _render->sortingOrder = order;
}

std::int32_t BulletSuspendView::GetSortOrder() const {
    // Needs Init to have run, since one of the two references must be set.
    return _sortingGroup ? _sortingGroup->sortingOrder : _render->sortingOrder;
}

float BulletSuspendView::GetPositionZ() const {
    return _view ? _view->GetTransform().Position().z + _layer.offsetZ : 0;
}

}  // namespace rail::battle
