#pragma once

#include "train/coaches/state_base.h"

namespace rail::train {

class InnerTrainCtrl;

// The states are in inner_states.cpp, rush_state.cpp and event_states.cpp.
class InnerStateCtrl final : public StateCtrlOf<TrainState> {
public:
    using StateCtrlOf::StateCtrlOf;
    void Init() override;
};

// The ram's states are in strike_states.cpp.
class StrikeStateCtrl final : public StateCtrlOf<StrikeState> {
public:
    using StateCtrlOf::StateCtrlOf;
    void Init() override;
};

// The player's train: the automatic trailer coaches, if any, followed by the player's own.
class InnerTrainCtrl final : public TrainBaseCtrl {
public:
    static constexpr StateLogLines logLines{.enter = "玩家火车{0} 播放{1} OnEnter",
                                            .leave = "玩家火车{0} 停止播放{1} OnLeave"};

    explicit InnerTrainCtrl(InternalTrainManager& journey);
    void Init() override;
    void OnUpdate() override;
    void Dispose() override;

    // Keeps the player's coaches, with their skins, if their number is the same.
    void LoadTrainsBasic(const SkinIds& skinIds, float remainDis, int pathIndex) override;
    void SetTrainInfo(int pathIndex, float remainDis) override;
    void SetAutoTrailerIds(const SkinIds& skinIds) { _trailerSkinIds = skinIds; }  // for the next `LoadTrainsBasic`
    void LoadStrikeBasic(std::int32_t strikeId, const String& uid);
    void ClearTrailerTrain();
    void ClearInnerTrain();
    void SetControllerAsternState(bool isAstern);
    void Halt();  // both speeds become 0
    void KillRushTween() const;

    // Effects on the front coach's model, made when first shown. `isBreak` shows them.
    void SetLight(bool isBreak, std::int32_t weaponId);  // weapon 0 gives the default head light
    void SetBreakEffect(bool isBreak);
    engine::GameObject* GetLight() const;
    engine::GameObject* GetBreakEffect() const;

    float DecelerationDistance() const override;
    float RemainDistance() const override { return RouteRemainDistance(); }
    bool IsAstern() const;
    // How far the front coach is from the end of a segment. It leaves the train's own segment before the others do, and
    // is then at a negative distance.
    float HeadRemainingOn(const PathInfo& segment) const;
    float HeadRemaining() const { return HeadRemainingOn(*CurrInfo); }
    bool HasReached(const PathEvent& event) const { return HeadRemaining() <= event.distance; }

    InnerStateCtrl StateCtrl{*this};
    train::StrikeStateCtrl StrikeStateCtrl{*this};
    float AccelerationRatio = 1;  // scales all acceleration and braking
    float RushSpeed = 0;
    Ref<engine::GameObject> SpotLight;

private:
    // An instance, and the template that it holds.
    struct Effect {
        void Release(const Object& key);

        Ref<engine::GameObject> object;
        String path;
    };

    void CheckArrival();
    engine::Transform& FrontModel() const;

    SkinIds _trailerSkinIds;
    Effect _light, _brakeEffect;
};

}  // namespace rail::train
