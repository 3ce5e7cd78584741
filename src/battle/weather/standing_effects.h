#pragma once

#include <cstdint>

#include "battle/flow/point_sn.h"
#include "data/framework/product_use.h"

namespace rail::battle {

class EffectBase;

// The effects of something that stands at a point of the field: passing ones, and one that lasts and moves with it.
class StandingEffects {
public:
    EffectBase* Play(std::int32_t effectId) const;  // null when nothing is shown
    void PlayLasting(std::int32_t effectId);        // in place of the previous one
    void MoveTo(PointSN position);
    void Reset();  // recycles the lasting effect

    PointSN position() const { return _position; }

private:
    PointSN _position;
    ProductUse<EffectBase> _lasting;
};

}  // namespace rail::battle
