#pragma once

#include <cstdint>
#include <functional>

#include "data/framework/product.h"

namespace rail {
class LeaderCardConditionBaseCA;
}

namespace rail::battle {

class TeamData;

// One of the things that must happen before a team's leader card can be played. It counts progress up to its record's
// `progressMax` and reports to the card system. The kinds are in leader_card_conditions.cpp.
class LeaderCardConditionBase : public ProductOf<LeaderCardConditionBaseCA> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    void Start(std::function<void(bool isFinish)> finishCallBack);  // a new charge cycle, from 0
    // Both do nothing before the start and during a ban.
    void AddProgress(std::int32_t add);       // reports each time the maximum is reached or passed, else not at all
    void SetProgress(std::int32_t progress);  // always reports, so it can take a completion back
    void Finish(bool isFinish);
    void BuffAddProgress(std::int32_t leaderId, std::int32_t progress);  // a negative id means every condition
    void OrderSetProgress(std::int32_t progress) { SetProgress(progress); }
    // Despite its name, false bans progress and true allows it again.
    void BuffBanProgressing(bool isProgressing) { _isProgressing = isProgressing; }

    std::int32_t progress() const { return _progress; }
    float GetProgressPercent() const;  // not clamped

    TeamData* teamData = nullptr;
    bool isFinished = false;

protected:
    virtual void AddListener() {}
    virtual void RemoveListener() {}
    virtual bool CountsSeconds() const { return false; }  // whether each second adds 1

private:
    void CountSecond();

    std::function<void(bool)> _finishCallBack;
    std::int32_t _progress = 0;
    std::int32_t _startFrame = 0;  // of the running second
    bool _isProgressing = false;
};

}  // namespace rail::battle
