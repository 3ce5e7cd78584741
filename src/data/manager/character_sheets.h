#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

#include "base/object/object.h"
#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

// A character's progression and equipment. An id of 0 or less means none.
struct UnitBuild {
    struct Slot {
        std::int32_t skillId = 0;
        std::int64_t num_SN = 0;  // the value rolled for the skill
    };
    struct Equipment {
        std::int32_t id = 0;
        std::int32_t lv = 0;
        std::array<Slot, 6> slots;
    };

    // Parses the flat list that scripts and the server send: id, the three skill levels, lv, awakeLv, vorantineLv,
    // trustLv; then id, lv and slots for each piece of equipment; then the extra skills.
    static UnitBuild Read(std::span<const Value> values);

    std::int32_t id = 0;
    std::int32_t lv = 0;
    std::int32_t awakeLv = 0;
    std::int32_t vorantineLv = 0;
    std::int32_t trustLv = 0;
    std::array<Equipment, 3> equipments;
    String extraSkills;  // "id,…|id,…"
};

// The cards and attributes of characters outside of battles. The battle room knows the rules and implements this.
class CharacterSheets {
public:
    virtual ~CharacterSheets() = default;
    virtual std::string GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv) = 0;
    virtual std::string GetCardDes(std::int32_t cardId) const = 0;
    virtual Object& GetUnitBaseAttribute(const UnitBuild& build) = 0;  // a `Property`, reused by the next call
    virtual std::string GetUnitBaseAttributeLua(const UnitBuild& build) = 0;
};

}  // namespace rail
