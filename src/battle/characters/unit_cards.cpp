/*
 * Writes a character's cards as JSON text for scripts. GetUnitCard first gathers skill
 * replacements and parameter offsets from the reached awakening stages and talents, then describes
 * the cards one by one through GetCardDes. The gathered changes stay in the object, so a later
 * GetCardDes call on its own still applies them.
 */
#include "battle/characters/unit_cards.h"

#include "base/text/json_writer.h"
#include "battle/skills/skill_factory.h"
#include "core/bus/cbus.h"
#include "records/breakthrough_ca.h"
#include "records/player_break_through_fvo.h"
#include "records/player_ca.h"
#include "records/player_talent_fvo.h"
#include "records/skill_active_ca.h"
#include "records/skill_param_fvo.h"
#include "records/talent_ca.h"
#include "records/talent_param_change_fvo.h"
#include "records/talent_skill_change_fvo.h"
#include "records/unit_card_fvo.h"

namespace rail {

namespace {

// The character's skillList must have at least this many entries.
constexpr std::size_t cardCount = 3;

struct Letter {
    const char* tag;
    std::int64_t SkillParamFVO::*rate_SN;
};
// Pairs the tag used in descriptions and offsets with the record field that holds its base rate.
constexpr Letter letters[] = {
    {"A", &SkillParamFVO::skillRateA_SN}, {"B", &SkillParamFVO::skillRateB_SN}, {"C", &SkillParamFVO::skillRateC_SN},
    {"D", &SkillParamFVO::skillRateD_SN}, {"E", &SkillParamFVO::skillRateE_SN}, {"F", &SkillParamFVO::skillRateF_SN},
    {"G", &SkillParamFVO::skillRateG_SN}, {"H", &SkillParamFVO::skillRateH_SN}, {"I", &SkillParamFVO::skillRateI_SN},
    {"J", &SkillParamFVO::skillRateJ_SN},
};

}  // namespace

std::string UnitCards::GetUnitCard(std::int32_t unitId, std::int32_t awakeLv, std::int32_t vorantineLv) {
    std::string cards;
    FactoryBase& units = *_cbus.GetFactory("UnitFactory");
    const bool isKnown = units.GetFactoryData()->dataDic.Find(unitId) != nullptr;
    const auto* player = isKnown ? dynamic_cast<const PlayerCA*>(units.GetCA(unitId)) : nullptr;
    if (player != nullptr) {
        _cardSkillChangeDic.Clear();
        _skillParamsChangeList.clear();
        // A level past the last stage applies all stages: with 6 stages, awakeLv 9 collects six.
        // UnitAttributes applies no stage in that case.
        for (std::int32_t i = 0; i <= awakeLv && i < std::ssize(player->breakthroughList); ++i) {
            const auto& stage = player->breakthroughList[i].breakthroughId.RequireCA<BreakthroughCA>();
            Collect(stage.skillChangeList, stage.skillParamOffsetList);
        }
        for (std::int32_t i = 0; i < vorantineLv && i < std::ssize(player->talentList); ++i) {
            const auto& talent = player->talentList[i].talentId.RequireCA<TalentCA>();
            Collect(talent.skillChangeList, talent.skillParamOffsetList);
        }
        for (std::size_t i = 0; i < cardCount; ++i) {
            if (i > 0) cards += ",\n";
            cards += GetCardDes(player->skillList[i].skillId.id);
        }
    }
    return "{\n\"cards\":[\n" + cards + "\n]\n}";
}

void UnitCards::Collect(const RecordList<TalentSkillChangeFVO>& changes,
                        const RecordList<TalentParamChangeFVO>& offsets) {
    // A later stage or talent overrides an earlier replacement of the same skill, whereas offsets
    // pile up and are summed in GetCardDes.
    for (const TalentSkillChangeFVO& change : changes) _cardSkillChangeDic[change.oldSkillId.id] = change.newSkillId.id;
    for (const TalentParamChangeFVO& offset : offsets) {
        _skillParamsChangeList.push_back(
            {.skillId = offset.skillId.id, .tag = offset.tag, .value_SN = offset.value_SN});
    }
}

// Follows a single replacement: with 10 to 11 and 11 to 12 recorded, 10 becomes 11.
std::int32_t UnitCards::Current(std::int32_t skillId) const {
    const std::int32_t* replacement = _cardSkillChangeDic.Find(skillId);
    return replacement == nullptr ? skillId : *replacement;
}

std::string UnitCards::GetCardDes(std::int32_t cardId) const {
    const std::int32_t id = Current(cardId);
    auto& skills = dynamic_cast<SkillFactory&>(*_cbus.GetFactory("SkillFactory"));
    const auto& skill = skills.GetCA<SkillActiveCA>(id);
    Property::SkillParams parameters;
    if (!skill.skillParamList.empty()) {
        for (const Letter& letter : letters) {
            // Zero rates are left out, but an offset below can still bring in a tag that is
            // missing here.
            if (const std::int64_t rate = skill.skillParamList[0].*letter.rate_SN; rate != 0)
                parameters[letter.tag] = rate;
        }
    }
    for (const ParamOffset& offset : _skillParamsChangeList) {
        // Both sides are compared after replacement. If 10 became 11, an offset written for 10
        // still reaches the card that now shows 11, as does one written for 11 itself.
        if (Current(offset.skillId) == id) parameters[offset.tag] += offset.value_SN;
    }
    std::string card = "{\n\"id\":\"" + std::to_string(id) + "\",\n\"des\":";
    AppendJsonString(card, skills.GetSkillDes(id, parameters));
    return card + ",\n}";  // scripts expect the trailing comma
}

}  // namespace rail
