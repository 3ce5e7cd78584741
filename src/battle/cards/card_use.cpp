// Playing a card, and the buffs that a card puts on its owner.

#include <algorithm>

#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/compare_tool.h"
#include "battle/control/card_controller.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_screen.h"
#include "battle/view/cut_in.h"
#include "battle/view/effect_base.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/battle_config_ca.h"
#include "records/card_buff_set_start_action_ca.h"
#include "records/card_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_view_ca.h"

namespace rail::battle {

std::int32_t Card::ChooseActionId() { return ca().actionId.id; }

UnitAction* Card::GetAction() {
    HOT_PATCH(Card, GetAction);
    if (UnitAction* kept = _action.Get()) return kept;
    // The id outlasts an action that the owner has refused, so that a random action is drawn only once per use.
    if (_actionId < 1) _actionId = ChooseActionId();
    // An id below 1 stands for a card that has no action.
    if (_actionId < 1) return nullptr;
    UnitAction& action = owner->GetAction(_actionId);
    _action = &action;
    action.SetCard(this);
    return &action;
}

// The action isn't recycled: the controller or a buff may still be using it.
void Card::ForgetAction() {
    _action = nullptr;
    _actionId = 0;
}

// Plays the card in a fixed order: queue the action or copy the card's values, leave the pile,
// announce, apply the start buff, then reset or recycle the instance. Event handlers run in
// between, hence the repeated checks of the card and its owner.
void Card::Use(Unit* iTarget, std::int64_t iTargetX_SN, std::int64_t iTargetZ_SN, const String& iTargetUniqueId,
               bool isHand) {
    HOT_PATCH(Card, Use, iTarget, iTargetX_SN, iTargetZ_SN, iTargetUniqueId, isHand);
    CardProperty& instance = *cardProperty;
    if (instance.isRecycled) return;
    TeamData& team = *instance.teamData();
    // Read once before any event, so the action and the start buff get the same cost even if a
    // handler changes the price.
    const std::int64_t costSN = instance.PriceSN();
    std::int32_t skillLv = 1;
    std::int64_t xSN = iTargetX_SN;
    Snapshot* cardAttributes = nullptr;  // of a card without an action

    // With a dead owner the card still leaves its pile and is announced as used, but there is no
    // action and no buff, and the level stays 1.
    if (owner->isAlive) {
        UnitAction* action = GetAction();
        skillLv = instance.GetCardLv();
        // Must be set before `QueueAction`, which reads the position and the unit id from these
        // fields.
        target = iTarget;
        targetXSN = iTargetX_SN;
        targetZSN = iTargetZ_SN;
        targetUniqueId = iTargetUniqueId;
        if (!isShadowCard) {
            AnnounceCard(Events::BeforeUseCard, instance);
            // A handler of the event may have recycled the card. The use then ends before anything
            // is queued or moved.
            if (instance.isRecycled) return;
            // The screen draws copies, so this card has usually not chosen the picture that the result names.
            if (!_roleSp.WasSet()) RoleResPath = ChooseRolePath();
            team.battleData().RecordUseCardInfo(*this);
        }
        // Both an action and a controller to run it are needed. Otherwise the card's effect rests
        // on its start buff alone.
        if (action != nullptr && CardController::Of(*owner) != nullptr) {
            xSN = QueueAction(*action, skillLv, costSN, iTarget);
        } else {
            // Copied before the card leaves its pile, so the start buff works with the values the
            // card had when it was played.
            instance.property().handleSnapshot();
            cardAttributes = &Peers().snapshotFactory->NewSnapshot();
            cardAttributes->Clone(instance.property().snapshot());
            ShowCutIn();
        }
    }

    Peers().units->ClearUnitSelected();
    LeaveAfterUse(isHand);
    if (!isShadowCard) AnnounceCard(Events::AfterUseCard, instance);
    // Asks about the owner again, since the events above may have ended its life. `xSN` is a field
    // position if the action was queued, and the caller's x otherwise.
    if (owner->isAlive) HandleBuff(ca().startBuffId.id, skillLv, costSN, xSN, iTargetZ_SN, cardAttributes);
    // Has to happen before the recycling below, while the instance still holds the card's data.
    if (CompareTool::HasTag(_tagList, Peers().config->tagUseOnceId.id)) {
        team.cardSystem().StorageCard(Enum_Cards::CardType::UseOnce, *this, skillCA->id, skillLv);
    }

    // A card that stays is reset for its next use and a destroyed one is recycled. A destroyed
    // leader card gets neither here.
    if (!isDestroyAfterUse()) {
        instance.AfterUsed();
    } else if (!instance.isLeaderCard) {
        instance.Recycle();
    }
    // Comes after `HandleBuff`, which asks for the same action again. The next use then chooses
    // afresh.
    ForgetAction();
    if (cardAttributes != nullptr) cardAttributes->Recycle();
}

// Returns the x that the action is aimed at, as a place on the field.
std::int64_t Card::QueueAction(UnitAction& action, std::int32_t skillLv, std::int64_t costSN, Unit* aimedAt) {
    CardProperty& instance = *cardProperty;
    BattleControlManager& control = *Peers().control;
    CardController& controller = *CardController::Of(*owner);
    ActionData& data = *action.actionData;

    action.isLeaderCard = instance.isLeaderCard;
    action.CopyCardProperty(instance);
    data.AddSkillParamSN(owner->property().GetSkillParam(skillCA->id));
    // Breaking comes before adding, so a card that does both leaves its own point in the chain.
    if (ca().isChainBreaker) control.BreakChain(ca().chainBreakNum);
    if (ca().isChain) control.AddChainPoint(skillCA, skillLv, action.ca().id, *owner);
    action.SetIsSkill(true);
    if (const BuffSystem* buffs = instance.FindBuffSystem()) {
        // Each such buff on the card hands the action a buff to start with, at its own level.
        // Buffs that have already ended count too.
        for (const auto& buff : buffs->GetSpecialLink<SpecialEffect::ActionStartBuff>().WithEnded()) {
            action.startBuffs.push_back({.buffId = buff.ca().buffId.id, .level = buff.Level});
        }
    }
    data.SetValueSN(costSN, Enum_Buff::DamageSource::SpendCost, NumType::Number, false);
    data.SetCard(this);
    data.SetSourceCard(this);
    SaveCardViewPos(data);

    std::int64_t xSN = targetXSN;
    if (IsTargetRelative()) {
        // An offset of 0 keeps the owner's facing. With the owner at 50000, an offset of -20000
        // turns the action left and aims it at 30000.
        action.SetDirection(xSN == 0 ? owner->direction() : xSN > 0 ? Direction::right : Direction::left, xSN);
        xSN += owner->x_SN;
    }
    action.isUseSingleTarget = ca().atkAreaType == Enum_Cards::AttackAreaType::Single;
    // The action is set for a later frame: at battle frame 300 with a delay of 4 it is due at 304.
    controller.SetAction({.action = &action,
                          .skillCA = skillCA,
                          .skillLevel = skillLv,
                          .target = aimedAt,
                          .targetPoint = {xSN, 0, targetZSN},
                          .targetUniqueId = targetUniqueId,
                          .excuteFrame = control.GetBattleFrame() + Peers().setting->cardActionDelay});
    return xSN;
}

void Card::LeaveAfterUse(bool isHand) {
    // A card played straight from the deck goes to the graveyard without the hand's notices below.
    if (!isHand) return DeckToGrave(false);

    CardProperty& instance = *cardProperty;
    if (!instance.isLeaderCard && !isShadowCard) {
        PostCardView(isDestroyAfterUse() ? CardViewAction::HandDestroy : CardViewAction::HandToGrave, instance, -1,
                     instance.cardUniqueId);
    }
    MoveOutOfHand(isDestroyAfterUse(), true);
    // Announced after the move, so handlers find the card already gone from the hand. Entering the
    // graveyard is announced just for a card that isn't destroyed.
    AnnounceCard(Events::LoseCardFromHand_AnyWay, instance);
    if (!isDestroyAfterUse()) AnnounceCard(Events::CardEnterGrave, instance);
}

// Applies a buff outside of a use: without cost, target position or copied card values.
void Card::HandleHook(const FactoryOrder& buff) {
    HandleBuff(buff.id, cardProperty->GetCardLv(), 0, noTargetX_SN, 0, nullptr);
}

// Applies a buff to the owner through a temporary snapshot that joins the owner's values with the
// card's targets, cost and skill rate. An id below 1 or a recycled card does nothing.
void Card::HandleBuff(std::int32_t buffId, std::int32_t skillLv, std::int64_t cardCostSN, std::int64_t xSN,
                      std::int64_t zSN, const Snapshot* cardPropertySnapshot) {
    HOT_PATCH(Card, HandleBuff, buffId, skillLv, cardCostSN, xSN, zSN, cardPropertySnapshot);
    if (buffId < 1 || cardProperty->isRecycled) return;
    const PointSN position = owner->GetUnitOffsetPosition();
    UnitAction* action = GetAction();

    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
    // Works on a copy, so the targets and the cost set below don't end up in the owner's own
    // snapshot.
    snapshot.Clone(owner->property().snapshot());
    // A special value marks a missing target, because 0 is a valid place on the field.
    if (xSN != noTargetX_SN) {
        const std::vector<ProductUse<Unit>> targets(_targetList.begin(), _targetList.end());
        snapshot.SetTarget(xSN, 0, zSN, nullptr, targets, GetTargetMask());
    }
    if (action != nullptr) {
        snapshot.isLeaderCard = action->isLeaderCard;
    } else {
        // Without an action to carry them, the card's own attributes are added on top of the
        // owner's.
        AddSnapshotPropertyDic(cardPropertySnapshot, snapshot);
        snapshot.isLeaderCard = cardPropertySnapshot != nullptr && cardPropertySnapshot->isLeaderCard;
    }
    // Must come before the view position is saved, which dereferences the snapshot's action data.
    AttachActionData(snapshot, action);
    SaveCardViewPos(*snapshot.actionData());
    if (cardCostSN > 0) snapshot.SetAttributeBase(cardCostSN, Enum_Buff::DamageSource::SpendCost, NumType::Number);
    snapshot.SetSkillRateSN(skillCA, skillLv);
    snapshot.SetTargetCard(this);

    const BuffOrigin origin{.owner = owner,
                            .snapshot = &snapshot,
                            .action = action,
                            .positionSN = position,
                            .isSkill = true,
                            .from = ca().id,
                            .fromUnitSID = owner->sid};
    Peers().buffFactory->Apply(buffId, origin, owner);
    // The origin holds just a pointer to the snapshot, so it can't be given back before `Apply`
    // has returned.
    snapshot.Recycle();
}

// With an action the general parameters replace the skill's own of the same name; without one they add up.
void Card::AttachActionData(Snapshot& snapshot, UnitAction* action) {
    if (action != nullptr) {
        ActionData& data = *action->actionData;
        snapshot.SetActionData(&data);
        // `QueueAction` has already added the skill's parameters to this same data. Without
        // clearing, a parameter of 100 would count as 200.
        data.ClearSkillParamSN();
        data.AddSkillParamSN(owner->property().GetSkillParam(skillCA->id));
        data.SetSkillParamSN(owner->property().GetSkillParam(Property::generalSkillId));
        return;
    }
    ActionData& data = Peers().snapshotFactory->NewActionData();
    snapshot.SetActionData(&data);
    data.SetSourceCard(this);
    data.SetBuffExchange(*owner);
    // Setting comes first and adding second: a general 30 and a skill's 100 of the same name make
    // 130. In the branch above the setting comes last and leaves 30.
    data.SetSkillParamSN(SkillParamSource().GetSkillParam(Property::generalSkillId));
    data.AddSkillParamSN(SkillParamSource().GetSkillParam(skillCA->id));
}

// A system unit that belongs to a team uses the team's parameters; any other owner uses its own.
Property& Card::SkillParamSource() const {
    return owner->AsSysUnit() != nullptr && owner->teamData != nullptr ? owner->teamData->property()
                                                                       : owner->property();
}

void Card::AddSnapshotPropertyDic(const Snapshot* sSnapshot, Snapshot& tSnapShot) {
    HOT_PATCH_STATIC(Card, AddSnapshotPropertyDic, sSnapshot, tSnapShot);
    if (sSnapshot == nullptr) return;
    for (const PropertyUnit& unit : sSnapshot->propertyDic) {
        // A multiplier is carried over as one finished number. Other attributes keep their four
        // parts apart, so each part joins the same part of the target.
        if (Property::IsMultiplier(unit.type)) {
            tSnapShot.AddAttributeBase(unit.ReadValueSN(), unit.type, NumType::Number);
            continue;
        }
        tSnapShot.AddAttributeBase(unit.baseNumber_SN(), unit.type, NumType::Number);
        tSnapShot.AddAttributeBase(unit.basePercent_SN(), unit.type, NumType::Percent);
        tSnapShot.AddAttributeBase(unit.basePercentDown_SN(), unit.type, NumType::PercentDown);
        tSnapShot.AddAttributeBase(unit.baseMultiplier_SN(), unit.type, NumType::Multiplier);
    }
}

// Where a 16:9 screen shows the card, so that what is fired from there hits the same on every screen and without one.
void Card::SaveCardViewPos(ActionData& actionData) const {
    constexpr std::int64_t handWidth_SN = 134000, leaderX_SN = 97000, y_SN = -34000;
    constexpr std::int32_t roomyHand = 6;  // smaller hands are no wider spread than this one
    const CardPile& hand = cardProperty->teamData()->cardSystem().hand;
    const std::int32_t index = cardProperty->handIndexLogical;  // a played card keeps it when it leaves the hand
    // Counts the played card even after it has left, so its place is the same before and after the
    // move if the hand is otherwise unchanged. The count also never falls below the card's own
    // index plus one.
    const std::int32_t count = std::max(hand.count() + (cardProperty->pile() == &hand ? 0 : 1), index + 1);
    // Spreads the hand evenly around the centre, with index 0 at the positive end. In a hand of 5,
    // index 0 gives 4 * 134000 / 6 / 2 = 44666, index 2 gives 0 and index 4 gives -44666.
    const std::int64_t x_SN = cardProperty->isLeaderCard
                                  ? leaderX_SN
                                  : (count - 1 - 2 * index) * handWidth_SN / std::max(count, roomyHand) / 2;
    const engine::Vector3 place = PointSN{Peers().levels->sightCenterX_SN() + x_SN, y_SN, 0}.ExchangeToVector3();
    actionData.cardViewPos = {place.x, place.y};
}

void Card::ShowCutIn() const {
    EffectBase* effect = ca().isCutIn ? CreateEffect(Peers().config->cutInEffectId.id) : nullptr;
    if (effect == nullptr) return;
    auto* cutIn = dynamic_cast<CutIn*>(effect);
    // An effect of another kind can't show the name and portrait, so it is given back unplayed.
    if (cutIn == nullptr) return effect->Recycle();

    cutIn->SetSkillName(ca().name);
    cutIn->SetBGType(ca().color);
    // The portrait is optional: an owner without a view record still gets the cut-in.
    if (const UnitViewCA* view = owner->viewCA()) cutIn->SetHeadView(view->gacha);
    effect->Excute();
}

}  // namespace rail::battle
