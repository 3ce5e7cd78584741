#pragma once

#include "battle/units/unit.h"

namespace rail {
class SysUnitCA;
}

namespace rail::battle {

// Gives the buffs of a team or of the weather an owner and a snapshot. It is never stepped.
class SysUnit : public ProductOf<SysUnitCA, Unit> {
public:
    void Update() override {}
    SysUnit* AsSysUnit() final { return this; }
};

}  // namespace rail::battle
