// The result as the scripts read it. They rely on the names and the order of the keys.

#include <nlohmann/json.hpp>

#include "base/text/number_text.h"
#include "battle/flow/battle_result.h"

namespace rail::battle {

namespace {

using ResultJson = nlohmann::ordered_json;

ResultJson JsonOf(std::int32_t number) { return number; }
ResultJson JsonOf(const String& text) { return text.IsNull() ? ResultJson() : ResultJson(text.Str()); }
ResultJson JsonOf(const RecordCardInfo& card);
ResultJson JsonOf(const RoleInfo& role);
ResultJson JsonOf(const BattleSkillInfo& skill);

template <class Item>
ResultJson JsonOf(const std::vector<Item>& list) {
    ResultJson array = ResultJson::array();
    for (const Item& item : list) array.push_back(JsonOf(item));
    return array;
}

template <class Item>
ResultJson JsonOf(const OrderedMap<std::int32_t, Item>& map) {
    ResultJson object = ResultJson::object();
    for (const auto& [id, item] : map) object[ToText(id)] = JsonOf(item);
    return object;
}

ResultJson JsonOf(const RecordCardInfo& card) {
    return {
        {"roleResPath", JsonOf(card.roleResPath)},
        {"cardTypePath", JsonOf(card.cardTypePath)},
        {"iconPath", JsonOf(card.iconPath)},
        {"cost1Path", JsonOf(card.cost1Path)},
        {"width1", card.width1},
        {"height1", card.height1},
        {"x1", card.x1},
        {"cost2Path", JsonOf(card.cost2Path)},
        {"width2", card.width2},
        {"height2", card.height2},
        {"x2", card.x2},
        {"hasNoCostSign", card.hasNoCostSign},
        {"hasLeaderCardSign", card.hasLeaderCardSign},
        {"cardId", card.cardId},
        {"ownerId", card.ownerId},
        {"cost", card.cost},
    };
}

ResultJson JsonOf(const RoleInfo& role) {
    return {
        {"name", JsonOf(role.name)},
        {"damage", role.damage},
        {"getHit", role.getHit},
        {"heal", role.heal},
        {"getHeal", role.getHeal},
        {"dieacts", role.dieacts},
        {"energyCost", role.energyCost},
        {"cardOrder", JsonOf(role.cardOrder)},
        {"coreBuffCount", JsonOf(role.coreBuffCount)},
    };
}

ResultJson JsonOf(const BattleSkillInfo& skill) {
    return {
        {"name", JsonOf(skill.name)},
        {"dmg", skill.dmg},
        {"heal", skill.heal},
        {"findtimes", skill.findtimes},
        {"findtargets", skill.findtargets},
        {"take", skill.take},
        {"use", skill.use},
        {"level", skill.level},
        {"passivetimes", skill.passivetimes},
        {"card_abandon", skill.card_abandon},
    };
}

}  // namespace

std::string BattleResult::GetJson() const {
    const ResultJson json = {
        {"isWin", isWin},
        {"duration", duration},
        {"survivor", survivor},
        {"deadRoleList", JsonOf(deadRoleList)},
        {"mvpId", mvpId},
        {"mvpIdTeam2", mvpIdTeam2},
        {"getHitTotal", getHitTotal},
        {"healTotal", healTotal},
        {"cores", JsonOf(cores)},
        {"enemy_ids", JsonOf(enemy_ids)},
        {"enemy_level_min", enemy_level_min},
        {"enemy_level", enemy_level},
        {"weather_id", weather_id},
        {"second_weather_id", second_weather_id},
        {"bgId", bgId},
        {"level_progress", Parse<double>(ExactText(level_progress))},  // 0.3, not 0.30000001192092896
        {"cardOrder", JsonOf(cardOrder)},
        {"battleSkillInfoDic", JsonOf(battleSkillInfoDic)},
        {"roleInfoList", JsonOf(roleInfoList)},
        {"roleInfoListTeam2", JsonOf(roleInfoListTeam2)},
        {"damageTotal", damageTotal},
        {"GetRoleInfos", JsonOf(GetRoleInfos())},
    };
    return json.dump(2, ' ', false, ResultJson::error_handler_t::replace);
}

}  // namespace rail::battle
