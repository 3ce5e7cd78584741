// The buffs that decide what a unit does: its skills, actions, orders and bullets.

#include <utility>

#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/actions/frame_event.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/buffs/units/unit_state_buff.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/cards/card_factory.h"
#include "battle/control/card_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/ai_controller_ca.h"
#include "records/buff_active_number_of_suspend_bullet_ca.h"
#include "records/buff_adjust_bullet_ca.h"
#include "records/buff_change_action_ca.h"
#include "records/buff_change_controller_ca.h"
#include "records/buff_command_ca.h"
#include "records/buff_command_target_ca.h"
#include "records/buff_exchange_action_vo.h"
#include "records/buff_exchange_target_action_ca.h"
#include "records/buff_normal_attack_add_hit_buff_ca.h"
#include "records/buff_use_skill_ca.h"
#include "records/buff_with_frame_event_ca.h"
#include "records/buff_with_frame_event_fvo.h"
#include "records/card_ca.h"
#include "records/player_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_card_fvo.h"

namespace rail::battle {

// Makes a character use one of its three skills, without a card or its cost.
class BuffUseSkill : public InstantBuff<BuffUseSkillCA> {
    // The carrier must be a player character, but the controller is taken from the buff's owner,
    // since that is who queues the action. If either is missing or of another kind, nothing is
    // queued and the buff still returns branch::all.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffUseSkill, OnStart, target);
        BuffBase::OnStart(target);
        Player* hero = target.AsUnit() == nullptr ? nullptr : target.AsUnit()->AsPlayer();
        auto* controller = dynamic_cast<CardController*>(owner() == nullptr ? nullptr : owner()->controller);
        if (hero != nullptr && controller != nullptr) Queue(*hero, *controller);
        return branch::all;
    }

    // Follows the chain from the chosen slot to the skill, to its card and to the card's action.
    // Then it prepares that action and hands it to the controller, which decides when to run it.
    void Queue(Player& hero, CardController& controller) {
        const std::size_t index = SkillIndexOf(ca().skillSelect);
        // A slot beyond the character's list gives -1, which finds no skill and so ends in the
        // report below instead of reading past the list.
        const std::int32_t skillId = index < hero.ca().skillList.size() ? hero.ca().skillList[index].skillId.id : -1;
        const auto* skill = FindCA<SkillActiveCA>(*Peers().skillFactory, skillId);
        const auto* card = skill == nullptr ? nullptr : FindCA<CardCA>(*Peers().cardFactory, skill->cardID.id);
        // One test covers each broken link of the chain, because a missing skill also leaves the
        // card null. The message counts slots from 1, so index 1 is reported as skill 2.
        if (card == nullptr || !HasRow(*Peers().actionFactory, card->actionId.id)) {
            return ReportMistake(Format("{0} has no skill {1} with an action", hero.ca().DebugName(), index + 1));
        }

        UnitAction& cast = hero.GetAction(card->actionId.id);
        // If the snapshot has action data, the skill's parameters are written there and so become
        // visible to the rest of that action. Otherwise the new action's own data is used.
        ActionData& values = snapshot().actionData() != nullptr ? *snapshot().actionData() : *cast.actionData;
        values.SetSkillParamSN(hero.property().GetSkillParam(skillId));
        // Hands the custom values over to the new action, so that its buffs can read numbers
        // stored earlier under a tag. It has to follow the line above, which fills in the skill's
        // parameters.
        cast.actionData->CloneCustomPropertyDic(values.customPropertyDic());
        if (ca().buffId.id >= 1) cast.startBuffs.push_back({.buffId = ca().buffId.id, .level = 1});
        cast.SetIsSkill(true);

        const Snapshot& aim = snapshot();
        // At battle frame 500 with a delay of 10 the action is due at frame 510. With isFirstUse
        // the frame is -1 instead, and no delay is added.
        const std::int32_t usualFrame = Peers().control->GetBattleFrame() + Peers().setting->cardActionDelay;
        // The single target of the snapshot has priority, and the first of its target list is used
        // only if that one cannot be read. The point is passed in either case. The skill level is
        // looked up by slot number from 1, hence the added 1.
        controller.SetAction(
            {.action = &cast,
             .skillCA = skill,
             .skillLevel = hero.property().GetSkillLv(static_cast<std::int32_t>(index) + 1),
             .target = aim.target.Readable() == nullptr && !aim.targetList.empty() ? aim.targetList[0] : aim.target,
             .targetPoint = {aim.targetX_SN, aim.targetY_SN, aim.targetZ_SN},
             .excuteFrame = ca().isFirstUse ? -1 : usualFrame});
    }
};

