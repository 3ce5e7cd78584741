#pragma once

#include <cstdint>

#include "base/text/string.h"
#include "battle/control/controller_base.h"

namespace rail {
class AIControllerCA;
class BossControllerCA;
}  // namespace rail

namespace rail::battle {

// The controller of every unit: normal attacks, a looping schedule of skills, energy skills, entrance actions and the
// phases of a boss. All but normal attacks go through one pending action, the set action.
//
// After a shape shift another controller decides for the unit; this one forwards to it.
class AIController : public ProductOf<AIControllerCA, ControllerBase> {
public:
    enum class ShapeShiftState : std::int32_t { start, processing, end };

    void InitParams() override;
    void RecyclePrivate() override;

    void Update() override;
    void FindTarget() override;
    void InputAction() override;
    void FindBestAction() override;
    void HandleSkill();

    // The action is offered to the unit in each update until it has played.
    void SetAction(UnitAction& action, Unit* target, std::int64_t targetXSN = 0, std::int64_t targetYSN = 0,
                   std::int64_t targetZSN = 0, const String& targetUniqueId = {});
    void SetAction(std::int32_t actionId, Unit* target, std::int64_t targetXSN = 0, std::int64_t targetYSN = 0,
                   std::int64_t targetZSN = 0);
    // The unit plays `targetAction` in place of `sourceAction`.
    void UpdateSetAction(UnitAction& sourceAction, UnitAction* targetAction);
    void ExcuteCommand(std::int32_t index);
    virtual void AfterActionStop(UnitAction* action);  // null for one that was refused before it was made
    virtual void FightEnd();

    bool ShowUp();  // starts the next entrance action; returns true when none is left
    void ShowUpEnd();
    void ShapShiftStart() { shapeShiftState = ShapeShiftState::start; }  // takes place when an action next stops
    void ShapeShift();
    void ShapeShiftEnd() { shapeShiftState = ShapeShiftState::end; }
    void HandleShapeShiftHpPercent();

    UnitAction* setAction() const;
    // Between fights the level gives its orders to the unit's own controller, whatever form or phase the unit is in.
    bool IsMarching() const;

    bool isVisible = true;
    bool isMainController = false;           // only that one chains entrance actions and shifts shape
    std::int64_t shapeShiftHpPercentSN = 0;  // where the next shift starts; 0 when none is left
    ShapeShiftState shapeShiftState = ShapeShiftState::end;

private:
    struct Plan {
        ProductUse<UnitAction> action;
        ProductUse<Unit> target;

        bool isSkillStart = false;  // the entrance is over
        std::int32_t skillListDelay = 0;
        std::int32_t skillFrame = 0;  // updates with a target since the loop began
        std::int32_t loopPause = 0;
        std::size_t nextSkill = 0;
        std::size_t nextEnergySkill = 0;
        std::size_t nextShowUp = 0;
        std::size_t nextShape = 0;
    };

    UnitAction& GetListedAction(std::int32_t actionId);  // from one of its record's lists, which an error names
    UnitAction* CastAtTarget(std::int32_t actionId, std::int64_t rangeSN);
    void HandleEnergySkill();
    UnitAction* NextEntrance();  // null when none is left
    AIController* ProduceNextShape();

    Plan _plan;
    AIController* _shape = nullptr;  // recycled with this one
};

// Behaves like its base; a kind of its own lets tables tell bosses apart.
class BossController : public ProductOf<BossControllerCA, AIController> {};

}  // namespace rail::battle
