#pragma once

#include <cstdint>
#include <vector>

#include "battle/control/ai_controller.h"

namespace rail {
class CardControllerCA;
class SkillBaseCA;
}  // namespace rail

namespace rail::battle {

// A request to play an action.
struct ControllerActionListVO {
    UnitAction* action = nullptr;
    const SkillBaseCA* skillCA = nullptr;
    std::int32_t skillLevel = 1;
    ProductUse<Unit> target;
    PointSN targetPoint;  // used when there is no target unit, or it has gone
    String targetUniqueId;
    std::int32_t excuteFrame = -1;  // the battle frame from which it may run
};

// Drives a unit that plays cards. Requests wait in a queue until the unit is free, or until its current skill is in
// its back swing.
class CardController : public ProductOf<CardControllerCA, AIController> {
public:
    // Null, with a line in the log, for a controller of another kind: buffs can give any unit a card, or another
    // controller.
    static CardController* Of(const Unit& unit);

    void InitParams() override;
    void RecyclePrivate() override;

    using AIController::SetAction;
    void SetAction(ControllerActionListVO request);  // among equal frames the newest runs first
    void ExcuteNextAction();
    void Update() override;
    void AfterActionStop(UnitAction* action) override;
    void FightEnd() override;
    void ClearSkillCD() { _cardCDFrame = 0; }

    // The cooldown is counted but never keeps a card from being played.
    std::int32_t CardCDFrame() const { return _cardCDFrame; }
    std::int32_t CardCDFrameTotal() const { return _cardCDFrameTotal; }
    float GetCDPercent() const { return 0; }
    bool IsCardCDing() const { return false; }

private:
    void ClearQueue();

    std::vector<ControllerActionListVO> _queue;  // by frame
    std::int32_t _cardCDFrame = 0;
    std::int32_t _cardCDFrameTotal = 0;
};

}  // namespace rail::battle
