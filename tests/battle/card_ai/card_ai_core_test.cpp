/*
 * Checks how the card AI weighs the hand, picks a card or common action, and queues it as an
 * operation. Think lets the core decide, the notes show which card is pressed or released, and a
 * following Step carries out what was queued and logs it in the replay. Dear puts in cards that
 * are too expensive to play, so that a pick and its weight can be examined at rest. Install swaps
 * in a core with other settings, so it has to come before calls that add extra weights or
 * conditions.
 */
#include <gmock/gmock.h>

#include "battle/cards/card_factory.h"
#include "battle/control/ai_controller.h"
#include "tests/battle/card_ai/card_ai_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

class CardAICoreTest : public CardAITable {
protected:
    // A hand card that the team can't afford, so that it stays picked.
    CardProperty& Dear(const char* name, int weight, const std::string& columns = "") {
        return Put(Hand, name,
                   Format("cost_SN=9 cardAIActionList=[actionId={0} weight={1}] {2}", useCard, weight, columns));
    }
    // Reads the last entry, so it suits cards whose weight of interest belongs to their last
    // listed action.
    static std::int32_t WeightOf(const CardProperty& card) { return card.card()->aiActionList.back().action->weight; }
    static std::int64_t AIStream() { return SRandom::GetRandSeed(SRandom::RandomType::ai); }
};

TEST_F(CardAICoreTest, ThinksAfterItsDelayAndThenAtItsIntervalWhileItIsOnInAFight) {
    Install("thinkInterval=30 firstThinkDelay=30");
    Fill(Hand, "ab");
    Step(100);
    control().SetCardAIActive(true);
    control().currentState = BattleControlManager::State::TakeTeamCard;
    Step(100);
    control().currentState = BattleControlManager::State::Fight;
    // None of the 200 steps before counts, as the AI was off or the fight had not begun. The first
    // thought waits for delay and interval together, 30 + 30, less one.
    EXPECT_EQ(RunUntil([] { return team().QueuedOperationCount() == 1; }), 59);
    Step();
    EXPECT_EQ(cards().GetHandCardNum(), 1);
    // With the step above, 1 + 29 = 30 steps lie between two thoughts.
    EXPECT_EQ(RunUntil([] { return team().QueuedOperationCount() == 1; }), 29);
}

TEST_F(CardAICoreTest, PickWaitsMarkedUntilItIsAffordableOrOutweighedOrGone) {
    Dear("a", 2);
    Put(Hand, "cheap");
    Dear("black", 9, "color=Black");
    Think();
    Think();
    // The black card is passed over despite its weight of 9, and the cheap one isn't played while
    // the pick waits. Thinking again doesn't press the same card twice.
    EXPECT_EQ(TakeNotes(), "[press a]");

    CardProperty& heavier = Dear("b", 3);
    Think();
    EXPECT_EQ(TakeNotes(), "[release] [press b]");
    heavier.card()->Discard({});
    team().MaxCost();
    // Drops the notes made so far, so that the next check starts with the switch back to a.
    TakeNotes();
    Think();
    // The full cost makes a affordable, so it is pressed and let go for use within one thought.
    EXPECT_EQ(TakeNotes(), "[release] [press a] [release]");
    Step();
    EXPECT_EQ(Names(cards().graveyard), "ab");
}

TEST_F(CardAICoreTest, OnlyANewTieDrawsAndFromTheAIStream) {
    Dear("light", 1);
    Dear("a", 2);
    Dear("b", 2);
    // The first draw settles the tie for a, the second for b.
    SRandom::Init(1);  // 2422, then 5287
    EXPECT_EQ(DrawsIn(Think), 0);
    EXPECT_EQ(TakeNotes(), "[press a]");
    const std::int64_t stream = AIStream();
    Think();
    EXPECT_EQ(AIStream(), stream);
    // Dropping the pick makes the tie new again, which costs another draw.
    core().OnInactive();
    Think();
    EXPECT_EQ(TakeNotes(), "[press b]");
}

TEST_F(CardAICoreTest, ReusedCardDoesNotInheritThePick) {
    CardProperty& first = Dear("a", 2);
    const std::int32_t skill = first.originalSkillID;
    const Card* picked = first.card();
    Think();
    first.card()->Banished(true, false);
    Step();
    Dear("b", 2);
    // The same object comes back from the pool with the same weight. If the core knew its pick by
    // address alone, it would hold on to it instead of drawing between the two.
    ASSERT_EQ(Put(Hand, skill).card(), picked);
    SRandom::Init(1);
    Think();
    EXPECT_EQ(TakeNotes(), "[release] [press b]");
}

