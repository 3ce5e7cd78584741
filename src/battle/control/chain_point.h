#pragma once

#include <cstdint>

#include "data/framework/product_use.h"

namespace rail {
class SkillActiveCA;
}

namespace rail::battle {

class Unit;

// A skill that waits in the battle's chain until the chain is broken.
class ChainPoint {
public:
    void Excute() const;  // does nothing when the owner has died
    void Destroy() { *this = {}; }

    const SkillActiveCA* skillCA = nullptr;
    std::int32_t skillLv = 1;
    std::int32_t actionId = -1;
    ProductUse<Unit> owner;
};

}  // namespace rail::battle
