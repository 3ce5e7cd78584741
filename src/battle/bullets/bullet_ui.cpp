/*
 * Moves a bullet over the interface so that it reaches its goal in a set number of steps, whatever
 * its starting speed. Launch fixes the goal, and CountSpeed then picks a speed per axis and an
 * acceleration to make up the rest of the way. Updates accelerate, move and scale it; after the
 * last step they give the buff and wait out the delay before recycling. The speed and scale steps
 * both divide by the duration.
 */
#include "battle/bullets/bullet_ui.h"

#include <algorithm>
#include <cstdlib>

#include "base/text/format.h"
#include "battle/bullets/acceleration.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/screen_points.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "records/bullet_uica.h"

namespace rail::battle {

void BulletUI::Init() {
    BulletBase::Init();
    if (ca().duration < 1)
        engine::Log::Error(Format("{0} duration: {1}, expected 1 or more", ca().DebugName(), ca().duration));
}

void BulletUI::InitParams() {
    BulletBase::InitParams();
    _flight = {.stepsLeft = ca().duration};
    curScale = static_cast<float>(ca().startScale);
}

// The battle screen fires ownerless ones as card trails. A replay has no screen, so they must not touch its stream.
std::int64_t BulletUI::Draw() const {
    return Owner() != nullptr ? BulletBase::Draw() : SafeMath::DoubleToSafeNumber(SafeMath::RandomUnsafe());
}

void BulletUI::Launch() {
    // The target is dropped first and the goal set second, because CountSpeed measures the way to
    // the goal as it stands then.
    DropTarget();
    if (ca().useSpecifiedPos) _shot.targetPoint = SpecifiedPoint();
    CountSpeed();
}

PointSN BulletUI::SpecifiedPoint() const {
    engine::Vector3 point = PointSN{ca().specifiedPosX_SN, ca().specifiedPosY_SN, 0}.ExchangeToVector3();
    if (ca().adjustScreenResolution) {
        point.x *= Peers().setting->scaleWidth;
        point.y *= Peers().setting->scaleHeight;
    }
    // When the conversion yields no point, the unconverted one is used. Depth is set to zero
    // either way.
    point = ScreenToInterface(point).value_or(point);
    return PointSN::FromVector3({point.x, point.y, 0});
}

void BulletUI::CountSpeed() {
    HOT_PATCH(BulletUI, CountSpeed);
    const BulletUICA& record = ca();
    const PointSN way = _shot.targetPoint - position;
    const std::int32_t steps = _flight.stepsLeft;
    const auto sideways = [&](std::int64_t start_SN, std::int64_t offset_SN) {
        return record.useRandomSN ? WithRandomSign(start_SN + RandomPartOf(offset_SN)) : start_SN + offset_SN;
    };
    if (record.useRangeRandomSN) {
        speed.x_SN = record.xSpeedSetStart_SN + WithRandomSign(RandomPartOf(record.xSpeedOffset_SN));
        speed.y_SN = record.ySpeedStart_SN + WithRandomSign(RandomPartOf(record.ySpeedOffSet_SN));
    } else if (std::abs(way.y_SN) < std::abs(way.x_SN)) {
        speed.x_SN = SafeMath::DivisionByCount(way.x_SN, steps);
        speed.y_SN = sideways(record.ySpeedStart_SN, record.ySpeedOffSet_SN);
    } else {
        speed.y_SN = SafeMath::DivisionByCount(way.y_SN, steps);
        speed.x_SN = sideways(record.xSpeedSetStart_SN, record.xSpeedOffset_SN);
    }
    // Worked out from the speeds chosen above, so it must come after them; it is what makes a
    // random starting speed still end at the goal.
    _flight.acceleration = {AccelerationToCover(way.x_SN, speed.x_SN, steps),
                            AccelerationToCover(way.y_SN, speed.y_SN, steps), 0};
    SetDirection();
}

std::int64_t BulletUI::WithRandomSign(std::int64_t value_SN) const {
    // A draw above half flips the sign; exactly half keeps it.
    return Draw() > SafeMath::safeNumberTime / 2 ? -value_SN : value_SN;
}

void BulletUI::UpdatePrivate() {
    HOT_PATCH(BulletUI, UpdatePrivate);
    // With a duration of 3 and a delayFrame of 2, updates one to three fly, the fourth arrives and
    // gives the buff, and the sixth recycles.
    if (--_flight.stepsLeft >= 0) return Fly();
    // If the owner isn't alive on arrival, this is tried again at each update of the delay; the
    // flag keeps the buff from being given twice.
    if (!_flight.isBuffGiven && Owner() != nullptr && Owner()->isAlive) {
        _flight.isBuffGiven = true;
        GiveBuff(*Owner());
    }
    if (_flight.stepsLeft < -ca().delayFrame) Recycle();
}

// A point of the screen is no place in the battle, so there the buff starts from its owner.
void BulletUI::GiveBuff(Unit& owner) {
    const PointSN shown = position;
    if (ca().useSpecifiedPos) {
        position = owner.GetUnitOffsetPosition();
        direction = owner.direction();
    }
    HandleBuff(owner);
    // Put back so that the lingering trail stays where it was on the screen.
    position = shown;
}

void BulletUI::Fly() {
    if (!disapearEffectPlayed && _flight.stepsLeft <= ca().disappearFrame) {
        // The flag is set before the call because CreateDisappearEffect reads it: set, the effect
        // shows early and at the goal rather than at the bullet.
        disapearEffectPlayed = true;
        CreateDisappearEffect();
    }
    Accelerate(&PointSN::x_SN);
    Accelerate(&PointSN::y_SN);
    Move();
    Grow();
}

// Stops on the target's coordinate where the acceleration would carry it past.
void BulletUI::Accelerate(std::int64_t PointSN::*axis) {
    const std::int64_t acceleration_SN = _flight.acceleration.*axis;
    speed.*axis += acceleration_SN;
    const std::int64_t way_SN = _shot.targetPoint.*axis - position.*axis;
    // Counts only when acceleration, remaining way and speed point the same way. With 3 to go and
    // a speed of 5, the bullet is put on the goal and its speed zeroed; with exactly 5 to go it
    // just moves.
    const bool wouldPass = (acceleration_SN > 0 && 0 < way_SN && way_SN < speed.*axis) ||
                           (acceleration_SN < 0 && speed.*axis < way_SN && way_SN < 0);
    if (!wouldPass) return;
    speed.*axis = 0;
    position.*axis = _shot.targetPoint.*axis;
}

void BulletUI::Grow() {
    const auto start = static_cast<float>(ca().startScale);
    const auto end = static_cast<float>(ca().finalScale);
    float step = (end - start) / static_cast<float>(ca().duration);  // only reached with a duration of 1 or more
    if (Peers().control->isBulletTime()) step *= static_cast<float>(Peers().control->bulletTimeFrameIndex());
    // From 1 to 2 over a duration of 4, the scale grows by 0.25 a step. The clamp catches the
    // larger steps of bullet time, and a shrinking bullet is held at its end from above.
    curScale = start < end ? std::min(curScale + step, end) : std::max(curScale + step, end);
}

void BulletUI::CreateDisappearEffect() {
    if (!disapearEffectPlayed) return BulletBase::CreateDisappearEffect();  // at its end, where it is
    ShowEffects(ca().disappearEffectList, _shot.targetPoint.ExchangeToVector3(), Heading());
}

}  // namespace rail::battle
