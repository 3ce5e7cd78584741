#pragma once

#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

#include "base/containers/ordered_map.h"
#include "data/framework/product.h"

namespace rail {
class CardAICoreCA;
}

namespace rail::battle {

class Card;
class CardAIActionBase;
class CardAICondition;
class CardAISensor;
class CardProperty;
class TeamData;
class Unit;

// Plays a team's cards in automatic battle. Every few steps it weighs what the team could do and picks the heaviest
// action. A pick that can't be carried out yet stays picked until something heavier turns up.
class CardAICore final : public ProductOf<CardAICoreCA> {
public:
    // Blackboard keys of the point that a card is played at, as safe numbers cut to 32 bits.
    static constexpr std::string_view targetXKey = "TX";
    static constexpr std::string_view targetZKey = "TZ";

    // Takes the place of the AI actions in a card's record.
    struct ReplaceActionUnit {
        std::int32_t weight = 0;
        std::int32_t conditionId = 0;
        std::int32_t actionId = 0;
        std::int32_t param = 0;
    };

    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void Update();
    void OnInactive();  // drops the pick, but leaves its mark on the screen
    void OnCardRecycled(const Card& card);
    void HandleCommonAdjustWeight(CardAIActionBase& action);  // adds every adjustment that applies to it
    CardAIActionBase* pick() const { return _pick; }          // waits to be carried out

    // What scripts and logic nodes add to the record's rules. Ids below 1 mean "none" for a common action;
    // the two calls after it ignore a negative id.
    void AddCommonActionEx(std::int32_t actionId, std::int32_t weight, std::int32_t conditionId);
    void AddCommonCardAvailableConditionEx(std::int32_t conditionId, bool isUseCustomValue, std::int32_t value);
    void AddCommonCardAdjustWeightEx(std::int32_t conditionId, std::int32_t weight);
    void AddCardWeightEx(std::int32_t cardId, std::int32_t weight) { extraCardWeightDic[cardId] = weight; }
    void AddCardCondEx(std::int32_t cardId, std::int32_t condId, std::int32_t weight, std::int32_t param);
    // For the cards that are made from now on.
    void AddCardReplaceAction(std::int32_t cardId, std::int32_t actionId, std::int32_t condId, std::int32_t weight,
                              std::int32_t param);
    void ClearCommonActionEx();
    void ClearCommonCardAvailableConditionEx();
    void ClearCommonCardAdjustWeightEx();
    void ClearCardWeightEx() { extraCardWeightDic.Clear(); }
    void ClearCardCondEx();
    void ClearCardReplaceAction();

    using ReplaceActions = OrderedMap<std::int32_t, std::vector<ReplaceActionUnit>>;  // by card record id
    const ReplaceActions& replaceCardAction() const { return _replaceCardAction; }
    std::int32_t replaceRevision() const { return _replaceRevision; }  // 0 until they first change

    void SetBlackboard(std::string_view key, std::int32_t value);
    void SetTargetPoint(const Unit* unit);  // where it stands; (0, 0) for null
    bool IsBlackboardContainsKey(std::string_view key) const { return _blackboard.Find(key) != nullptr; }
    std::int32_t GetBlackboardValueByKey(std::string_view key) const;  // -1 when absent

    TeamData* teamData = nullptr;
    Card* currentCard = nullptr;                // the one that conditions and logic nodes are asked about
    CardAIActionBase* currentAction = nullptr;  // the one being weighed; not the pick
    std::int32_t currentActionValue = 0;        // `param` of the replacement action being carried out, or -1
    OrderedMap<std::int32_t, std::int32_t> extraCardWeightDic;  // by card record id

private:
    struct AdjustWeightUnit {
        CardAICondition* condition;
        std::int32_t weight;
    };
    struct CommonAction {
        std::int32_t weight;
        CardAICondition* condition;  // null always holds
        CardAIActionBase* action;
    };
    // The record has one set of these and scripts add another.
    struct Rules {
        std::vector<CardAICondition*> cardConditions;  // every card must meet them
        std::vector<AdjustWeightUnit> adjustments;
        std::vector<CommonAction> commonActions;  // those that play no card
    };

    static void AddCommonAction(Rules& rules, std::int32_t actionId, std::int32_t weight, std::int32_t conditionId);
    static void RecycleAll(std::vector<CardAICondition*>& conditions);
    static void RecycleAll(std::vector<AdjustWeightUnit>& adjustments);
    static void RecycleAll(std::vector<CommonAction>& commonActions);

    void Think();
    void CollectAction();
    void AddCardAction(CardProperty& instance);
    bool HandleCommonCardAvailableConditions(Card& card);
    void AddWeights(const std::vector<AdjustWeightUnit>& adjustments, CardAIActionBase& action);
    void ChooseAction();
    void SetPick(CardAIActionBase* action);

    Rules _rules, _extraRules;
    std::vector<CardAISensor*> _sensorList;
    std::vector<std::pair<std::int32_t, AdjustWeightUnit>> _extraCardConditions;  // with their card record id
    ReplaceActions _replaceCardAction;
    std::int32_t _replaceRevision = 0;
    OrderedMap<String, std::int32_t> _blackboard;

    std::vector<CardAIActionBase*> _candidates;  // of the current update
    CardAIActionBase* _pick = nullptr;
    bool _isCardMarked = false;  // the screen shows the pick's card as pressed
    std::int32_t _thinkIntervalIndex = 0;
    std::int32_t _firstThinkDelayIndex = 0;
};

}  // namespace rail::battle
