/*
 * Keeps a unit's body, shadow and health display in line with the unit's state. Init builds the
 * container and the inner view, InitParams readies them for a use and registers the two update
 * callbacks, and RecyclePrivate ends that use. Until SetOwner is called, Update returns at once.
 * After that it reads scale, position and animation from the unit, and leaves the drawing to the
 * hooks PlayAnimation, AdvanceAnimation and SortFigure.
 */
#include "battle/view/units/unit_view.h"

#include <algorithm>

#include "battle/actions/unit_action.h"
#include "battle/actions/unit_state.h"
#include "battle/buffs/units/presentation.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "battle/view/effect_base.h"
#include "battle/view/info/boss_status.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/mod_vo.h"
#include "engine/render/sprite.h"
#include "records/buff_change_unit_color_ca.h"
#include "records/effect_ca.h"
#include "records/enum_system.h"
#include "records/unit_state_ca.h"
#include "records/unit_view_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

void UnitView::Init() {
    HOT_PATCH(UnitView, Init);
    Product::Init();
    RequireBattle(ca());
    const engine::Quaternion tilt = Peers().setting->viewRotation;
    _container = &engine::GameObject::Create(ca().idCN);
    _view = &engine::GameObject::Create("Role" + ca().idCN.Str(), _container->GetTransform());
    _container->layer = _view->layer = static_cast<int>(Enum_System::Layer::Unit);
    GetTransform().SetLocalRotation(tilt);

    // The inner view is tilted, so offsets measured on the figure need the same tilt to stay in
    // place beside it.
    const auto tilted = [&](double x, double y) {
        return tilt * engine::Vector3{static_cast<float>(x), static_cast<float>(y), 0};
    };
    _hpOffset = tilted(ca().hpBarOffsetX, ca().hpBarOffsetY);
    _battleTagOffset = tilted(ca().battleTagOffsetX, ca().battleTagOffsetY);
    CreateHpBar();
    if (!ca().face.IsNullOrEmpty())
        faceSp = Shared<engine::Sprite>(LoadAsset<engine::Sprite>(*this, "face", ca().face));
}

void UnitView::InitParams() {
    HOT_PATCH(UnitView, InitParams);
    Product::InitParams();
    isPolymorph = false;
    shakeOffsetX = 0;
    _battleTagShowFrame = 0;
    // Applied at once, so that a reused view doesn't ease from the scale of its last unit.
    SetScaleSN(SafeMath::safeNumberTime, false);
    SetRotation(0, 0, 0);
    _container->SetActive(true);
    _view->SetActive(true);
    OEF::Instance().Add(*this, {"UnitView.Update", [this] { Update(); }});
    OEF::Instance().AddCantPauseLink(*this, {"UnitView.UpdateView", [this] { UpdateView(); }});
    if (_hpBar) {
        _hpBar->SetParent(&Peers().screen->hpBarArea());
        _hpBar->Init();
    }
    _layerManager = _cbus->Find<LayerManager>();
    if (_layerManager) _layerManager->Add(*this, LayerManager::Enum_OrderType::Battle);
    if (Peers().setting->isUseShadowEffect) CreateShadow();
}

void UnitView::RecyclePrivate() {
    HOT_PATCH(UnitView, RecyclePrivate);
    if (_container) _container->SetActive(false);  // the scene may have gone first
    if (_hpBar) _hpBar->SetActive(false);
    hideBossStatus(false);
    if (_layerManager) _layerManager->Remove(*this, LayerManager::Enum_OrderType::Battle);
    // The shadow is a product of its own. It is detached before it is recycled, or it would stay a
    // child of this view's container and be destroyed with it.
    if (EffectBase* shadow = _shadowEffect.Get()) {
        shadow->SetParent(nullptr);
        shadow->Recycle();
    }
    ClearBattleTagList();
    // The unit may already have another view, so its pointer is cleared only if it still names
    // this one.
    if (_owner != nullptr && _owner->view == this) _owner->view = nullptr;  // not recycled by its unit
    _owner = nullptr;
    Product::RecyclePrivate();
}

void UnitView::Destroy() {
    HOT_PATCH(UnitView, Destroy);
    // The bar hangs in the screen's bar area, not under the container, so destroying the container
    // would not remove it.
    if (_hpBar) {
        _hpBar->Destroy();
        engine::GameObject::DestroyImmediate(&_hpBar->Owner());
    }
    faceSp = nullptr;
    ReleaseAllAssets(*this);
    // Takes the inner view along, which is its child.
    engine::GameObject::DestroyImmediate(_container.Get());
    Product::Destroy();
}

void UnitView::Update() {
    HOT_PATCH(UnitView, Update);
    if (_owner == nullptr || Peers().levels->IsGameOver()) return;
    UpdateBattleTag();
    // A frozen unit keeps its scale, place and pose, while its badges above still go on.
    if (_owner->IsFreezed()) return;
    UpdateScale();
    UpdatePosition();
    UpdatePrivate();
}

