#pragma once

#include <cstdint>

#include "battle/flow/battle_result.h"

namespace rail {

class BattleInfoNumberCA;
class BattleTextBaseCA;

namespace battle {

class TeamData;

// What the level and the replay manager contribute to a result.
struct BattleOutcome {
    std::int32_t durationFrame = 0;
    bool isWin = false;
    String cores;
    String enemyWaveIds;
    MVPType mvpType{};
    std::int32_t enemyLevelMin = 0;
    std::int32_t enemyLevel = 0;
    std::int32_t weatherId = -1;
    std::int32_t secondWeatherId = -1;
    std::int32_t bgId = 0;
    float levelProgress = 0;
};

// Collects one team's statistics into its result. The team owns it.
class BattleData : public Object {
public:
    explicit BattleData(TeamData& team) : _teamData(team) {}

    void AddRole(const PlayerCA& ca);
    void AddRoleData(std::int32_t id, DataType dataType, std::int64_t valueSN);
    void AddCoreBuffCount(std::int32_t id, std::int32_t buffId);
    void RecordSkillInfo(const Card* card, SkillFlow skillFlow, std::int64_t numSN, bool isSafeNumber = false);
    void RecordUseCardInfo(const Card& card);
    BattleResult& GetBattleResult(const BattleOutcome& outcome);  // completes the result

    BattleResult& result() { return _battleResult; }
    const BattleResult& result() const { return _battleResult; }
    // The picture of a digit in a number style; null unless `num` is 0 to 9 and the style has one.
    static const BattleTextBaseCA* GetNumTextCA(std::int32_t num, const BattleInfoNumberCA& numCA);

    OrderedMap<std::int32_t, String> damageLog;  // diagnostics, by unit record id

private:
    TeamData& _teamData;
    BattleResult _battleResult;
};

}  // namespace battle

}  // namespace rail
