#pragma once

#include "train/coaches/state_base.h"

namespace rail::train {

// A trailer's coach stays on the segment where it was placed.
class TrailerTrain final : public Train {};

class TrailerStateCtrl final : public StateCtrlOf<TrailerTrainState> {
public:
    using StateCtrlOf::StateCtrlOf;
    void Init() override;
};

// A train that closes up to the player's last coach from behind, and tells the scripts when it has.
class TrailerTrainCtrl final : public TrainBaseCtrl {
public:
    static constexpr StateLogLines logLines{.enter = "拖车{0} 播放 {1} OnEnter",
                                            .leave = "拖车{0} 停止播放 {1} OnLeave"};

    explicit TrailerTrainCtrl(InternalTrainManager& journey);
    void Init() override { StateCtrl.Init(); }
    void OnUpdate() override;

    float DecelerationDistance() const override;  // measured between the centres of the two facing coaches

    TrailerStateCtrl StateCtrl{*this};
    float SpeedAdd = 0;
    float SpeedDec = 0;  // only decides where braking begins

private:
    void WatchGap(const Train& ahead);
    float GapTo(const Train& ahead) const;  // along the route
};

}  // namespace rail::train
