/*
 * Decides in each update what a unit does and at whom, then passes that to the unit's
 * ChangeAction. An order goes through OrderHandler; without one, FindTarget, InputAction and
 * FindBestAction run in that order, each working on what the earlier steps left in _mind. Both
 * paths leave one Choice, which ExcuteAction takes out and carries out. The aim set by AimTarget
 * or AimGround is kept in _mind too, and its range and ground flags last until the next
 * FindBestAction.
 */
#include "battle/control/controller_base.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "battle/actions/hit_test_manager.h"
#include "battle/actions/owner_effect.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/battle_config_ca.h"
#include "records/controller_action_fvo.h"
#include "records/controller_base_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

constexpr std::int32_t findTargetInterval = 10;  // in updates
constexpr std::int64_t searchRange_SN = 99'990'000;

}  // namespace

void ControllerBase::Init() {
    HOT_PATCH(ControllerBase, Init);
    Product::Init();
    RequireBattle(ca());
}

void ControllerBase::InitParams() {
    HOT_PATCH(ControllerBase, InitParams);
    Product::InitParams();
    // Assigns only the ControllerFields part of the object. That sets owner to null as well, so
    // SetOwner has to come after this call, and the attack distance below must be set after the
    // reset.
    static_cast<ControllerFields&>(*this) = {};
    _mind = {};
    if (!ca().actionList.empty()) normalAttackDistance_SN = GetNormalAttack(0).distance_SN;
}

void ControllerBase::RecyclePrivate() {
    HOT_PATCH(ControllerBase, RecyclePrivate);
    _mind = {};
    Product::RecyclePrivate();
}

void ControllerBase::SetOrder(Order order, std::int64_t param1_SN, std::int64_t param2_SN) {
    HOT_PATCH(ControllerBase, SetOrder, order, param1_SN, param2_SN);
    // Without a living owner any order becomes Null, which also ends the order that was in force.
    currentOrder = owner != nullptr && owner->isAlive ? order : Order::Null;
    if (currentOrder == Order::Victory) return;
    if (currentOrder == Order::Null) {
        _mind.searchCountdown = 0;
        isArriveOrderDest = true;
        return;
    }
    currentOrderParam1_SN = param1_SN;
    currentOrderParam2_SN = param2_SN;
    if (currentOrder == Order::Stay) {
        isArriveOrderDest = true;
        return;
    }
    if (owner->x_SN != param1_SN) {
        isOrderDirRight = owner->x_SN < param1_SN;
        isArriveOrderDest = false;
    }
    // Height counts only for a unit that flies, so the default of 1 for the second parameter
    // doesn't keep one on the ground from arriving.
    if (owner->ca().isFly && owner->y_SN != param2_SN) isArriveOrderDest = false;
}

void ControllerBase::SetTargetPosition(std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN) {
    _mind.targetPoint = {targetXSN, targetYSN, targetZSN};
}

void ControllerBase::AimTarget(Unit* aimTarget, bool isNANoRange) {
    HOT_PATCH(ControllerBase, AimTarget, aimTarget, isNANoRange);
    _mind.target = aimTarget;
    _mind.isNANoRange = isNANoRange;
    _mind.searchCountdown = findTargetInterval;
}

void ControllerBase::AimGround(std::int64_t targetXSN, bool isNANoRange) {
    HOT_PATCH(ControllerBase, AimGround, targetXSN, isNANoRange);
    // The current target is left alone. FindBestAction decides between it and the ground point,
    // once it knows whether a normal attack was drawn.
    _mind.isAimGround = true;
    _mind.groundX_SN = targetXSN;
    _mind.isNANoRange = isNANoRange;
    _mind.searchCountdown = findTargetInterval;
}

void ControllerBase::Update() {
    HOT_PATCH(ControllerBase, Update);
    // After the game is over the unit is only told to stand, whatever its order, and its attack
    // countdown no longer runs.
    if (Peers().levels->IsGameOver()) {
        _mind.choice = {.record = &GetOwner().GetActionRecord(BaseAction::Stand)};
        return ExcuteAction();
    }
    // Runs under an order too, so an attack may be ready as soon as the order ends. An interval of
    // 3 is down to 0 after three updates.
    _mind.attackCountdown = std::max(0, _mind.attackCountdown - 1);
    if (currentOrder != Order::Null) {
        OrderHandler();
    } else {
        FindTarget();
        InputAction();
        FindBestAction();
    }
    ExcuteAction();
}

