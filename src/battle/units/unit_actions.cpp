// How a unit decides between the action that it plays and one that is asked of it, and starts the winner.

#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/cards/card.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "battle/units/unit.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "records/ai_controller_ca.h"
#include "records/buff_exchange_action_vo.h"
#include "records/buff_normal_attack_add_hit_buff_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Creates actions, weighs each request against the action in progress and carries out the change.
// A request names a base action, an action record or a ready action, and the accepted ones meet in
// `ChangeAction(UnitAction&)`, which ends the current action, rolls for a critical hit, swaps in
// replacements and hands the result to `StartAction`. `currentAction` is the state they share; it
// is set before the start buffs run, because such a buff can change the action again. Card
// properties are added to an action before it starts, or before it is stopped as refused, and
// removed once it has started.
constexpr std::int32_t moveLevel = LevelOf(Enum_Unit::ActionLevel::Move);
constexpr std::int32_t normalAttackLevel = LevelOf(Enum_Unit::ActionLevel::NormalAttack);
constexpr std::int32_t normalSkillLevel = LevelOf(Enum_Unit::ActionLevel::NormalSkill);

// Its id is below 1 when the record has none.
const FactoryOrder& BaseActionOf(const UnitCA& record, BaseAction baseAction) {
    // Standing leaves the switch and gets the stand action at the end. A knock-up falls back on
    // the stun action: with a knock-up id of 0 and a stun id of 12 the result is 12. If the stun
    // id is 0 too, `GetActionRecord` goes on to the stand action.
    switch (baseAction) {
        case BaseAction::Stand: break;
        case BaseAction::Move: return record.actionMoveID;
        case BaseAction::Attacked: return record.actionAttackedID;
        case BaseAction::Stun: return record.actionStunID;
        case BaseAction::Dead: return record.actionDeadID;
        case BaseAction::AttackedBack: return record.actionAttackedBackID;
        case BaseAction::KnockUp: return record.actionKnockUpID.id > 0 ? record.actionKnockUpID : record.actionStunID;
        case BaseAction::Victory: return record.actionVictoryID;
    }
    return record.actionStandID;
}

}  // namespace

UnitAction& Unit::GetAction(BaseAction baseAction) { return GetAction(GetActionRecord(baseAction).id); }

const UnitActionCA& Unit::GetActionRecord(BaseAction baseAction) const {
    // A polymorphed unit takes its base actions from the creature's record, so the same request
    // gives another action while the form lasts.
    const UnitCA& record = FormCA();
    const FactoryOrder& own = BaseActionOf(record, baseAction);
    const FactoryOrder& action = own.id > 0 ? own : record.actionStandID;
    // The stand action is the last resort, so its absence matters only when the wanted action is
    // missing or is the stand action itself.
    if (action.id < 1) throw MissingKeyException(Format("{0}: actionStandID is not set", record.DebugName()));
    return action.RequireCA<UnitActionCA>();
}

UnitAction& Unit::GetAction(std::int32_t id) {
    HOT_PATCH(Unit, GetAction, id);
    RequireBattle(ca());
    UnitAction* action = Peers().actionFactory->Produce<UnitAction>(id);
    if (action == nullptr) throw MissingKeyException(Format("{0}: {1} is no action", ca().DebugName(), id));
    // The flag comes from the action's level, so an action of that level counts as a normal attack
    // whichever way it was asked for.
    action->isNormalAttack = action->actionLevel() == normalAttackLevel;
    action->SetOwner(this);
    return *action;
}

bool Unit::ChangeAction(BaseAction baseAction, bool isForce) {
    HOT_PATCH(Unit, ChangeAction, baseAction, isForce);
    if (isRecycled) return false;
    UnitAction& action = GetAction(baseAction);
    // Base actions have no target unit. They aim at a point ahead in the direction that the unit
    // faces, so starting one doesn't turn it round.
    action.SetTarget(nullptr, x_SN + Sign(direction()) * SafeMath::safeNumberTime, y_SN, z_SN);
    return ChangeAction(action, isForce);
}

bool Unit::ChangeAction(UnitAction& action, bool isForce) {
    HOT_PATCH(Unit, ChangeAction, action, isForce);
    // Asking for the action that is already running changes nothing. Without this test a forced
    // request would stop the very object that it is about to start.
    if (&action == currentAction || isRecycled || action.isRecycled) return false;
    if (!isForce && !WinsOverCurrent(action.actionLevel())) {
        RedirectMove(action.actionLevel(), action.Target(),
                     {action.TargetX_SN(), action.TargetY_SN(), action.TargetZ_SN()});
        // The controller still holds its pending action and may ask again, so that one must not be
        // stopped here.
        if (&action != controller->setAction()) Refuse(action);
        return false;
    }
    // The ban holds for forced requests too. It is tested before the current action ends, so a
    // banned skill doesn't interrupt anything.
    if (action.actionLevel() == normalSkillLevel && _buffSystem->Has(SpecialEffect::BanSkill)) {
        Refuse(action);
        return false;
    }

    // From here on the request is accepted. The old action has to end first, because its offset is
    // added to the unit's position and its bound buffs go before the property is read for the
    // critical roll.
    EndCurrentAction(action);
    action.AddCardProperty();
    // Every action rolls, standing and dying too: the order of draws is part of every replay.
    const bool isCrit = Formula::IsCrit(_property.GetValueSN(Attribute::Cri));
    // The critical swap comes first, so an exchange buff judges the id of the critical action, not
    // that of the plain attack.
    StartAction(SwapForExchanged(isCrit ? SwapForCritical(action) : action), isCrit);
    return true;
}

