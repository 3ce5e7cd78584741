/*
 * Carries bullets to a landing point on the ground, where they strike once or several times.
 * Launch settles the goal and calls CountSpeed, which the grenade replaces to fly in an arc; both
 * use PlanLanding for the goal, the x speed and the step count. Updates then count down through
 * flight, landing and lingering strikes until the hits are used up. InitParams must come before
 * SetSnapshot, which may replace the number of hits.
 */
#include "battle/bullets/ground_bullets.h"

#include <algorithm>
#include <cstdlib>

#include "battle/actions/card_statistics.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_base.h"
#include "battle/bullets/acceleration.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/bullet_grenade_ca.h"
#include "records/skill_base_ca.h"

namespace rail::battle {

void BulletToGround::InitParams() {
    BulletBase::InitParams();
    _flight = {.hitsLeft = ca().hitTimes};
}

void BulletToGround::SetSnapshot(Snapshot& snapshot) {
    BulletBase::SetSnapshot(snapshot);
    const std::int64_t hits_SN = GetSnapshot().GetSkillParamSN(ca().hitTimesCustomTag);
    // A parameter of zero or less leaves the record's hit count in force.
    if (hits_SN > 0) _flight.hitsLeft = SafeMath::SafeNumberToInt(hits_SN);
}

void BulletToGround::Launch() {
    const UnitAction* firing = action.Get();
    // Kept for HitTest, which looks up a custom radius by skill long after the launch.
    if (firing != nullptr && firing->skillCA() != nullptr) _flight.skillId = firing->skillCA()->id;
    if (ca().isFixedPosition) {
        // Without this, PlanLanding would overwrite the fixed point with the target's position.
        DropTarget();
        _shot.targetPoint = {Peers().levels->GetFightAreaCenterX_SN(), 0, Peers().setting->battleZCenterSN};
    }
    CountSpeed();
}

void BulletToGround::PlanLanding() {
    const BulletToGroundCA& record = ca();
    PointSN& goal = _shot.targetPoint;
    if (Target() != nullptr) goal = Target()->GetUnitOffsetPosition();
    // The offsets are drawn in the order x, y, z, and the pace after them. Changing the order
    // would hand the same random numbers to other values.
    goal.x_SN += RandomPartOf(record.xOffSet_SN) + record.xOffSetStart_SN;
    goal.y_SN += RandomPartOf(record.yOffSet_SN) + record.yOffSetStart_SN;
    goal.z_SN += RandomPartOf(record.zOffSet_SN) + record.zOffSetStart_SN;
    // The depth is clamped after its offset, so scatter can't push the landing point out of the
    // allowed rows.
    goal.z_SN = std::min(std::max(goal.z_SN, Peers().setting->roleOffsetZ_SNMin), Peers().setting->roleOffsetZ_SNMax);

    const std::int64_t dx_SN = goal.x_SN - position.x_SN;
    const std::int64_t pace_SN = record.speedX_SN + AddedSpeedSN() + RandomPartOf(record.xSpeedOffSet_SN);
    speed.x_SN = dx_SN < 0 ? -pace_SN : pace_SN;
    _flight.stepsLeft = SafeMath::SafeNumberToInt(SafeMath::Division(std::abs(dx_SN), std::abs(pace_SN)));
    if (_flight.stepsLeft >= record.durationMin) return;
    // The minimum duration wins over the pace: a distance of 100 at pace 10 takes 10 steps, but
    // with a durationMin of 20 the speed drops to 5.
    _flight.stepsLeft = record.durationMin;
    speed.x_SN = SafeMath::DivisionByCount(dx_SN, record.durationMin);
}

void BulletToGround::CountSpeed() {
    HOT_PATCH(BulletToGround, CountSpeed);
    // Has to come first, as it sets the goal and the step count that the other two axes are
    // divided by.
    PlanLanding();
    const PointSN way = _shot.targetPoint - position;
    speed.y_SN = SafeMath::DivisionByCount(way.y_SN, _flight.stepsLeft);
    speed.z_SN = SafeMath::DivisionByCount(way.z_SN, _flight.stepsLeft);
    SetDirection();
}

void BulletToGround::UpdatePrivate() {
    HOT_PATCH(BulletToGround, UpdatePrivate);
    // Tests the count from before the decrement. Starting at 3, two updates move and the third
    // lands; below 1 the bullet is already lying there.
    const std::int32_t stepsLeft = _flight.stepsLeft--;
    if (stepsLeft == 1) return Land();
    if (stepsLeft < 1) return Linger();
    UpdateSpeed();
    Move();
}

void BulletToGround::Land() {
    // Snapping to the goal removes what rounding in the per-step speeds has left over.
    position = _shot.targetPoint;
    SetGroundEffect();
    PlaySound(ca().groundSoundId.id);
    AddEnv();
    if (!ca().isDoBuffOnly) return Strike();
    // In this mode the owner gets the buff and no strike takes place, so the bullet ends at once.
    HandleBuff(GetOwner());
    Recycle();
}

void BulletToGround::Linger() {
    // With 3 hits and an intervalFrame of 5, strikes come on landing and then 5 and 10 updates
    // later.
    if (++_flight.stepsSinceHit < ca().intervalFrame) return;
    _flight.stepsSinceHit = 0;
    if (ca().isGroundEffectUseHitTimes) SetGroundEffect();
    if (ca().isGroundSoundUseHitTimes) PlaySound(ca().groundSoundId.id);
    Strike();
}

void BulletToGround::Strike() {
    HitTest();
    HandleHitTarget();
    // Counted after the hit, so even a hit count of zero strikes once.
    if (--_flight.hitsLeft <= 0) Recycle();
}

void BulletToGround::HitTest() {
    HOT_PATCH(BulletToGround, HitTest);
    _hitTargetList.clear();
    Unit& owner = GetOwner();
    const std::int64_t radius_SN = ca().isCustomRadius
                                       ? owner.property().GetSkillParam(_flight.skillId, ca().customRadiusTag)
                                       : ca().damageRadius_SN;
    if (!ca().isHitTargetOnly) {
        // Strikes around the landing point. The other branch hits the target alone, and only if it
        // is still within the radius.
        HitBand(radius_SN, {});
    } else if (Target() != nullptr && Target()->HitTest(position.x_SN, position.y_SN, radius_SN, bandHalfHeight_SN,
                                                        owner.Side(), false, false)) {
        HitOwnTarget();
    }
}

void BulletToGround::HandleBuff(Unit& target) {
    BuffBase* buff = ProduceBuff(_shot.buffId, &target);
    if (buff == nullptr) return;
    // The direction points away from the landing point: a unit to its left gets left, and one
    // exactly on it gets right.
    buff->snapshot().direction = target.x_SN < position.x_SN ? Direction::left : Direction::right;
    static_cast<BuffCarrier&>(target).AddBuff(buff);
    CountForPlayedCard(Owner(), _shot.snapshot, SkillFlow::findtargets);
}

void BulletToGround::SetGroundEffect() const {
    constexpr float inFront = 0.2f;  // of the units that stand at the landing point
    engine::Vector3 at = position.ExchangeToVector3();
    at.z -= inFront;
    ShowEffects(ca().groundEffectList, at);
}

void BulletToGround::AddEnv() {
    if (ca().envBuffId.id < 1) return;
    const Unit& owner = GetOwner();
    TeamData* team = owner.teamData != nullptr ? owner.teamData : Peers().control->GetTeamData(owner.GetTeamNO());
    // The buff is produced only once a team is found, so none is left without a carrier.
    BuffBase* buff = team == nullptr ? nullptr : ProduceBuff(ca().envBuffId.id, nullptr);
    if (buff == nullptr) return;
    buff->snapshot().direction = Direction::right;
    static_cast<BuffCarrier*>(team)->AddBuff(buff);
}

void BulletGrenade::InitParams() {
    BulletToGround::InitParams();
    _accelerationY_SN = 0;
    _depthFollowsHeight = 0;
}

void BulletGrenade::CountSpeed() {
    HOT_PATCH(BulletGrenade, CountSpeed);
    constexpr std::int64_t sameRow_SN = 10'000;
    // Without a target the throw starts from its own row, to which PlanLanding then adds the
    // offsets.
    if (Target() == nullptr) _shot.targetPoint.z_SN = position.z_SN;
    PlanLanding();
    const PointSN way = _shot.targetPoint - position;
    if (_flight.stepsLeft < 1) {
        // UpdatePrivate lands only on a count of exactly 1. At 0 it would go straight to lingering
        // and skip the landing, so a very short throw is given one step.
        _flight.stepsLeft = 1;
        speed.x_SN = way.x_SN;
    }
    speed.y_SN = ca().ySpeedStart_SN + RandomPartOf(ca().ySpeedOffSet_SN);
    speed.z_SN = SafeMath::DivisionByCount(way.z_SN, _flight.stepsLeft);
    // Makes the arc end at the goal's height, whatever upward speed was drawn.
    _accelerationY_SN = AccelerationToCover(way.y_SN, speed.y_SN, _flight.stepsLeft);
    // For a goal 20'000 lower in z the factor is 1, so z falls while the grenade falls; for a
    // higher one it is -1, so z rises then. Differences under 10'000 keep the even z speed.
    if (ca().isAddSpeedZ && std::abs(way.z_SN) >= sameRow_SN) _depthFollowsHeight = way.z_SN < 0 ? 1 : -1;
    SetDirection();
}

void BulletGrenade::UpdateSpeed() {
    speed.y_SN += _accelerationY_SN;
    // Must follow the line above, so that depth uses this step's vertical speed.
    if (_depthFollowsHeight != 0) speed.z_SN = speed.y_SN * _depthFollowsHeight;
}

}  // namespace rail::battle
