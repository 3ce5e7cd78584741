/*
 * Registers the bullets and their formations with the class registry, under the names by which
 * their fields, properties and methods can be looked up. Shared members are described once on
 * `BulletBase` and `BulletControllerBase`; the concrete kinds follow, most of them in plain lists.
 * The names are strings apart from the C++ members, so renaming a member does not rename its
 * entry, and the two have to be kept in step by hand.
 */
#include "battle/bullets/bullet_classes.h"

#include "base/registry/class_builder.h"
#include "battle/actions/unit_action.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/bullets/bullet_laser.h"
#include "battle/bullets/bullet_straight.h"
#include "battle/bullets/bullet_suspend.h"
#include "battle/bullets/bullet_ui.h"
#include "battle/bullets/bullet_wave.h"
#include "battle/bullets/ground_bullets.h"
#include "battle/bullets/homing_bullets.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/bullet_view_base.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"

namespace rail::battle {

namespace {

// Makes a getter for one coordinate out of two member pointers, since the registry is given flat
// names while the bullet stores whole points. With `position` and `x_SN` as arguments it returns
// `bullet.position.x_SN`. As both are template arguments, each combination is a function of its
// own whose address can be registered.
template <PointSN BulletFields::*point, std::int64_t PointSN::*axis>
std::int64_t BulletAxis(const BulletBase& bullet) {
    return bullet.*point.*axis;
}

}  // namespace

// `RemoveBullet` has two overloads, so its bare address is ambiguous. The two aliases name the
// signatures, and the casts below use them to pick one each.
void DescribeBattleBullets(ClassRegistry& classes) {
    using RemoveAny = void (BulletControllerBase::*)(bool);
    using RemoveOne = void (BulletControllerBase::*)(BulletSuspend&, bool);
    classes.Include(DescribeData);
    // Coordinates are offered as getters only; a place is set through `SetPositionSN`, which keeps
    // the last position in step with it. Virtual methods such as `UpdatePrivate` are registered
    // through the base, and a call through such a pointer still reaches the override of the actual
    // kind.
    classes.Add<BulletBase, Product>("BulletBase")
        .Field("isSkill", &BulletBase::isSkill)
        .Field("action", &BulletBase::action)
        .Field("direction", &BulletBase::direction)
        .Field("curScale", &BulletBase::curScale)
        .Field("disapearEffectPlayed", &BulletBase::disapearEffectPlayed)
        .Property("x_SN", &BulletAxis<&BulletBase::position, &PointSN::x_SN>)
        .Property("y_SN", &BulletAxis<&BulletBase::position, &PointSN::y_SN>)
        .Property("z_SN", &BulletAxis<&BulletBase::position, &PointSN::z_SN>)
        .Property("lastX_SN", &BulletAxis<&BulletBase::lastPosition, &PointSN::x_SN>)
        .Property("lastY_SN", &BulletAxis<&BulletBase::lastPosition, &PointSN::y_SN>)
        .Property("lastZ_SN", &BulletAxis<&BulletBase::lastPosition, &PointSN::z_SN>)
        .Property("speedX_SN", &BulletAxis<&BulletBase::speed, &PointSN::x_SN>)
        .Property("speedY_SN", &BulletAxis<&BulletBase::speed, &PointSN::y_SN>)
        .Property("speedZ_SN", &BulletAxis<&BulletBase::speed, &PointSN::z_SN>)
        .Property("btSpeedX_SN", &BulletAxis<&BulletBase::btSpeed, &PointSN::x_SN>)
        .Property("btSpeedY_SN", &BulletAxis<&BulletBase::btSpeed, &PointSN::y_SN>)
        .Property("btSpeedZ_SN", &BulletAxis<&BulletBase::btSpeed, &PointSN::z_SN>)
        .Property("Owner", &BulletBase::Owner)
        .Property("OwnerSID", &BulletBase::OwnerSID)
        .Property("View", &BulletBase::View)
        .Method("SetOwner", &BulletBase::SetOwner)
        .Method("SetPositionSN", &BulletBase::SetPositionSN)
        .Method("SetSnapshot", &BulletBase::SetSnapshot)
        .Method("SetTarget", &BulletBase::SetTarget)
        .Method("SetBuffId", &BulletBase::SetBuffId)
        .Method("ResetScale", &BulletBase::ResetScale)
        .Method("SetViewRotation", &BulletBase::SetViewRotation)
        .Method("Update", &BulletBase::Update)
        .Method("UpdatePrivate", &BulletBase::UpdatePrivate)
        .Method("CountSpeed", &BulletBase::CountSpeed)
        .Method("UpdateSpeed", &BulletBase::UpdateSpeed)
        .Method("Move", &BulletBase::Move)
        .Method("SetDirection", &BulletBase::SetDirection)
        .Method("HitTest", &BulletBase::HitTest)
        .Method("HandleHitTarget", &BulletBase::HandleHitTarget)
        .Method("HandleBuff", &BulletBase::HandleBuff)
        .Method("CreateDisappearEffect", &BulletBase::CreateDisappearEffect)
        .Method("GetBuffAdjust", &BulletBase::GetBuffAdjust);
    AddProducts<BulletStraight, BulletWithTarget, BulletEffectTrail, BulletWithTargetRandom, BulletToGround,
                BulletGrenade, BulletWave, BulletLaser, BulletUI>(classes);
    // Stands apart from the list above because it describes methods of its own besides those of
    // `BulletBase`.
    classes.Add<BulletSuspend, BulletBase>("BulletSuspend")
        .Method("Active", &BulletSuspend::Active)
        .Method("SetAppearEffect", &BulletSuspend::SetAppearEffect)
        .Method("GetPointSN", &BulletSuspend::GetPointSN);

    // `owner` is read-only because `SetOwner` also enters the controller into the unit's
    // `bulletControllerList` and takes it out again. Writing the field alone would leave that list
    // wrong.
    classes.Add<BulletControllerBase, Product>("BulletControllerBase")
        .ReadOnlyField("owner", &BulletControllerBase::owner)
        .Method("SetOwner", &BulletControllerBase::SetOwner)
        .Method("Update", &BulletControllerBase::Update)
        .Method("AddBullet", &BulletControllerBase::AddBullet)
        .Method("RemoveBullet", static_cast<RemoveAny>(&BulletControllerBase::RemoveBullet))
        .Method("RemoveBullet", static_cast<RemoveOne>(&BulletControllerBase::RemoveBullet))
        .Method("ActiveNumberOfBullet", &BulletControllerBase::ActiveNumberOfBullet)
        .Method("ClearAllBullet", &BulletControllerBase::ClearAllBullet)
        .Method("GetCurrentBullentCount", &BulletControllerBase::GetCurrentBullentCount);
    // Both formations are used through the methods described on their base, so they need no
    // entries of their own.
    AddProducts<BulletControllerFixed, BulletControllerRotate>(classes);
}

}  // namespace rail::battle
