#pragma once

#include "records/enum_buff.h"
#include "records/enum_unit.h"

// Short names for the enumerations that the whole battle uses.
namespace rail::battle {

using Attribute = Enum_Unit::AttributeType;
using NumType = Enum_Unit::AttributeNumType;
using BaseAction = Enum_Unit::BaseAction;
using Direction = Enum_Unit::Direction;
using KnockUpState = Enum_Unit::KnockUpState;
using ViewStatus = Enum_Unit::ViewStatus;
using DamageType = Enum_Buff::DamageType;

constexpr int Sign(Direction direction) { return static_cast<int>(direction); }  // 1 for right, -1 for left

}  // namespace rail::battle
