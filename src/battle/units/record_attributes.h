#pragma once

namespace rail {

class BattleConfigCA;
class Property;
class UnitCA;

// Sets the attributes that a unit has from its record alone, before any level or equipment.
void SetRecordAttributes(Property& property, const UnitCA& unit, const BattleConfigCA& config);

}  // namespace rail
