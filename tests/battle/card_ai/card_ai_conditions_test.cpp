/*
 * Checks what each kind of card AI condition answers, both for a current card and without one. A
 * table of cases runs against one prepared battle, and Holds builds the condition from its row and
 * asks it about the core, whose currentCard is the shared input. Two further tests cover
 * thresholds given by code and groups that contain each other.
 */
#include <gmock/gmock.h>

#include "battle/card_ai/card_ai_condition.h"
#include "tests/battle/card_ai/card_ai_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

class CardAIConditionTest : public CardAITable {
protected:
    bool Holds(const std::string& kind, const std::string& columns) {
        return CardAICondition::Produce(Condition(kind, columns)).Excute(core());
    }
};

TEST_F(CardAIConditionTest, EachKindAnswersForTheCurrentCardOrWithoutOne) {
    const std::int32_t fire = Row("Tag"), ice = Row("Tag");
    // The hand ends up with three cards and the team with five cost, the figures on which the
    // KeepCards and KeepCosts cases turn.
    CardProperty& card = Put(Hand, "X", Format("color=Blue cost_SN=12 tagList=[{0}]", fire));
    Fill(Hand, "ab");
    Lead({});
    team().AddCost(50000, false);
    Cast(Lasting("CardBuffLockCost", "lockCost_SN=12"), *hero, card);
    Cast(Lasting("BuffAdjustHandCost"), *hero, team());
    // The ally's attack of 30 and its 250 hit points, at 10000 units to one, feed the
    // TeamAttribute cases.
    AddUnit(1, -3, "atk_SN=30").property().SetAttributeBase(2500000, Attribute::CurrentHp, NumType::Number);
    const std::int32_t isBlue = Condition("CardColor", "color=Blue"), isAlive = Condition("OwnerAlive");

    struct Case {
        std::string kind, columns;
        // Most conditions fail without a card, even those about the team's attributes, so only the
        // exceptions spell this out.
        bool holds, holdsWithoutCard = false;
    };
    // Several cases sit right at a limit: with three cards in hand, KeepCards holds for 2 but not
    // for 3, and an attack of 30 is greater than 29.5 but not than 30. GroupHandCard wants its
    // conditions to hold for the whole hand: the blue card alone can't satisfy isBlue, since the
    // two filler cards fail it.
    const Case cases[] = {
        {"GS", "", true, true},
        {"GS", "isInvert=true", false},
        {"IsLeaderCard", "", false},
        {"IsLeaderCard", "isInvert=true", true, true},
        {"CardColor", "color=Blue", true},
        {"CardColor", "color=Red", false},
        {"CardTags", "", true},
        {"CardTags", Format("tagList=[{0}; {1}]", fire, ice), false},
        {"CardTags", Format("tagList=[{0}; {1}] tagType=Or", fire, ice), true},
        {"OwnerAlive", "", true},
        {"EnoughCost", "", true, true},
        {"KeepCards", "cardNum=2", true, true},
        {"KeepCards", "cardNum=3", false},
        {"KeepCosts", "costNum=5", true, true},
        {"KeepCosts", "costNum=6", false},
        {"CheckBuffType", "buffType=LockCardCost targetType=Card", true},
        {"CheckBuffType", "buffType=LockCardCost targetType=Owner", false},
        {"CheckBuffType", "buffType=AdjustHandCost targetType=Team", true},
        {"TeamAttribute", "targetType=Ally attributeType=Atk condition=Greater number_SN=29.5", true},
        {"TeamAttribute", "targetType=Ally attributeType=Atk condition=Greater number_SN=30", false},
        {"TeamAttribute", "targetType=Self attributeType=Atk condition=Equal number_SN=30", false},
        {"TeamAttribute", "targetType=Leader attributeType=Atk condition=Equal number_SN=30", true},
        {"TeamAttribute", "targetType=Ally attributeType=CurrentHp numberType=Percent condition=Less number_SN=0.3",
         true},
        {"TeamAttribute", "targetType=Enemy attributeType=CurrentHp numberType=Percent condition=Less number_SN=0.3",
         false},
        {"TeamAttribute", "targetType=Enemy attributeType=Atk numberType=Percent condition=Equal", true},
        {"TeamAttribute", "targetType=EnemyExceptSelf attributeType=Atk condition=Greater", false},
        {"Group", "conditionList=[-1]", true, true},
        {"Group", Format("conditionList=[{0}; {1}]", isAlive, isBlue), true},
        {"GroupHandCard", Format("conditionList=[{0}]", isAlive), true, true},
        {"GroupHandCard", Format("conditionList=[{0}; {1}]", isAlive, isBlue), false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.kind + " " + c.columns);
        core().currentCard = card.card();
        EXPECT_EQ(Holds(c.kind, c.columns), c.holds);
        // GroupHandCard judges other cards than the current one, so the core must get its own card
        // back afterwards.
        EXPECT_EQ(core().currentCard, card.card());
        core().currentCard = nullptr;
        EXPECT_EQ(Holds(c.kind, c.columns), c.holdsWithoutCard);
    }

    core().currentCard = cards().leaderCard->card();
    EXPECT_TRUE(Holds("IsLeaderCard", ""));
    core().currentCard = Put(Hand, "dear", "cost_SN=13").card();
    EXPECT_FALSE(Holds("EnoughCost", ""));
    // Five and eight make exactly the 13 that the card costs, which is enough.
    team().AddCost(80000, true);
    EXPECT_TRUE(Holds("EnoughCost", ""));
}

TEST_F(CardAIConditionTest, GivenThresholdIsInWholeUnits) {
    // Without a current card this condition would fail whatever the threshold.
    core().currentCard = Put(Hand, "X").card();
    CardAICondition& condition =
        CardAICondition::Produce(Condition("TeamAttribute", "targetType=Self attributeType=Atk condition=Equal"));
    // The 10 is compared as 10 whole points of attack, not as 10 of the 10000 units that make one.
    condition.SetValue(10);
    EXPECT_TRUE(condition.Excute(core()));
}

TEST_F(CardAIConditionTest, GroupThatContainsItselfIsRefused) {
    const std::int32_t inner = Condition("Group");
    const std::int32_t outer = Condition("GroupHandCard", Format("conditionList=[{0}]", inner));
    // The inner group has to exist before the outer one can name it, so the loop is closed last.
    // Produce must then throw instead of descending forever.
    Set(inner, "conditionList=[{0}]", outer);
    EXPECT_THAT(Thrown([&] { CardAICondition::Produce(outer); }),
                testing::AllOf(testing::HasSubstr("conditionList"), testing::HasSubstr(std::to_string(outer))));
}

}  // namespace
}  // namespace rail::battle
