#pragma once

#include <cstdint>

#include "battle/units/unit_enums.h"

namespace rail::battle {

class BuffDamage;

// Damage or healing on its way to a unit.
struct Hit {
    BuffDamage& iBuff;  // that delivers it; its owner is the attacker
    DamageType dmgType = DamageType::Physic;
    std::int64_t damageSN = 0;  // negative heals
    bool isSkill = false;
    bool isCrit = false;
    bool isBlock = false;
    bool showDamage = true;
};

// What became of a hit.
struct HitResult {
    enum class Overflow : std::int32_t {
        Damage = -1,  // more than the hit points that were left
        None = 0,
        Heal = 1,  // the hit points ended above their maximum
    };

    Overflow overflow = Overflow::None;
    std::int64_t overflowValueSN = 0;  // by how much
    bool isImmune = false;             // an immunity or a strong shield negated it
    bool isEvade = false;
};

}  // namespace rail::battle
