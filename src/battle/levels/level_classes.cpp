#include "battle/levels/level_classes.h"

#include "base/registry/class_builder.h"
#include "battle/levels/chapter.h"
#include "battle/levels/level_kinds.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "battle/view/battle_scenery.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "records/enemy_wave_ca.h"

namespace rail::battle {

void DescribeBattleLevels(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Add<MenuEntry, Product>("MenuEntry")
        .Field("onEnd", &MenuEntry::onEnd)
        .Field("onCancel", &MenuEntry::onCancel)
        .Field("context", &MenuEntry::context);
    // Menus hold levels outside of battles, so scripts get only what works there too.
    classes.Add<Level, MenuEntry>("Level")
        .ReadOnlyField("enemyWaveIdList", &Level::enemyWaveIdList)
        .ReadOnlyField("fightAreaCenterList", &Level::fightAreaCenterList)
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
        .Method("GetCoreBuffStr", &Level::GetCoreBuffStr);
    AddProducts<CollegeLevel, ResourceLevel, ArenaLevel, PlotLevel, TestLevel, LevelDefence, LevelTimeLimit,
                BattleCenterLevel, LevelRandWave, SecurityLevel, Chapter, CollegeChapter>(classes);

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
        .Method("AddEnemyRandomSkill", &LevelManager::AddEnemyRandomSkill)
        .Method("GetTotalEnemyNum", &LevelManager::GetTotalEnemyNum)
        .Method("GetLevelProgress", &LevelManager::GetLevelProgress)
        .Method("GameStart", &LevelManager::GameStart)
        .Method("CreateWeather", &LevelManager::CreateWeather)
        .Method("PlayBGM", &LevelManager::PlayBGM)
        .Method("CameraStartBattle", &LevelManager::CameraStartBattle)
        .Method("CameraBattleWin", &LevelManager::CameraBattleWin);
}

}  // namespace rail::battle
