/*
 * Counts a flight down in updates, then buffs its owner, if any, and recycles. InitParams must run
 * before SetOwner, which replaces the x speed for an owner that faces left.
 */
#include "battle/bullets/bullet_straight.h"

#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/bullet_straight_ca.h"

namespace rail::battle {

void BulletStraight::InitParams() {
    BulletBase::InitParams();
    speed = {ca().speedX_SN + RandomPartOf(ca().xSpeedOffSet_SN), ca().speedY_SN, 0};
    _stepsLeft = ca().durationFrame;
}

void BulletStraight::SetOwner(Unit* owner) {
    BulletBase::SetOwner(owner);
    if (owner == nullptr || owner->direction() != Direction::left) return;
    speed.x_SN = -ca().speedX_SN - RandomPartOf(ca().xSpeedOffSet_SN);  // a second draw: replays count on it
}

void BulletStraight::UpdatePrivate() {
    HOT_PATCH(BulletStraight, UpdatePrivate);
    // With a durationFrame of 3, three updates move and the fourth ends it.
    if (--_stepsLeft >= 0) return Move();
    if (Owner() != nullptr) HandleBuff(*Owner());
    Recycle();
}

}  // namespace rail::battle
