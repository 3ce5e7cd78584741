// Orders that act on the fight: costs, cooldowns, buffs, actions and the weather.

#include <algorithm>
#include <utility>

#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/cards/card_factory.h"
#include "battle/control/card_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/card_ca.h"
#include "records/order_add_cost_ca.h"
#include "records/order_add_team_buff_ca.h"
#include "records/order_excute_action_ca.h"
#include "records/order_skill_action_ca.h"
#include "records/order_weather_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_ca.h"
#include "records/unit_tag_fvo.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/order_base.h"

namespace rail::story {

using battle::CardController;
using battle::Peers;
using battle::Unit;

namespace {

// Orders reach only the two fighting sides; no unit has the mask 0.
std::int32_t MaskOfSide(Enum_Unit::Side side) {
    // Team1 gives 1 and Team2 gives 2. Another side gives 0, with which a lookup finds no unit, so
    // the order has no effect.
    return side == Enum_Unit::Side::Team1 ? 1 : side == Enum_Unit::Side::Team2 ? 2 : 0;
}

}  // namespace

// Like the other orders here it never calls `Await`, so `Start` ends it as soon as `OnStart`
// returns, without waiting for any effect in the fight.
class OrderAddCost : public ProductOf<OrderAddCostCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderAddCost, OnStart);
        Peers().control->AddCost(ca().cost_SN);
    }
};

class OrderAddTeamBuff : public ProductOf<OrderAddTeamBuffCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderAddTeamBuff, OnStart);
        battle::UnitList targets = Peers().units->GetUnitList(MaskOfSide(ca().team));  // a copy: the buff may kill
        // The targets are settled before the first buff is added, so what one buff changes can't
        // alter who gets the next.
        std::erase_if(targets, [&](const Unit* unit) {
            return !unit->TagFilter(ca().targetTagList, Enum_Buff::CheckTagType::Or);
        });
        for (Unit* unit : targets) unit->AddBuff(ca().buff.id);
    }
};

class OrderClearSkillCD : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderClearSkillCD, OnStart);
        // The mask 1 is what `MaskOfSide` gives for Team1. Units whose controller is null or plays
        // no cards fail the cast and are passed over.
        for (const Unit* unit : Peers().units->GetUnitList(1)) {
            if (auto* controller = dynamic_cast<CardController*>(unit->controller)) controller->ClearSkillCD();
        }
    }
};

class OrderFullLeaderPower : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderFullLeaderPower, OnStart);
        Peers().control->OrderFullLeaderProgress();
    }
};

class OrderBeFullOfDiscardBtn : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderBeFullOfDiscardBtn, OnStart);
        // Without a team `PlayerTeam` throws, and `Start` logs that and ends the order.
        PlayerTeam().BeFullOfDiscardInterval();
    }
};

// The scripts that prompt before a discard read the flag.
class OrderForceHideDiscardTip : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderForceHideDiscardTip, OnStart);
        Peers().control->SetDiscardTip(true);
    }
};

// The first unit of that record performs an action at its current target.
class OrderExcuteAction : public ProductOf<OrderExcuteActionCA, OrderBase> {
    // The target is read from the controller when the order starts. The order only hands the
    // action over and ends; it doesn't wait until the action has been performed.
    void OnStart() override {
        HOT_PATCH(OrderExcuteAction, OnStart);
        Unit* unit = Peers().units->GetUnit(MaskOfSide(ca().side), ca().unitId.id);
        if (unit == nullptr || unit->controller == nullptr) return LogSkipped("its unit is not on that side");
        unit->controller->SetAction(unit->GetAction(ca().actionId.id), unit->controller->Target(), 0, 0, 0, "");
    }
};

// A player character performs a skill as if its card had been played.
class OrderSkillAction : public ProductOf<OrderSkillActionCA, OrderBase> {
    // Finds the unit, checks the level and the controller, prepares the unit's action and only
    // then hands it to the controller. The checks come first so that a skipped order leaves the
    // action unchanged.
    void OnStart() override {
        HOT_PATCH(OrderSkillAction, OnStart);
        Unit* unit = FindPlayer();
        if (unit == nullptr) return LogSkipped("its unit is no player character on that side");
        const SkillActiveCA& skill = battle::CardFactory::GetActiveSkill(ca().skillId.id);
        // The level may equal the number of entries: with three of them level 3 passes and level 4
        // is skipped. `std::cmp_greater` compares by value even if one side is signed and the
        // other unsigned.
        if (std::cmp_greater(ca().skillLv, skill.skillParamList.size()))
            return LogSkipped("the skill has no such level");

        CardController* controller = CardController::Of(*unit);
        if (controller == nullptr) return LogSkipped("its unit plays no cards");
        // The record names only the skill. The action is found through the skill's card, whose
        // `actionId` selects it on this unit.
        battle::UnitAction& action = unit->GetAction(skill.cardID.RequireCA<CardCA>().actionId.id);
        action.SetIsSkill(true);
        // The action gets the unit's own parameters for this skill, looked up by the skill's id.
        // This and the skill mark have to be in place before `SetAction` receives the action.
        action.actionData->AddSkillParamSN(unit->property().GetSkillParam(skill.id));
        // Read once, so that the pointer and the unique id below refer to the same unit. Without a
        // target the id is empty, while the point is still taken from the controller's
        // coordinates, with 0 as its height.
        Unit* target = controller->Target();
        controller->SetAction({.action = &action,
                               .skillCA = &skill,
                               .skillLevel = ca().skillLv,
                               .target = target,
                               .targetPoint = {controller->targetX_SN(), 0, controller->targetZ_SN()},
                               .targetUniqueId = target == nullptr ? String("") : target->uniqueId()});
    }

    // Takes the first unit in the list's order that is a player character and has the record's id,
    // so another kind of unit with the same id is passed over. A side other than the two teams
    // gives an empty list and therefore null.
    Unit* FindPlayer() const {
        const battle::UnitList& units = Peers().units->GetUnitList(MaskOfSide(ca().side));
        const auto found = std::ranges::find_if(
            units, [&](Unit* unit) { return unit->AsPlayer() != nullptr && unit->ca().id == ca().unitId.id; });
        return found == units.end() ? nullptr : *found;
    }
};

class OrderWeather : public ProductOf<OrderWeatherCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderWeather, OnStart);
        Peers().weather->Setlevel(ca().level, 0);
    }
};

// A new order class of this file has to be added to this list, or it isn't registered with the
// others.
void DescribeUnitOrders(ClassRegistry& classes) {
    AddProducts<OrderAddCost, OrderAddTeamBuff, OrderClearSkillCD, OrderFullLeaderPower, OrderBeFullOfDiscardBtn,
                OrderForceHideDiscardTip, OrderExcuteAction, OrderSkillAction, OrderWeather>(classes);
}

}  // namespace rail::story