TEST_F(CardAICoreTest, CardOffersItsLightestActionWhoseConditionHolds) {
    const std::int32_t never = Condition("OwnerAlive", "isInvert=true");
    Card& card = *Put(Hand, "a",
                      Format("cost_SN=9 cardAIActionList=[actionId={0} weight=7; actionId={0} weight=5; "
                             "actionId={0} weight=3 conditionId={1}; actionId=-1]",
                             useCard, never))
                      .card();
    Think();
    std::vector<int> weights;
    for (const Card::AIActionUnit& unit : card.aiActionList) weights.push_back(unit.action->weight);
    // The entry with id -1 makes no unit. Of the rest, 3 is lightest but its condition fails, so 5
    // is offered; -1 marks the others as not offered.
    EXPECT_THAT(weights, testing::ElementsAre(-1, 5, -1));
}

TEST_F(CardAICoreTest, AdjustmentsAddUpAndADisguisedCardCountsAsItsDisguise) {
    const std::int32_t isRed = Condition("CardColor", "color=Red"), holdsMore = Condition("KeepCards", "cardNum=99");
    Install(Format("commonWeightAdjustmentList=[{0} weight=10]", isRed));
    CardProperty &red = Dear("red", 1), &blue = Dear("blue", 1, "color=Blue"),
                 &disguised = Dear("disguised", 1, "color=Blue");
    disguised.SetFakeCard(Peers().cardFactory->ProduceCard(red.originalSkillID, nullptr));
    const std::int32_t redId = red.card()->ca().id;
    // Each amount has its own decimal place, so the sum shows which ones counted. The sevens must
    // leave no trace: one has no condition, one is replaced by the 1000, and one asks for more
    // than three cards when the hand has just three.
    core().AddCommonCardAdjustWeightEx(isRed, 100);
    core().AddCommonCardAdjustWeightEx(-1, 7);
    core().AddCardWeightEx(redId, 7);
    core().AddCardWeightEx(redId, 1000);
    core().AddCardCondEx(redId, holdsMore, 10000, 2);
    core().AddCardCondEx(redId, holdsMore, 7, 3);
    Think();
    // Red gets 1 + 10 + 100 + 1000 + 10000. The disguised card gets the 1000 and 10000 tied to the
    // red card's id, but not the 110 tied to the colour. Blue keeps its 1.
    EXPECT_EQ(std::tuple(WeightOf(red), WeightOf(blue), WeightOf(disguised)), std::tuple(11111, 1, 11001));

    core().ClearCommonCardAdjustWeightEx();
    core().ClearCardWeightEx();
    core().ClearCardCondEx();
    core().AddCommonCardAdjustWeightEx(Condition("OwnerAlive"), -20);
    Think();
    // Clearing removes only what was added by calls; the record's 10 stays, so 1 + 10 - 20 = -9. A
    // negative weight is never picked.
    EXPECT_EQ(WeightOf(red), -9);
    EXPECT_EQ(core().pick(), nullptr);
}

TEST_F(CardAICoreTest, CommonConditionsKeepCardsBackAndTheLeaderCardNeedsToBeReady) {
    Install(Format("commonCardAvailableConditionList=[{0}]", Condition("CardColor", "color=Blue isInvert=true")));
    Dear("blue", 9, "color=Blue");
    Dear("red", 1);
    Lead({Row("LeaderCardConditionShuffle")});
    // The team lacks the one cost asked for, so this holds back the red card too until it is
    // cleared.
    core().AddCommonCardAvailableConditionEx(Condition("KeepCosts"), true, 1);
    Think();
    EXPECT_EQ(TakeNotes(), "");
    core().ClearCommonCardAvailableConditionEx();
    Think();
    EXPECT_EQ(TakeNotes(), "[press red]");

    cards().OrderFullLeaderProgress();
    // Lifts the leader card above the red card's weight of 1, now that its progress is full.
    core().AddCardWeightEx(cards().leaderCard->card()->ca().id, 5);
    Think();
    Step();
    EXPECT_EQ(replays().replay.operationLogList.at(0).team1.cardIndex, 99);
}

TEST_F(CardAICoreTest, DiscardsAsACommonActionOnceTheButtonIsActive) {
    Install(Format("commonActionList=[actionId={0} weight=5 conditionId={1}; actionId=-1]",
                   Row("CardAIActionDiscardBtn"), Condition("IsDiscardBtnReady")));
    Dear("a", 1);
    team().SetDiscardCardsIntervalIndex(1);
    Think();
    isDiscardBtnActive = false;
    Step();
    Think();
    // The first thought finds the discard action not ready and presses a. Later the action wins
    // with 5 against 1, which releases a, but an inactive button queues nothing.
    EXPECT_EQ(TakeNotes(), "[press a] [release]");
    EXPECT_EQ(team().QueuedOperationCount(), 0u);
    isDiscardBtnActive = true;
    Think();
    Step();
    EXPECT_THAT(TakeNotes(), testing::EndsWith("DiscardButton"));
}

