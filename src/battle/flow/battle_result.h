#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "base/text/string.h"

namespace rail {

class PlayerCA;
enum class MVPType : std::int32_t;

namespace battle {

class Card;

enum class DataType : std::int32_t { Damage, GetHit, Heal, GetHeal, Dieacts, EnergyCost };
enum class SkillFlow : std::int32_t {
    name,
    dmg,
    heal,
    findtimes,
    findtargets,
    take,
    use,
    level,
    passivetimes,
    card_abandon,
};

// A played card, with what the result screen needs to draw it.
struct RecordCardInfo {
    String roleResPath;
    String cardTypePath;
    String iconPath;
    String cost1Path;  // the tens digit of the cost; empty below 10
    std::int32_t width1 = 0;
    std::int32_t height1 = 0;
    std::int32_t x1 = 0;
    String cost2Path;  // the units digit
    std::int32_t width2 = 0;
    std::int32_t height2 = 0;
    std::int32_t x2 = 0;
    bool hasNoCostSign = false;
    bool hasLeaderCardSign = false;
    std::int32_t cardId = 0;
    std::int32_t ownerId = 0;
    std::int32_t cost = 0;
};

// One character's statistics, in whole units.
struct RoleInfo {
    void Clear();

    String name;
    std::int64_t damage = 0;
    std::int64_t getHit = 0;
    std::int64_t heal = 0;
    std::int64_t getHeal = 0;
    std::int32_t dieacts = 0;
    std::int32_t energyCost = 0;
    std::vector<RecordCardInfo> cardOrder;
    OrderedMap<std::int32_t, std::int32_t> coreBuffCount;  // by buff id
};

// One card's statistics.
struct BattleSkillInfo {
    void Clear() { *this = {.name = name}; }

    String name;
    std::int32_t dmg = 0;
    std::int32_t heal = 0;
    std::int32_t findtimes = 0;
    std::int32_t findtargets = 0;
    std::int32_t take = 0;
    std::int32_t use = 0;
    std::int32_t level = 0;
    std::int32_t passivetimes = 0;
    std::int32_t card_abandon = 0;
};

// A team's statistics and, once the battle is over, its outcome. A new member also needs a line in
// battle_result_members.h.
class BattleResult : public Object {
public:
    using Roles = OrderedMap<std::int32_t, RoleInfo>;  // by unit record id

    void Init();
    void Clear();  // zeroes the counters, keeps the roles and cards

    // Data for a role that was never added is ignored.
    void AddRole(const PlayerCA& ca, std::int32_t iPlayerSide);
    void AddData(std::int32_t id, DataType dataType, std::int64_t numSN, std::int32_t iPlayerSide);
    void AddCardOrder(std::int32_t roleID, const RecordCardInfo& cardInfo, std::int32_t iPlayerSide);
    void AddCoreBuffCount(std::int32_t roleID, std::int32_t buffId, std::int32_t iPlayerSide);
    void RecordSkillInfo(const Card* card, SkillFlow skillFlow, std::int64_t numSN, bool isSafeNumber = false);
    void CountMVP(MVPType mvpType);

    std::vector<RoleInfo> GetRoleInfos() const;
    std::string GetJson() const;

    bool isWin = false;
    std::int32_t duration = 0;  // in seconds
    std::int32_t survivor = 0;
    std::vector<std::int32_t> deadRoleList;
    std::int32_t mvpId = 0;
    std::int32_t mvpIdTeam2 = 0;
    std::int64_t damageTotal = 0;
    std::int64_t getHitTotal = 0;
    std::int64_t healTotal = 0;
    String cores;
    String enemy_ids;
    std::int32_t enemy_level_min = 0;
    std::int32_t enemy_level = 0;
    std::int32_t weather_id = 0;
    std::int32_t second_weather_id = 0;
    std::int32_t bgId = 0;
    float level_progress = 0;
    std::vector<RecordCardInfo> cardOrder;
    OrderedMap<std::int32_t, BattleSkillInfo> battleSkillInfoDic;  // by card record id
    Roles roleInfoList;
    Roles roleInfoListTeam2;

private:
    Roles& RolesOf(std::int32_t side) { return side == 2 ? roleInfoListTeam2 : roleInfoList; }
};

}  // namespace battle

}  // namespace rail
