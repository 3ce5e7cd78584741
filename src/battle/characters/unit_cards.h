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

// The three cards that a character brings, as the character screens show them: what awakening and talents
// replace and add is worked in. The texts are JSON.
class UnitCards {
public:
    explicit UnitCards(CBus& bus) : _cbus(bus) {}

    // No cards for a unit that is no character.
    std::string GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv);
    // One card, with the changes of the last character asked for.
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
