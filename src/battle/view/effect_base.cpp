/*
 * Runs a visual effect from its production to its return to the pool. `InitParams` clears the
 * state of the last use and registers two callbacks, of which the pause flag picks the one that
 * calls `Step`, so an effect advances in one of them and not in both. `Excute` starts the effect
 * at once or, with a delay, leaves that to `Step`, which calls it again when the delay is over.
 * Placement is split between a container on the ground and a view inside it, and values set by the
 * caller are kept apart from the record's offsets. `OnEnd` only sets a flag, and the next callback
 * does the recycling.
 */
#include "battle/view/effect_base.h"

#include <utility>

#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_screen.h"
#include "battle/view/product_assets.h"
#include "battle/view/silent_factory.h"
#include "battle/view/unit_view_base.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/effect_ca.h"
#include "records/enum_system.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

using engine::GameObject;
using engine::Transform;
using engine::Vector3;

namespace {

Transform* BattleCameraNode(CBus& bus) {
    const engine::Camera* camera = bus.Get<BattleCamera>().mainCamera();
    return camera == nullptr ? nullptr : &camera->GetTransform();
}

}  // namespace

EffectBase* CreateEffect(std::int32_t id) {
    FactoryBase* factory = id < 1 ? nullptr : Peers().effectFactory;
    // A silent factory is treated like a missing one, before the lookup, so that a battle without
    // a display logs no mistakes.
    if (factory == nullptr || dynamic_cast<SilentFactory*>(factory) != nullptr) return nullptr;
    if (HasRow(*factory, id)) return factory->Produce<EffectBase>(id);
    LogViewMistake(Format("the effect {0} was not found", id));
    return nullptr;
}

// Life

void EffectBase::Init() {
    HOT_PATCH(EffectBase, Init);
    Product::Init();
    // `InitParams` calls this again when the view was destroyed along with a parent. Any container
    // that is left must go before its reference is overwritten.
    GameObject::DestroyImmediate(container());
    _container = GameObject::Create(ca().idCN);
    _view = GameObject::Create("View", _container->GetTransform());
    _container->layer = _view->layer = static_cast<int>(Enum_System::Layer::Effect);
}

void EffectBase::InitParams() {
    HOT_PATCH(EffectBase, InitParams);
    Product::InitParams();
    if (!_view) Init();
    const EffectCA& record = ca();
    // Assigning the whole struct also clears the delay, start and end flags of the last use, so a
    // delay has to be set after this point. The random parts are drawn once here and stay fixed
    // for the use.
    _use = {
        .offset = {AddRandom(record.offsetX, record.randomOffsetX), AddRandom(record.offsetY, record.randomOffsetY),
                   AddRandom(record.posOffsetZ, record.randomPosOffsetZ)},
        .scaleFactor = {AddRandom(record.scaleX, record.randomScaleX), AddRandom(record.scaleY, record.randomScaleY),
                        AddRandom(record.scaleZ, record.randomScaleZ)},
        .rotationOffset = AddRandom(record.startRotation, record.randomRotation)};
    isCantPauseByEffectPause = record.isCantPauseByEffectPause;
    // The parent is changed before the local values are reset, so that these zeros are relative to
    // the canvas.
    if (record.isUI) MoveUnderCanvas();

    Transform& base = _container->GetTransform();
    base.SetLocalPosition({});
    base.SetLocalRotation({});
    base.SetLocalScale({1, 1, 1});
    _view->GetTransform().SetLocalPosition({});
    // The reset container already faces right, so the field is made to agree with it.
    // `SetDirection` then turns it only if the record fixes the facing to the left.
    direction = Direction::right;
    SetDirection(Direction::right);
    SetRotation(0);
    SetScale(1, 1, 1);
    SetActive(true);
    OEF::Instance().Add(*this, {.name = "EffectBase.Update", .run = [this] { Update(); }});
    OEF::Instance().AddCantPauseLink(*this, {.name = "EffectBase.UpdateUIEffect", .run = [this] { UpdateUIEffect(); }});
}

void EffectBase::MoveUnderCanvas() {
    auto* panels = _cbus->Find<ui::UIManager>();
    GameObject* canvas = panels == nullptr ? nullptr : panels->GetCanvas();
    if (canvas == nullptr) return;
    _container->layer = _view->layer = static_cast<int>(Enum_System::Layer::UI);
    SetParent(&canvas->GetTransform());
}

void EffectBase::RecyclePrivate() {
    HOT_PATCH(EffectBase, RecyclePrivate);
    OnEnd();
    SetActive(false);
    // Detached so that the pooled objects survive the destruction of their former parent.
    SetParent(nullptr);
    // The owner is cleared before the unit is called, so the effect no longer refers to it while
    // the unit drops its bindings.
    if (Unit* owner = std::exchange(_owner, nullptr).Get()) {
        owner->RemoveBindEffect(*this);
        owner->RemoveBindUnitEffect(*this);
    }
    Product::RecyclePrivate();
}

