/*
 * Keeps the record of one battle and serves it in two directions. For a live battle, InitBattle
 * fills the record, AddRole adds the teams, and the AddOperationLog methods append what the
 * players do. For a playback, InitReplay loads the record from a string, and _operationIndex then
 * walks through the log as the frames come up. The flag isReplay separates the two: while it is
 * set, neither operations nor the result are written, so the loaded record stays as it was.
 */
#include "battle/replay/replay_manager.h"

#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "core/hotpatch/hot_patch.h"

namespace rail::battle {

void ReplayManager::InitParams() {
    HOT_PATCH(ReplayManager, InitParams);
    // A battle that chooses no weather then reports -1 in its result, not the weather of the
    // battle before.
    _weatherId = _secondWeatherId = -1;
    _operationIndex = 0;  // a playback may be restarted in place
}

// Drops the callbacks and the weather lists but leaves the record and the other settings in place.
void ReplayManager::Clear() {
    HOT_PATCH(ReplayManager, Clear);
    ManagerBase::Clear();
    _callBack = nullptr;
    _battleFinishCallback = nullptr;
    weatherList.reset();
    secondWeatherList.reset();
}

// Has to come before AddRole, because clearing the record empties both team lists.
void ReplayManager::InitBattle(const BattleSetup& setup) {
    HOT_PATCH(ReplayManager, InitBattle, setup);
    _callBack = nullptr;  // of a playback that was left
    replay.Clear();
    replay.levelId = setup.levelId;
    replay.randomSeed = setup.randomSeed;
    replay.playerLv = setup.playerLv;
    replay.isLevelFinished = setup.isLevelFinished;
    replay.enemyLv = setup.enemyLevel;
    replay.enemy_ids = setup.enemy_ids;
    replay.trainWeaponSkills = setup.trainWeaponSkills;

    // From here on Log records again, even if a playback ran before.
    isReplay = false;
    isBattleTest = setup.isBattleTest;
    playerTeamNO = setup.playerTeamNO;
    enemyLevelMin = setup.enemyLevelMin;
    difficulty = setup.difficulty;
    bgId = setup.bgId;
    enemyRn = setup.enemyRn;
    weatherList = setup.weatherList;
    weatherRateSN = setup.weatherRateSN;
    weatherCount = setup.weatherCount;
    enemyLevelOffset = setup.enemyLevelOffset;
    secondWeatherList = setup.secondWeatherList;
    weatherSecondRateSN = setup.weatherSecondRateSN;
    secondWeatherCount = setup.secondWeatherCount;
}

void ReplayManager::AddRole(const UnitInfo& role, std::int32_t teamNO) {
    HOT_PATCH(ReplayManager, AddRole, role, teamNO);
    if (teamNO == 1) replay.unitInfoListTeam1.push_back(role);
    if (teamNO == 2) replay.unitInfoListTeam2.push_back(role);
}

void ReplayManager::RegBattleFinishCallback(std::function<void(bool isPrologue)> callback) {
    HOT_PATCH(ReplayManager, RegBattleFinishCallback, callback);
    _battleFinishCallback = std::move(callback);
}

void ReplayManager::AddOperationLogUseCard(std::int32_t frame, std::int32_t cardIndex, std::int64_t xSN,
                                           std::int64_t zSN, const String& targetUniqueId, std::int32_t teamNO) {
    HOT_PATCH(ReplayManager, AddOperationLogUseCard, frame, cardIndex, xSN, zSN, targetUniqueId, teamNO);
    Log(frame, teamNO, {.cardIndex = cardIndex, .xSN = xSN, .zSN = zSN, .targetUniqueId = targetUniqueId});
}

void ReplayManager::AddOperationLogRefreshCards(std::int32_t frame, std::int32_t teamNO) {
    HOT_PATCH(ReplayManager, AddOperationLogRefreshCards, frame, teamNO);
    Log(frame, teamNO, {.isRefreshCard = true});
}

void ReplayManager::AddOperationLogGetTeamCard(std::int32_t frame, std::int32_t getTeamCardIndex, std::int32_t teamNO) {
    HOT_PATCH(ReplayManager, AddOperationLogGetTeamCard, frame, getTeamCardIndex, teamNO);
    Log(frame, teamNO, {.getTeamCardIndex = getTeamCardIndex});
}

// Each call adds its own entry, even for the same frame. A card used by team 2 at frame 120 gives
// an entry with an empty team1 half. Calls must come in the order of their frames, since the
// playback compares only the next entry.
void ReplayManager::Log(std::int32_t frame, std::int32_t teamNO, const PlayerInput& input) {
    if (isReplay) return;
    replay.operationLogList.push_back(
        {.frame = frame, .team1 = teamNO == 1 ? input : PlayerInput(), .team2 = teamNO == 2 ? input : PlayerInput()});
}

void ReplayManager::SetReplay(std::string_view replayInfo, std::function<void()> callBack) {
    HOT_PATCH(ReplayManager, SetReplay, replayInfo, callBack);
    InitReplay(replayInfo, 1);
    // Stored only now, because InitReplay resets it. If the string is damaged, InitReplay throws
    // and the callback is never registered.
    _callBack = std::move(callBack);
}

void ReplayManager::InitReplay(std::string_view replayInfo, std::int32_t iPlayerTeamNO) {
    HOT_PATCH(ReplayManager, InitReplay, replayInfo, iPlayerTeamNO);
    _callBack = nullptr;
    if (replayInfo.empty()) return;
    // Comes before the assignments below, so that a damaged string throws while the mode, the team
    // and the position still have their old values.
    replay.Deserialize(replayInfo);
    isReplay = true;
    isBattleTest = false;
    playerTeamNO = iPlayerTeamNO;
    _operationIndex = 0;
}

// Meant to be asked again after each GetNextOL, as a frame can have several entries. With entries
// at frames 30, 30 and 75 it is true twice at frame 30, then false until 75. The frames must match
// exactly: if one is skipped, its entry stays next and holds up all later ones.
bool ReplayManager::IsCurrentFrameHasOperation(std::int32_t frame) const {
    return _operationIndex < replay.operationLogList.size() && replay.operationLogList[_operationIndex].frame == frame;
}

// Returns a copy and moves on, so each entry can be fetched once.
OperationLog ReplayManager::GetNextOL() {
    HOT_PATCH(ReplayManager, GetNextOL);
    if (_operationIndex >= replay.operationLogList.size()) {
        throw OutOfRangeException(Format("All {0} operations of the replay have been played", _operationIndex));
    }
    return replay.operationLogList[_operationIndex++];
}

void ReplayManager::AfterReplayOver() {
    HOT_PATCH(ReplayManager, AfterReplayOver);
    // The member is emptied before the call. A second call then does nothing, and a playback that
    // the callback itself starts keeps its new callback.
    if (const auto callBack = std::exchange(_callBack, nullptr)) callBack();
}

void ReplayManager::SetBattleResult(bool isWin) {
    HOT_PATCH(ReplayManager, SetBattleResult, isWin);
    if (!isReplay) replay.isWin = isWin;
}

// Passes the result to the player's team; the record's own isWin is set separately by
// SetBattleResult. The finish callback stays registered afterwards and runs for later battles too,
// until it is replaced or Clear is called.
void ReplayManager::BattleFinish(std::int32_t durationFrame, bool isWin, bool isPrologue) {
    HOT_PATCH(ReplayManager, BattleFinish, durationFrame, isWin, isPrologue);
    const LevelManager* levels = Peers().levels;
    TeamData* team = levels == nullptr ? nullptr : Peers().control->GetTeamData(playerTeamNO);
    // A missing level manager also ends up here, because team is then null; the check of team must
    // therefore stay first.
    if (team == nullptr || levels->currentLevel == nullptr) {
        throw InvalidOperationException(Format("BattleFinish: no battle is running for team {0}", playerTeamNO));
    }
    const Level& level = *levels->currentLevel;
    team->battleData().GetBattleResult({
        .durationFrame = durationFrame,
        .isWin = isWin,
        .cores = level.GetCoreBuffStr(),
        .enemyWaveIds = level.GetWaveIdStr(),
        .mvpType = level.ca().mvpType,
        .enemyLevelMin = enemyLevelMin,
        .enemyLevel = replay.enemyLv,
        .weatherId = _weatherId,
        .secondWeatherId = _secondWeatherId,
        .bgId = _bgId,
        .levelProgress = levels->GetLevelProgress(),
    });
    // A copy, because the callback may register another one.
    if (const auto callback = _battleFinishCallback) callback(isPrologue);
}

}  // namespace rail::battle
