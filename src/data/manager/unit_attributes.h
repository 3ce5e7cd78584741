#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "base/registry/signature.h"
#include "base/text/string.h"
#include "battle/units/property.h"

namespace rail {

class CBus;
class EquipmentCA;
class PlayerCA;
class SkillBaseCA;

// A character with what it has gained and wears. Ids of 0 and below mean none.
struct UnitBuild {
    struct Slot {
        std::int32_t skillId = 0;
        std::int64_t num_SN = 0;  // what was rolled for the skill
    };
    struct Equipment {
        std::int32_t id = 0;
        std::int32_t lv = 0;
        std::array<Slot, 6> slots;
    };

    // From what scripts and the server send, one behind the other: id, the levels of the three skills, lv, awakeLv,
    // vorantineLv, trustLv; of each equipment its id, lv and slots; the extra skills.
    static UnitBuild Read(Rest values);

    std::int32_t id = 0;
    std::int32_t lv = 0;
    std::int32_t awakeLv = 0;
    std::int32_t vorantineLv = 0;
    std::int32_t trustLv = 0;
    std::array<Equipment, 3> equipments;
    String extraSkills;  // "id,…|id,…"
};

// Works out a character's base attributes from the tables.
class UnitAttributes {
public:
    explicit UnitAttributes(CBus& bus) : _cbus(bus) {}

    // The next call fills the same container again.
    Property& GetUnitBaseAttribute(const UnitBuild& build);
    std::string GetUnitBaseAttributeLua(const UnitBuild& build);  // joined by "#"

private:
    struct Flat {  // what percentages don't raise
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