void EffectBase::Destroy() {
    HOT_PATCH(EffectBase, Destroy);
    GameObject::DestroyImmediate(container());
    _owner = nullptr;
    // The registered callbacks hold `this`, so they must be gone before the object is.
    OEF::Instance().Remove(*this);
    Product::Destroy();
}

// Starting and stepping

void EffectBase::SetDelayFrame(std::int32_t iDelayFrame) {
    _use.delayFrame = iDelayFrame;
    if (iDelayFrame > 0) _use.isDelay = true;
}

void EffectBase::Excute() {
    HOT_PATCH(EffectBase, Excute);
    if (isRecycled) return;
    // A delayed effect is only hidden here. Its throttle is not claimed yet, so the interval
    // starts when the effect really does.
    if (_use.isDelay) return SetActive(false);
    if (!_view || !PassesThrottle()) return Recycle();
    ExcutePrivate();
    // `ExcutePrivate` may already have recycled the effect, which must then not be marked as
    // started.
    if (isRecycled) return;
    _use.isExcute = true;
    SetActive(true);
}

bool EffectBase::PassesThrottle() {
    const EffectCA& record = ca();
    const auto claims = [&record](auto& keeper) {
        // The keeper holds a countdown for each record id. With a duration of 30, the first effect
        // claims 30 frames, and others of that id are recycled while the keeper still reports more
        // than 0.
        if (keeper.GetEffectDuration(record.id) > 0) return false;
        keeper.AddEffectDuration(record.id, record.excuteDurationFrame);
        return true;
    };
    if (record.excuteDurationFrame <= 0) return true;
    // The owner has to be set before `Excute` for this to apply. Without one, the record's global
    // flag decides.
    if (record.isUnitDuration && _owner) return claims(*_owner);
    return !record.isGlobalDuration || claims(_cbus->Get<BattleControlManager>());
}

void EffectBase::Update() {
    HOT_PATCH(EffectBase, Update);
    // Checked before the pause flag, so that an ended effect is recycled by whichever callback
    // comes first.
    if (_use.isEnd || !_view) return Recycle();
    if (!isCantPauseByEffectPause) Step();
}

void EffectBase::UpdateUIEffect() {
    HOT_PATCH(EffectBase, UpdateUIEffect);
    if (_use.isEnd || !_view) return Recycle();
    if (isCantPauseByEffectPause) {
        Step();
        // `Step` may have recycled the effect. Effects that ignore the pause also skip the hook
        // until they have started, whereas the others get it during their delay too.
        if (!_use.isExcute || isRecycled) return;
    }
    UpdateUIEffectPrivate();
}

void EffectBase::Step() {
    // With a delay of 2, the counter goes to 1, 0 and -1, so the third update starts the effect.
    // The flag is cleared first, because `Excute` would otherwise only hide it again.
    // `UpdatePrivate` then runs within the same step.
    if (_use.isDelay && --_use.delayFrame < 0) {
        _use.isDelay = false;
        Excute();
    }
    if (_use.isExcute && !isRecycled) UpdatePrivate();
}

void EffectBase::UpdatePrivate() {
    if (!ca().isFollow && !ca().isFollowByFootPoint) return;
    const Unit* owner = _owner.Get();
    if (owner == nullptr || !owner->isAlive) return Recycle();
    // The owner's ground position is the fallback. The view's own point replaces it unless the
    // record asks for the foot point, and only then can the height of the action be added.
    Vector3 point = owner->PeekOffsetPosition().ExchangeToVector3();
    if (!ca().isFollowByFootPoint && owner->view != nullptr) {
        point = owner->view->GetSustainEffectPoint();
        if (isCountStateY())
            point.y += SafeMath::SafeNumberToFloat(static_cast<double>(owner->PeekActionOffset().y_SN));
    }
    SetPosition(point.x, point.y, SafeMath::SafeNumberToFloat(static_cast<double>(owner->z_SN)));
    SetDirection(owner->direction());
}

// Placement

void EffectBase::SetOwner(Unit* owner) {
    HOT_PATCH(EffectBase, SetOwner, owner);
    if (isRecycled || owner == _owner.Get()) return;
    // The old owner lets go before the new one binds, so the effect is not bound to two units.
    if (_owner) _owner->RemoveBindEffect(*this);
    _owner = owner;
    if (owner != nullptr && ca().isBindAction) owner->AddBindEffect(*this);
}

void EffectBase::SetDirection(Direction facing) {
    if (ca().isFixDirection) facing = ca().isRight ? Direction::right : Direction::left;
    // The new facing is stored even when there is no container to turn.
    if (std::exchange(direction, facing) == facing || !_container) return;
    _container->GetTransform().SetLocalEulerAngles({0, facing == Direction::left ? 180.0f : 0, 0});
}

