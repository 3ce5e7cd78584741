#pragma once

#include <cstdint>

#include "base/object/object.h"

namespace rail::battle {

class BulletBase;

// Fires the trail that a used card leaves on its way to the graveyard: a bullet of the interface
// without an owner or a target unit.
class BattleUITrailCreator final : public Object {
public:
    // The points are on the interface. Returns null when the configuration names no such bullet.
    BulletBase* CreateTrail(std::int64_t startX_SN, std::int64_t startY_SN, std::int64_t startZ_SN,
                            std::int64_t targetX_SN, std::int64_t targetY_SN, std::int64_t targetZ_SN) const;
};

}  // namespace rail::battle
