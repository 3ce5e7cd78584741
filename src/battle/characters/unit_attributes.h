#pragma once

#include <cstdint>
#include <string>

#include "battle/units/property.h"
#include "data/manager/character_sheets.h"

namespace rail {

class CBus;
class EquipmentCA;
class PlayerCA;

// Computes a character's base attributes from the tables.
class UnitAttributes {
public:
    explicit UnitAttributes(CBus& bus) : _cbus(bus) {}

    // The next call overwrites the result.
    Property& GetUnitBaseAttribute(const UnitBuild& build);
    std::string GetUnitBaseAttributeLua(const UnitBuild& build);  // joined by "#"

private:
    struct Flat {  // bonuses that percentages don't scale
        std::int64_t atkSN = 0, defSN = 0, hpSN = 0;
        Flat& operator+=(const Flat& other);
    };

    void InitRtUnitAttribute(const PlayerCA& player);
    void SetUnitLv(const PlayerCA& player, std::int32_t lv);
    static Flat SetEquipLv(const EquipmentCA& equipment, std::int32_t lv);
    void HandleAwakening(const PlayerCA& player, const UnitBuild& build);
    void HandleExtraSkills(std::string_view extraSkills);
    Flat HandleEquipSkill(std::int32_t skillId, std::int64_t num_SN);

    CBus& _cbus;
    Property _rtUnitBaseAttribute;
};

}  // namespace rail
