/*
 * Describes the unit controllers to a class registry: their enumerations, fields, properties and
 * methods, each under a text name. The classes are added from the base down, and each names its
 * base, so a derived entry lists little beyond what it adds. Members that callers may read but not
 * set are registered as read-only fields or as properties over getters. Where a C++ signature
 * doesn't suit, a free function that takes the controller first stands in for the method.
 */
#include "battle/control/control_classes.h"

#include "base/registry/class_builder.h"
#include "battle/actions/unit_action.h"
#include "battle/control/card_controller.h"
#include "battle/units/unit.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "records/skill_base_ca.h"

namespace rail::battle {

namespace {

// Takes the parts of a request as separate arguments and packs them into one
// ControllerActionListVO. The unnamed flag is accepted but has no effect: the place in the queue
// follows from excuteFrame alone.
void QueueForScripts(CardController& self, UnitAction& action, const SkillBaseCA* skillCA, std::int32_t skillLv,
                     Unit* target, std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN,
                     const String& targetUniqueId, bool /*isAddFirst*/, std::int32_t excuteFrame) {
    // The braces fill the struct by position, so these values must keep the order of its members.
    // A new member in the middle of the struct would shift those after it.
    self.SetAction({&action, skillCA, skillLv, target, {targetXSN, targetYSN, targetZSN}, targetUniqueId, excuteFrame});
}

// Kept apart from the controllers derived from it, and called before they are added.
void DescribeControllerBase(ClassRegistry& classes) {
    using enum ControllerOrder;
    // The text names are separate from the enumerators, so renaming one in C++ leaves the name in
    // the registry as it was.
    classes.AddEnumeration<ControllerOrder>("ControllerBase.Order",
                                            {{"Null", Null}, {"MoveTo", MoveTo}, {"Stay", Stay}, {"Victory", Victory}});
    // The values given with SetOrder match the defaults in its declaration, 0 and 1. A member
    // pointer carries no default arguments, so the two places must be changed together.
    classes.Add<ControllerBase, Product>("ControllerBase")
        .ReadOnlyField("owner", &ControllerBase::owner)
        .ReadOnlyField("currentOrder", &ControllerBase::currentOrder)
        .ReadOnlyField("currentOrderParam1_SN", &ControllerBase::currentOrderParam1_SN)
        .ReadOnlyField("currentOrderParam2_SN", &ControllerBase::currentOrderParam2_SN)
        .ReadOnlyField("isOrderDirRight", &ControllerBase::isOrderDirRight)
        .ReadOnlyField("isArriveOrderDest", &ControllerBase::isArriveOrderDest)
        .Field("normalAttackDistance_SN", &ControllerBase::normalAttackDistance_SN)
        .Field("teamDis_SN", &ControllerBase::teamDis_SN)
        .Property("Target", &ControllerBase::Target)
        .Property("targetX_SN", &ControllerBase::targetX_SN)
        .Property("targetY_SN", &ControllerBase::targetY_SN)
        .Property("targetZ_SN", &ControllerBase::targetZ_SN)
        .Method("SetOwner", &ControllerBase::SetOwner)
        .Method("SetOrder", &ControllerBase::SetOrder, {0, 1})
        .Method("SetTargetPosition", &ControllerBase::SetTargetPosition)
        .Method("SetNormalAttackDis", &ControllerBase::SetNormalAttackDis)
        .Method("SetTeamDisSN", &ControllerBase::SetTeamDisSN)
        .Method("SetNormalAttackInterval", &ControllerBase::SetNormalAttackInterval)
        .Method("ResetNormalAttack", &ControllerBase::ResetNormalAttack)
        .Method("AimTarget", &ControllerBase::AimTarget)
        .Method("AimGround", &ControllerBase::AimGround)
        .Method("Update", &ControllerBase::Update)
        .Method("OrderHandler", &ControllerBase::OrderHandler)
        .Method("FindTarget", &ControllerBase::FindTarget)
        .Method("FindNearestTarget", &ControllerBase::FindNearestTarget)
        .Method("InputAction", &ControllerBase::InputAction)
        .Method("FindBestAction", &ControllerBase::FindBestAction)
        .Method("ExcuteAction", &ControllerBase::ExcuteAction)
        .Method("IsTargetCanAim", &ControllerBase::IsTargetCanAim)
        .Method("IsTargetInRange", &ControllerBase::IsTargetInRange)
        .Method("IsTargetInNARange", &ControllerBase::IsTargetInNARange);
}

}  // namespace

// The aliases WithAction and WithId spell out the two signatures of AIController::SetAction. The
// bare address of an overloaded method is ambiguous, and the casts below pick one by its exact
// type, so a changed parameter in the header has to be changed here too.
void DescribeBattleControl(ClassRegistry& classes) {
    using Shift = AIController::ShapeShiftState;
    using WithAction =
        void (AIController::*)(UnitAction&, Unit*, std::int64_t, std::int64_t, std::int64_t, const String&);
    using WithId = void (AIController::*)(std::int32_t, Unit*, std::int64_t, std::int64_t, std::int64_t);
    classes.Include(DescribeData);
    DescribeControllerBase(classes);
    classes.AddEnumeration<Shift>("AIController.ShapeShiftState",
                                  {{"start", Shift::start}, {"processing", Shift::processing}, {"end", Shift::end}});
    // SetAction is added twice under one name, once for an action and once for an id. Of its C++
    // defaults only the empty targetUniqueId is repeated here, not the zero coordinates.
    classes.Add<AIController, ControllerBase>("AIController")
        .Field("isVisible", &AIController::isVisible)
        .ReadOnlyField("isMainController", &AIController::isMainController)
        .ReadOnlyField("shapeShiftHpPercentSN", &AIController::shapeShiftHpPercentSN)
        .ReadOnlyField("shapeShiftState", &AIController::shapeShiftState)
        .Property("setAction", &AIController::setAction)
        .Method("SetAction", static_cast<WithAction>(&AIController::SetAction), {""})
        .Method("SetAction", static_cast<WithId>(&AIController::SetAction))
        .Method("UpdateSetAction", &AIController::UpdateSetAction)
        .Method("HandleSkill", &AIController::HandleSkill)
        .Method("ExcuteCommand", &AIController::ExcuteCommand)
        .Method("AfterActionStop", &AIController::AfterActionStop)
        .Method("FightEnd", &AIController::FightEnd)
        .Method("ShowUp", &AIController::ShowUp)
        .Method("ShowUpEnd", &AIController::ShowUpEnd)
        .Method("ShapShiftStart", &AIController::ShapShiftStart)
        .Method("ShapeShift", &AIController::ShapeShift)
        .Method("ShapeShiftEnd", &AIController::ShapeShiftEnd)
        .Method("HandleShapeShiftHpPercent", &AIController::HandleShapeShiftHpPercent);
    // BossController has no members of its own to list, so it needs no chain of fields and
    // methods.
    AddProducts<BossController>(classes);
    // SetAction has three forms here. The first goes through the queue; the two of the base are
    // listed again and set the pending action directly, past any waiting request.
    classes.Add<CardController, AIController>("CardController")
        .Property("CardCDFrame", &CardController::CardCDFrame)
        .Property("CardCDFrameTotal", &CardController::CardCDFrameTotal)
        .Method("SetAction", &QueueForScripts)
        .Method("SetAction", static_cast<WithAction>(&AIController::SetAction), {""})
        .Method("SetAction", static_cast<WithId>(&AIController::SetAction))
        .Method("ExcuteNextAction", &CardController::ExcuteNextAction)
        .Method("ClearSkillCD", &CardController::ClearSkillCD)
        .Method("GetCDPercent", &CardController::GetCDPercent)
        .Method("IsCardCDing", &CardController::IsCardCDing);
}

}  // namespace rail::battle
