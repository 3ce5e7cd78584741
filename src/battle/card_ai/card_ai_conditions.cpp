// The kinds of card AI condition. One that is asked about a card or team that isn't there returns false, unless it
// says otherwise.

#include <algorithm>
#include <vector>

#include "base/text/format.h"
#include "battle/buffs/buff_system.h"
#include "battle/card_ai/card_ai_classes.h"
#include "battle/card_ai/card_ai_condition.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/card_ai/card_ai_script.h"
#include "battle/card_ai/card_ai_units.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_targeting.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "data/framework/product_rows.h"
#include "records/card_ai_condition_card_color_ca.h"
#include "records/card_ai_condition_card_tags_ca.h"
#include "records/card_ai_condition_check_buff_type_ca.h"
#include "records/card_ai_condition_group_ca.h"
#include "records/card_ai_condition_group_fvo.h"
#include "records/card_ai_condition_gsca.h"
#include "records/card_ai_condition_keep_cards_ca.h"
#include "records/card_ai_condition_keep_costs_ca.h"
#include "records/card_ai_condition_team_attribute_ca.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// The caller keeps the product and has to recycle it.
CardAICondition& CardAICondition::Produce(std::int32_t id) {
    return *Peers().cardAIConditionFactory->Produce<CardAICondition>(id);
}

bool CardAICondition::Excute(CardAICore& core) {
    HOT_PATCH(CardAICondition, Excute, core);
    // Inverts by comparing, and that includes the answer for a missing card: false turns into true
    // when isInvert is set.
    return ExcutePrivate(core) != ca().isInvert;
}

namespace {

CardProperty* AskedInstance(const CardAICore& core) {
    return core.currentCard == nullptr ? nullptr : core.currentCard->cardProperty;
}

Unit* AskedOwner(const CardAICore& core) { return core.currentCard == nullptr ? nullptr : core.currentCard->owner; }

// Producing a group that contains itself would never end.
void RefuseGroupCycle(const CardAIConditionGroupCA& group, std::vector<std::int32_t>& path) {
    // The path holds the groups from the outermost down to this one's parent, so meeting an id
    // again means a cycle: 1 contains 2, which contains 1.
    if (std::ranges::find(path, group.id) != path.end()) {
        throw ArgumentException(
            Format("card AI condition {0}: conditionList contains the group itself", group.DebugName()));
    }
    path.push_back(group.id);
    for (const CardAIConditionGroupFVO& entry : group.conditionList) {
        if (const auto* inner = entry.conditionId.GetCA<CardAIConditionGroupCA>()) RefuseGroupCycle(*inner, path);
    }
    // Taken off again, so that a group may appear in two branches side by side; only one that
    // encloses itself is refused.
    path.pop_back();
}

}  // namespace

// The current card

class CardAIConditionIsLeaderCard final : public CardAICondition {
    bool ExcutePrivate(CardAICore& core) override {
        const CardProperty* card = AskedInstance(core);
        // The null test comes first because a team without a leader card would otherwise match a
        // missing card.
        return card != nullptr && core.teamData != nullptr && card == core.teamData->cardSystem().leaderCard;
    }
};

class CardAIConditionCardColor final : public ProductOf<CardAIConditionCardColorCA, CardAICondition> {
    bool ExcutePrivate(CardAICore& core) override {
        return core.currentCard != nullptr && core.currentCard->ca().color.Number() == ca().color.Number();
    }
};

class CardAIConditionCardTags final : public ProductOf<CardAIConditionCardTagsCA, CardAICondition> {
    bool ExcutePrivate(CardAICore& core) override {
        return core.currentCard != nullptr &&
               CompareTool::CardTagCompare(*core.currentCard, ca().tagList, ca().tagType);
    }
};

class CardAIConditionOwnerAlive final : public CardAICondition {
    bool ExcutePrivate(CardAICore& core) override { return AskedOwner(core) != nullptr && AskedOwner(core)->isAlive; }
};

