#pragma once

#include <utility>

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_base.h"

namespace rail::battle {

// The action that cast the buff. Null once it has ended, even if the pooled product has been handed out again since:
// then it is younger than the buff.
inline UnitAction* RunningActionOf(const BuffBase& buff) {
    UnitAction* action = buff.action;
    if (action == nullptr || action->isRecycled) return nullptr;
    const auto age = [](const Product& product) { return std::pair(product.produceFrame, product.produceIndex); };
    return age(*action) > age(buff) ? nullptr : action;
}

}  // namespace rail::battle