void ControllerBase::OrderHandler() {
    HOT_PATCH(ControllerBase, OrderHandler);
    Unit& unit = GetOwner();
    const auto toward = [&](BaseAction base, std::int64_t targetXSN) {
        return Choice{.record = &unit.GetActionRecord(base), .point = {.x_SN = targetXSN}};
    };
    Choice& choice = _mind.choice;
    if (currentOrder == Order::Victory) {
        choice = toward(BaseAction::Victory, unit.x_SN + justAhead_SN);
    } else if (currentOrder == Order::MoveTo) {
        choice = toward(BaseAction::Move, currentOrderParam1_SN);
    } else {
        // Here the second parameter is an offset from the unit that sets its facing: the default
        // of 1 looks right, a negative value left.
        choice = toward(BaseAction::Stand, unit.x_SN + currentOrderParam2_SN);
        // Forced only while another action runs, so a unit that already stands isn't forced into
        // the same action in each update.
        choice.isForce = unit.currentAction == nullptr || unit.currentAction->ca().id != choice.record->id;
    }
}

void ControllerBase::FindTarget() {
    HOT_PATCH(ControllerBase, FindTarget);
    const Unit* aimedAt = Target();
    if (aimedAt != nullptr && IsTargetCanAim(*aimedAt)) return;
    const bool isLost = aimedAt != nullptr && aimedAt->isInvisible;
    // Remembering the action limits the effect to once per action, even if another target turns
    // invisible during it.
    if (isLost && owner->currentAction != _mind.targetInvisibleAction.Get()) ShowTargetLost();
    _mind.target = {};
}

void ControllerBase::ShowTargetLost() {
    _mind.searchCountdown = Peers().config->targetInvisibleDelayFrame;
    _mind.targetInvisibleAction = owner->currentAction;
    const double height = SafeMath::SafeNumberToDouble(2 * owner->ca().hitAreaHalfHeight_SN);
    StartOwnerEffect(*owner, ca().targetInvisibleEffectId.id, ca().effectOffsetX, ca().effectOffsetY + height);
}

// Tries three sources in turn: a living taunter, the enemy found last if it is still in reach, and
// a new scan. The first two spare the cost of the scan.
void ControllerBase::FindNearestTarget() {
    HOT_PATCH(ControllerBase, FindNearestTarget);
    _mind.searchCountdown = findTargetInterval;
    _mind.target = FindTaunter();
    if (Target() != nullptr) return;

    Unit* enemy = _mind.enemyTarget.Get();
    if (enemy == nullptr || !IsTargetCanAim(*enemy)) {
        // Only an enemy that can't be aimed at is forgotten. One that is merely out of reach stays
        // remembered unless the scan finds a unit to replace it.
        _mind.enemyTarget = {};
    } else if (IsTargetInNARange(*enemy)) {
        _mind.target = enemy;
        return;
    }
    ScanForNearest();
}

Unit* ControllerBase::FindTaunter() const {
    for (const BuffSustain& taunt : GetOwner().buffSystem().GetSpecialLink(SpecialEffect::Taunt).WithEnded()) {
        // The first taunt with a living owner wins. IsTargetCanAim isn't asked, so an invisible
        // taunter still draws the unit.
        if (taunt.owner() != nullptr && taunt.owner()->isAlive) return taunt.owner();
    }
    return nullptr;
}

// The distance to beat starts afresh for each side, so a neutral unit is preferred to any enemy.
void ControllerBase::ScanForNearest() {
    const std::int64_t depthWeight = Peers().setting->findTargetZOffset;
    Unit* nearest = nullptr;
    for (const UnitList* side : Peers().units->GetUnitListByHitMask(owner->hitMask)) {
        std::int64_t best_SN = searchRange_SN;
        for (Unit* unit : *side) {
            if (!IsTargetCanAim(*unit)) continue;
            // Depth is weighted: with a weight of 5, a unit 300 away in x and 100 in z counts as
            // 800.
            const std::int64_t distance_SN =
                std::abs(unit->x_SN - owner->x_SN) + depthWeight * std::abs(unit->z_SN - owner->z_SN);
            if (nearest == nullptr || distance_SN < best_SN || unit->ca().line < nearest->ca().line) {
                nearest = unit;
                best_SN = distance_SN;
            }
        }
    }
    if (nearest != nullptr) _mind.enemyTarget = _mind.target = nearest;
}

