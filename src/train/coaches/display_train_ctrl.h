#pragma once

#include "train/coaches/state_base.h"

namespace rail::train {

// The states are in display_states.cpp.
class DisplayStateCtrl final : public StateCtrlOf<DisplayTrainState> {
public:
    using StateCtrlOf::StateCtrlOf;
    void Init() override;
};

// The one other train on the player's route. It shows the entries of a script's list in turn: when one is far enough
// from the player, the next appears nearby.
class DisplayTrainCtrl final : public TrainBaseCtrl {
public:
    static constexpr StateLogLines logLines{.enter = "展示列车{0} 播放 {1} OnEnter",
                                            .leave = "展示列车{0} 停止播放 {1} OnLeave"};

    explicit DisplayTrainCtrl(InternalTrainManager& journey);
    void Init() override;
    void OnUpdate() override;
    void Dispose() override;

    // These start the entry `CurrLuaIndex`, without changing the state.
    void InitBasicDisplayTrainEnv();  // where the entry says
    void NextPlayerEnv();             // at a random place near the player
    void LoadTrainsBasic(const SkinIds& skinIds, float distance, int pathIndex) override;
    void AdvanceIfFarAway();
    void ClearBefore();  // removes the current entry's train
    void TravelReset();

    float DecelerationDistance() const override { return BrakingDistance(CurrSpeed(), SpeedDec); }
    float RemainDistance() const override;                                    // to the end of the route it heads for
    float RealRemainTargetDistance() const { return RouteRemainDistance(); }  // to the player's destination
    train::Direction DirectionOn(const PathInfo& segment) const override;
    int SegmentStep() const { return IsSameDirection ? 1 : -1; }

    DisplayStateCtrl StateCtrl{*this};
    Shared<engine::LuaTable> PlayerData;  // the entries
    int CurrLuaIndex = 0;                 // counted from 1
    bool IsPlayer = false;                // they are players' trains, whose rates and weapons the scripts know

    String Title;
    bool IsSameDirection = false;  // as the player's train
    float SpeedAdd = 0, SpeedDec = 0;
    float TriggerPos = 0;  // the first entry starts when the player has this far to go
    int StopPathIndex = 0;
    float StopPos = 0;

    float RandomTrainDisBirth = 0, RandomTrainDisDestroy = 0;  // distances from the player's train

private:
    Shared<engine::LuaTable> CurrentEntry() const;
    float DrawBirthPlace(const Train& player, float segmentLength);
    void BuildEntry(const engine::LuaTable& entry, float distance, int pathIndex);
    void TakePlayersRates();

    bool _isTrigger = false;  // the first entry has started
    bool _isOver = false;     // no entry is left
};

}  // namespace rail::train