bool Unit::ChangeAction(const UnitActionCA& record, Unit* target, PointSN point, bool isForce) {
    HOT_PATCH(Unit, ChangeAction, record, target, point, isForce);
    if (isRecycled) return false;
    // Only the level is weighed here. A ban on skills is tested in the call below, so an action
    // created here can still be refused.
    if (isForce || WinsOverCurrent(record.actionLevelInt)) {
        UnitAction& action = GetAction(record.id);
        action.SetTarget(target, point.x_SN, point.y_SN, point.z_SN);
        return ChangeAction(action, isForce);
    }
    // The side effects of aiming the action and stopping it again, without creating it. Aiming fixes the target's
    // position for this step.
    RedirectMove(record.actionLevelInt, target, target != nullptr ? target->GetUnitOffsetPosition() : point);
    _property.handleSnapshot();
    controller->AfterActionStop(nullptr);
    return false;
}

bool Unit::WinsOverCurrent(std::int32_t level) const {
    // False therefore means that there is a current action, which `RedirectMove` relies on.
    if (currentAction == nullptr) return true;
    const std::int32_t currentLevel = currentAction->GetCurrentActionLevel();
    // An equal level wins only during the back shake. Against a current level of 3, a request of
    // level 4 gets through at any time, one of level 3 only in the back shake, and one of level 2
    // never.
    return level > currentLevel || (level == currentLevel && currentAction->IsInBackShake());
}

// A move that is refused because the unit is moving already still gives it the new aim.
void Unit::RedirectMove(std::int32_t level, Unit* target, PointSN point) {
    // Both sides have to be moves. A move refused by an attack or a skill must not alter where
    // that one is aimed. `currentAction` isn't null here, since callers come only after
    // `WinsOverCurrent` has returned false.
    if (level != moveLevel || currentAction->GetCurrentActionLevel() != moveLevel) return;
    currentAction->SetTarget(target, point.x_SN, point.y_SN, point.z_SN);
}

void Unit::Refuse(UnitAction& action) {
    action.AddCardProperty();  // `Stop` removes them
    action.Stop();
}

void Unit::EndCurrentAction(const UnitAction& next) {
    if (currentAction == nullptr) return;
    // Playing the same action again keeps its bound buffs and bindings. The comparison uses the
    // action that was asked for, before any critical or exchange swap.
    if (currentAction->ca().id != next.ca().id) {
        for (BuffSustain& buff : _buffSystem->GetBuffLink().Live()) {
            if (buff.ca().isBindAction) buff.Dispel(buff.levelMax);
        }
        ReleaseActionBindings();
    }
    // The unit stays where the animation has carried it.
    y_SN += currentAction->GetOffsetYSN();
    // The offset has to be read while the action still runs, before `Stop`. With `x_SN` at 5000
    // and an offset of 300 the unit stays at 5300.
    x_SN += currentAction->GetOffsetXSN();
    currentAction->Stop();
}

// Carries over what the request has set on the old action: the card flags, the card properties and
// the direction. The controller is told as well, so that it doesn't go on holding the replaced
// action. The old action is left for the caller to stop.
UnitAction& Unit::MakeReplacement(UnitAction& action, std::int32_t id) {
    UnitAction& replacement = GetAction(id);
    replacement.isLeaderCard = action.isLeaderCard;
    replacement.isClearEnergy = action.isClearEnergy;
    replacement.CopyCardProperty(action);
    controller->UpdateSetAction(action, &replacement);
    replacement.TakeDirection(action);
    return replacement;
}

UnitAction& Unit::SwapForCritical(UnitAction& action) {
    const std::int32_t criticalId = controller->ca().normalAttackCritID.id;
    // Critical animations exist for normal attacks only. A critical skill keeps its own action and
    // passes the result of the roll on through `isCrit`.
    if (action.actionLevel() != normalAttackLevel || criticalId < 1) return action;
    UnitAction& critical = MakeReplacement(action, criticalId);
    currentAction = &critical;  // so that it counts as its own last action
    action.Stop();
    // Added after the old action has been stopped, because `Stop` takes the properties of that one
    // away.
    critical.AddCardProperty();
    return critical;
}

