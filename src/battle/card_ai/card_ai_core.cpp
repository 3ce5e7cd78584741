/*
 * Picks the card AI's next action and carries it out. An update in a fight runs the sensors, then,
 * when the think timers allow, collects the available actions, adjusts their weights, keeps or
 * replaces the pick and tries to execute it. A pick that can't be carried out yet stays for the
 * next round. Conditions read currentCard, which has to be set before they are asked. Rules from
 * the record live beside those added at run time; both are asked, but the Clear methods empty only
 * the added ones.
 */
#include "battle/card_ai/card_ai_core.h"

#include <algorithm>
#include <utility>

#include "battle/actions/record_reference.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_condition.h"
#include "battle/card_ai/card_ai_sensor.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "records/card_ai_core_ca.h"
#include "records/card_aica_common_action_fvo.h"
#include "records/card_aica_common_condition_fvo.h"
#include "records/card_aica_sensor_fvo.h"
#include "records/card_aica_weight_adjustment_fvo.h"
#include "records/card_ca.h"

// A script condition may add rules while they are being asked, so the lists are walked by index.
namespace rail::battle {

void CardAICore::Init() {
    HOT_PATCH(CardAICore, Init);
    Product::Init();
    RequireBattle(ca());
    for (const CardAICASensorFVO& entry : ca().cardAISensorList) {
        _sensorList.push_back(&ProduceReferenced<CardAISensor>(*Peers().cardAISensorFactory, entry.cardAISensorId.id,
                                                               ca(), "cardAISensorId"));
    }
    const auto condition = [&](const FactoryOrder& reference, std::string_view column) {
        return &ProduceReferenced<CardAICondition>(*Peers().cardAIConditionFactory, reference.id, ca(), column);
    };
    for (const CardAICACommonConditionFVO& entry : ca().commonCardAvailableConditionList) {
        _rules.cardConditions.push_back(condition(entry.cardAvailableConditionId, "cardAvailableConditionId"));
    }
    for (const CardAICAWeightAdjustmentFVO& entry : ca().commonWeightAdjustmentList) {
        _rules.adjustments.push_back({condition(entry.cardAIConditionId, "cardAIConditionId"), entry.weight});
    }
    for (const CardAICACommonActionFVO& entry : ca().commonActionList) {
        // A common action may lack a condition and is then always offered, and an entry without an
        // action is dropped. The lists above are called without a null test, so each of their
        // entries needs a condition.
        AddCommonAction(_rules, entry.actionId.id, entry.weight, entry.conditionId.id);
    }
}

void CardAICore::InitParams() {
    HOT_PATCH(CardAICore, InitParams);
    Product::InitParams();
    _thinkIntervalIndex = ca().thinkInterval;
    _firstThinkDelayIndex = ca().firstThinkDelay;
}

void CardAICore::RecyclePrivate() {
    HOT_PATCH(CardAICore, RecyclePrivate);
    // These pointers are borrowed from cards or rules, so they are dropped, not recycled.
    _candidates.clear();
    _pick = currentAction = nullptr;
    currentCard = nullptr;
    Product::RecyclePrivate();
}

void CardAICore::Destroy() {
    HOT_PATCH(CardAICore, Destroy);
    Product::Destroy();
    for (CardAISensor* sensor : std::exchange(_sensorList, {})) sensor->Recycle();
    for (Rules* rules : {&_rules, &_extraRules}) {
        RecycleAll(rules->cardConditions);
        RecycleAll(rules->adjustments);
        RecycleAll(rules->commonActions);
    }
    ClearCardWeightEx();
    ClearCardCondEx();
    ClearCardReplaceAction();
}

void CardAICore::Update() {
    HOT_PATCH(CardAICore, Update);
    // A card that has left the hand is no longer visited, so its action keeps this -1 and
    // ChooseAction drops it.
    if (_pick != nullptr) _pick->weight = -1;  // until it is found available again
    Peers().control->currentCore = this;
    // Outside a fight the sensors and the think timers stand still, but currentCore has already
    // been set.
    if (Peers().control->currentState != BattleControlManager::State::Fight) return;
    for (CardAISensor* sensor : _sensorList) sensor->Excute();
    Think();
}

void CardAICore::OnInactive() {
    _pick = nullptr;
    _isCardMarked = false;
}

// The pool may hand the card out again, and it must not inherit the pick.
void CardAICore::OnCardRecycled(const Card& card) {
    if (currentCard == &card) currentCard = nullptr;
    if (currentAction != nullptr && currentAction->card == &card) currentAction = nullptr;
    if (_pick != nullptr && _pick->card == &card) _pick = nullptr;
}

void CardAICore::Think() {
    // With a first delay of 3 and an interval of 2, updates 1 and 2 use up the delay, update 3
    // counts down the interval and update 4 thinks; then every second update does. A delay of 1 or
    // less adds no wait, and an interval of 1 or less means every update.
    if (_firstThinkDelayIndex > 1) {
        --_firstThinkDelayIndex;
        return;
    }
    if (--_thinkIntervalIndex > 0) return;
    _thinkIntervalIndex = ca().thinkInterval;

    CollectAction();
    ChooseAction();
    // On success the pick is given up; on false it stays and competes again in the next round.
    if (_pick != nullptr && _pick->Excute(*this)) SetPick(nullptr);
}

void CardAICore::CollectAction() {
    _candidates.clear();
    if (teamData == nullptr) return;
    const CardSystem& cards = teamData->cardSystem();
    for (CardProperty* instance : cards.hand) AddCardAction(*instance);
    // The leader card is offered only when it is playable now, while a hand card may be picked
    // before that.
    if (cards.leaderCard != nullptr && cards.leaderCard->IsPlayable()) AddCardAction(*cards.leaderCard);

    for (const Rules* rules : {&_rules, &_extraRules}) {
        for (std::size_t i = 0; i < rules->commonActions.size(); ++i) {
            // A copy, not a reference: asking the condition may add a rule, and a growing vector
            // would move the entry.
            const CommonAction common = rules->commonActions[i];
            if (common.condition != nullptr && !common.condition->Excute(*this)) continue;
            common.action->weight = common.weight;
            _candidates.push_back(common.action);
        }
    }
    // Comes after the base weights have been set for this round: adjustments add to them, and that
    // fresh start keeps them from piling up.
    for (std::size_t i = 0; i < _candidates.size(); ++i) HandleCommonAdjustWeight(*_candidates[i]);
}

// A card offers the first of its actions whose condition holds. It need not be affordable yet.
void CardAICore::AddCardAction(CardProperty& instance) {
    Card& card = *instance.card();
    // The call also makes this the current card, which the action conditions below ask about.
    if (card.ca().color == Enum_Cards::Color::Black || !HandleCommonCardAvailableConditions(card)) return;
    // Clears the weights of the last round, so that an action passed over below counts as
    // unavailable. If the first condition fails and the next two would hold, the second action is
    // offered and the third isn't even asked.
    for (const Card::AIActionUnit& unit : card.aiActionList) unit.action->weight = -1;
    for (const Card::AIActionUnit& unit : card.aiActionList) {
        if (unit.condition != nullptr && !unit.condition->Excute(*this)) continue;
        unit.action->weight = unit.weight;
        _candidates.push_back(unit.action.Get());
        return;
    }
}

bool CardAICore::HandleCommonCardAvailableConditions(Card& card) {
    currentCard = &card;
    for (const Rules* rules : {&_rules, &_extraRules}) {
        for (std::size_t i = 0; i < rules->cardConditions.size(); ++i) {
            if (!rules->cardConditions[i]->Excute(*this)) return false;
        }
    }
    return true;
}

void CardAICore::HandleCommonAdjustWeight(CardAIActionBase& action) {
    HOT_PATCH(CardAICore, HandleCommonAdjustWeight, action);
    currentAction = &action;
    currentCard = action.card;
    AddWeights(_rules.adjustments, action);
    AddWeights(_extraRules.adjustments, action);
    if (action.card == nullptr) return;

    // Extras are looked up under the fake card's record id if there is one, not the real card's.
    const Card* disguise = action.card->cardProperty == nullptr ? nullptr : action.card->cardProperty->fakeCard();
    const std::int32_t cardId = (disguise == nullptr ? action.card : disguise)->ca().id;
    // Everything is added up: a base of 10, +5 from a common rule and -20 here give -5, and a
    // negative weight can't be picked.
    if (const std::int32_t* extra = extraCardWeightDic.Find(cardId)) action.weight += *extra;
    for (std::size_t i = 0; i < _extraCardConditions.size(); ++i) {
        const auto [id, unit] = _extraCardConditions[i];
        if (id == cardId && unit.condition->Excute(*this)) action.weight += unit.weight;
    }
}

void CardAICore::AddWeights(const std::vector<AdjustWeightUnit>& adjustments, CardAIActionBase& action) {
    for (std::size_t i = 0; i < adjustments.size(); ++i) {
        const AdjustWeightUnit unit = adjustments[i];
        if (unit.condition->Excute(*this)) action.weight += unit.weight;
    }
}

void CardAICore::ChooseAction() {
    if (_pick == nullptr || _pick->weight < 0) SetPick(nullptr);
    if (_candidates.empty()) return;
    const std::int32_t best = std::ranges::max(_candidates, {}, &CardAIActionBase::weight)->weight;
    // A waiting pick is replaced only by something strictly better: 50 stays against 50 and gives
    // way to 51.
    if (best < 0 || (_pick != nullptr && _pick->weight >= best)) return;

    std::erase_if(_candidates, [&](const CardAIActionBase* action) { return action->weight != best; });
    // The random number is drawn only to break a tie, so a single best action leaves the ai
    // sequence untouched.
    SetPick(
        _candidates[_candidates.size() == 1 ? 0 : SafeMath::RandomIndex(_candidates.size(), SRandom::RandomType::ai)]);
}

void CardAICore::SetPick(CardAIActionBase* action) {
    // The old card is released before a new one is marked, and the flag remembers whether there is
    // anything to release.
    if (std::exchange(_isCardMarked, false)) Peers().screen->CardAISetCardPress(nullptr);
    _pick = action;
    _isCardMarked = action != nullptr && action->PlaysCard() && action->card != nullptr;
    if (_isCardMarked) Peers().screen->CardAISetCardPress(action->card->cardProperty);
}

void CardAICore::AddCommonAction(Rules& rules, std::int32_t actionId, std::int32_t weight, std::int32_t conditionId) {
    if (actionId < 1) return;
    rules.commonActions.push_back(
        {weight, CardAICondition::ProduceIfSet(conditionId), &CardAIActionBase::Produce(actionId)});
}

void CardAICore::AddCommonActionEx(std::int32_t actionId, std::int32_t weight, std::int32_t conditionId) {
    HOT_PATCH(CardAICore, AddCommonActionEx, actionId, weight, conditionId);
    AddCommonAction(_extraRules, actionId, weight, conditionId);
}

void CardAICore::AddCommonCardAvailableConditionEx(std::int32_t conditionId, bool isUseCustomValue,
                                                   std::int32_t value) {
    HOT_PATCH(CardAICore, AddCommonCardAvailableConditionEx, conditionId, isUseCustomValue, value);
    if (conditionId < 0) return;
    CardAICondition& condition = CardAICondition::Produce(conditionId);
    if (isUseCustomValue) condition.SetValue(value);
    _extraRules.cardConditions.push_back(&condition);
}

void CardAICore::AddCommonCardAdjustWeightEx(std::int32_t conditionId, std::int32_t weight) {
    HOT_PATCH(CardAICore, AddCommonCardAdjustWeightEx, conditionId, weight);
    if (conditionId >= 0) _extraRules.adjustments.push_back({&CardAICondition::Produce(conditionId), weight});
}

void CardAICore::AddCardCondEx(std::int32_t cardId, std::int32_t condId, std::int32_t weight, std::int32_t param) {
    HOT_PATCH(CardAICore, AddCardCondEx, cardId, condId, weight, param);
    CardAICondition& condition = CardAICondition::Produce(condId);
    // The param always replaces the record's threshold, even when it is 0. Entries for the same
    // card id add up.
    condition.SetValue(param);
    _extraCardConditions.push_back({cardId, {&condition, weight}});
}

void CardAICore::AddCardReplaceAction(std::int32_t cardId, std::int32_t actionId, std::int32_t condId,
                                      std::int32_t weight, std::int32_t param) {
    HOT_PATCH(CardAICore, AddCardReplaceAction, cardId, actionId, condId, weight, param);
    // Holds plain ids, so clearing needs no recycling. A second entry for the same card and action
    // is stored, but a search by action id finds the first.
    _replaceCardAction[cardId].push_back(
        {.weight = weight, .conditionId = condId, .actionId = actionId, .param = param});
    // Raised on every change, so whoever keeps the old number can tell that the list is a
    // different one now.
    ++_replaceRevision;
}

void CardAICore::ClearCommonActionEx() { RecycleAll(_extraRules.commonActions); }
void CardAICore::ClearCommonCardAvailableConditionEx() { RecycleAll(_extraRules.cardConditions); }
void CardAICore::ClearCommonCardAdjustWeightEx() { RecycleAll(_extraRules.adjustments); }

void CardAICore::ClearCardCondEx() {
    for (const auto& [cardId, unit] : std::exchange(_extraCardConditions, {})) unit.condition->Recycle();
}

void CardAICore::ClearCardReplaceAction() {
    _replaceCardAction.Clear();
    ++_replaceRevision;
}

void CardAICore::RecycleAll(std::vector<CardAICondition*>& conditions) {
    for (CardAICondition* condition : std::exchange(conditions, {})) condition->Recycle();
}

void CardAICore::RecycleAll(std::vector<AdjustWeightUnit>& adjustments) {
    for (const AdjustWeightUnit& unit : std::exchange(adjustments, {})) unit.condition->Recycle();
}

void CardAICore::RecycleAll(std::vector<CommonAction>& commonActions) {
    for (const CommonAction& common : std::exchange(commonActions, {})) {
        if (common.condition != nullptr) common.condition->Recycle();
        common.action->Recycle();
    }
}

void CardAICore::SetBlackboard(std::string_view key, std::int32_t value) {
    HOT_PATCH(CardAICore, SetBlackboard, key, value);
    if (std::int32_t* held = _blackboard.Find(key)) {
        *held = value;
    } else {
        _blackboard.Add(key, value);
    }
}

void CardAICore::SetTargetPoint(const Unit* unit) {
    // Without a unit both are 0, which also overwrites the point of an earlier action. The
    // blackboard holds 32-bit values, so the coordinates are narrowed.
    SetBlackboard(targetXKey, unit == nullptr ? 0 : static_cast<std::int32_t>(unit->x_SN));
    SetBlackboard(targetZKey, unit == nullptr ? 0 : static_cast<std::int32_t>(unit->z_SN));
}

std::int32_t CardAICore::GetBlackboardValueByKey(std::string_view key) const {
    const std::int32_t* value = _blackboard.Find(key);
    // A stored -1 looks the same as a missing key; IsBlackboardContainsKey tells them apart.
    return value == nullptr ? -1 : *value;
}

}  // namespace rail::battle