TEST_F(CardAICoreTest, ReplacementActionsApplyToCardsMadeAfterwardsFromThePoolToo) {
    CardProperty& before = Put(Hand, "a");
    const std::int32_t skill = before.originalSkillID;
    const Card* pooled = before.card();
    before.Recycle();
    Step();
    core().AddCardReplaceAction(CardOf(skill), useCard, Condition("KeepCosts"), 6, 2);
    CardProperty& after = Put(Hand, skill);
    // A card from the pool has been set up once already, so this proves that replacement actions
    // are applied on reuse as well.
    ASSERT_EQ(after.card(), pooled);
    Think();
    EXPECT_EQ(core().pick(), nullptr) << "the parameter is the condition's threshold";
    team().AddCost(20000, false);
    Think();
    // The last two arguments come back as the action's weight, 6, and its value, 2.
    EXPECT_EQ(std::pair(WeightOf(after), core().currentActionValue), std::pair(6, 2));
}

TEST_F(CardAICoreTest, AimsEachAreaTypeAtTheOwnersTarget) {
    ASSERT_EQ(hero->controller->Target(), foe);  // at 5, both at a depth of -3
    // Each result is x, depth and target id, which is empty unless a unit is aimed at.
    // VariableArea stops at its reach of 3 although the target is at 5. With isUseGSCoordinateOnly
    // the target's position is sent without its id.
    const std::pair<std::string, std::string> cases[] = {
        {"atkAreaType=FixedArea", "0 -40000 "},
        {"atkAreaType=Direction", "0 -40000 "},
        {"atkAreaType=Self", "0 -30000 "},
        {"atkAreaType=AllAlly", "0 -30000 "},
        {"atkAreaType=Single", "50000 -30000 " + foe->uniqueId().Str()},
        {"atkAreaType=Single targetType=OnlyTeam3", "50000 -40000 "},
        {"atkAreaType=VariableArea distance_SN=3", "30000 -40000 "},
        {"atkAreaType=TargetArea targetType=Ally", "0 -40000 "},
        {Format("atkAreaType=Single cardAIActionList=[actionId={0}]",
                Row("CardAIActionUseCard", "isUseGSCoordinateOnly=true")),
         "50000 -30000 "},
    };
    for (const auto& [columns, sent] : cases) {
        // The case's columns come last, so that its own targetType counts instead of Enemy.
        Put(Hand, "X", "targetType=Enemy " + columns);
        Think();
        Step();
        const PlayerInput& input = replays().replay.operationLogList.back().team1;
        EXPECT_EQ(Format("{0} {1} {2}", input.xSN, input.zSN, input.targetUniqueId), sent) << columns;
    }
}

TEST_F(CardAICoreTest, BrokenRecordThrowsWithItsColumnAndKeepsTheOldCore) {
    const CardAICore* old = &core();
    EXPECT_THAT(Thrown([&] { Install("commonWeightAdjustmentList=[weight=2]"); }),
                testing::HasSubstr("cardAIConditionId"));
    EXPECT_THAT(Thrown([&] { Install("cardAISensorList=[96199999]"); }), testing::HasSubstr("cardAISensorId"));
    // The new core is built completely before the old one is given up, so a failed Install leaves
    // the battle with a working AI.
    EXPECT_EQ(&core(), old);
    EXPECT_FALSE(old->isRecycled);
}

TEST_F(CardAICoreTest, ScriptsConfigureItAndReadItsTeamAndCards) {
    const CardProperty& card = Dear("a", 1);
    // An unknown blackboard key reads as -1. The weight of 11 is the card's own 1 plus the 10
    // added from Lua. The two pcall lines expect errors for a condition id without a record and
    // for a nil card, so these must reach the script as Lua errors.
    RunLua(Format(R"(
        local core = Game.CBus.Instance:GetManager("BattleControlManager").playerCardAICore
        assert(core.ca.thinkInterval == 1 and core:GetBlackboardValueByKey("never") == -1)
        core:SetBlackboard("seen", 4)
        core:AddCardWeightEx({0}, 10)
        core:AddCardReplaceAction(1, 2, 3, 4, 5)
        core:Update()
        assert(core.extraCardWeightDic[{0}] == 10 and core.replaceCardAction[1][1].param == 5)
        assert(core.currentAction.weight == 11 and core.currentCard.cardProperty:GetCardName() == "a")
        assert(core.teamData.cardSystem.hand[1].cardSource == "CreateToHand")
        assert(not pcall(core.AddCardCondEx, core, 1, 96299999, 1, 1))
        assert(not pcall(core.HandleCommonAdjustWeight, core, nil)))",
                  card.card()->ca().id));
    EXPECT_EQ(core().GetBlackboardValueByKey("seen"), 4);
}

}  // namespace
}  // namespace rail::battle
