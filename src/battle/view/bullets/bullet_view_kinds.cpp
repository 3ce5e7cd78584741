/*
 * Hangs the graphics of each kind on the objects that BulletView moves: a skeleton in the world, a
 * skeleton on the canvas, or a template instance. Init and InitParams run the base step first,
 * since components need the objects it creates and a flight needs the state it resets. Destroy
 * goes the other way and releases the asset before the base destroys the objects. The lasers build
 * on two of these kinds, start each flight with a collapsed beam and get their length when
 * SetRotation is called.
 */
#include "battle/view/bullets/bullet_view_kinds.h"

#include "battle/bullets/bullet_base.h"
#include "battle/view/bullets/bullet_graphics.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "engine/particles/particle_system.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/render/trail_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/skeleton_graphic.h"
#include "records/bullet_view_prefab_ca.h"
#include "records/bullet_view_spine_ca.h"
#include "records/enum_system.h"
#include "resources/loading/held_assets.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

void BulletViewSpine::Init() {
    BulletView::Init();
    _render = &viewObject().AddComponent<engine::MeshRenderer>();
    _ani = &viewObject().AddComponent<engine::SkeletonAnimation>();
    BindSkeleton(*this, _ani->player, ca().resUrl);
}

void BulletViewSpine::InitParams() {
    BulletView::InitParams();
    // The skeleton stays with the pooled view, so every flight has to start its animation anew.
    PlaySkeleton(*this, _ani->player, ca().aniName, ca().isLoop);
}

void BulletViewSpine::Destroy() {
    ReleaseAsset(ca().resUrl, *this);
    BulletView::Destroy();
}

void BulletViewSpine::Update() {
    BulletView::Update();
    Animate();
}

// Kept apart from Update so that the laser can advance its animation without being moved by
// BulletView::Update.
void BulletViewSpine::Animate() { AdvanceBulletAnimation(_ani->player); }

void BulletViewSpine::SetSortOrder(std::int32_t order) {
    if (_render) _render->sortingOrder = order;
}

std::int32_t BulletViewSpine::GetSortOrder() const { return _render->sortingOrder; }

void BulletViewSpineUI::Init() {
    BulletView::Init();
    container().AddComponent<engine::RectTransform>();
    viewObject().AddComponent<engine::RectTransform>();
    _ani = &viewObject().AddComponent<engine::SkeletonGraphic>();
    // Otherwise the graphic would catch pointer input meant for the interface beneath it.
    _ani->raycastTarget = false;
    BindSkeleton(*this, _ani->player, ca().resUrl);
}

void BulletViewSpineUI::InitParams() {
    BulletView::InitParams();
    auto* ui = _cbus->Find<ui::UIManager>();
    // Looked up for every flight. Without a UI manager or a canvas the view keeps the parent it
    // has.
    if (engine::GameObject* canvas = ui == nullptr ? nullptr : ui->GetCanvas()) SetParent(&canvas->GetTransform());
    PlaySkeleton(*this, _ani->player, ca().aniName, ca().isLoop);
}

void BulletViewSpineUI::Destroy() {
    ReleaseAsset(ca().resUrl, *this);
    BulletView::Destroy();
}

void BulletViewSpineUI::Update() {
    BulletView::Update();
    AdvanceBulletAnimation(_ani->player);
    if (Owner() == nullptr) return;
    // Replaces the scale set by ResetScale at every step: a current scale of 1.5 and a record
    // scale of 2 give 3.
    const float scale = Owner()->curScale * static_cast<float>(ca().scale);
    SetScale(scale, scale, 1);
}

void BulletViewPrefab::Init() {
    BulletView::Init();
    if (ca().isUI) viewObject().layer = static_cast<int>(Enum_System::Layer::UI);
    _sortingGroup = &viewObject().AddComponent<engine::SortingGroup>();
    engine::GameObject* instance = InstantiateBulletTemplate(ca().resUrl, viewObject(), *this);
    if (instance == nullptr) return;
    instance->SetActive(true);  // the container shows and hides it
    _trail = instance->GetComponent<engine::TrailRenderer>();
    _rendererList.clear();
    // The renderers are collected only if the root of the instance has a particle system;
    // otherwise the sorting group alone carries the order.
    if (instance->GetComponent<engine::ParticleSystem>() == nullptr) return;
    // Inactive children are included, so parts that are switched on later already have the right
    // order.
    for (engine::Renderer* renderer : instance->GetComponentsInChildren<engine::Renderer>(engine::Inactive::Include)) {
        _rendererList.emplace_back(renderer);
    }
}

void BulletViewPrefab::InitParams() {
    BulletView::InitParams();
    if (_trail) _trail->Clear();  // or it would streak from the end of the previous flight
}

void BulletViewPrefab::Destroy() {
    ReleaseTemplate(ca().resUrl, *this);
    BulletView::Destroy();
}

void BulletViewPrefab::SetSortOrder(std::int32_t order) {
    constexpr std::int32_t overTheInterface = 500;
    // A bullet on the interface ignores the order that its layer hands out.
    if (ca().isUI) order = overTheInterface;
    if (_sortingGroup) _sortingGroup->sortingOrder = order;
    for (const Ref<engine::Renderer>& renderer : _rendererList) {
        if (renderer) renderer->sortingOrder = order;
    }
}

void BulletLaserViewSpine::InitParams() {
    BulletViewSpine::InitParams();
    // Must follow the base call, whose ResetScale would give the beam its width back.
    CollapseBeam();
}

// Leaves out the base Update on purpose: the beam is placed by StretchToTarget, and its animation
// stands still while there is no target.
void BulletLaserViewSpine::Update() {
    if (Owner() != nullptr && Owner()->Target() != nullptr) Animate();
}

void BulletLaserViewPrefab::InitParams() {
    BulletViewPrefab::InitParams();
    // This laser keeps the inherited Update, which moves the beam with its bullet but leaves its
    // length alone.
    CollapseBeam();
}

}  // namespace rail::battle
