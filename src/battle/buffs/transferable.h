#pragma once

#include "battle/units/attribute_name.h"
#include "battle/units/unit_enums.h"

namespace rail::battle {

// Whether a transfer buff may convert this attribute into another.
constexpr bool IsTransferable(AttributeName attribute) {
    return attribute != Attribute::Atk && attribute != Attribute::Def && attribute != Attribute::HpMax &&
           attribute != Attribute::CurrentHp;
}

}  // namespace rail::battle
