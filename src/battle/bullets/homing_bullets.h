#pragma once

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletEffectTrailCA;
class BulletWithTargetRandomCA;
}  // namespace rail

namespace rail::battle {

// Aims at its target's hit point anew in every step, and hits nothing else.
class BulletWithTarget : public BulletBase {
public:
    void InitParams() override;

    void UpdatePrivate() override;
    void CountSpeed() override;
    void HitTest() override { HitOwnTarget(); }

protected:
    virtual void Steer();       // sets the speed
    virtual bool HasArrived();  // after a move; may pull back a coordinate that has overshot

    void SteerAtTarget(std::int64_t speed_SN);  // the speed along whichever of x and y has further to go
    void StopAtTarget(std::int64_t PointSN::*axis);

private:
    bool _rotationInited = false;
};

// Reaches its target in a fixed number of steps and does nothing there: it only carries a view and a trail.
class BulletEffectTrail final : public ProductOf<BulletEffectTrailCA, BulletWithTarget> {
public:
    void InitParams() override;

    void HitTest() override {}

private:
    void Steer() override;

    std::int64_t _stepsLeft_SN = 0;
};

// Leaves at a random angle and turns ever faster until it faces its target, then homes in.
class BulletWithTargetRandom final : public ProductOf<BulletWithTargetRandomCA, BulletWithTarget> {
public:
    void InitParams() override;

private:
    // Angles are degrees. The turn is always clockwise and towards +x; the flips mirror it.
    struct Turn {
        float angle = 0;
        float velocity = 0;
        bool xFlip = false;
        bool yFlip = false;
        bool isOver = false;
    };

    void Launch() override;
    void Steer() override;
    bool HasArrived() override;
    std::int32_t GetRandomAngle() const;
    bool IsFacingTarget() const;

    Turn _turn;
};

}  // namespace rail::battle
