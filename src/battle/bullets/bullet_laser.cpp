/*
 * Runs a beam that is aimed once, at launch, and then hits on listed frames until its time is up.
 * Launch also ties a hit effect to the target, if there is one. Updates walk the hit list by age,
 * while SetOwner and RecyclePrivate keep the owner's list of bound lasers in step.
 */
#include "battle/bullets/bullet_laser.h"

#include <utility>

#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "core/hotpatch/hot_patch.h"
#include "records/bullet_laser_ca.h"
#include "records/bullet_laser_fvo.h"

namespace rail::battle {

void BulletLaser::InitParams() {
    BulletBase::InitParams();
    _age = 0;
    _nextHit = 0;
}

void BulletLaser::RecyclePrivate() {
    if (EffectBase* effect = std::exchange(_hitEffect, {}).Get()) effect->Recycle();
    if (Owner() != nullptr) Owner()->RemoveBindBulletLaser(*this);
    BulletBase::RecyclePrivate();
}

void BulletLaser::SetOwner(Unit* owner) {
    // The former owner has to be left before the base call, after which Owner() no longer leads to
    // it.
    if (Owner() != nullptr) Owner()->RemoveBindBulletLaser(*this);
    BulletBase::SetOwner(owner);
    if (owner != nullptr && !ca().dontBindOwner) owner->AddBindBulletLaser(*this);
}

void BulletLaser::Launch() {
    CountSpeed();
    SetViewRotation();
    SetHitEffect();
}

// It stands still, and so always faces right.
void BulletLaser::CountSpeed() {
    HOT_PATCH(BulletLaser, CountSpeed);
    AimAtHitPoint();
    SetDirection();
}

void BulletLaser::UpdatePrivate() {
    HOT_PATCH(BulletLaser, UpdatePrivate);
    const RecordList<BulletLaserFVO>& hits = ca().hitFrameList;
    // Entries are taken in list order, so two hits set for frame 4 fall at ages 4 and 5.
    if (_nextHit < hits.size() && _age >= hits[_nextHit].hitFrame) {  // at most one per update
        ++_nextHit;
        HitTest();
    }
    // With a totalFrame of 3, ages 0 to 2 pass and the fourth update recycles, after any hit due
    // then.
    if (_age++ >= ca().totalFrame) Recycle();
}

void BulletLaser::HitTest() {
    HOT_PATCH(BulletLaser, HitTest);
    HitOwnTarget();
    HandleHitTarget();
}

void BulletLaser::SetHitEffect() {
    EffectBase* effect = Target() == nullptr ? nullptr : ProduceEffect(ca().hitEffect.id);
    if (effect == nullptr) return;
    _hitEffect = effect;
    const engine::Vector3 at = _shot.targetPoint.ExchangeToVector3();
    effect->SetOwner(Target());
    effect->SetLocalPosition(at.x, at.y, at.z);
    effect->SetActive(true);
    effect->Excute();
}

}  // namespace rail::battle
