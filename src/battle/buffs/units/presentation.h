#pragma once

#include "battle/buffs/buff_kind.h"
#include "engine/math/color.h"

namespace rail {
class BuffChangeUnitColorCA;
}

namespace rail::battle {

// A unit's view takes its tint from the newest of these.
class BuffChangeUnitColor : public LastingBuff<BuffChangeUnitColorCA, SpecialEffect::ChangeUnitColor> {
public:
    engine::Color Tint() const;  // all four channels are multiplied by the record's strength
};

}  // namespace rail::battle
