/*
 * Drives a unit that plays by its controller record. The plan holds the one action to start next,
 * set by timed skills, energy skills, entrances or commands; while it is set, FindBestAction
 * offers it ahead of normal attacks, and AfterActionStop clears it. Skills run only once ShowUp
 * has gone through the entrance actions. After a shape shift a nested controller, owned by this
 * one, takes over updates and planned actions, while the outer one keeps track of the shift
 * itself.
 */
#include "battle/control/ai_controller.h"

#include <utility>

#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "records/ai_controller_ca.h"
#include "records/ai_energy_skill_fvo.h"
#include "records/ai_shape_shifting_fvo.h"
#include "records/ai_show_up_action_fvo.h"
#include "records/ai_skill_fvo.h"
#include "records/controller_action_fvo.h"
#include "records/unit_action_ca.h"

namespace rail::battle {

void AIController::InitParams() {
    HOT_PATCH(AIController, InitParams);
    ControllerBase::InitParams();
    _plan = {};
    _shape = nullptr;
    isVisible = !ca().isInvisibleBeforeShowUp;
    isMainController = false;
    shapeShiftState = ShapeShiftState::end;
    // Reads the plan's shape index, so it must follow the reset of the plan.
    HandleShapeShiftHpPercent();
    // Drawn once and then added to the start frame of every listed skill, in every loop.
    if (ca().isSkillDelay) _plan.skillListDelay = SRandom::ExtraRange(ca().minDelay, ca().maxDelay);
}

void AIController::RecyclePrivate() {
    HOT_PATCH(AIController, RecyclePrivate);
    ControllerBase::RecyclePrivate();
    _plan = {};
    // The pointer is cleared before the shape is recycled, so nothing that runs during Recycle can
    // still reach it through this controller.
    if (AIController* shape = std::exchange(_shape, nullptr)) shape->Recycle();
}

void AIController::Update() {
    HOT_PATCH(AIController, Update);
    // The shape does the fighting, but while the unit follows an order outside a fight, the outer
    // controller keeps updating.
    if (_shape != nullptr && !IsMarching()) return _shape->Update();
    ControllerBase::Update();
    if (_plan.isSkillStart) HandleSkill();
}

bool AIController::IsMarching() const {
    return currentOrder != ControllerOrder::Null && Peers().control->currentState != BattleControlManager::State::Fight;
}

void AIController::FindTarget() {
    HOT_PATCH(AIController, FindTarget);
    ControllerBase::FindTarget();
    if (Peers().control->currentState != BattleControlManager::State::Fight) return;

    Unit& unit = GetOwner();
    const UnitAction* planned = _plan.action.Get();
    if (planned != nullptr && planned == unit.currentAction) {
        _mind.target = _plan.target;  // a running skill keeps its target
    } else if (--_mind.searchCountdown <= 0) {
        // Between searches the old target stays. If the search finds nobody, the last target point
        // is kept as well.
        FindNearestTarget();
        if (const Unit* found = Target()) {
            _mind.targetPoint = {found->x_SN + found->xOffset_SN(), found->y_SN + found->yOffset_SN(), found->z_SN};
        }
    }
    unit.property().snapshot().target = _mind.target;
}

void AIController::InputAction() {
    HOT_PATCH(AIController, InputAction);
    const Unit* aimedAt = Target();
    if (_plan.action.Get() != nullptr || aimedAt == nullptr || _mind.attackCountdown > 0) return;
    Unit& unit = GetOwner();
    constexpr auto attackLevel = LevelOf(Enum_Unit::ActionLevel::NormalAttack);
    // A normal attack doesn't interrupt another one or an action of a higher level.
    if (unit.currentAction != nullptr && unit.currentAction->GetCurrentActionLevel() >= attackLevel) return;
    if (ca().actionList.empty() || unit.buffSystem().Has(SpecialEffect::BanNormalAttack)) return;
    if (!_mind.isNANoRange && !IsTargetInNARange(*aimedAt)) return;

    _mind.candidate = &GetNormalAttack(SafeMath::RandomIndex(ca().actionList.size()));
}

void AIController::FindBestAction() {
    HOT_PATCH(AIController, FindBestAction);
    UnitAction* planned = _plan.action.Get();
    if (planned == nullptr) return ControllerBase::FindBestAction();
    // Replaces the base class's choice altogether, so a planned action doesn't compete with normal
    // attacks.
    _mind.choice = {.action = planned};
}

void AIController::HandleSkill() {
    HOT_PATCH(AIController, HandleSkill);
    if (Target() == nullptr) return;
    // Comes before the pause and frame checks, so energy skills are cast even while the skill list
    // rests between loops.
    HandleEnergySkill();

    const RecordList<AISkillFVO>& skills = ca().skillList;
    if (skills.empty()) return;
    if (_plan.loopPause >= 1) {
        --_plan.loopPause;
        return;
    }
    const AISkillFVO& skill = skills[_plan.nextSkill];
    // Frames count from the start of the loop, not from the previous skill, and only while there
    // is a target. With activeFrame 30 and a delay of 5, the skill is tried on the 36th counted
    // update. A second skill with the same frame follows on the 37th, because one update handles
    // one skill.
    if (++_plan.skillFrame <= skill.activeFrame + _plan.skillListDelay) return;

    CastAtTarget(skill.actionId.id, skill.rangeSN);  // out of reach it is skipped for this loop
    if (++_plan.nextSkill < skills.size()) return;
    _plan.nextSkill = 0;
    _plan.skillFrame = 0;
    // With 60 here, the next 60 updates only count the pause down, and the one after them is frame
    // 1 of the new loop.
    _plan.loopPause = ca().skillLoopDelayFrame;
}

void AIController::HandleEnergySkill() {
    const RecordList<AIEnergySkillFVO>& skills = ca().energySkillList;
    if (!ca().isUseEnergy || skills.empty()) return;
    const Property& property = GetOwner().property();
    if (property.GetValueSN(Attribute::Energy) < property.GetMaxEnergySN()) return;

    const AIEnergySkillFVO& skill = skills[_plan.nextEnergySkill];
    UnitAction* action = CastAtTarget(skill.actionId.id, skill.rangeSN);
    if (action == nullptr) return;  // waits until the target is in reach
    action->isClearEnergy = skill.isClearEnergy;
    // Moves on only after a cast, and returns to the first skill after the last.
    _plan.nextEnergySkill = (_plan.nextEnergySkill + 1) % skills.size();
}

UnitAction& AIController::GetListedAction(std::int32_t actionId) {
    return *WithReference(ca(), "actionId", [&] { return &GetOwner().GetAction(actionId); });
}

// Returns null when the target is out of reach. A negative range reaches everything.
UnitAction* AIController::CastAtTarget(std::int32_t actionId, std::int64_t rangeSN) {
    if (rangeSN >= 0 && !IsTargetInRange(*Target(), rangeSN)) return nullptr;
    // A full energy bar sets a new skill in every update until one starts.
    UnitAction* displaced = _plan.action.Get();
    UnitAction& action = GetListedAction(actionId);
    SetAction(action, Target());
    action.SetIsSkill(true);
    // The replaced action never started, so nothing else would recycle it. One that the unit is
    // already running is left alone.
    if (displaced != nullptr && displaced != owner->currentAction) displaced->Recycle();
    return &action;
}

void AIController::SetAction(UnitAction& action, Unit* target, std::int64_t targetXSN, std::int64_t targetYSN,
                             std::int64_t targetZSN, const String& targetUniqueId) {
    HOT_PATCH(AIController, SetAction, action, target, targetXSN, targetYSN, targetZSN, targetUniqueId);
    if (_shape != nullptr) return _shape->SetAction(action, target, targetXSN, targetYSN, targetZSN, targetUniqueId);
    _plan.action = &action;
    _plan.target = target;
    // A target's own position takes precedence; the coordinates passed in count only without a
    // target.
    _mind.targetPoint = target != nullptr ? target->GetUnitOffsetPosition() : PointSN{targetXSN, targetYSN, targetZSN};
    action.SetOwner(owner);
    action.SetTarget(target, targetX_SN(), targetY_SN(), targetZ_SN(), targetUniqueId);
}

void AIController::SetAction(std::int32_t actionId, Unit* target, std::int64_t targetXSN, std::int64_t targetYSN,
                             std::int64_t targetZSN) {
    SetAction(GetOwner().GetAction(actionId), target, targetXSN, targetYSN, targetZSN);
}

void AIController::UpdateSetAction(UnitAction& sourceAction, UnitAction* targetAction) {
    HOT_PATCH(AIController, UpdateSetAction, sourceAction, targetAction);
    if (_shape != nullptr) return _shape->UpdateSetAction(sourceAction, targetAction);
    // A null replacement empties the plan. The new action takes over the owner and aim of the old
    // one even if the old one wasn't planned.
    if (_plan.action.Get() == &sourceAction) _plan.action = targetAction;
    if (targetAction == nullptr) return;
    targetAction->SetOwner(owner);
    targetAction->SetTarget(sourceAction.Target(), sourceAction.TargetX_SN(), sourceAction.TargetY_SN(),
                            sourceAction.TargetZ_SN());
}

UnitAction* AIController::setAction() const { return _shape != nullptr ? _shape->setAction() : _plan.action.Get(); }

void AIController::ExcuteCommand(std::int32_t index) {
    HOT_PATCH(AIController, ExcuteCommand, index);
    if (index < 0 || std::cmp_greater_equal(index, ca().commandList.size())) return;
    const std::int32_t actionId = ca().commandList[index].actionID.id;
    // Repeating a command whose action is still planned changes nothing, so the action isn't set
    // up afresh.
    if (setAction() != nullptr && setAction()->ca().id == actionId) return;
    SetAction(actionId, Target());
}

void AIController::AfterActionStop(UnitAction* action) {
    HOT_PATCH(AIController, AfterActionStop, action);
    if (GetOwner().isRecycled) return;
    // The planned action may belong to the shape, which has to clear its own plan before the steps
    // below can start something new.
    if (_shape != nullptr) _shape->AfterActionStop(action);
    if (action != nullptr && action == _plan.action.Get()) {
        _plan.action = {};
        FindNearestTarget();
    }
    // Shapes stop here: InitParams leaves their flag false, so the outer controller alone advances
    // entrances and shape shifts.
    if (!isMainController) return;
    if (action != nullptr && action->isShowUp) ShowUp();
    if (shapeShiftState == ShapeShiftState::start) ShapeShift();
}

void AIController::FightEnd() {
    HOT_PATCH(AIController, FightEnd);
    _plan.isSkillStart = false;
    // Lets the entrance actions play again from the first one.
    _plan.nextShowUp = 0;
    GetOwner().buffSystem().Dispel();
}

// Plans one entrance per call and returns true when none is left. With two entrances, the first
// call plans one, the stop of that action leads to the second, and the stop of the second leads to
// the call that ends the sequence.
bool AIController::ShowUp() {
    HOT_PATCH(AIController, ShowUp);
    isVisible = true;
    if (_shape != nullptr) {
        // A shape plays its own entrances. When they are over, the outer controller runs ShowUpEnd
        // too, which completes the shape shift.
        if (!_shape->ShowUp()) return false;
    } else if (UnitAction* entrance = NextEntrance()) {
        const Unit& unit = GetOwner();
        // An entrance has no target, so it aims at a point just in front of the unit, on the side
        // it faces.
        SetAction(*entrance, nullptr, unit.x_SN + Sign(unit.direction()) * justAhead_SN, 0, 0);
        return false;
    }
    ShowUpEnd();
    return true;
}

// A unit that joins a running fight shows up when it is made, and once more when it has got its place. It must not
// lose its first entrance action then.
UnitAction* AIController::NextEntrance() {
    UnitAction* set = _plan.action.Get();
    const bool isWaiting = set != nullptr && set->isShowUp && set != GetOwner().currentAction;
    // An index above 0 means that an entrance from the list has been handed out; it is returned
    // again instead of moving on to the next.
    if (isWaiting && _plan.nextShowUp > 0) return set;
    if (_plan.nextShowUp >= ca().showupSkillList.size()) return nullptr;

    UnitAction& next = GetListedAction(ca().showupSkillList[_plan.nextShowUp++].actionId.id);
    next.isShowUp = true;
    return &next;
}

void AIController::ShowUpEnd() {
    HOT_PATCH(AIController, ShowUpEnd);
    _plan.isSkillStart = true;
    if (shapeShiftState == ShapeShiftState::processing) ShapeShiftEnd();
}

void AIController::ShapeShift() {
    HOT_PATCH(AIController, ShapeShift);
    AIController* next = ProduceNextShape();
    // Advances even when no shape could be made, so a failing entry isn't tried again.
    ++_plan.nextShape;
    HandleShapeShiftHpPercent();
    if (next == nullptr) return ShapeShiftEnd();  // or the unit would stay invulnerable

    // The old shape is given up only once its successor exists.
    if (_shape != nullptr) _shape->Recycle();
    _shape = next;
    _shape->SetNormalAttackDis(normalAttackDistance_SN);
    _shape->SetOwner(owner);
    // Must be set before ShowUp. A shape without entrances reaches ShowUpEnd within that call, and
    // ShapeShiftEnd runs there only in this state.
    shapeShiftState = ShapeShiftState::processing;
    ShowUp();
}

AIController* AIController::ProduceNextShape() {
    if (_plan.nextShape >= ca().shapeShiftList.size()) return nullptr;
    try {
        const std::int32_t id = ca().shapeShiftList[_plan.nextShape].controllerID.id;
        return &ProduceReferenced<AIController>(*Peers().controllerFactory, id, ca(), "shapeShiftList");
    } catch (const Exception& error) {
        engine::Log::Error(error.Message());
        // A shape that can't be produced is logged and treated like the end of the list, so the
        // fight goes on with the current controller.
        return nullptr;
    }
}

void AIController::HandleShapeShiftHpPercent() {
    const RecordList<AIShapeShiftingFVO>& shapes = ca().shapeShiftList;
    // Holds the threshold of the next shape: with entries of 70 and 40 it is 70 at first, 40 after
    // one shift and 0 after two.
    shapeShiftHpPercentSN = _plan.nextShape < shapes.size() ? shapes[_plan.nextShape].hpPercentSN : 0;
}

}  // namespace rail::battle
