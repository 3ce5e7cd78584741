/*
 * Moves bullets towards a target point until they reach it. Each step sets the speed, moves, pulls
 * back overshot depth and tests for arrival; a bullet that has arrived tests its hit, handles it
 * and is recycled. The kinds plug into that step through Steer, which sets the speed, and
 * HasArrived, which may also correct the position. Both rely on CountSpeed having aimed at the hit
 * point first.
 */
#include "battle/bullets/homing_bullets.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "battle/units/unit.h"
#include "battle/view/bullet_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "records/bullet_effect_trail_ca.h"
#include "records/bullet_with_target_random_ca.h"

namespace rail::battle {

namespace {

float FloatOf(std::int64_t value_SN) { return SafeMath::SafeNumberToFloat(static_cast<double>(value_SN)); }

}  // namespace

void BulletWithTarget::InitParams() {
    BulletBase::InitParams();
    _rotationInited = false;
}

void BulletWithTarget::UpdatePrivate() {
    HOT_PATCH(BulletWithTarget, UpdatePrivate);
    constexpr std::int64_t degreesPerMetreOfDepth = 5;
    CountSpeed();
    // Tilts the view once, by the depth still to cover: 2 metres give 10 degrees. The flag is set
    // even when there is no view, so one that appears later isn't tilted.
    if (!std::exchange(_rotationInited, true) && View() != nullptr) {
        View()->SetContainerRotation(FloatOf((position.z_SN - _shot.targetPoint.z_SN) * degreesPerMetreOfDepth));
    }
    Move();
    StopAtTarget(&PointSN::z_SN);
    if (!HasArrived()) return;
    HitTest();
    HandleHitTarget();
    Recycle();
}

void BulletWithTarget::CountSpeed() {
    HOT_PATCH(BulletWithTarget, CountSpeed);
    AimAtHitPoint();
    Steer();
    SetDirection();
}

void BulletWithTarget::Steer() { SteerAtTarget(ca().speedX_SN + AddedSpeedSN() + RandomPartOf(ca().xSpeedOffSet_SN)); }

bool BulletWithTarget::HasArrived() {
    StopAtTarget(&PointSN::y_SN);
    return speed.x_SN <= 0 ? position.x_SN <= _shot.targetPoint.x_SN : position.x_SN >= _shot.targetPoint.x_SN;
}

void BulletWithTarget::SteerAtTarget(std::int64_t speed_SN) {
    const PointSN way = _shot.targetPoint - position;
    // The axis with further to go gets the full speed and sets the number of steps; the others are
    // scaled to arrive with it. A way of (6, 3, 1.5) at speed 2 takes 3 steps, so the speed is (2,
    // 1, 0.5). Depth never leads, and a tie goes to x.
    const auto leading = std::abs(way.x_SN) < std::abs(way.y_SN) ? &PointSN::y_SN : &PointSN::x_SN;
    const std::int64_t steps_SN = SafeMath::Division(std::abs(way.*leading), speed_SN);
    speed = {SafeMath::Division(way.x_SN, steps_SN), SafeMath::Division(way.y_SN, steps_SN),
             SafeMath::Division(way.z_SN, steps_SN)};
    speed.*leading = way.*leading < 0 ? -speed_SN : speed_SN;
}

void BulletWithTarget::StopAtTarget(std::int64_t PointSN::*axis) {
    const std::int64_t goal_SN = _shot.targetPoint.*axis;
    position.*axis = speed.*axis <= 0 ? std::max(position.*axis, goal_SN) : std::min(position.*axis, goal_SN);
}

void BulletEffectTrail::InitParams() {
    BulletWithTarget::InitParams();
    _stepsLeft_SN = ca().frame_SN;
}

void BulletEffectTrail::Steer() {
    constexpr std::int64_t oneStep_SN = SafeMath::safeNumberTime;
    const PointSN way = _shot.targetPoint - position;
    // The way left is shared among the steps left: 12 metres in 3 steps go 4, 4, 4. The lower
    // bound makes the last step cover all that remains and keeps the divisor above 0.
    const std::int64_t steps_SN = std::max(_stepsLeft_SN, oneStep_SN);
    speed = {SafeMath::Division(way.x_SN, steps_SN), SafeMath::Division(way.y_SN, steps_SN),
             SafeMath::Division(way.z_SN, steps_SN)};
    _stepsLeft_SN -= oneStep_SN;
}

void BulletWithTargetRandom::InitParams() {
    BulletWithTarget::InitParams();
    const std::int32_t angle = GetRandomAngle();
    // Replaces the whole struct, which also resets xFlip and isOver. The sign of the angle becomes
    // yFlip, so the turn itself starts from an angle that isn't negative.
    _turn = {
        .angle = std::abs(static_cast<float>(angle)), .velocity = FloatOf(ca().frameRotation_SN), .yFlip = angle < 0};
}

std::int32_t BulletWithTargetRandom::GetRandomAngle() const {
    const std::int32_t min = ca().minAngle;
    const bool isThrough180 = min >= 0 && ca().maxAngle < 0;
    // From 170 to -170 the range goes through 180: -340 + 360 is 20 degrees, and a draw of 0.75
    // gives 185, which is returned as -175.
    const std::int32_t range = ca().maxAngle - min + (isThrough180 ? 360 : 0);
    const std::int32_t angle = min + static_cast<std::int32_t>(FloatOf(Draw()) * static_cast<float>(range));
    return isThrough180 && angle > 180 ? angle - 360 : angle;
}

void BulletWithTargetRandom::Launch() {
    if (Target() != nullptr) _turn.xFlip = Target()->GetHitPoint().x_SN < position.x_SN;
}

void BulletWithTargetRandom::Steer() {
    // With angle 90, velocity 2 and increment 1 the bullet flies at 88, then at 85. Once over, the
    // turn doesn't resume.
    if (!_turn.isOver) {
        _turn.isOver = IsFacingTarget();
        _turn.angle -= _turn.velocity;
        _turn.velocity += FloatOf(ca().incrementRotation_SN);
    }
    if (_turn.isOver) return SteerAtTarget(ca().speedVector_SN + AddedSpeedSN());
    speed.x_SN = SafeMath::Multiplication(SafeMath::GetCos_SN(_turn.angle), ca().speedVector_SN);
    speed.y_SN = SafeMath::Multiplication(SafeMath::GetSinSN(_turn.angle), ca().speedVector_SN);
    if (_turn.xFlip) speed.x_SN = -speed.x_SN;
    if (_turn.yFlip) speed.y_SN = -speed.y_SN;
}

bool BulletWithTargetRandom::IsFacingTarget() const {
    const PointSN way = _shot.targetPoint - position;
    float bearing = FloatOf(SafeMath::GetRotationSNByXZ(way.x_SN, way.y_SN));
    if (_turn.yFlip) bearing = -bearing;
    float heading = std::fmod(_turn.angle, 360.0f);
    if (heading < -180) heading += 360;

    // The turn lowers the heading, so a bearing at or above it on the same side of 0 has been
    // passed. Otherwise the gap must be small enough for one step, measured the short way round:
    // 179 and -178 are 3 degrees apart.
    const bool hasTurnedPast = bearing >= heading && (bearing < 0) == (heading < 0);
    const float gap = std::abs(bearing - heading);
    return hasTurnedPast || (gap > 180 ? 360 - gap : gap) <= _turn.velocity;
}

// Probes ahead, five times per metre of speed, so that a fast bullet can't jump over its target. The probes lie 0, 1,
// 3, 6 ... substeps ahead.
bool BulletWithTargetRandom::HasArrived() {
    if (Target() == nullptr) return true;
    constexpr float mostProbes = 100'000;  // against an absurd speed in the table
    const auto count = static_cast<std::int32_t>(std::clamp(FloatOf(ca().speedVector_SN) * 5, 0.0f, mostProbes));
    const std::int64_t stepX_SN = SafeMath::DivisionByCount(speed.x_SN, count);
    const std::int64_t stepY_SN = SafeMath::DivisionByCount(speed.y_SN, count);
    const HitRect& size = Target()->hitRect;
    const HitRect body{_shot.targetPoint.x_SN, _shot.targetPoint.y_SN, size.halfWidth_SN, size.halfHeight_SN};
    HitRect probe{position.x_SN, position.y_SN};
    for (std::int32_t k = 0; k < count; ++k) {
        probe.x_SN += k * stepX_SN;
        probe.y_SN += k * stepY_SN;
        if (probe.Overlaps(body)) return true;
    }
    return false;
}

}  // namespace rail::battle
