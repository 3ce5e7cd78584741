/*
 * Registers the level types and the level manager with a class registry, so that their members can
 * be reached by a quoted name. Base classes go in ahead of the classes that name them as a base:
 * the data classes, `MenuEntry`, `Level`, then the level kinds. Queries on a level are bound
 * directly. The methods that set up a level or carry it from state to state are wrapped in
 * `OfCurrentLevel`, which names `RequireCurrent` as their check, so a level that isn't the one
 * being fought is refused with an exception.
 */
#include "battle/levels/level_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/checked_method.h"
#include "battle/levels/chapter.h"
#include "battle/levels/level_kinds.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/unit_info.h"
#include "battle/units/unit.h"
#include "battle/view/battle_scenery.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "records/enemy_skill_list_ca.h"
#include "records/enemy_wave_ca.h"
#include "records/level_enemy_list_ca.h"
#include "records/level_enemy_list_fvo.h"
#include "records/level_enemy_wave_fvo.h"

namespace rail::battle {

namespace {

// Menus hold levels too.
void RequireCurrent(const Level& level) {
    // Compares addresses, not record ids: a second level made from the same record is refused too.
    // With no level manager the condition is false, and the call ends in the throw below.
    if (Peers().levels != nullptr && Peers().levels->currentLevel == &level) return;
    throw InvalidOperationException(Format("{0} is not the level of the battle", level.ca().DebugName()));
}

// The method is a template argument, so each wrapped method gets a `Call` of its own while the
// check stays in one place. A new method that changes the running battle belongs in this wrapper.
// Bound as a plain `&Level::` pointer, it would skip the check.
template <auto method>
using OfCurrentLevel = CheckedMethod<RequireCurrent, method>;

}  // namespace

void DescribeBattleLevels(ClassRegistry& classes) {
    // Comes first because `Product` and `ManagerBase`, named as bases below, aren't added in this
    // function.
    classes.Include(DescribeData);
    classes.Add<MenuEntry, Product>("MenuEntry")
        .Field("onEnd", &MenuEntry::onEnd)
        .Field("onCancel", &MenuEntry::onCancel)
        .Field("context", &MenuEntry::context);
    // The quoted names are plain strings, so renaming a C++ member leaves the registered name as
    // it was. `enemyWaveList` is the record's list, reached through `ca()`, which is why it needs
    // a lambda. `enemyWaveIdList` belongs to the level itself and can differ from it:
    // `LevelRandWave` fills it with drawn waves. The `+` turns the lambda into a plain function
    // pointer.
    classes.Add<Level, MenuEntry>("Level")
        .Field("enemyWaveIdList", &Level::enemyWaveIdList)
        .Property(
            "enemyWaveList", +[](const Level& level) { return level.ca().enemyWaveList; })
        .Property("isFinished", &Level::isFinished, &Level::SetIsFinished)
        .ReadOnlyField("fightAreaCenterList", &Level::fightAreaCenterList)
        .Field("isStartGuildanceFinish", &Level::isStartGuildanceFinish)
        .Field("debug_skipBeforeBattleEffect", &Level::debug_skipBeforeBattleEffect)
        .Property("isUseScript", &Level::isUseScript)
        .Property("isUseLevelRole", &Level::isUseLevelRole)
        .Property("isCanQuit", &Level::isCanQuit)
        .Method("HasTimeLimit", &Level::HasTimeLimit)
        .Method("GetCountdownFrame", &Level::GetCountdownFrame)
        .Method("GetLevelWaveNum", &Level::GetLevelWaveNum)
        .Method("IsHaveNextWave", &Level::IsHaveNextWave)
        .Method("GetEnemyWaveCA", &Level::GetEnemyWaveCA)
        .Method("GetFightAreaCenter", &Level::GetFightAreaCenter)
        .Method("GetWaveIdStr", &Level::GetWaveIdStr)
        .Method("GetCoreBuffStr", &Level::GetCoreBuffStr)
        .Method("InitLevel", OfCurrentLevel<&Level::InitLevel>::Call)
        .Method("CreatePlayerRole", OfCurrentLevel<&Level::CreatePlayerRole>::Call)
        .Method("AddRole", OfCurrentLevel<&Level::AddRole>::Call)
        .Method("AddTrainWeaponSkill", OfCurrentLevel<&Level::AddTrainWeaponSkill>::Call)
        .Method("StartBattle", OfCurrentLevel<&Level::StartBattle>::Call)
        .Method("StartFirstGuildence", OfCurrentLevel<&Level::StartFirstGuildence>::Call)
        .Method("OnFirstGuildenceEnd", OfCurrentLevel<&Level::OnFirstGuildenceEnd>::Call)
        .Method("FightEnd", OfCurrentLevel<&Level::FightEnd>::Call)
        .Method("OnGuildanceFinish", OfCurrentLevel<&Level::OnGuildanceFinish>::Call)
        .Method("LineUp", OfCurrentLevel<&Level::LineUp>::Call)
        .Method("MoveStart", OfCurrentLevel<&Level::MoveStart>::Call)
        .Method("MoveTo", OfCurrentLevel<&Level::MoveTo>::Call)
        .Method("ExcuteStartGuildance", OfCurrentLevel<&Level::ExcuteStartGuildance>::Call)
        .Method("StartGuildanceFinish", OfCurrentLevel<&Level::StartGuildanceFinish>::Call)
        .Method("FightStart", OfCurrentLevel<&Level::FightStart>::Call)
        .Method("CreateGoingGuildance", OfCurrentLevel<&Level::CreateGoingGuildance>::Call)
        .Method("InitBattle", OfCurrentLevel<&Level::InitBattle>::Call)
        .Method("Victory", OfCurrentLevel<&Level::Victory>::Call);
    // These add no members of their own. Overrides still take effect, because a pointer to a
    // virtual method dispatches on the object: `LineUp`, bound above for `Level`, reaches
    // `PlotLevel::LineUp` when the level is a plot level.
    AddProducts<CollegeLevel, ResourceLevel, ArenaLevel, PlotLevel, TestLevel, LevelDefence, LevelTimeLimit,
                BattleCenterLevel, LevelRandWave, SecurityLevel, Chapter, CollegeChapter>(classes);

    // `currentLevel` and `bg` are read-only because `CreateLevel` sets them together with the wave
    // count and the sight centre, and assigning one alone would leave the others behind.
    // `RandomEnemy` is static in C++, so its lambda takes a manager that it ignores, which lets it
    // be called like the other methods.
    classes.Add<LevelManager, ManagerBase>("LevelManager")
        .StaticField("debug_currentEnemyWaveCAID", &LevelManager::debug_currentEnemyWaveCAID)
        .ReadOnlyField("currentLevel", &LevelManager::currentLevel)
        .ReadOnlyField("bg", &LevelManager::bg)
        .Field("deadEnemyNum", &LevelManager::deadEnemyNum)
        .Field("bdhuLevelProg", &LevelManager::bdhuLevelProg)
        .Property("IsGameOver", &LevelManager::IsGameOver)
        .Property("currentEnemyWave", &LevelManager::currentEnemyWave)
        .Method("CreateLevel", &LevelManager::CreateLevel)
        .Method("GameOver", &LevelManager::GameOver)
        .Method("PrologueOverCallback", &LevelManager::PrologueOverCallback)
        .Method("isHaveNextWave", &LevelManager::isHaveNextWave)
        .Method("GetFightAreaCenterX_SN", &LevelManager::GetFightAreaCenterX_SN)
        .Method("CreateEnemy", &LevelManager::CreateEnemy)
        .Method(
            "RandomEnemy", +[](LevelManager&, const LevelEnemyListCA& list) { return LevelManager::RandomEnemy(list); })
        .Method("AddEnemyRandomSkill", &LevelManager::AddEnemyRandomSkill)
        .Method("RandomSkill", &LevelManager::RandomSkill)
        .Method("GetTotalEnemyNum", &LevelManager::GetTotalEnemyNum)
        .Method("GetLevelProgress", &LevelManager::GetLevelProgress)
        .Method("GameStart", &LevelManager::GameStart)
        .Method("CreateWeather", &LevelManager::CreateWeather)
        .Method("PlayBGM", &LevelManager::PlayBGM)
        .Method("CameraStartBattle", &LevelManager::CameraStartBattle)
        .Method("CameraBattleWin", &LevelManager::CameraBattleWin);
}

}  // namespace rail::battle
