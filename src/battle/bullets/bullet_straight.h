#pragma once

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletStraightCA;
}

namespace rail::battle {

// Flies ahead for a fixed number of steps without hitting anything, then gives its buff to its own owner, placed where
// it stopped.
class BulletStraight final : public ProductOf<BulletStraightCA, BulletBase> {
public:
    void InitParams() override;
    void SetOwner(Unit* owner) override;
    void UpdatePrivate() override;

private:
    std::int32_t _stepsLeft = 0;
};

}  // namespace rail::battle