UnitAction& Unit::SwapForExchanged(UnitAction& action) {
    // The first buff in the list that has an exchange for this id decides. The replacement isn't
    // judged again, so two buffs that exchange A for B and B for A can't loop.
    for (const ActionExchangeRole& buff : _buffSystem->GetSpecialLink<SpecialEffect::ExchangeAction>().Live()) {
        const BuffExchangeActionVO* exchange = buff.Judge(action.ca().id);
        if (exchange == nullptr) continue;

        UnitAction& replacement = MakeReplacement(action, exchange->targetActionID.id);
        replacement.SetSkillLv(action.skillCA(), action.skillLv());
        // The level of the replacement decides, so exchanging a normal attack for an action of a
        // higher level makes it a skill.
        replacement.SetIsSkill(replacement.actionLevel() > normalAttackLevel);
        const ActionData& data = *action.actionData;
        replacement.actionData->CloneCustomPropertyDic(data.customPropertyDic());
        replacement.InheritCards(data);
        if (&action != controller->setAction()) action.Stop();
        replacement.AddCardProperty();
        return replacement;
    }
    return action;
}

void Unit::StartAction(UnitAction& action, bool isCrit) {
    // Has to be read before the next line overwrites `currentAction`.
    if (currentAction != nullptr) lastActionId = currentAction->ca().id;
    currentAction = &action;
    if (Card* card = action.actionData->sourceCard()) card->ShowCutIn();
    action.HandleSnapShot(isCrit);
    if (action.isClearEnergy) ChangeEnergy(-_property.GetMaxEnergySN());
    Peers().events->Broadcast(Events::GuidanceCondition_SwitchActionById, action.ca().id);
    AddStartBuffs(action);
    if (action.actionLevel() > normalAttackLevel) {
        for (BuffSustain& buff : _buffSystem->GetSpecialLink(SpecialEffect::Stagger).Live()) buff.Dispel(1);
    }
    // The nested call has already started that action in full. Going on would execute one that has
    // been stopped.
    if (currentAction != &action) return;  // one of those buffs has started another action

    // True means that the action had nothing to play, and the unit falls back on standing. A stand
    // action that does the same would ask for itself without end, hence the exception.
    if (action.Excute()) {
        if (action.ca().id == FormCA().actionStandID.id) {
            throw InvalidOperationException(
                Format("{0}: stateIdList of a stand action must have a state to play", action.ca().DebugName()));
        }
        ChangeAction(BaseAction::Stand);
    }
    // Reads `currentAction` and not `action`, since the stand action may have taken its place
    // above.
    if (currentAction->actionLevel() == normalAttackLevel) StartNormalAttack();
    if (currentAction->GetIsSkill()) {
        for (auto& trigger : _buffSystem->GetSpecialLink<SpecialEffect::UseSkillTrigger>().Live()) trigger.AddBuff();
    }
    currentAction->RemoveCardProperty();
    currentAction->cardPropertyDic.Clear();
}

void Unit::AddStartBuffs(UnitAction& action) {
    // By index: a buff that changes the action empties the list.
    for (std::size_t i = 0; i < action.startBuffs.size(); ++i) {
        // Copied, because `AddBuff` can empty the list while the entry is in use. The size is read
        // anew each time round, so the loop then ends.
        const ActionAddBuff start = action.startBuffs[i];
        BuffOrigin origin = OwnOrigin(_property.snapshot());
        origin.action = &action;
        BuffBase* buff = Peers().buffFactory->Produce(start.buffId, origin, this);
        if (buff == nullptr) continue;
        // The level is set before the buff is added, so that it already applies when the buff
        // takes effect.
        if (BuffSustain* lasting = buff->AsSustain()) lasting->SetLevel(start.level);
        if (BuffDamage* damage = buff->AsDamage()) damage->SetLevel(start.level);
        AddBuff(buff);
    }
}

void Unit::StartNormalAttack() {
    const std::int32_t interval =
        Formula::CountAtkSpeedInterval(_property.GetValueSN(Attribute::Accelerate), ca().canOverMaxSpeed);
    controller->SetNormalAttackInterval(interval);
    controller->ResetNormalAttack();
    // An animation that is longer than the interval is sped up to fit.
    if (interval < 1) {
        engine::Log::Error(Format("{0}: BattleFormula.CountAtkSpeedInterval returned {1}, expected 1 or more",
                                  ca().DebugName(), interval));
    } else if (currentAction->frameTotal >= interval) {
        // With 45 frames and an interval of 30 the rate is 1.5. With equal numbers it is 1, and a
        // shorter animation keeps its rate.
        currentAction->speedUpFrameRateSN =
            SafeMath::DoubleToSafeNumber(static_cast<double>(currentAction->frameTotal) / interval);
    }

    for (auto& trigger : _buffSystem->GetSpecialLink<SpecialEffect::NormalAttack>().Live()) trigger.AddBuff();
    for (const auto& buff : _buffSystem->GetSpecialLink<SpecialEffect::NormalAttackAddHitBuff>().Live()) {
        // The two tests are independent: a buff marked for both damage and healing is added to
        // both.
        if (buff.ca().isDamage) currentAction->AddHitBuffAfterDamage(buff.ca().buffTreeId.id);
        if (buff.ca().isHeal) currentAction->AddHitBuffAfterHeal(buff.ca().buffTreeId.id);
    }
}

}  // namespace rail::battle
