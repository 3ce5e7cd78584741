#pragma once

#include <cstdint>

#include "battle/flow/point_sn.h"
#include "data/framework/product_use.h"

namespace rail::battle {

class Snapshot;
class Unit;
class UnitAction;

// Who casts a buff, and with what. A buff passes its origin on to the buffs that it makes.
struct BuffOrigin {
    Unit* owner = nullptr;         // the caster, not the carrier
    Snapshot* snapshot = nullptr;  // stays the caller's: lasting buffs and trees copy it
    ProductUse<UnitAction> action;
    PointSN positionSN;  // a buff for a unit takes the unit's hit point instead, unless its record says otherwise
    bool isSkill = false;
    std::int32_t from = 0;          // record id of the unit, bullet, card or skill that started the chain
    std::int32_t fromUnitSID = -1;  // serial id of the unit that started it
};

// What starting a buff returns, and what a buff tree makes of it: a code n of 1 or more runs the node's n-th child.
namespace branch {

inline constexpr std::int32_t stop = -1;
inline constexpr std::int32_t all = 0;
inline constexpr std::int32_t yes = 1;
inline constexpr std::int32_t no = 2;

constexpr std::int32_t Of(bool answer) { return answer ? yes : no; }

}  // namespace branch

}  // namespace rail::battle
