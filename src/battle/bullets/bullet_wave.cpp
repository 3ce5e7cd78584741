/*
 * Sweeps a band along x in legs, testing for hits at intervals and remembering whom it hit on the
 * current leg. CountSpeed picks the heading and adds any bonus frames to the leg that InitParams
 * set up, so it has to run after it. Updates turn the wave if its leg is over, then wobble, move
 * and test, in that order.
 */
#include "battle/bullets/bullet_wave.h"

#include <cstdlib>

#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/bullet_wave_ca.h"

namespace rail::battle {

void BulletWave::InitParams() {
    BulletBase::InitParams();
    _sweep = {.stepsLeft = ca().durationFrame, .turnsLeft = ca().reentrantCount};
    _hitOnThisLeg.clear();
}

void BulletWave::CountSpeed() {
    HOT_PATCH(BulletWave, CountSpeed);
    constexpr std::int64_t aimAhead_SN = 300'000;
    const Unit& owner = GetOwner();
    int heading = Sign(owner.direction());
    if (Target() != nullptr) {
        _shot.targetPoint = Target()->GetUnitOffsetPosition();
        _shot.targetPoint.x_SN = owner.x_SN + heading * aimAhead_SN;
        // The goal lies ahead of the owner, but the heading is taken from the bullet's own
        // position, so a wave that starts beyond that goal runs back toward it.
        heading = _shot.targetPoint.x_SN < position.x_SN ? -1 : 1;
    }
    // The random part isn't mirrored: it slows a wave that runs left.
    const std::int64_t pace_SN = RandomPartOf(ca().xSpeedOffSet_SN) + ca().speedX_SN * heading;
    // The added speed follows the sign of the pace, so it speeds up a wave in either direction.
    speed.x_SN = pace_SN <= 0 ? pace_SN - AddedSpeedSN() : pace_SN + AddedSpeedSN();
    _sweep.stepsLeft += SafeMath::SafeNumberToInt(AddedFramesSN());
    SetDirection();
    CountShakeY(true);
}

void BulletWave::CountShakeY(bool isInit) {
    if (ca().rangeSpeedY_SN == 0) return;
    const std::int64_t size_SN = RandomPartOf(ca().rangeSpeedY_SN);
    if (!isInit) {
        // Later calls reverse the vertical direction and draw a new size.
        speed.y_SN = speed.y_SN <= 0 ? size_SN : -size_SN;
    } else if (Draw() > SafeMath::safeNumberTime / 2) {
        speed.y_SN = -size_SN;
    }
    const std::int64_t percent = SRandom::ExtraRange(0, 100);
    // A draw of 50 with a rangeShakeFrame of 30 gives 15 steps until the next reversal.
    _sweep.stepsToWobble = static_cast<std::int32_t>(percent * ca().rangeShakeFrame / 100);
}

void BulletWave::UpdatePrivate() {
    HOT_PATCH(BulletWave, UpdatePrivate);
    if (--_sweep.stepsLeft < 0) {
        if (_sweep.turnsLeft < 1) return Recycle();
        // The turning update also moves. With a durationFrame of 3 and no added frames, the first
        // leg makes three moves and a return leg four.
        TurnBack();
    }
    if (--_sweep.stepsToWobble < 0) CountShakeY(false);
    Move();
    UpdateHitTest();
}

void BulletWave::TurnBack() {
    --_sweep.turnsLeft;
    _sweep.stepsLeft = ca().durationFrame;
    // Forgetting the hits lets the way back strike the same units again.
    _hitOnThisLeg.clear();
    speed.x_SN = -speed.x_SN;
    SetDirection();
}

void BulletWave::UpdateHitTest() {
    if (++_sweep.stepsSinceTest < ca().intervalFrame) return;
    _sweep.stepsSinceTest = 0;
    HitTest();
    HandleHitTarget();
}

void BulletWave::HitTest() {
    HOT_PATCH(BulletWave, HitTest);
    _ignoreList.clear();
    for (const ProductUse<Unit>& hit : _hitOnThisLeg) {
        if (Unit* unit = hit.Get()) _ignoreList.push_back(unit);
    }
    // Half the width of the recorded range: from -20 to 40 gives 30 to each side.
    HitBand(std::abs(ca().xlSN - ca().xrSN) / 2, _ignoreList);
    // A repeating wave remembers nobody, so it can hit the same unit at every test.
    if (!ca().bRepeated) _hitOnThisLeg.insert(_hitOnThisLeg.end(), _hitTargetList.begin(), _hitTargetList.end());
}

}  // namespace rail::battle
