#pragma once

#include <cstdint>
#include <vector>

#include "base/containers/ordered_map.h"
#include "battle/units/unit.h"

namespace rail {
class PlayerCA;
class TalentParamChangeFVO;
}  // namespace rail

namespace rail::battle {

// A character of either side: a unit with a level, breakthroughs, talents and equipment.
class Player : public ProductOf<PlayerCA, Unit> {
public:
    void InitParams() override;
    void Dead() override;
    Player* AsPlayer() final { return this; }

    // Builds attributes, passive skills and skill changes. Once, right after the unit is created.
    void InitPlayer(const UnitInfo& unitInfo);
    void AddEquipmentSkill(const SkillPassiveCA* skillCA, std::int64_t valueSN);
    void HandleTalentParamChange();  // when the team prepares its skills

    // Growth by level: of the skill parameters that all its skills share, and of attributes.
    void AddTagGrowth(std::int32_t level);
    void SetTagGrowth(std::int32_t now_lv, std::int32_t before_lv);
    void SetAttrGrowth(std::int32_t now_lv, std::int32_t before_lv, bool changeHp, bool changeDef, bool changeAtk);

    // Copies of each skill's card in the deck; -1 for as many as the record says.
    std::int32_t card1Num = 0;
    std::int32_t card2Num = 0;
    std::int32_t card3Num = 0;
    OrderedMap<std::int32_t, std::int32_t> cardSkillChangeDic;  // the skill that replaces a skill
    std::vector<const TalentParamChangeFVO*> skillParamsChangeList;

private:
    void ForgetProgression();
    void CopyBaseAttributes(const UnitInfo& unitInfo);
    void ApplyStages(const UnitInfo& unitInfo);
    void AddExtraSkills(std::string_view extraSkills);
    void AddEquipmentSkills(const UnitInfo& unitInfo);
    void AddTrackedSkill(const SkillPassiveCA& skill, const String& tag = "", std::int64_t valueSN = 0);
    void RecountPassiveSkills();

    struct TrackedSkill {
        BuffSustain* buff;
        String tag;  // the parameter that was given `valueSN` in place of the record's value
        std::int64_t valueSN;
    };
    std::vector<TrackedSkill> _tempPassiveSkill;  // counted again when all parameters are known
};

}  // namespace rail::battle
