#pragma once

#include <vector>

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletWaveCA;
}

namespace rail::battle {

// A band that sweeps along x and hits all that it passes. It may turn back, and wobble up and down.
class BulletWave final : public ProductOf<BulletWaveCA, BulletBase> {
public:
    void InitParams() override;
    void UpdatePrivate() override;
    void CountSpeed() override;
    void HitTest() override;

private:
    struct Sweep {
        std::int32_t stepsLeft = 0;  // on this leg
        std::int32_t turnsLeft = 0;
        std::int32_t stepsSinceTest = 0;
        std::int32_t stepsToWobble = 0;
    };

    void Launch() override { CountSpeed(); }
    void CountShakeY(bool isInit);
    void TurnBack();
    void UpdateHitTest();

    Sweep _sweep;
    std::vector<ProductUse<Unit>> _hitOnThisLeg;
    std::vector<Unit*> _ignoreList;  // those that are still there
};

}  // namespace rail::battle