// Fires frame events as an action of the caster would.
class BuffWithFrameEvent : public InstantBuff<BuffWithFrameEventCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffWithFrameEvent, OnStart, target);
        BuffBase::OnStart(target);
        if (ca().frameEventList.empty()) return branch::all;
        // Read once before the loop, so each event starts from the same point even if an earlier
        // one moves the carrier.
        const PointSN carrier = target.AsUnit() == nullptr ? PointSN() : target.AsUnit()->GetUnitOffsetPosition();
        for (const BuffWithFrameEventFVO& item : ca().frameEventList) {
            // PointOf needs the owner's direction and Fire makes the owner the source of the
            // event, so nothing fires without one.
            if (owner() != nullptr) Fire(item, PointOf(item, carrier));
        }
        return branch::all;
    }

    // Picks one of three origins: the carrier, the card's view position or the buff's own
    // position. The carrier wins if both flags are set, but falls back to the others if it is no
    // unit.
    PointSN PointOf(const BuffWithFrameEventFVO& item, PointSN carrier) const {
        if (item.isUseTargetPosition && targetUnit() != nullptr) {
            // Only this branch mirrors the horizontal offset by the way the owner faces. With the
            // carrier at 1000 and an offset of 200, an owner with a negative direction gives 800.
            return {carrier.x_SN + item.x_SN * Sign(owner()->direction()), carrier.y_SN + item.y_SN, carrier.z_SN};
        }
        PointSN base = positionSN;
        if (item.isUseCardViewPosition) {
            const ActionData* data = snapshot().actionData();
            // Without action data the origin is the zero point, and the offsets alone make up the
            // place.
            base = data == nullptr ? PointSN() : PointSN::FromVector3({data->cardViewPos.x, data->cardViewPos.y, 0});
        }
        return {base.x_SN + item.x_SN, base.y_SN + item.y_SN, base.z_SN};
    }

    void Fire(const BuffWithFrameEventFVO& item, PointSN at) {
        FactoryBase& factory = *Peers().frameEventFactory;
        const std::int32_t id = item.frameEventId.id;
        // The row is checked before producing, so an unknown id ends in a report and not in a
        // failed production.
        FrameEventBase* event = HasRow(factory, id) ? factory.Produce<FrameEventBase>(id) : nullptr;
        if (event == nullptr) return ReportMistake(Format("there is no frame event {0}", id));
        // The event is set up completely before its first run, since each run below uses the same
        // object.
        event->SetParams(item.wHalf_SN, item.hHalf_SN);
        event->owner = owner();
        event->action = action;
        event->isSkill = isSkill;
        // Changes the snapshot that the whole action shares and is not set back here. It comes
        // before the count is worked out and before the events receive the snapshot.
        snapshot().isNotSaveValue = false;
        const std::int32_t times = SafeMath::SafeNumberToInt(
            Formula::GetValueSNBySource(item.timesSource, item.customDataTag, item.excuteTimes, snapshot()));
        // A count of zero or less runs nothing. An event can recycle this very buff, and then the
        // loop must stop before it reads the snapshot again. The event itself is recycled either
        // way.
        for (std::int32_t i = 0; i < times && !isRecycled; ++i) event->Excute(&snapshot(), at.x_SN, at.y_SN, at.z_SN);
        event->Recycle();
    }
};

// Sends a unit somewhere. The unit dispels it on arriving; however it ends, it then gives its record's buff.
class BuffCommand : public UnitStateBuff<LastingBuff<BuffCommandCA, SpecialEffect::MoveCommand>> {
    void Enter(Unit& unit) override {
        HOT_PATCH_UPPER(BuffCommand, Enter, unit);
        // Goal asks the controller for its target, so this check must come first.
        if (unit.controller == nullptr) return;
        const PointSN goal = Goal(unit);
        // Units that do not fly are sent to height 0, whatever height Goal worked out.
        unit.controller->SetOrder(ControllerOrder::MoveTo, goal.x_SN, unit.ca().isFly ? goal.y_SN : 0);
    }

