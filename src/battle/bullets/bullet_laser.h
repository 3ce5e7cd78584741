#pragma once

#include "battle/bullets/bullet_base.h"
#include "data/framework/product_use.h"

namespace rail {
class BulletLaserCA;
}

namespace rail::battle {

// A beam that stands between its firing point and its target and hits at given frames. Unless the record says
// otherwise it ends when its owner changes action.
class BulletLaser : public ProductOf<BulletLaserCA, BulletBase> {
public:
    void InitParams() override;
    void RecyclePrivate() override;  // also leaves its owner's list of lasers

    void SetOwner(Unit* owner) override;
    void UpdatePrivate() override;
    void CountSpeed() override;
    void HitTest() override;  // also gives the buff

private:
    void Launch() override;
    void SetHitEffect();

    std::int32_t _age = 0;  // in updates
    std::size_t _nextHit = 0;
    ProductUse<EffectBase> _hitEffect;
};

}  // namespace rail::battle