// Whether the team can ever afford the card, now or after waiting. True without a card.
class CardAIConditionEnoughCost final : public CardAICondition {
    bool ExcutePrivate(CardAICore& core) override {
        CardProperty* card = AskedInstance(core);
        if (card == nullptr || card->card() == nullptr || core.teamData == nullptr) return true;
        // Taking the higher of the two allows for a team that holds more than its maximum: with a
        // maximum of 10 and 12 held, a card for 11 passes.
        return card->ShownCostSN() <= std::max(core.teamData->CostMax_SN(), core.teamData->Cost_SN());
    }
};

class CardAIConditionCheckBuffType final : public ProductOf<CardAIConditionCheckBuffTypeCA, CardAICondition> {
    bool ExcutePrivate(CardAICore& core) override {
        // Even a question about the team needs a current card; without one the answer is no.
        const BuffSystem* buffs = core.currentCard == nullptr ? nullptr : FindBuffs(*core.currentCard, core.teamData);
        return buffs != nullptr && buffs->Has(ca().buffType);
    }
    const BuffSystem* FindBuffs(const Card& card, TeamData* team) const {
        switch (ca().targetType) {
            case Enum_Cards::CoreTargetType::Card:
                return card.cardProperty == nullptr ? nullptr : card.cardProperty->FindBuffSystem();
            case Enum_Cards::CoreTargetType::Owner: return card.owner == nullptr ? nullptr : &card.owner->buffSystem();
            case Enum_Cards::CoreTargetType::Team: return team == nullptr ? nullptr : &team->buffSystem();
        }
        // A target type outside these three finds no buffs, so the condition fails.
        return nullptr;
    }
};

// The team

class CardAIConditionIsDiscardBtnReady final : public CardAICondition {
    bool ExcutePrivate(CardAICore& core) override {
        return core.teamData != nullptr && core.teamData->IsDiscardBtnReady();
    }
};

// Compares with a threshold that starts as the record's.
class CardAIConditionCSWithValue : public CardAICondition {
public:
    void InitParams() override {
        CardAICondition::InitParams();
        // Puts the record's value back, so a product that is used again doesn't keep the threshold
        // of an earlier SetValue.
        _threshold_SN = RecordThresholdSN();
    }
    // Whole units become fixed point here, the form in which the kinds compare.
    void SetValue(std::int32_t value) override { _threshold_SN = SafeMath::IntToSafeNumber(value); }

protected:
    virtual std::int64_t RecordThresholdSN() const = 0;

    std::int64_t _threshold_SN = 0;
};

class CardAIConditionKeepCards final : public ProductOf<CardAIConditionKeepCardsCA, CardAIConditionCSWithValue> {
    std::int64_t RecordThresholdSN() const override { return SafeMath::IntToSafeNumber(ca().cardNum); }
    bool ExcutePrivate(CardAICore& core) override {
        // Strictly more: with a threshold of 3 it takes 4 hand cards, so 3 remain after one is
        // played.
        return core.teamData != nullptr &&
               SafeMath::IntToSafeNumber(core.teamData->cardSystem().GetHandCardNum()) > _threshold_SN;
    }
};

class CardAIConditionKeepCosts final : public ProductOf<CardAIConditionKeepCostsCA, CardAIConditionCSWithValue> {
    std::int64_t RecordThresholdSN() const override { return SafeMath::IntToSafeNumber(ca().costNum); }
    bool ExcutePrivate(CardAICore& core) override {
        // Reaching the threshold is enough here, unlike for the number of cards: a cost of exactly
        // 3 meets 3.
        return core.teamData != nullptr && core.teamData->Cost_SN() >= _threshold_SN;
    }
};

