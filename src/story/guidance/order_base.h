#pragma once

#include <functional>
#include <string_view>

#include "data/framework/product.h"

namespace rail::battle {
class BattleUI;
class TeamData;
class TutorialOverlays;
}  // namespace rail::battle

namespace rail::story {

// One action of a guidance. It starts once and then stays until the scene ends, so that it can finish even if its
// guidance is gone. Orders can only be produced in a battle.
class OrderBase : public Product {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    // Runs `OnStart`, and ends the order unless that has called `Await`. An order that fails is logged and ends too:
    // nothing else would ever move its guidance on.
    void Start();

    bool isStarting() const { return _isStarting; }

    bool isEnd = false;

protected:
    virtual void OnStart() {}

    std::function<void()> Await();  // keeps the order open until it ends; the returned callback ends it
    void SetEnd();                  // also removes the order's step callback
    void LogSkipped(std::string_view reason) const;  // logs that there is nothing to act on
    void RequireNoCycle() const;                     // throws if this order's start has led to its own record again

    // These throw if the battle has none.
    static battle::BattleUI& Screen();
    static battle::TutorialOverlays& Overlays();
    static battle::TeamData& PlayerTeam();

private:
    bool _isStarting = false;
    bool _isAwaiting = false;
};

// Does nothing itself: the guidance that runs it first removes all the others.
class OrderRemoveGuildanceExceptSelf : public OrderBase {};

}  // namespace rail::story