void UnitView::UpdateView() {
    HOT_PATCH(UnitView, UpdateView);
    UpdateHpBar();
}

void UnitView::SetOwner(Unit& owner) {
    HOT_PATCH(UnitView, SetOwner, owner);
    _owner = owner;
    // SetPosition uses this offset in every step, to place the container and to shift the inner
    // view back.
    _containerOffset = owner.hitPointCA().ExchangeToVector3();
    ClaimHealthDisplay();
}

void UnitView::SetHitPoint(std::int64_t xSN, std::int64_t ySN, std::int64_t zSN) { _hitPointCA = {xSN, ySN, zSN}; }

void UnitView::SetParent(engine::Transform* parent) {
    _container->GetTransform().SetParent(parent, engine::Placement::KeepLocal);
}

// In bullet time the unit moves only in the logical steps, and the view fills in those between.
void UnitView::UpdatePosition() {
    const Unit& unit = *_owner;
    PointSN shown{unit.x_SN, unit.y_SN, unit.z_SN};
    if (Peers().control->isBulletTime()) {
        const std::int32_t steps = Peers().control->bulletTimeFrameIndex();
        // With a last x of 1000, a speed of 50 and the index 3, the view stands at 1150, while the
        // unit's own position stays untouched.
        shown = {unit.lastX_SN + unit.btSpeedX_SN * steps, unit.lastY_SN + unit.btSpeedY_SN * steps,
                 unit.lastZ_SN + unit.btSpeedZ_SN * steps};
    }
    const engine::Vector3 at = shown.ExchangeToVector3();
    SetPosition(at.x + unit.GetRoleShakeOffSet(), at.y, at.z);
    SetDirection(unit.direction());
}

void UnitView::SetPosition(float x, float y, float z) {
    if (_owner == nullptr) return;
    // The offset is mirrored with the unit. At x = 4 with an offset of 0.5, a unit facing left has
    // its container at 3.5.
    const auto facing = static_cast<float>(Sign(_owner->direction()));
    _container->GetTransform().SetLocalPosition(
        {static_cast<float>(shakeOffsetX) + x + _containerOffset.x * facing, y + _containerOffset.y, z});
    // No facing is needed here, since the container's scale already mirrors its children. In the
    // example above, the local -0.5 becomes +0.5, which leads from 3.5 back to 4.
    GetTransform().SetLocalPosition(Peers().setting->viewRotation * -_containerOffset);
    // It stays on the ground below the feet of a unit that jumps.
    if (EffectBase* shadow = _shadowEffect.Get()) {
        // With y = 2 and an offset of 1 the container is at height 3, and the shadow at -3 within
        // it, which is height 0.
        shadow->SetLocalPosition(-_containerOffset.x, -_containerOffset.y - y, 0);
    }
    // The status gets the point without `shakeOffsetX` and without the hit point offset, so it
    // doesn't shake with the body.
    PlaceStatus({x, y, z});
}

void UnitView::SetDirection(Direction direction) {
    _container->GetTransform().SetLocalScale({static_cast<float>(Sign(direction)), 1, 1});
}

// The camera calls this in every step.
void UnitView::SetRotation(float x, float y, float z) {
    const engine::Vector3 angles{x, y, z + (_owner == nullptr ? 0 : _owner->rotation)};
    // Stores the new angles and touches the transform only if they differ from the last ones.
    if (std::exchange(_angles, angles) != angles) _container->GetTransform().SetLocalEulerAngles(angles);
}

// With `needTween` this only stores the target, which UpdateScale approaches. UpdateScale also
// replaces the target with the owner's BodyScale, so a scale set from outside doesn't last.
void UnitView::SetScaleSN(std::int64_t scaleSN, bool needTween) {
    _scaleSN = scaleSN;
    if (needTween) return;
    _currentScale = SafeMath::SafeNumberToFloat(static_cast<double>(scaleSN));
    GetTransform().SetLocalScale({_currentScale, _currentScale, _currentScale});
}

void UnitView::UpdateScale() {
    SetScaleSN(_owner->property().GetValueSN(Attribute::BodyScale), true);
    const float target = SafeMath::SafeNumberToFloat(static_cast<double>(_scaleSN));
    if (_currentScale == target) return;
    const float step = Peers().setting->unitViewScaleTween;
    // The clamp makes the scale land exactly on the target, which the comparison above relies on.
    // From 1 to 1.25 with a step of 0.1 it takes 1.1, 1.2 and 1.25.
    _currentScale =
        target > _currentScale ? std::min(_currentScale + step, target) : std::max(_currentScale - step, target);
    GetTransform().SetLocalScale({_currentScale, _currentScale, _currentScale});
}

