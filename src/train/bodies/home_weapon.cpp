/*
 * Mounts a weapon's model on a coach and, for a gun, turns two pivots toward a target while
 * counting out shots. Init creates the view that SetOwner and SetPosition move, so it comes first,
 * and aiming reads the owner's rotation, so an owner is needed before a target. SetTarget notes
 * the starting angles and resets the timers, which Update then advances for UpdateFire.
 */
#include "train/bodies/home_weapon.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/time/clock.h"
#include "resources/loading/held_assets.h"
#include "train/bodies/home_coach_skin.h"

namespace rail::train {

void HomeWeapon::Init() {
    HOT_PATCH(HomeWeapon, Init);
    Product::Init();
    const String& model = ca().cannonModel;
    // A weapon without a model still gets an empty object, so the mounting calls have a transform
    // to work on.
    view = model.IsNullOrEmpty() ? engine::GameObject::Create("Weapon") : Spawn(model, *this);
}

void HomeWeapon::RecyclePrivate() {
    HOT_PATCH(HomeWeapon, RecyclePrivate);
    ReleaseTemplate(ca().cannonModel, *this);
    attackTarget = nullptr;
    engine::GameObject::Destroy(view.Get());
    Product::RecyclePrivate();
}

void HomeWeapon::SetOwner(HomeCoachSkin& skin) {
    HOT_PATCH(HomeWeapon, SetOwner, skin);
    owner = skin;
    view->GetTransform().SetParent(&skin.view->GetTransform(), engine::Placement::KeepLocal);
}

void HomeWeapon::SetPosition(engine::Vector3 position) {
    HOT_PATCH(HomeWeapon, SetPosition, position);
    view->GetTransform().SetLocalPosition(position);
}

void HomeWeapon::SetTarget(engine::GameObject* target) {
    HOT_PATCH(HomeWeapon, SetTarget, target);
    if (!isGun) return;
    _startAngles = {rotateXTran->LocalEulerAngles().x, rotateYTran->LocalEulerAngles().y, 0};
    timeRecord = fireTimeRecord = 0;
    // With speed 1 the turn takes 2 seconds, with speed 4 half a second.
    totalTime = 2 / speed;
    attackTarget = target;
}

void HomeWeapon::Update() {
    HOT_PATCH(HomeWeapon, Update);
    if (!attackTarget) return;
    timeRecord += engine::Clock::Get().DeltaTime();
    fireTimeRecord += engine::Clock::Get().DeltaTime();
    UpdateFire();
}

void HomeWeapon::UpdateFire() {
    HOT_PATCH(HomeWeapon, UpdateFire);
    const engine::Vector3 toTarget = attackTarget->GetTransform().Position() - view->GetTransform().Position();
    // The inverse of the coach's rotation brings the world-space aim into the coach's space, to
    // match the pivots' local angles.
    const engine::Quaternion aim =
        Inverse(owner->view->GetTransform().Rotation()) * engine::Quaternion::LookRotation(toTarget);
    // At speed 1, half a second after SetTarget the ratio is 0.5 / 2, a quarter of the turn.
    const engine::Vector3 angles = Lerp(_startAngles, aim.EulerAngles(), timeRecord / totalTime);
    const engine::Vector3 pitch = rotateXTran->LocalEulerAngles();
    rotateXTran->SetLocalEulerAngles({angles.x, pitch.y, pitch.z});
    const engine::Vector3 yaw = rotateYTran->LocalEulerAngles();
    rotateYTran->SetLocalEulerAngles({yaw.x, angles.y, yaw.z});
    if (fireTimeRecord <= fireIntervalTime) return;
    // Time beyond the interval is dropped, so the gap between shots is a little over
    // `fireIntervalTime`.
    fireTimeRecord = 0;
    OnFire({angles.x, angles.y, 0});
}

void HomeWeapon::OnFire(engine::Vector3 angles) { HOT_PATCH(HomeWeapon, OnFire, angles); }

void HomeStrike::SetUid(const String& strikeUid) {
    HOT_PATCH(HomeStrike, SetUid, strikeUid);
    _uid = strikeUid;
    // The power is read once here, so a later change in the scripts shows only after another
    // SetUid.
    _power = _cbus->Get<LuaManager>().GetStrikePower();
}

}  // namespace rail::train