void EffectBase::SetLocalPosition(float x, float y, float z) {
    const engine::Vector2 anchor = ca().isUI ? AnchorOffset() : engine::Vector2();
    // The stored position includes the anchor but not the offset. For x = 2, an anchor of 1 and an
    // offset of 0.5, it keeps 3 and places the container at 3.5.
    _use.position = {x + anchor.x, y + anchor.y, z};
    const Vector3 place = _use.position + _use.offset;
    PlaceObjects(place.x, place.y, place.z);
}

engine::Vector2 EffectBase::AnchorOffset() const {
    const BattleScreen* screen = Peers().screen;
    const Transform* anchor = screen == nullptr ? nullptr : screen->GetNodeByName(ca().panelName, ca().nodeName);
    if (anchor == nullptr || screen->MainNode() == nullptr) return {};
    // Converted into the main node's local space, because the result is added to a local position.
    const Vector3 local = screen->MainNode()->InverseTransformPoint(anchor->Position());
    return {local.x, local.y};
}

void EffectBase::PlaceObjects(float x, float height, float z) {
    if (!_view) return;
    const Vector3 up{0, height, 0};
    _container->GetTransform().SetLocalPosition({x, 0, z});
    // The height goes to the view alone. With `isNeedRotate` it runs along the tilted up axis, so
    // it may shift the view in depth as well.
    _view->GetTransform().SetLocalPosition(ca().isNeedRotate ? GameSetting::Instance().viewRotation * up : up);
}

void EffectBase::SetPosition(float x, float y, float z) {
    if (!_view) return;
    Transform &base = _container->GetTransform(), &inner = _view->GetTransform();
    const Vector3 place = Vector3{x, y, z} + _use.offset;
    base.SetPosition({place.x, 0, place.z});
    // The view comes second, because moving the container carries its child along.
    inner.SetPosition(place);
    _use.position = {base.LocalPosition().x, base.LocalPosition().y, inner.LocalPosition().z};
}

void EffectBase::Centre() {
    const Transform* camera = ca().isUI ? nullptr : BattleCameraNode(CBus::Instance());
    SetLocalPosition(camera == nullptr ? 0 : camera->LocalPosition().x, 0, 0);
}

void EffectBase::SetScale(float x, float y, float z) {
    constexpr float unset = 0.00001f;  // kinds without scale columns have factors of 0
    const Vector3 factor = _use.scaleFactor;
    // One usable factor is enough for all three to apply. Factors of 0.5, 1 and 1 turn a scale of
    // 2 into 1, 2 and 2, while three zeros leave the caller's scale unchanged.
    const bool hasFactor = factor.x >= unset || factor.y >= unset || factor.z >= unset;
    _use.scale = hasFactor ? Vector3{factor.x * x, factor.y * y, factor.z * z} : Vector3{x, y, z};
    if (_view) _view->GetTransform().SetLocalScale(_use.scale);
}

void EffectBase::SetRotation(float degrees) {
    _use.rotation = degrees;
    // The record's angle is added anew each time and never accumulates: with an offset of 30,
    // setting 45 gives 75, and setting 0 then gives 30.
    TurnView(_use.rotationOffset + degrees);
}

void EffectBase::TurnView(float degrees) {
    const Vector3 tilt = GameSetting::Instance().viewRotation.EulerAngles();
    if (_view) _view->GetTransform().SetLocalEulerAngles({tilt.x, tilt.y, degrees});
}

void EffectBase::SetParent(Transform* parent) {
    // A recycled effect gets no parent, which would destroy its objects with it.
    if (!_container || (isRecycled && parent != nullptr) || _container->GetTransform().Parent() == parent) return;
    _container->GetTransform().SetParent(parent, engine::Placement::KeepLocal);
}

void EffectBase::HangUnderCamera() {
    if (Transform* camera = BattleCameraNode(CBus::Instance())) _container->GetTransform().SetParent(camera);
}

void EffectBase::SetActive(bool isActive) {
    // A recycled effect can be hidden but not shown, so a late call cannot bring it back onto the
    // screen.
    if (_container) _container->SetActive(isActive && !isRecycled);
}

// Queries

Unit* EffectBase::GetOwner() const { return _owner.Get(); }
bool EffectBase::isCountStateY() const { return ca().isCountStateY; }
GameObject* EffectBase::container() const { return _container.Get(); }
GameObject* EffectBase::view() const { return _view.Get(); }

Vector3 EffectBase::WorldPoint() const {
    // Both objects must exist here, as neither is checked.
    const Vector3 ground = _container->GetTransform().Position();
    return {ground.x, _view->GetTransform().Position().y, ground.z};
}

float EffectBase::AddRandom(double base, double span) {
    // A span of 0 gives exactly `base`, without drawing a number.
    return static_cast<float>(span == 0 ? base : base + SafeMath::RandomUnsafe() * span);
}

}  // namespace rail::battle