void ControllerBase::FindBestAction() {
    HOT_PATCH(ControllerBase, FindBestAction);
    // Taking the candidate out keeps one drawn attack from being used again in the next update.
    const UnitActionCA* attack = std::exchange(_mind.candidate, nullptr);
    Choice& choice = _mind.choice;
    choice = attack != nullptr ? Choice{.record = attack} : ChooseIdleAction();
    choice.point = _mind.targetPoint;
    // A ground aim applies to a normal attack only, which then gets no target unit. Any other
    // action keeps the usual target and point.
    if (_mind.isAimGround && choice.record->actionLevel == Enum_Unit::ActionLevel::NormalAttack) {
        choice.point.x_SN = _mind.groundX_SN;
    } else {
        choice.target = Target();
    }
    _mind.isNANoRange = false;
    _mind.isAimGround = false;
}

ControllerBase::Choice ControllerBase::ChooseIdleAction() const {
    const Unit& unit = GetOwner();
    const Unit* aimedAt = Target();
    const bool mustApproach = aimedAt != nullptr && !_mind.isNANoRange && !IsTargetInNARange(*aimedAt);
    if (mustApproach && !unit.buffSystem().Has(SpecialEffect::BanMove)) {
        return {.record = &unit.GetActionRecord(BaseAction::Move)};
    }
    const UnitAction* current = unit.currentAction;
    const bool isMoving = current != nullptr && current->ca().actionLevel == Enum_Unit::ActionLevel::Move;
    // Force is used to break off a walk; during any other action, standing is requested without
    // it.
    return {.record = &unit.GetActionRecord(BaseAction::Stand), .isForce = isMoving};
}

void ControllerBase::ExcuteAction() {
    HOT_PATCH(ControllerBase, ExcuteAction);
    // Cleared before ChangeAction runs, so a choice is carried out once. An action that is aimed
    // already takes precedence over a record.
    const Choice choice = std::exchange(_mind.choice, {});
    if (choice.action != nullptr) {
        GetOwner().ChangeAction(*choice.action, choice.action->isForceChange);
    } else if (choice.record != nullptr) {
        GetOwner().ChangeAction(*choice.record, choice.target, choice.point, choice.isForce);
    }
}

Unit* ControllerBase::Target() const { return _mind.target.Readable(); }

bool ControllerBase::IsTargetCanAim(const Unit& target) const {
    if (!target.isAlive) return false;
    // For an ally only its own immunity flag counts; being invisible or impossible to hit matters
    // for enemies alone.
    if (HitTestManager::IsAlly(GetOwner(), target)) return !target.isImmuneAlly;
    return !target.isImmuneEnemy && !target.isCantBeHit && !target.isInvisible;
}

bool ControllerBase::IsTargetInRange(const Unit& target, std::int64_t disSN) const {
    const HitRect& rect = target.hitRect;
    const std::int64_t x_SN = GetOwner().x_SN;
    // From x 0, a rectangle centred on 1000 with its left edge at 800 is 800 away: in range for
    // 801, but not for 800. Inside the rectangle the distance is zero or negative.
    return (rect.x_SN > x_SN ? rect.left_SN() - x_SN : x_SN - rect.right_SN()) < disSN;
}

Unit& ControllerBase::GetOwner() const {
    if (owner == nullptr) throw NullReferenceException(Format("The controller {0} has no owner", ca().DebugName()));
    return *owner;
}

const UnitActionCA& ControllerBase::GetNormalAttack(std::size_t index) const {
    return GetReferenced<UnitActionCA>(*Peers().actionFactory, ca().actionList[index].actionID.id, ca(), "actionList");
}

}  // namespace rail::battle
