#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

class CBus;
class TalentParamChangeFVO;
class TalentSkillChangeFVO;
template <class T>
class RecordList;

// Builds the JSON for a character's three cards on the character screens, with awakening and talent changes applied.
class UnitCards {
public:
    explicit UnitCards(CBus& bus) : _cbus(bus) {}

    // Yields no cards for a unit that isn't a character.
    std::string GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv);
    // Describes one card, with the modifiers from the last `GetUnitCard` call.
    std::string GetCardDes(std::int32_t cardId) const;

private:
    struct ParamOffset {
        std::int32_t skillId;
        String tag;
        std::int64_t value_SN;
    };

    void Collect(const RecordList<TalentSkillChangeFVO>& changes, const RecordList<TalentParamChangeFVO>& offsets);
    std::int32_t Current(std::int32_t skillId) const;

    CBus& _cbus;
    OrderedMap<std::int32_t, std::int32_t> _cardSkillChangeDic;  // old skill to new
    std::vector<ParamOffset> _skillParamsChangeList;
};

}  // namespace rail