    void Leave(Unit& unit) override {
        HOT_PATCH_UPPER(BuffCommand, Leave, unit);
        // Does not ask whether Enter gave an order, so a unit without a controller gets the buff
        // too.
        Apply(ca().buffId, &unit);
    }

    // The first base that applies wins: the centre of the fighting area, the unit itself, then its
    // controller's target. With the centre at 5000 and an offset of -300 the goal is 4700. Around
    // the centre the height is the offset alone. Without any base the unit's own place is returned
    // and the offsets are ignored.
    PointSN Goal(const Unit& unit) const {
        const std::int64_t x_SN = CustomOr(ca().customDataTag, ca().offsetXSN);
        const std::int64_t y_SN = CustomOr(ca().yTag, ca().offsetYSN);
        if (ca().isBasedOnBattleAreaCenter) return {Peers().levels->GetFightAreaCenterX_SN() + x_SN, y_SN};
        if (ca().isBasedOnSelf) return {unit.x_SN + x_SN, unit.flyY_SN + y_SN};
        if (const Unit* aim = unit.controller->Target()) return {aim->x_SN + x_SN, aim->y_SN + y_SN};
        return {unit.x_SN, unit.flyY_SN};
    }

    // A tag takes the place of the record's fixed offset and is not added to it.
    std::int64_t CustomOr(const String& tag, std::int64_t fallback_SN) const {
        return tag.IsNullOrEmpty() ? fallback_SN : snapshot().CustomValueSN(tag);
    }
};

// The base of the instant kinds that need a unit with a controller.
class BuffOnController : public BuffBase {
    // Final, so that derived kinds supply only Act. They may rely on both references, because Act
    // is not called without a unit and its controller.
    std::int32_t OnStart(BuffCarrier& target) final {
        HOT_PATCH_UPPER_KINDS(BuffOnController, OnStart, target);
        BuffBase::OnStart(target);
        if (Unit* unit = targetUnit(); unit != nullptr && unit->controller != nullptr) Act(*unit, *unit->controller);
        return branch::all;
    }
    virtual void Act(Unit& unit, AIController& controller) = 0;
};

class BuffCommandTarget : public InstantBuff<BuffCommandTargetCA, BuffOnController> {
    void Act(Unit&, AIController& controller) override { controller.ExcuteCommand(ca().commandIndex); }
};

class BuffChangeController : public InstantBuff<BuffChangeControllerCA, BuffOnController> {
    void Act(Unit& unit, AIController&) override {
        const std::int32_t id = ca().controllerId.id;
        // Checked before the switch, so that an unknown id leaves the unit with the controller
        // that it has.
        if (FindCA<AIControllerCA>(*Peers().controllerFactory, id) == nullptr) {
            return ReportMistake(Format("there is no controller {0}", id));
        }
        unit.SetController(id);
    }
};

// The new action keeps the aim and the card values of the one that it replaces.
class BuffChangeAction : public InstantBuff<BuffChangeActionCA, BuffOnController> {
    void Act(Unit& unit, AIController& controller) override {
        // Base actions are chosen by type and not by id, so the id in the record is not checked
        // for them.
        if (!ca().isBaseAction && !HasRow(*Peers().actionFactory, ca().ActionId.id)) {
            return ReportMistake(Format("there is no action {0}", ca().ActionId.id));
        }
        // Tables that name "Attacked" have always got the stand action.
        const BaseAction base =
            ca().actionType == BaseAction::Attacked ? BaseAction::Stand : BaseAction(ca().actionType);
        UnitAction& next = ca().isBaseAction ? unit.GetAction(base) : unit.GetAction(ca().ActionId.id);
        // The action is prepared first and handed over afterwards, so that the controller receives
        // it with its force flag, skill level and parameters in place.
        next.isForceChange = ca().isForceChange;
        TakeSkill(next);
        if (isSkill) next.SetIsSkill(true);
        // Target and point are read back from the controller, which is how the aim survives the
        // change.
        controller.SetAction(next, controller.Target(), controller.targetX_SN(), controller.targetY_SN(),
                             controller.targetZ_SN());

        const UnitAction* current = unit.currentAction;
        // A unit that is doing nothing has no card values or direction to pass on, and the new
        // action keeps its own.
        if (current == nullptr) return;
        next.isLeaderCard = current->isLeaderCard;
        next.CopyCardProperty(*current);
        next.TakeDirection(*current);
    }