// Whether any of the units around the card's owner has such an attribute.
class CardAIConditionTeamAttribute final
    : public ProductOf<CardAIConditionTeamAttributeCA, CardAIConditionCSWithValue> {
    // Already fixed point in the record, so it isn't converted, and it can hold fractions that
    // SetValue can't.
    std::int64_t RecordThresholdSN() const override { return ca().number_SN; }
    bool ExcutePrivate(CardAICore& core) override {
        if (AskedOwner(core) == nullptr) return false;
        const Named<Enum_Buff::Condition> condition(ca().condition);
        CollectUnitsAround(*AskedOwner(core), ca().targetType, allSidesMask, _units);
        return std::ranges::any_of(_units, [&](const Unit* unit) {
            // An attribute that can't be measured counts as 0 and may still meet the threshold. A
            // comparison that gives no result counts as no, and so does an empty list of units.
            const std::int64_t valueSN = MeasureAttribute(*unit, ca().attributeType, ca().numberType).value_or(0);
            return MeetsThreshold(valueSN, condition, _threshold_SN).value_or(false);
        });
    }

    UnitList _units;
};

// Made of others

class CardAIConditionGS final : public ProductOf<CardAIConditionGSCA, CardAICondition> {
    void RecyclePrivate() override {
        _script.Recycle();
        CardAICondition::RecyclePrivate();
    }
    // A script that returns anything but true says no.
    bool ExcutePrivate(CardAICore&) override {
        // Without a script the condition holds, and nothing is run.
        return ca().logicId.id < 1 || _script.Run(ca().logicId, ca(), "logicId") == Value(true);
    }

    CardAIScript _script;
};

// All of its members, asked in order until one fails.
class CardAIConditionGroup : public ProductOf<CardAIConditionGroupCA, CardAICondition> {
protected:
    bool ExcutePrivate(CardAICore& core) override {
        // Calls Excute, not ExcutePrivate, so that each member applies its own inversion. An empty
        // group holds. SetValue isn't passed on to the members.
        return std::ranges::all_of(_members, [&](CardAICondition* member) { return member->Excute(core); });
    }

private:
    // The members are produced here and stay with the group until its Destroy, where they are
    // recycled.
    void Init() override {
        CardAICondition::Init();
        RequireBattle(ca());
        std::vector<std::int32_t> path;
        // Must come before the members are produced, since producing a group runs its Init, which
        // produces its members in turn.
        RefuseGroupCycle(ca(), path);
        for (const CardAIConditionGroupFVO& entry : ca().conditionList) {
            if (CardAICondition* member = ProduceIfSet(entry.conditionId.id)) _members.push_back(member);
        }
    }
    void Destroy() override {
        CardAICondition::Destroy();
        // The list is emptied before the members are recycled, so none can be recycled twice
        // through it.
        for (CardAICondition* member : std::exchange(_members, {})) member->Recycle();
    }

    std::vector<CardAICondition*> _members;
};

// All of its members for every hand card. True for an empty hand.
class CardAIConditionGroupHandCard final : public CardAIConditionGroup {
    bool ExcutePrivate(CardAICore& core) override {
        if (core.teamData == nullptr) return true;
        // Members look at the core's current card, so each hand card takes that place in turn. The
        // asked card is put back whether or not they all pass, because the core sets it once and
        // then asks several conditions about it.
        Card* const asked = core.currentCard;
        const bool holds = std::ranges::all_of(core.teamData->cardSystem().hand, [&](const CardProperty* card) {
            core.currentCard = card->card();
            // The qualified name calls the base version directly; a virtual call would come back
            // here without end.
            return CardAIConditionGroup::ExcutePrivate(core);
        });
        core.currentCard = asked;
        return holds;
    }
};

void DescribeCardAIConditions(ClassRegistry& classes) {
    // A kind that isn't in this list isn't described to the registry here.
    // CardAIConditionCSWithValue is abstract and listed as the base of the three after it.
    AddProducts<CardAIConditionIsLeaderCard, CardAIConditionCardColor, CardAIConditionCardTags,
                CardAIConditionOwnerAlive, CardAIConditionEnoughCost, CardAIConditionCheckBuffType,
                CardAIConditionIsDiscardBtnReady, CardAIConditionCSWithValue, CardAIConditionKeepCards,
                CardAIConditionKeepCosts, CardAIConditionTeamAttribute, CardAIConditionGS, CardAIConditionGroup,
                CardAIConditionGroupHandCard>(classes);
}

}  // namespace rail::battle
