#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "battle/replay/replay.h"
#include "data/framework/manager_base.h"

namespace rail::battle {

// What the scripts say of a battle before its scene opens, in the order of their arguments.
struct BattleSetup {
    std::int32_t levelId = 0;
    std::int32_t randomSeed = 0;
    std::int32_t playerLv = 1;
    bool isLevelFinished = false;
    bool isBattleTest = false;
    std::int32_t playerTeamNO = 1;
    std::int32_t enemyLevelMin = 0;
    std::int32_t difficulty = 1;
    std::int32_t bgId = -1;       // -1: one of the level's own
    std::int32_t enemyLevel = 0;  // 0: by the level's rules
    std::int32_t enemyRn = 0;
    std::optional<std::vector<std::int32_t>> weatherList;  // replaces the level's candidates
    std::int64_t weatherRateSN = -1;                       // -1: the level's rate
    std::int32_t enemyLevelOffset = 0;
    std::optional<std::vector<std::int32_t>> secondWeatherList;
    std::int64_t weatherSecondRateSN = 0;
    std::int32_t secondWeatherCount = 0;
    std::int32_t weatherCount = 0;
    String enemy_ids;
    String trainWeaponSkills;
};

// Holds the record that the next battle starts from. A live battle logs its operations into it; a playback takes them
// out again frame by frame. Outlives the battle scene.
class ReplayManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "ReplayManager";

    void InitParams() override;
    void Clear() override;

    // Preparing a live battle
    void InitBattle(const BattleSetup& setup);
    void AddRole(const UnitInfo& role, std::int32_t teamNO);  // ignores teams other than 1 and 2
    void SetExtraCards(const String& extraCards) { replay.extraCards = extraCards; }
    void RegBattleFinishCallback(std::function<void(bool isPrologue)> callback);

    // What the battle chose, for the result
    void SetReplayWeather(std::int32_t weatherId) { _weatherId = weatherId; }
    void SetReplaySecondWeather(std::int32_t weatherId) { _secondWeatherId = weatherId; }
    void SetReplayBgId(std::int32_t id) { _bgId = id; }

    // Logging; does nothing during playback
    void AddOperationLogUseCard(std::int32_t frame, std::int32_t cardIndex, std::int64_t xSN, std::int64_t zSN,
                                const String& targetUniqueId, std::int32_t teamNO);
    void AddOperationLogRefreshCards(std::int32_t frame, std::int32_t teamNO);
    void AddOperationLogGetTeamCard(std::int32_t frame, std::int32_t getTeamCardIndex, std::int32_t teamNO);

    // Playback. An empty string changes nothing; a damaged one throws and changes nothing.
    void SetReplay(std::string_view replayInfo, std::function<void()> callBack);
    void InitReplay(std::string_view replayInfo, std::int32_t iPlayerTeamNO);
    bool IsCurrentFrameHasOperation(std::int32_t frame) const;
    OperationLog GetNextOL();  // throws when none is left
    void AfterReplayOver();

    // The end of a battle
    void SetBattleResult(bool isWin);
    void BattleFinish(std::int32_t durationFrame, bool isWin, bool isPrologue);

    Replay replay;
    bool isReplay = false;

    // Settings of the battle that the replay string doesn't carry; see `BattleSetup`.
    bool isBattleTest = false;
    bool isArena = false;
    std::int32_t playerTeamNO = 0;
    std::int32_t enemyLevelMin = 0;
    std::int32_t difficulty = 1;
    std::int32_t bgId = -1;
    std::int32_t enemyRn = 0;
    std::optional<std::vector<std::int32_t>> weatherList;
    std::int32_t weatherCount = 0;
    std::int64_t weatherRateSN = 0;
    std::int32_t enemyLevelOffset = 0;
    std::optional<std::vector<std::int32_t>> secondWeatherList;
    std::int64_t weatherSecondRateSN = 0;
    std::int32_t secondWeatherCount = 0;

private:
    void Log(std::int32_t frame, std::int32_t teamNO, const PlayerInput& input);

    std::size_t _operationIndex = 0;  // the next entry to play back
    std::function<void()> _callBack;  // for the end of the playback
    std::function<void(bool isPrologue)> _battleFinishCallback;
    std::int32_t _weatherId = -1;
    std::int32_t _secondWeatherId = -1;
    std::int32_t _bgId = 0;
};

}  // namespace rail::battle