    // Uses the skill recorded in the snapshot. If there is none, as for a buff that no skill set
    // off, the action stays as it is.
    void TakeSkill(UnitAction& next) const {
        const auto* skill = FindCA<SkillBaseCA>(*Peers().skillFactory, snapshot().skillId());
        if (skill == nullptr) return;
        next.SetSkillLv(skill, snapshot().skillLv());
        // The parameters are those of the buff's owner and not of the unit that changes its
        // action. Without an owner only the level is set.
        if (owner() != nullptr) next.actionData->AddSkillParamSN(owner()->property().GetSkillParam(skill->id));
    }
};

class BuffActiveNumberOfSuspendBullet : public InstantBuff<BuffActiveNumberOfSuspendBulletCA, BuffOnController> {
    void Act(Unit& unit, AIController&) override {
        const std::int32_t number = ca().controllerIndex;  // from 1
        // With three controllers, 1 to 3 are valid and 3 means index 2; 0 and 4 do nothing. The
        // comparison by cmp_greater keeps the signed number from being converted to unsigned.
        if (number < 1 || std::cmp_greater(number, unit.bulletControllerList.size())) return;
        unit.bulletControllerList[static_cast<std::size_t>(number - 1)]->ActiveNumberOfBullet(ca().num);
    }
};

// Asked by their carrier

class BuffExchangeTargetAction : public LastingBuff<BuffExchangeTargetActionCA, SpecialEffect::ExchangeAction> {
    // The first entry that names the action and has an existing replacement wins. One with a
    // missing replacement is reported and the search goes on, so a later entry for the same action
    // can still apply. Null means that the list offers no replacement.
    const BuffExchangeActionVO* Judge(std::int32_t actionId) const override {
        for (const BuffExchangeActionVO& item : ca().changeActionList) {
            if (item.sourceActionID.id != actionId) continue;
            if (HasRow(*Peers().actionFactory, item.targetActionID.id)) return &item;
            ReportMistake(Format("there is no action {0}", item.targetActionID.id));
        }
        return nullptr;
    }
};

class BuffAdjustBullet : public LastingBuff<BuffAdjustBulletCA, SpecialEffect::AdjustBullet> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffAdjustBullet, CountSkillParam);
        // The base runs first, and the two adjustments are then worked out from the tag or the
        // fixed number of the record.
        BuffSustain::CountSkillParam();
        adjustSpeedSN = ParamOr(ca().speedSkillParamTag, ca().speedSkillParamSN);
        adjustDuration_SN = ParamOr(ca().durationSkillParamTag, ca().durationSkillParamSN);
    }

    // An id below 1 in the record stands for every bullet.
    bool Compare(std::int32_t bulletId) const override { return ca().bulletId.id < 1 || ca().bulletId.id == bulletId; }
};

// Has no behaviour of its own: it only puts the effect and its record on the carrier while it
// lasts.
class BuffNormalAttackAddHitBuff
    : public LastingBuff<BuffNormalAttackAddHitBuffCA, SpecialEffect::NormalAttackAddHitBuff> {};

void DescribeActionBuffs(ClassRegistry& classes) {
    // BuffOnController is listed ahead of the four kinds built on it, although it is abstract and
    // is never produced itself.
    AddProducts<BuffUseSkill, BuffWithFrameEvent, BuffCommand, BuffOnController, BuffCommandTarget,
                BuffChangeController, BuffChangeAction, BuffActiveNumberOfSuspendBullet, BuffExchangeTargetAction,
                BuffAdjustBullet, BuffNormalAttackAddHitBuff>(classes);
}

}  // namespace rail::battle
