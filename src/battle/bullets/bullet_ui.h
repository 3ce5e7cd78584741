#pragma once

#include "battle/bullets/bullet_base.h"

namespace rail {
class BulletUICA;
}

namespace rail::battle {

// Flies across the screen to a point in a fixed number of steps, growing or shrinking. On arrival it gives its buff to
// its own owner, and lingers for its trail.
class BulletUI final : public ProductOf<BulletUICA, BulletBase> {
public:
    void Init() override;
    void InitParams() override;
    void UpdatePrivate() override;
    void CountSpeed() override;
    void CreateDisappearEffect() override;

private:
    struct Flight {
        std::int32_t stepsLeft = 0;  // negative after the arrival
        PointSN acceleration;
        bool isBuffGiven = false;
    };

    void Launch() override;
    std::int64_t Draw() const override;

    PointSN SpecifiedPoint() const;
    std::int64_t WithRandomSign(std::int64_t value_SN) const;
    void GiveBuff(Unit& owner);
    void Fly();
    void Accelerate(std::int64_t PointSN::*axis);
    void Grow();

    Flight _flight;
};

}  // namespace rail::battle
