#pragma once

#include <cstdint>

#include "battle/flow/point_sn.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"

namespace rail {
class ControllerBaseCA;
class UnitActionCA;
}  // namespace rail

namespace rail::battle {

class Unit;
class UnitAction;

enum class ControllerOrder : std::int32_t { Null, MoveTo, Stay, Victory };

// The plain values of a controller, as each use of a pooled one starts.
struct ControllerFields {
    Unit* owner = nullptr;
    std::int64_t normalAttackDistance_SN = 0;
    std::int64_t teamDis_SN = 0;  // its place in the team's marching line

    ControllerOrder currentOrder = ControllerOrder::Null;
    std::int64_t currentOrderParam1_SN = 0;
    std::int64_t currentOrderParam2_SN = 0;
    bool isOrderDirRight = false;
    bool isArriveOrderDest = true;
};

// Decides once per step what its unit does next and at whom. An order from the level or a buff overrides free
// fighting.
class ControllerBase : public ProductOf<ControllerBaseCA>, public ControllerFields {
public:
    using Order = ControllerOrder;

    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    void SetOwner(Unit* unit) { owner = unit; }
    // The parameters are the x and y to move to or to stay at. A dead owner takes no orders.
    void SetOrder(Order order, std::int64_t param1_SN = 0, std::int64_t param2_SN = 1);
    void SetTargetPosition(std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN);
    void SetNormalAttackDis(std::int64_t distance_SN) { normalAttackDistance_SN = distance_SN; }
    void SetTeamDisSN(std::int64_t distance_SN) { teamDis_SN = distance_SN; }
    void SetNormalAttackInterval(std::int32_t iNormalAttackInterval) { _mind.attackInterval = iNormalAttackInterval; }
    void ResetNormalAttack() { _mind.attackCountdown = _mind.attackInterval; }
    // For the next normal attack; with `isNANoRange` it ignores its reach.
    void AimTarget(Unit* aimTarget, bool isNANoRange);
    void AimGround(std::int64_t targetXSN, bool isNANoRange);

    // One decision of the unit, and its steps.
    virtual void Update();
    void OrderHandler();
    virtual void FindTarget();  // here only drops a target that can't be aimed at any more
    void FindNearestTarget();
    virtual void InputAction() {}
    virtual void FindBestAction();
    virtual void ExcuteAction();

    Unit* Target() const;
    std::int64_t targetX_SN() const { return _mind.targetPoint.x_SN; }
    std::int64_t targetY_SN() const { return _mind.targetPoint.y_SN; }
    std::int64_t targetZ_SN() const { return _mind.targetPoint.z_SN; }
    bool IsTargetCanAim(const Unit& target) const;
    bool IsTargetInRange(const Unit& target, std::int64_t disSN) const;  // to the near edge of its hit rectangle
    bool IsTargetInNARange(const Unit& target) const { return IsTargetInRange(target, normalAttackDistance_SN); }

protected:
    static constexpr std::int64_t justAhead_SN = 1000;  // a target point this near only sets the facing

    // What an update has decided on: an action that is aimed already, or the record of one and its aim.
    struct Choice {
        UnitAction* action = nullptr;
        const UnitActionCA* record = nullptr;
        Unit* target = nullptr;
        PointSN point;
        bool isForce = false;
    };
    struct Mind {
        ProductUse<Unit> target;
        ProductUse<Unit> enemyTarget;  // the last search's result, kept while it stays in reach
        PointSN targetPoint;
        std::int32_t searchCountdown = 0;
        std::int32_t attackInterval = 0;
        std::int32_t attackCountdown = 0;

        bool isNANoRange = false;
        bool isAimGround = false;
        std::int64_t groundX_SN = 0;

        const UnitActionCA* candidate = nullptr;  // the normal attack that this update has drawn
        Choice choice;
        ProductUse<UnitAction> targetInvisibleAction;  // during which the "target lost" effect was shown
    };

    Unit& GetOwner() const;
    const UnitActionCA& GetNormalAttack(std::size_t index) const;

    Mind _mind;

private:
    Unit* FindTaunter() const;
    void ScanForNearest();
    void ShowTargetLost();
    Choice ChooseIdleAction() const;
};

}  // namespace rail::battle
