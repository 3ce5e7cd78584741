// From a player's input to the played card: the operation queue, card use and the discard button.

#include <algorithm>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/use_way.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_operation.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/player_input.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/unit_ca.h"

namespace rail::battle {

// Unpacks the struct, so that both overloads pass through the same hot-patch point and the same
// prompt.
void TeamData::AddOperation(const PlayerInput& input) {
    AddOperation(input.cardIndex, input.xSN, input.zSN, input.targetUniqueId, input.isRefreshCard,
                 input.getTeamCardIndex);
}

// Splits a request in two when the player must be asked: the card and the pick are submitted at
// once, and the discard follows if the answer is yes.
void TeamData::AddOperation(std::int32_t cardIndex, std::int64_t targetX_SN, std::int64_t targetZ_SN,
                            const String& targetUniqueId, bool isRefreshCard, std::int32_t getTeamCardIndex) {
    HOT_PATCH(TeamData, AddOperation, cardIndex, targetX_SN, targetZ_SN, targetUniqueId, isRefreshCard,
              getTeamCardIndex);
    const bool mustAsk = isRefreshCard && !IsDiscardConfirmed();
    Submit({cardIndex, targetX_SN, targetZ_SN, targetUniqueId, isRefreshCard && !mustAsk, getTeamCardIndex});
    // While the cooldown runs, a discard that would need the prompt is dropped without asking.
    if (!mustAsk || !IsDiscardBtnReady()) return;

    // Calls Submit and not AddOperation, which would ask again. Destroy sets `_sysUnit` to null,
    // so that pointer tells whether the battle is still on.
    const auto onYes = [self = Ref<TeamData>(this)] {
        // The answer may come after the battle has ended.
        if (self && self->_sysUnit != nullptr) self->Submit({.targetUniqueId = "", .isRefreshCard = true});
    };
    constexpr bool isText = false, isLoadingCanvas = false;
    Peers().lua->OpenDiscardTip(nullptr, "80600068", "80600067", onYes, nullptr, isText, isLoadingCanvas);
}

// True also where the scripts have no prompt to ask with.
bool TeamData::IsDiscardConfirmed() const {
    if (Peers().control->GetForceDiscardTip() || Peers().control->isUseCardAI()) return true;
    const LuaManager* lua = Peers().lua;
    if (lua == nullptr || !lua->OpenDiscardTip) return true;
    return BattleScreen::IsDiscardTipSwitchedOff();
}

// Hands input to the server in an arena level, and to the team's own queue elsewhere.
void TeamData::Submit(const PlayerInput& input) {
    if (input.IsEmpty()) return;
    if (Peers().levels->IsArena()) {
        // Nothing is queued on this path; received operations enter through QueueOperation.
        Peers().lockStep->Send(Peers().control->GetBattleFrame(), GetTeamNO(), input.isRefreshCard,
                               input.getTeamCardIndex, input.cardIndex, input.xSN);
        return;
    }
    // Hand and deck may shift before it runs, so the cards themselves are remembered.
    const CardProperty* card = _cardSystem.GetCardPropertyByHandIndex(input.cardIndex);
    BattleOperation& operation = Enqueue(input);
    // -1 tells RunOperations to use the plain hand index, as for a leader card or an index that
    // names no card.
    operation.cardUniqueId = card == nullptr || card->isLeaderCard ? -1 : card->cardUniqueId;
    // Lets RunOperations find the picked card again if its place in the deck has changed.
    operation.pickedCard = _cardSystem.deck.At(input.getTeamCardIndex);
}

void TeamData::QueueOperation(const PlayerInput& input) { Enqueue(input); }

// Stamps the input with the current frame and the team. The queue keeps the pointer until
// RunOperations or Destroy recycles the operation; the reference is returned so that Submit can
// add the cards' identities.
BattleOperation& TeamData::Enqueue(const PlayerInput& input) {
    BattleOperation& operation = Peers().operationFactory->NewOperation();
    operation.battleFrame = Peers().control->GetBattleFrame();
    operation.teamNO = GetTeamNO();
    operation.cardIndex = input.cardIndex;
    operation.cardTargetXSN = input.xSN;
    operation.cardTargetZSN = input.zSN;
    operation.targetUniqueId = input.targetUniqueId;
    operation.isRefreshCard = input.isRefreshCard;
    operation.getTeamCardIndex = input.getTeamCardIndex;
    _operationQueue.push_back(&operation);
    return operation;
}

// Operations that are queued meanwhile wait for the next step.
void TeamData::RunOperations(std::int32_t battleFrame) {
    // The count is taken once, which leaves out later arrivals. The queue is tested as well,
    // because an operation that leads to Destroy empties it midway.
    for (std::size_t left = _operationQueue.size(); left > 0 && !_operationQueue.empty(); --left) {
        BattleOperation& operation = *_operationQueue.front();
        // Stops at the first operation of a later frame, even if one behind it is due, so the
        // order of input is kept.
        if (operation.battleFrame > battleFrame) return;
        // Leaves the queue before it runs; otherwise a Destroy in the meantime would recycle it a
        // second time.
        _operationQueue.erase(_operationQueue.begin());
        // If the card was at index 2 and one before it has been played, its unique id now leads to
        // index 1.
        const std::int32_t cardIndex = operation.cardUniqueId < 0
                                           ? operation.cardIndex
                                           : _cardSystem.GetHandCardIndexByHandCardUniqueId(operation.cardUniqueId);
        // A picked card that has just been drawn leaves its place to the next, so the player gets both.
        const std::int32_t deckIndex = _cardSystem.deck.IndexOf(operation.pickedCard.Get());
        const PlayerInput input{cardIndex,
                                operation.cardTargetXSN,
                                operation.cardTargetZSN,
                                operation.targetUniqueId,
                                operation.isRefreshCard,
                                deckIndex < 0 ? operation.getTeamCardIndex : deckIndex};
        // Everything needed is already in `input`, so the operation can go back before the card
        // takes effect.
        operation.Recycle();
        ExcuteOperation(input);
    }
}

// The three parts are independent and run in this order. The card goes first, since a discard
// would take it out of the hand. Readiness is tested again here: of two discards queued for one
// step, the first restarts the cooldown and the second is ignored.
void TeamData::ExcuteOperation(const PlayerInput& input) {
    if (input.cardIndex >= 0) PlayRequestedCard(input);
    if (input.isRefreshCard && IsDiscardBtnReady()) BtnDiscardClickCallBack();
    if (input.getTeamCardIndex >= 0) ChoseTeamCard(input.getTeamCardIndex);
}

void TeamData::PlayRequestedCard(const PlayerInput& input) {
    CardProperty* card = _cardSystem.GetCardPropertyByHandIndex(input.cardIndex);
    // The index may no longer name a card by the time the operation runs; the request then lapses.
    if (card == nullptr) return;
    // The card may have become unplayable since the operation was queued. Replays skip this check. Bans don't count:
    // the screen has asked its copy of the card, which has its own.
    if (!Peers().replays->isReplay && (!card->IsEnoughCost() || !card->card()->IsReady())) return;
    // Targets travel as a position and an id, so the card rebuilds its list from them before use.
    // UseCard is therefore given a null target.
    card->card()->RestoreTargetList(input.xSN, input.targetUniqueId);
    UseCard(input.cardIndex, nullptr, input.xSN, input.zSN, input.targetUniqueId);
}

void TeamData::ChoseTeamCard(std::int32_t cardIndex) {
    HOT_PATCH(TeamData, ChoseTeamCard, cardIndex);
    Peers().replays->AddOperationLogGetTeamCard(Peers().control->GetBattleFrame(), cardIndex, GetTeamNO());
    // One number serves two ranges: below the bound it is a place in the deck, from the bound
    // upwards it names a found card. It is passed on unchanged in both cases.
    if (cardIndex < PlayerInput::leastFoundCardId) {
        _cardSystem.ChoseDeckCard(cardIndex);
    } else {
        _cardSystem.ChoseFoundCard(cardIndex);
    }
}

void TeamData::UseCard(std::int32_t handIndex, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                       const String& targetUniqueId) {
    CardProperty* card = _cardSystem.GetCardPropertyByHandIndex(handIndex);
    if (card != nullptr) UseCard(*card, target, targetXSN, targetZSN, targetUniqueId, UseWay());
}

void TeamData::UseCard(CardProperty& cardProperty, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                       const String& targetUniqueId, const UseWay& way) {
    UseCard(cardProperty, target, targetXSN, targetZSN, targetUniqueId, way.isAutoUse, way.isCost, way.isHand);
}

// The other overloads end up here. The order is log, statistics, payment, effect.
void TeamData::UseCard(CardProperty& cardProperty, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                       const String& targetUniqueId, bool isAutoUse, bool isCost, bool isHand) {
    HOT_PATCH(TeamData, UseCard, cardProperty, target, targetXSN, targetZSN, targetUniqueId, isAutoUse, isCost, isHand);
    const Card* card = cardProperty.card();
    // Leaves before anything is logged, counted or paid.
    if (card == nullptr || card->isMixMaterial) return;
    // Automatic uses stay out of the replay log and are counted as passive ones below.
    if (!isAutoUse) {
        Peers().replays->AddOperationLogUseCard(Peers().control->GetBattleFrame(), cardProperty.handIndexLogical,
                                                targetXSN, targetZSN, targetUniqueId, GetTeamNO());
    }
    _battleData->RecordSkillInfo(card, isAutoUse ? SkillFlow::passivetimes : SkillFlow::use, 1);

    if (isCost) {
        // The price is read once, before the card acts, so payment, events and statistics agree on
        // it.
        const std::int64_t costSN = cardProperty.PriceSN();
        // AddCost stops at zero: with 2 points left and a price of 3, the team ends at 0 while the
        // events still report 3.
        AddCost(-costSN);
        Peers().events->Broadcast(Events::Record_CostUse, SafeMath::SafeNumberToInt(costSN));
        Peers().events->Broadcast(Events::LeaderConditionAddCost, SafeMath::SafeNumberToInt(costSN));
        if (target != nullptr) _battleData->AddRoleData(target->ca().id, DataType::EnergyCost, costSN);
    }
    // Comes last, so the card's effects already see the reduced cost.
    cardProperty.Use(target, targetXSN, targetZSN, targetUniqueId, isHand);
}

// Tests the cooldown before anything is queued or sent, so an early press has no effect.
void TeamData::DiscardAllCards() {
    if (IsDiscardBtnReady()) AddOperation({.targetUniqueId = "", .isRefreshCard = true});
}

// Doesn't test the cooldown itself; ExcuteOperation does so before calling. The hand is emptied
// before the draw, or the new cards would be thrown away with the old ones.
void TeamData::BtnDiscardClickCallBack() {
    HOT_PATCH(TeamData, BtnDiscardClickCallBack);
    Peers().replays->AddOperationLogRefreshCards(Peers().control->GetBattleFrame(), GetTeamNO());
    _cardSystem.DiscardAllHandCards({.isDiscardBtn = true});
    _cardSystem.DrawCardAfterDiscardBtnClick();
    // Reset before the event, so listeners find the cooldown already running.
    _discardCardsInterverlIndex = 0;
    Peers().events->Broadcast(Events::PressDiscardCardBtn);
}

// A negative attribute counts as no cooldown.
std::int32_t TeamData::DiscardCooldown() const {
    return std::max(GetIntValue(Enum_Unit::TeamAttritebuteType::DiscardBtnCooldown), 0);
}

// With a cooldown of 300, a `frame` of 100 sets the index to 200, so 100 counted steps remain. A
// `frame` above the cooldown makes the index negative and the wait longer than usual.
void TeamData::SetDiscardCardsIntervalIndex(std::int32_t frame) {
    _discardCardsInterverlIndex = DiscardCooldown() - frame;
}

void TeamData::AddDiscardInterval(std::int32_t frame) {
    // Summed in 64 bits so that a large `frame` can't overflow before the clamp. A negative one
    // delays the button, at most back to a full cooldown.
    const std::int64_t index = std::int64_t{_discardCardsInterverlIndex} + frame;
    _discardCardsInterverlIndex = static_cast<std::int32_t>(std::clamp<std::int64_t>(index, 0, DiscardCooldown()));
}

void TeamData::BeFullOfDiscardInterval() { _discardCardsInterverlIndex = DiscardCooldown(); }

// Buffs listen to this, so it can't be left to the screen's button.
void TeamData::AnnounceDiscardBtn() {
    const bool isReady = IsDiscardBtnReady();
    // The new state is stored on each call, but the event goes out only on the change from not
    // ready to ready.
    if (!std::exchange(_wasDiscardBtnReady, isReady) && isReady) Peers().events->Broadcast(Events::OnDiscardCardActive);
}

// The cooldown is read afresh, so a buff that lengthens it can make a ready button wait again.
bool TeamData::IsDiscardBtnReady() const { return _discardCardsInterverlIndex >= DiscardCooldown(); }

float TeamData::GetDiscardCardPercent() const {
    const std::int32_t cooldown = DiscardCooldown();
    // At index 75 of 300 this gives 0.75. The index keeps counting past the cooldown, so 450 gives
    // -0.5. A cooldown of zero is answered first to avoid dividing by it.
    return cooldown == 0 ? 0 : 1 - static_cast<float>(_discardCardsInterverlIndex) / static_cast<float>(cooldown);
}

}  // namespace rail::battle
