// The result as the scripts read it. They rely on the names and the order of the keys.

#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "battle/flow/battle_result.h"

namespace rail::battle {

namespace {

class ResultWriter {
public:
    std::string Take() { return _json.Take(); }

    void Write(const BattleResult& result) {
        _json.BeginObject();
        Member("isWin", result.isWin);
        Member("duration", result.duration);
        Member("survivor", result.survivor);
        Member("deadRoleList", result.deadRoleList);
        Member("mvpId", result.mvpId);
        Member("mvpIdTeam2", result.mvpIdTeam2);
        Member("getHitTotal", result.getHitTotal);
        Member("healTotal", result.healTotal);
        Member("cores", result.cores);
        Member("enemy_ids", result.enemy_ids);
        Member("enemy_level_min", result.enemy_level_min);
        Member("enemy_level", result.enemy_level);
        Member("weather_id", result.weather_id);
        Member("second_weather_id", result.second_weather_id);
        Member("bgId", result.bgId);
        Member("level_progress", result.level_progress);
        Member("cardOrder", result.cardOrder);
        Member("battleSkillInfoDic", result.battleSkillInfoDic);
        Member("roleInfoList", result.roleInfoList);
        Member("roleInfoListTeam2", result.roleInfoListTeam2);
        Member("damageTotal", result.damageTotal);
        Member("GetRoleInfos", result.GetRoleInfos());
        _json.EndObject();
    }

private:
    void Write(const RoleInfo& role) {
        _json.BeginObject();
        Member("name", role.name);
        Member("damage", role.damage);
        Member("getHit", role.getHit);
        Member("heal", role.heal);
        Member("getHeal", role.getHeal);
        Member("dieacts", role.dieacts);
        Member("energyCost", role.energyCost);
        Member("cardOrder", role.cardOrder);
        Member("coreBuffCount", role.coreBuffCount);
        _json.EndObject();
    }

    void Write(const BattleSkillInfo& skill) {
        _json.BeginObject();
        Member("name", skill.name);
        Member("dmg", skill.dmg);
        Member("heal", skill.heal);
        Member("findtimes", skill.findtimes);
        Member("findtargets", skill.findtargets);
        Member("take", skill.take);
        Member("use", skill.use);
        Member("level", skill.level);
        Member("passivetimes", skill.passivetimes);
        Member("card_abandon", skill.card_abandon);
        _json.EndObject();
    }

    void Write(const RecordCardInfo& card) {
        _json.BeginObject();
        Member("roleResPath", card.roleResPath);
        Member("cardTypePath", card.cardTypePath);
        Member("iconPath", card.iconPath);
        Member("cost1Path", card.cost1Path);
        Member("width1", card.width1);
        Member("height1", card.height1);
        Member("x1", card.x1);
        Member("cost2Path", card.cost2Path);
        Member("width2", card.width2);
        Member("height2", card.height2);
        Member("x2", card.x2);
        Member("hasNoCostSign", card.hasNoCostSign);
        Member("hasLeaderCardSign", card.hasLeaderCardSign);
        Member("cardId", card.cardId);
        Member("ownerId", card.ownerId);
        Member("cost", card.cost);
        _json.EndObject();
    }

    void Write(bool flag) { _json.WriteBool(flag); }
    void Write(std::int32_t number) { _json.WriteRaw(ToText(number)); }
    void Write(std::int64_t number) { _json.WriteRaw(ToText(number)); }
    void Write(float number) { _json.WriteReal(number); }
    void Write(const String& text) { text.IsNull() ? _json.WriteNull() : _json.WriteString(text); }

    template <class Item>
    void Write(const std::vector<Item>& list) {
        _json.BeginArray();
        for (const Item& item : list) Write(item);
        _json.EndArray();
    }

    template <class Item>
    void Write(const OrderedMap<std::int32_t, Item>& map) {
        _json.BeginObject();
        for (const auto& [id, item] : map) Member(ToText(id), item);
        _json.EndObject();
    }

    template <class T>
    void Member(std::string_view key, const T& value) {
        _json.Key(key);
        Write(value);
    }

    JsonWriter _json{JsonWriter::Layout::Indented};
};

}  // namespace

std::string BattleResult::GetJson() const {
    ResultWriter writer;
    writer.Write(*this);
    return writer.Take();
}

}  // namespace rail::battle
