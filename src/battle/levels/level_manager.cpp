/*
 * Sets up the battle's level and background, ends the battle, and answers questions about the
 * current wave. `CreateLevel` has to run first, because `GetLevel` throws while `currentLevel` is
 * null. `GameOver` marks the battle as over before it tells the control manager, the guidance, the
 * replays, the screen and the simulator, in that order. `Clear` drops the level and the background
 * and marks the battle as over too.
 */
#include "battle/levels/level_manager.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/actions/record_reference.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level.h"
#include "battle/replay/replay_manager.h"
#include "battle/view/battle_scenery.h"
#include "battle/view/battle_screen.h"
#include "battle/view/observers.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "records/level_bg_fvo.h"

namespace rail::battle {

void LevelManager::Clear() {
    HOT_PATCH(LevelManager, Clear);
    ManagerBase::Clear();
    if (bg != nullptr) {
        bg->Recycle();
    } else if (_cbus) {
        _cbus->isOldBGUnloaded = true;  // a restart waits for this; a background sets it once it has unloaded
    }
    bg = nullptr;
    currentLevel = nullptr;
    _isGameOver = true;  // a script may change the scene in the middle of a step
}

void LevelManager::CreateLevel(std::int32_t id, bool isLevelFinished, std::int32_t bgId) {
    HOT_PATCH(LevelManager, CreateLevel, id, isLevelFinished, bgId);
    FactoryBase& factory = *_cbus->GetFactory("LevelFactory");
    factory.GetCA<LevelCA>(id);  // the id may come from a replay string: throw before `Produce` opens an error report
    Level* level = factory.Produce<Level>(id);
    if (level == nullptr) throw InvalidCastException(Format("The record {0} makes no level", id));
    // Runs before `currentLevel` is assigned, so a level that fails its check doesn't become the
    // current one.
    level->Check();
    level->SetIsFinished(isLevelFinished);
    currentLevel = level;
    _currentEnemyWave = 0;
    _sightCenterX_SN = level->GetFightAreaCenter(0);  // a verified replay skips the camera move there
    // Comes after `currentLevel` is set, since it reads the level's record.
    CreateBackground(bgId);
}

void LevelManager::CreateBackground(std::int32_t bgId) {
    // A random number is used up for -1 alone; another id is taken as given.
    if (bgId == -1) {
        const LevelCA& level = currentLevel->ca();
        if (level.bgIdList.empty()) {
            throw InvalidOperationException(Format("Level {0}: bgIdList is empty", level.DebugName()));
        }
        bgId = level.bgIdList[SafeMath::RandomIndex(level.bgIdList.size())].id.id;
    }
    // Stored after the draw, so the replay gets the background in use and not -1.
    Peers().replays->SetReplayBgId(bgId);
    FactoryBase& factory = *_cbus->GetFactory("BackgroundFactory");
    _bgCA = &GetReferenced<BackgroundBaseCA>(factory, bgId, currentLevel->ca(), "bgIdList");
    bg = factory.Produce<BattleScenery>(bgId);
}

void LevelManager::GameOver(bool isWin, bool isNeedReplay) {
    HOT_PATCH(LevelManager, GameOver, isWin, isNeedReplay);
    // `GetLevel` throws here if there is no level, before anything has changed. With `isAlwaysWin`
    // a defeat is stored and shown as a win.
    const bool isWon = isWin || GetLevel().ca().isAlwaysWin;
    _isGameOver = true;
    Peers().control->GameOver();
    if (auto* guidance = _cbus->Find<IGuidance>()) guidance->GameOver();
    // The callbacks below may change the scene, which takes this manager off the bus.
    ISimulatorBridge* simulator = _cbus->Find<ISimulatorBridge>();

    ReplayManager& replays = *Peers().replays;
    if (replays.isReplay || !isNeedReplay) {
        replays.AfterReplayOver();
    } else {
        replays.SetBattleResult(isWon);
    }
    // The level was there at the top, so null means that a callback has cleared this manager. The
    // screen, the replay's finish and the simulator are then left alone.
    if (currentLevel == nullptr) return;
    Peers().screen->SetActive(false);
    Peers().screen->GameOver(isWon);
    replays.BattleFinish(Peers().control->GetBattleFrame(), isWon, false);
    if (simulator != nullptr) simulator->OnBattleEnd();
}

void LevelManager::PrologueOverCallback() {
    HOT_PATCH(LevelManager, PrologueOverCallback);
    // Reports a win directly to the replays, without setting `_isGameOver` or touching the screen.
    Peers().replays->BattleFinish(Peers().control->GetBattleFrame(), true, true);
}

Level& LevelManager::GetLevel() const {
    if (currentLevel == nullptr) throw InvalidOperationException("The battle has no level");
    return *currentLevel;
}

bool LevelManager::isHaveNextWave() const { return GetLevel().IsHaveNextWave(_currentEnemyWave); }

// Answers false without a level, where the queries that use `GetLevel` throw.
bool LevelManager::IsArena() const { return currentLevel != nullptr && currentLevel->IsArena(); }

std::int64_t LevelManager::GetFightAreaCenterX_SN() const {
    // Wave 3 asks for index 2. Before the first wave the level is asked for -1.
    return GetLevel().GetFightAreaCenter(_currentEnemyWave - 1);
}

}  // namespace rail::battle
