#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/containers/ordered_map.h"
#include "battle/view/menu_entry.h"
#include "records/level_ca.h"

namespace rail {

class EnemyWaveCA;
class LevelGuildanceFVO;

namespace battle {

class BuffBase;
class IGuidance;
class TeamData;
struct UnitInfo;

// The level that is being fought: its waves and fight areas, the set-up of the player's side, and what happens when
// the battle enters each of its states. Waves are numbered from 1 and indexed from 0. Applied from a menu, it
// opens the squad panel.
class Level : public ProductOf<LevelCA, MenuEntry> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    // Set-up
    virtual void Check() const;  // throws, naming the record, if no battle can be fought in it
    void SetIsFinished(bool isFinished) { _isFinished = isFinished; }  // whether the player has cleared it before
    bool isFinished() const { return _isFinished; }
    virtual void InitLevel();
    virtual void CreatePlayerRole();
    virtual void AddTrainWeaponSkill();
    void AddRole(const UnitInfo& unitInfo, std::int32_t teamNO);

    // The wave cycle, see level_flow.cpp
    void StartBattle();  // only the first call counts
    void StartFirstGuildence();
    void OnFirstGuildenceEnd();
    void FightEnd();
    void OnGuildanceFinish();
    virtual void LineUp();
    void MoveStart();
    void MoveTo(std::int64_t destX_SN);
    void ExcuteStartGuildance();
    void StartGuildanceFinish();
    void FightStart();
    void CreateGoingGuildance();
    void InitBattle();
    void Victory();
    void Update();  // checks the time limit

    // Waves
    std::int32_t GetLevelWaveNum() const { return static_cast<std::int32_t>(enemyWaveIdList.size()); }
    virtual bool IsHaveNextWave(std::int32_t currentEnemyWave) const;
    virtual const EnemyWaveCA& GetEnemyWaveCA(std::int32_t waveIndex) const;  // the last one for any further index
    virtual std::int64_t GetFightAreaCenter(std::int32_t waveIndex) const;
    std::string GetWaveIdStr() const;

    virtual bool IsArena() const { return false; }  // operations go through the lock-step server
    bool HasTimeLimit() const { return ca().timeLimit > 0; }
    std::int32_t GetCountdownFrame() const;
    bool IsForbidStopTime() const;       // no bullet time
    std::string GetCoreBuffStr() const;  // how often the counted buffs triggered for the player's side
    bool isUseScript() const { return !_isFinished || ca().isUseScript; }
    bool isUseLevelRole() const { return !_isFinished || ca().isUseLevelRole; }
    bool isCanQuit() const { return _isFinished || !ca().skipBattleRestricted; }

    std::vector<std::int32_t> enemyWaveIdList;
    std::vector<std::int64_t> fightAreaCenterList;  // x, as safe numbers
    bool isStartGuildanceFinish = false;
    bool debug_skipBeforeBattleEffect = false;

protected:
    std::string_view PanelPath() const override { return "UI/Squads/Squads"; }
    std::string PanelParameter(const Value& args) const override;
    virtual void CreateFightAreaCenter();
    virtual void CreateWaves();
    virtual bool IsWonAtTimeLimit() const;
    const EnemyWaveCA& WaveAt(std::size_t index) const;

private:
    void ListenerCallback(BuffBase* buff);
    static TeamData& PlayerTeam();
    bool IsGuided() const;
    void PlayGuidance(const RecordList<LevelGuildanceFVO>& list, void (Level::*onComplete)());
    const EnemyWaveCA& CurrentWave() const;

    IGuidance* _guidance = nullptr;
    OrderedMap<std::int32_t, std::int32_t> _buffCountDic;  // by buff record id
    bool _isFinished = false;
    bool _isBattleStart = false;
};

}  // namespace battle

}  // namespace rail
