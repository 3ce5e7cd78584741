#pragma once

#include "battle/levels/level.h"

namespace rail {

class LevelRandWaveCA;

namespace battle {

// These differ from the base level only in how the menus list them.
class CollegeLevel : public Level {};
class ResourceLevel : public Level {};
class TestLevel : public Level {};
class BattleCenterLevel : public Level {};

class ArenaLevel : public Level {
public:
    bool IsArena() const override { return true; }
};

// Ends as a win after its first fight, whatever waves are left, and stores no result.
class PlotLevel : public Level {
public:
    void LineUp() override;
};

// Every wave comes to the same place.
class LevelDefence : public Level {
protected:
    void CreateFightAreaCenter() override { fightAreaCenterList = {0, 0, 0}; }
};

// Its waves repeat without end. It is won by lasting until the time limit.
class LevelTimeLimit : public Level {
public:
    void Check() const override;
    bool IsHaveNextWave(std::int32_t) const override { return true; }
    const EnemyWaveCA& GetEnemyWaveCA(std::int32_t waveIndex) const override;
    std::int64_t GetFightAreaCenter(std::int32_t waveIndex) const override;

protected:
    void CreateFightAreaCenter() override { fightAreaCenterList = {0, 0, 0}; }
    bool IsWonAtTimeLimit() const override { return true; }

private:
    std::int32_t IndexInCycle(std::int32_t waveIndex) const;
};

// Draws up to three waves from weighted lists, unless the replay record names them.
class LevelRandWave : public ProductOf<LevelRandWaveCA, Level> {
protected:
    void CreateWaves() override;

private:
    void TakeRecordedWaves();
    void DrawWaves();
};

class SecurityLevel : public LevelRandWave {};

}  // namespace battle

}  // namespace rail
