/*
 * Places a flying bullet's two nested objects from the state of its owner. Update reads the
 * position at every step and splits it: x and z go to the container, the height to the view inside
 * it. Facing is a mirror on the container, while turn and scale go to the view, so neither
 * overwrites the other. The trail is an effect of its own that is told the same position and
 * angle. InitParams resets what the last flight left on the pooled objects, and RecyclePrivate
 * ends the trail and forgets the owner, after which Update does nothing.
 */
#include "battle/view/bullets/bullet_view.h"

#include <cmath>

#include "battle/bullets/bullet_base.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/bullets/bullet_graphics.h"
#include "battle/view/effect_base.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/bullet_view_ca.h"

namespace rail::battle {

void BulletView::Init() {
    HOT_PATCH(BulletView, Init);
    Product::Init();
    RequireBattle(ca());
    _container = &CreateBulletObject(ca().idCN);
    _view = &CreateBulletObject("View");
    _view->GetTransform().SetParent(&_container->GetTransform(), engine::Placement::KeepLocal);
}

void BulletView::InitParams() {
    HOT_PATCH(BulletView, InitParams);
    Product::InitParams();
    _container->GetTransform().SetLocalRotation({});
    _view->GetTransform().SetLocalRotation(Peers().setting->viewRotation);
    SetDirection(Direction::right);
    // Zero stands for no custom scale, so the record's own scale applies.
    ResetScale(0);
    SetActive(true);
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
    _layer.Join(*this, static_cast<Enum_Effect::Enum_EffectOrder>(ca().sortOrder));
}

void BulletView::RecyclePrivate() {
    HOT_PATCH(BulletView, RecyclePrivate);
    // Ends the trail of this flight, as SetTrail stops the previous effect before it asks for
    // another.
    SetTrail(0);
    _owner = nullptr;
    SetActive(false);
    _layer.Leave(*this);
    Product::RecyclePrivate();
}

void BulletView::Destroy() {
    HOT_PATCH(BulletView, Destroy);
    _layer.Leave(*this);
    engine::GameObject::DestroyImmediate(_container.Get());
    Product::Destroy();
}

// The old effect is ended before its reference is overwritten. If no effect is created, the
// reference becomes empty and the view flies on without a trail.
void BulletView::SetTrail(std::int32_t effectId) {
    HOT_PATCH(BulletView, SetTrail, effectId);
    if (EffectBase* previous = _trailEffect.Get()) previous->EndAsTrail();
    EffectBase* trail = CreateEffect(effectId);
    _trailEffect = trail;
    if (trail != nullptr) trail->Excute();
}

void BulletView::ResetScale(float customScale) {
    const float scale = customScale > 0 ? customScale : static_cast<float>(ca().scale);
    SetScale(scale, scale, 1);
}

void BulletView::SetRotation() {
    if (!ca().isRotate || _owner == nullptr) return;
    const engine::Vector3 speed = _owner->speed.ExchangeToVector3();
    // The angle is measured from the positive x axis and is signed: a speed of (1, 1) gives 45,
    // one of (0, -2) gives -90. The trail receives this raw angle, while the view may mirror its
    // own copy.
    const float degrees = engine::SignedAngle(engine::Vector2{1, 0}, engine::Vector2{speed.x, speed.y});
    SetRotation(degrees, 0);
    if (EffectBase* trail = _trailEffect.Get()) trail->SetRotation(degrees);
}

void BulletView::SetContainerRotation(float angleY) {
    engine::Vector3 angles = _container->GetTransform().LocalEulerAngles();
    angles.y = angleY;
    _container->GetTransform().SetLocalEulerAngles(angles);
}

void BulletView::Update() {
    HOT_PATCH(BulletView, Update);
    if (_owner == nullptr) return;
    PointSN shown = _owner->position;
    // Bullet time shows points between two battle steps, counted from the last position. With a
    // last x of 10, a slow speed of 2 and frame index 3, the bullet is drawn at 16.
    if (Peers().control->isBulletTime()) {
        const std::int32_t steps = Peers().control->bulletTimeFrameIndex();
        const PointSN& from = _owner->lastPosition;
        const PointSN& speed = _owner->btSpeed;
        shown = {from.x_SN + speed.x_SN * steps, from.y_SN + speed.y_SN * steps, from.z_SN + speed.z_SN * steps};
    }
    const engine::Vector3 at = shown.ExchangeToVector3();
    SetPosition(at.x, at.y, at.z);
    if (EffectBase* trail = _trailEffect.Get()) trail->SetLocalPosition(at.x, at.y, at.z);
}

void BulletView::SetActive(bool isActive) {
    if (_container) _container->SetActive(isActive);  // the scene may have gone first
}

void BulletView::SetParent(engine::Transform* parent) {
    _container->GetTransform().SetParent(parent, engine::Placement::KeepLocal);
}

// The height stays off the container, so GetPositionZ, which reads the container, gives the depth
// on the ground however high the bullet flies.
void BulletView::SetPosition(float x, float y, float z) {
    _container->GetTransform().SetLocalPosition({x, 0, z});
    _view->GetTransform().SetLocalPosition(Raised(y));
}

void BulletView::SetScale(float scaleX, float scaleY, float scaleZ) {
    _view->GetTransform().SetLocalScale({scaleX, scaleY, scaleZ});
}

// Writes the whole scale of the container, which is why sizes belong on the view.
void BulletView::SetDirection(Direction direction) {
    _container->GetTransform().SetLocalScale({static_cast<float>(Sign(direction)), 1, 1});
}

void BulletView::SetRotation(float rotation, float rotation2) {
    if (ca().isFlip) {
        const bool isMirrored = std::abs(rotation) > 90;
        // Beyond 90 degrees the graphic would be upside down, so the container is mirrored and the
        // angle is folded to match. 150 becomes 30 and -120 becomes -60, which the mirror shows as
        // 150 and -120 again.
        if (isMirrored) rotation = std::fmod(std::copysign(180.0f, rotation) - rotation, 180.0f);
        SetDirection(isMirrored ? Direction::left : Direction::right);
    }
    // The rotation is replaced as a whole, so the camera tilt has to be put back in with every
    // turn.
    const float tilt = Peers().setting->viewRotation.EulerAngles().x;
    _view->GetTransform().SetLocalRotation(engine::Quaternion::Euler(tilt, rotation2, rotation));
}

float BulletView::GetPositionZ() const {
    return _container ? _container->GetTransform().Position().z + _layer.offsetZ : 0;
}

// A length of zero hides the beam until StretchToTarget gives it one. Its thickness in y and z is
// kept.
void BulletView::CollapseBeam() {
    engine::Transform& beam = _view->GetTransform();
    beam.SetLocalScale({0, beam.LocalScale().y, beam.LocalScale().z});
}

void BulletView::StretchToTarget() {
    constexpr float beamLength = 3.6f;  // at scale 1
    // Without an owner or a target the beam keeps its last shape, which is the collapsed one if it
    // was never stretched.
    if (_owner == nullptr || _owner->Target() == nullptr) return;
    const engine::Vector3 from = _owner->position.ExchangeToVector3();
    // Comes before the measuring below, which starts from the beam's place in the world.
    SetPosition(from.x, from.y, from.z);

    engine::Transform& beam = _view->GetTransform();
    const engine::Vector3 hit = _owner->Target()->PeekHitPoint().ExchangeToVector3();
    // The hit point is raised in the same way as the beam's own height, so both ends lie in the
    // same tilted space. A distance of 7.2 gives a scale of 2.
    const engine::Vector3 forward = engine::Vector3{hit.x, 0, hit.z} + Raised(hit.y) - beam.Position();
    beam.SetLocalScale({engine::Length(forward) / beamLength, beam.LocalScale().y, beam.LocalScale().z});

    // The beam lies along its own x axis. Pointing left turns it round, so its tilt is mirrored to face the camera.
    const float tilt = Peers().setting->viewRotation.EulerAngles().x;
    // LookRotation aims the z axis at the target, and the -90 about y brings the beam's x axis
    // onto that line.
    beam.SetRotation(engine::Quaternion::LookRotation(forward) *
                     engine::Quaternion::Euler(forward.x < 0 ? -tilt : tilt, -90, 0));
}

// Height normally runs along the tilted up axis of the view. Records with isNotRotateCoordinate
// keep it on the plain y axis.
engine::Vector3 BulletView::Raised(float height) const {
    const engine::Vector3 up{0, height, 0};
    return ca().isNotRotateCoordinate ? up : Peers().setting->viewRotation * up;
}

}  // namespace rail::battle