// The figure has no clock of its own: it plays at the pace of its unit's action.
void UnitView::UpdatePrivate() {
    // A state that isn't null also proves that the owner, its action and the action's current
    // state exist, so they are used below without checks.
    const UnitStateCA* state = CurrentState();
    if (state == nullptr) return;
    const UnitAction& action = *_owner->currentAction;
    // Clearing the flag here makes each request start the animation once. The step that starts it
    // neither advances the figure nor updates its visibility.
    if (std::exchange(action.currentState->bPlayAni, false)) return PlayAnimation(*state);

    const BattleControlManager& control = *Peers().control;
    const std::int64_t rate_SN = SafeMath::Multiplication(action.speedUpFrameRateSN, state->scaleRateSN);
    const float step = control.isBulletTime() ? control.bulletTimeTweenTime : Peers().setting->frameTime;
    // Frame 0 advances by nothing, so the figure holds its first pose. Later, a speed-up rate of 2
    // and a state rate of 0.5 cancel out, and the figure advances by one plain step.
    AdvanceAnimation(action.currentFrame == 0 ? 0 : SafeMath::SafeNumberToFloat(static_cast<double>(rate_SN)) * step);
    _view->SetActive(_owner->IsVisible());
    ShowShadow(true);
}

const UnitStateCA* UnitView::CurrentState() const {
    const UnitAction* action = _owner == nullptr ? nullptr : _owner->currentAction;
    return action == nullptr || action->currentState == nullptr ? nullptr : &action->currentState->ca();
}

void UnitView::SetSortOrder(std::int32_t order) {
    const UnitStateCA* state = CurrentState();
    const bool hasOwnOrder = state != nullptr && state->isSetSortingOrder;
    // A state with its own order overrides the one passed in.
    SortFigure(hasOwnOrder ? state->sortingOrder : order);
    ShowShadow(!hasOwnOrder);
}

void UnitView::CreateShadow() {
    EffectBase* shadow = CreateEffect(ca().shadowID.id);
    if (shadow == nullptr) return;
    // Only a SpriteEffect is kept as a shadow. Any other product goes back at once and
    // `_shadowEffect` stays empty, which its users check for.
    if (shadow->ca().modVO->productName != "SpriteEffect") return shadow->Recycle();
    _shadowEffect = shadow;
    shadow->SetParent(&_container->GetTransform());
    ResetShadowScale();
}

void UnitView::ShowShadow(bool mayShow) {
    if (EffectBase* shadow = _shadowEffect.Get()) {
        shadow->SetActive(mayShow && _owner != nullptr && _owner->IsVisible() && !_owner->isReady2Recycle());
    }
}

void UnitView::UpdateShadowScale(std::int64_t ySN) {
    constexpr double maxY = 5;  // the height at which the shadow has shrunk to nothing
    EffectBase* shadow = _shadowEffect.Get();
    if (shadow == nullptr) return;
    // At height 2 the share is 1 - 2 / 5 = 0.6, and from height 5 up it is 0.
    const double share = std::max(1 - SafeMath::SafeNumberToDouble(ySN) / maxY, 0.0);
    // The shadow hangs on the container, which lacks the body scale, so that is multiplied in
    // here.
    const float scale = static_cast<float>(share * ca().shadowScale) * _currentScale;
    shadow->SetScale(scale, scale, 1);
}

UnitView::Tint UnitView::BuffTint(float plainPhase) const {
    // Needs an owner. Buffs that have ended count too, and the cast below relies on this link
    // holding nothing but BuffChangeUnitColor.
    const BuffSustain* buff =
        _owner->buffSystem().GetSpecialLink(SpecialEffect::ChangeUnitColor).WithEnded().NewestFirst().first();
    if (buff == nullptr) return {engine::Color::white, plainPhase};
    const auto& colored = static_cast<const BuffChangeUnitColor&>(*buff);
    return {colored.Tint(), static_cast<float>(colored.ca().aNormalize)};
}

UnitView::Tint UnitView::PlainHitTint() { return {Peers().setting->ColorBeHit, Peers().setting->viewColorBeHitPhase}; }

Unit* UnitView::Owner() const { return _owner.Get(); }

engine::Vector3 UnitView::GetPosition() const { return _container->GetTransform().LocalPosition() - _containerOffset; }

// Gives 0 when the container is gone.
float UnitView::GetPositionZ() const { return _container ? _container->GetTransform().Position().z : 0; }

engine::Vector3 UnitView::GetCurrentPos() const { return GetTransform().Position(); }

engine::Vector3 UnitView::GetSustainEffectPoint() const {
    if (_owner == nullptr) return {};
    // Computed from the unit's own position and not from the transforms, so shaking and the
    // in-between positions of bullet time don't show in it.
    return PointSN{_owner->x_SN + _hitPointCA.x_SN, _owner->y_SN + _hitPointCA.y_SN, _owner->z_SN + _hitPointCA.z_SN}
        .ExchangeToVector3();
}

engine::Transform& UnitView::GetTransform() const { return _view->GetTransform(); }

}  // namespace rail::battle
