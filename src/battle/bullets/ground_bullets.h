#pragma once

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletGrenadeCA;
class BulletToGroundCA;
}  // namespace rail

namespace rail::battle {

// Flies straight to a point, lands, and hits the units around it once or several times.
class BulletToGround : public ProductOf<BulletToGroundCA, BulletBase> {
public:
    void InitParams() override;
    void SetSnapshot(Snapshot& snapshot) override;
    void UpdatePrivate() override;
    void CountSpeed() override;  // also chooses the landing point
    void HitTest() override;
    void HandleBuff(Unit& target) override;  // the buff faces away from the landing point

protected:
    struct Flight {
        std::int32_t stepsLeft = 0;  // it lands in the last one; negative afterwards
        std::int32_t hitsLeft = 0;
        std::int32_t stepsSinceHit = 0;
        std::int32_t skillId = -1;  // of the firing action, which may be gone by the landing
    };

    void PlanLanding();  // the landing point, the number of steps and the speed along x

    Flight _flight;

private:
    void Launch() override;
    void Land();
    void Linger();
    void Strike();
    void SetGroundEffect() const;
    void AddEnv();
};

// The same on an arc.
class BulletGrenade final : public ProductOf<BulletGrenadeCA, BulletToGround> {
public:
    void InitParams() override;
    void CountSpeed() override;
    void UpdateSpeed() override;

private:
    std::int64_t _accelerationY_SN = 0;
    int _depthFollowsHeight = 0;  // the depth speed is the vertical one times this, unless it is 0
};

}  // namespace rail::battle
