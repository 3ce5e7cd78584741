#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "battle/actions/hit_rect.h"
#include "battle/units/unit_enums.h"

namespace rail::battle {

class AIController;
class TeamData;
class UnitAction;
class UnitViewBase;

// The public state of a unit, as each use of a pooled one starts.
struct UnitFields {
    // Who it is
    std::int32_t lv = 1;
    std::int32_t roleIndex = 0;  // a character's slot in its team
    std::int32_t selfMask = 0;   // its side's bit
    std::int32_t hitMask = 0;    // the bits of the sides that it fights
    TeamData* teamData = nullptr;
    std::int64_t levelAtkRateSN = 10000;
    std::int64_t levelDefRateSN = 10000;
    std::int64_t levelHpRateSN = 10000;
    bool isSummon = false;
    bool isAlive = false;

    // Who can reach it
    bool isInvisible = false;    // enemies' target searches miss it
    bool isCantBeHit = false;    // enemies' attacks miss it too
    bool isImmuneAlly = false;   // allies don't aim at it
    bool isImmuneEnemy = false;  // enemies don't aim at it
    HitRect hitRect{0, 0, 0, 0};

    // What it does
    AIController* controller = nullptr;  // its own, also while a polymorph controller decides for it
    UnitAction* currentAction = nullptr;
    std::int32_t lastActionId = -1;

    // Where it is: along the battle line, above the ground, in depth
    std::int64_t x_SN = 0;
    std::int64_t y_SN = 0;
    std::int64_t z_SN = 0;
    std::int64_t flyY_SN = 0;  // a flying unit's cruising height

    // For its view, which is null in a battle that shows nothing
    Ref<UnitViewBase> view;
    std::int32_t skinId = -1;
    ViewStatus viewStatus = ViewStatus::Normal;
    float rotation = 0;         // in degrees, while knocked up
    std::int64_t lastX_SN = 0;  // before the last move
    std::int64_t lastY_SN = 0;
    std::int64_t lastZ_SN = 0;
    std::int64_t btSpeedX_SN = 0;  // per skipped step of bullet time
    std::int64_t btSpeedY_SN = 0;
    std::int64_t btSpeedZ_SN = 0;
};

}  // namespace rail::battle
