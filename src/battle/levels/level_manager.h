#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"

namespace rail {

class BackgroundBaseCA;
class EnemyListFVO;
class EnemySkillListCA;
class EnemyWaveCA;
class LevelEnemyListCA;
class LevelEnemyListFVO;

namespace battle {

class BattleScenery;
class Level;
class Unit;

// Creates the battle's level and the enemies of each wave, counts the waves, and ends the battle. Each battle
// gets a new one.
class LevelManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "LevelManager";

    static inline std::int32_t debug_currentEnemyWaveCAID = -1;  // the wave last created, for error reports

    void Clear() override;

    void CreateLevel(std::int32_t id, bool isLevelFinished, std::int32_t bgId);  // -1 draws one of its backgrounds
    void GameOver(bool isWin, bool isNeedReplay = true);  // without `isNeedReplay` no result is stored
    void PrologueOverCallback();

    bool IsGameOver() const { return _isGameOver; }
    std::int32_t currentEnemyWave() const { return _currentEnemyWave; }  // from 1; 0 before the first
    bool isHaveNextWave() const;
    bool IsArena() const;  // a battle of two players, each on a phone of their own
    std::int64_t GetFightAreaCenterX_SN() const;

    // Enemies, see enemy_waves.cpp
    void CreateEnemy();                                                         // the next wave
    static const LevelEnemyListFVO* RandomEnemy(const LevelEnemyListCA& list);  // null for an empty list
    void AddEnemyRandomSkill(Unit& unit);
    std::int32_t RandomSkill(const EnemySkillListCA& list);  // one that this enemy hasn't got yet, or -1
    std::int32_t GetTotalEnemyNum() const;                   // a boss counts several times
    float GetLevelProgress() const;

    // Weather, music and camera, see level_staging.cpp
    void GameStart();
    void CreateWeather();
    void PlayBGM();
    void CameraStartBattle();
    void CameraBattleWin();
    void MoveCameraTo(std::int64_t centerX_SN, float seconds);
    // What a 16:9 screen shows once its camera has arrived. The battle goes by this, never by the real screen.
    std::int64_t sightCenterX_SN() const { return _sightCenterX_SN; }
    bool IsInSight(std::int64_t x_SN) const;

    Level* currentLevel = nullptr;
    BattleScenery* bg = nullptr;    // null in a battle without views
    std::int32_t deadEnemyNum = 0;  // of the finished waves, counted as in `GetTotalEnemyNum`
    float bdhuLevelProg = 0;        // what `GetLevelProgress` returns when a patch skips it

private:
    Level& GetLevel() const;
    void CreateBackground(std::int32_t bgId);
    void SpawnEnemy(const EnemyWaveCA& wave, const EnemyListFVO& entry, std::int64_t centerX_SN);
    std::int32_t EnemyLevel(std::int32_t configured) const;
    void PlayWaveVoice() const;
    void CreateSecondWeather();

    const BackgroundBaseCA* _bgCA = nullptr;
    std::vector<std::int32_t> _banSkillList;  // given to the enemy that is being created
    std::int32_t _currentEnemyWave = 0;
    std::int64_t _sightCenterX_SN = 0;
    bool _isGameOver = false;
    bool _isCameraStartBattle = false;
};

}  // namespace battle

}  // namespace rail
