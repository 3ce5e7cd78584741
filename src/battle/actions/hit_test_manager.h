#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"
#include "records/enum_unit.h"

namespace rail::battle {

class Unit;

// A rectangle in the x-y plane and whom it may hit. Depth never matters.
struct HitQuery {
    std::int64_t x_SN = 0;
    std::int64_t y_SN = 0;
    std::int64_t halfWidth_SN = 0;
    std::int64_t halfHeight_SN = 0;
    std::int32_t hitMask = 0;
    Enum_Unit::Side fromSide = Enum_Unit::Side::Team1;
    std::span<Unit* const> ignoreList;
    bool isFindTarget = false;  // a search doesn't find invisible enemies
    bool isForce = false;       // finds invisible enemies and those that can't be hit
};

// Finds the units that an attack or a search touches.
class HitTestManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "HitTestManager";

    void Clear() override;

    // By side, then in the order of registration. The caller may change the list, but the next query overwrites it:
    // copy it before adding buffs.
    std::vector<Unit*>& HitTestRectReturnAll(const HitQuery& query);
    static bool IsAlly(const Unit& unitA, const Unit& unitB);

private:
    std::vector<Unit*> _hitTargetList;
};

}  // namespace rail::battle
