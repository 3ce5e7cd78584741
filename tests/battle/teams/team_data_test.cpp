/*
 * Tests what a team keeps track of during a battle: its cost, its queued operations and its
 * discard button. The tests fill the piles of a card table, queue operations and step the battle,
 * because a queued operation takes effect in a step and not in the call that adds it. Afterwards
 * they read the piles, the notes and the operation log of the replay. Costs are in units of
 * 1/10000, so one point is 10000.
 */
#include <gtest/gtest.h>

#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/flow/player_input.h"
#include "battle/units/snapshot.h"
#include "engine/platform/player_prefs.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;
using TeamValue = Enum_Unit::TeamAttritebuteType;

// "card index" of each logged use, "discard", or "choose index".
std::string LoggedBy(const BattleFixture& battle) {
    std::string text;
    for (const OperationLog& entry : battle.replays().replay.operationLogList) {
        // One entry can hold all three kinds, so each is looked at separately; a negative index
        // means that there was none.
        if (entry.team1.cardIndex >= 0) text += Format("card {0}, ", entry.team1.cardIndex);
        if (entry.team1.isRefreshCard) text += "discard, ";
        if (entry.team1.getTeamCardIndex >= 0) text += Format("choose {0}, ", entry.team1.getTeamCardIndex);
    }
    return text;
}

TEST(TeamCost, StaysWithinItsBoundsAndAnnouncesWholePoints) {
    struct Change {
        std::int64_t by_SN;
        bool canMore;
        std::int64_t costSN;
        const char* notes;
    };
    // The rows build on each other, each starting from the cost that the one before has left.
    // Going from 6000 to 12000 passes a whole point and is announced, going on to 19999 is not.
    // The usual limit is 120000. canMore lets the cost rise above it, and a later ordinary gain
    // then leaves 145000 alone instead of cutting it back. A loss at 0 changes nothing and makes
    // no note.
    const Change changes[] = {
        {6000, false, 6000, ""},          {6000, false, 12000, "CostUp"},   {7999, false, 19999, ""},
        {90001, false, 110000, "CostUp"}, {35000, false, 120000, "CostUp"}, {25000, true, 145000, "CostUp"},
        {10000, false, 145000, ""},       {-9999, false, 135001, ""},       {-115001, false, 20000, "CostDown"},
        {-50000, false, 0, "CostDown"},   {-50000, false, 0, ""},
    };
    CardTable table;
    for (const Change& change : changes) {
        SCOPED_TRACE(change.by_SN);
        table.team().AddCost(change.by_SN, change.canMore);
        EXPECT_EQ(table.team().Cost_SN(), change.costSN);
        EXPECT_EQ(table.TakeNotes(), change.notes);
    }
}

TEST(TeamCost, StartCostArrivesPointByPoint) {
    // Up to six points come ten steps apart, twenty points five steps apart. Of the twenty, twelve
    // are announced, as the cost is then at its limit of 120000.
    const std::pair<int, std::vector<int>> cases[] = {
        {6, {1, 11, 21, 31, 41, 51}}, {2, {1, 11}}, {0, {}}, {20, {1, 6, 11, 16, 21, 26, 31, 36, 41, 46, 51, 56}}};
    for (const auto& [points, expected] : cases) {
        CardTable table;
        table.SetTeam(TeamValue::StartCost, points);
        table.team().AddStartCost();
        std::vector<int> steps;
        for (int step = 1; step <= 120; ++step) {
            table.Step();
            if (table.TakeNotes() == "CostUp") steps.push_back(step);
        }
        EXPECT_EQ(steps, expected);
    }
}

TEST(TeamCost, IsRestoredOnlyInTheFightUpToTheMaximumThatTheAttributeSets) {
    CardTable table;
    table.SetTeam(TeamValue::CostRestore, 1);
    // Outside the fight neither the cost nor the button's wait moves on. An interval of 1 is so
    // short that five steps would end it if it ran.
    table.control().currentState = BattleControlManager::State::TakeTeamCard;
    table.team().SetDiscardCardsIntervalIndex(1);
    table.Step(5);
    EXPECT_EQ(table.team().Cost_SN(), 0);
    EXPECT_FALSE(table.team().IsDiscardBtnReady());

    table.control().currentState = BattleControlManager::State::Fight;
    // The attribute replaces the usual limit of 12 points by 15, and 20 steps are enough to reach
    // it.
    table.SetTeam(TeamValue::MaxCost, 15);
    table.Step(20);
    EXPECT_EQ(table.team().Cost_SN(), 150000);
    EXPECT_TRUE(table.team().IsDiscardBtnReady());
}

TEST(TeamOperations, WaitForTheirFrameAndRunUseThenDiscardThenChoice) {
    CardTable table;
    TeamData& team = table.team();
    table.Fill(Hand, "ab");
    table.Fill(Deck, "cde");
    // Makes the discard ready, so that the button's wait is no reason to refuse it.
    team.BeFullOfDiscardInterval();
    team.AddOperation(1, 0, 0, "", true, 1);
    // One frame too early, so the operation has to stay in the queue.
    team.Update(table.control().GetBattleFrame() - 1);
    EXPECT_EQ(team.QueuedOperationCount(), 1u);

    // Using card 1 plays b, the discard throws a away and draws c, and choice 1 of the remaining
    // "de" brings e.
    table.Step();
    EXPECT_EQ(LoggedBy(table), "card 1, discard, choose 1, ");
    EXPECT_EQ(table.Names(table.cards().hand), "ce");
    EXPECT_EQ(table.Names(table.cards().graveyard), "ab");
}

TEST(TeamOperations, LiveOnesKeepTheirCardWhenTheHandShiftsAndAreCheckedAgain) {
    CardTable table;
    TeamData& team = table.team();
    for (const char* name : {"a", "b", "c", "d"}) table.Put(Hand, name, "cost_SN=2");
    table.Put(Hand, "black", "color=Black");
    team.AddCost(50000, false);
    // With 5 points and cards for 2, a is played first. The second 0 still means a, which is gone.
    // Index 2 meant c, which now stands at 1, and 1 meant b, for which the last point isn't
    // enough. The black card is refused, and 7 and 99 meet no card.
    for (const int index : {0, 0, 2, 1, 4, 7, 99}) team.AddOperation(index, 0, 0, "", false, -1);
    table.Step();
    EXPECT_EQ(table.Names(table.cards().graveyard), "ca");
    EXPECT_EQ(LoggedBy(table), "card 0, card 1, ") << "with the indexes that the cards had when they were played";
    EXPECT_EQ(team.Cost_SN(), 10000);
}

TEST(TeamOperations, APickedCardIsTheOneThatWasShownWhenTheDeckShifts) {
    // Drawing A moves the others up by one. Choice 2 was C and is now found at 1. Choice 0 was A,
    // which has left the deck, so the card now at 0 is taken, which is B.
    const std::tuple<int, const char*, const char*> cases[] = {{2, "AC", "choose 1, "}, {0, "AB", "choose 0, "}};
    for (const auto& [picked, hand, log] : cases) {
        CardTable table;
        table.Fill(Deck, "ABCD");
        table.team().AddOperation(-1, 0, 0, "", false, picked);
        table.cards().DrawCard(1);
        table.Step();
        EXPECT_EQ(table.Names(table.cards().hand), hand);
        EXPECT_EQ(LoggedBy(table), log);
    }
}

TEST(TeamOperations, RecordedOnesGoByIndexAndAreNotChecked) {
    CardTable table;
    for (const char* name : {"a", "b", "c"}) table.Put(Hand, name, "cost_SN=2");
    table.cards().hand.last()->card()->isMixMaterial = true;
    table.replays().isReplay = true;
    // The team has no points for cards that cost 2, yet a and b are played, since recorded
    // operations skip that check. Each use moves the hand up, so index 0 is a, then b, then c. The
    // mark as mix material keeps c in the hand.
    for (int i = 0; i < 3; ++i) table.team().QueueOperation({.cardIndex = 0});
    table.Step();
    EXPECT_EQ(table.Names(table.cards().graveyard), "ba");
}

TEST(TeamOperations, StartBuffGetsItsTargetsFromTheOperationNotFromAiming) {
    CardTable table;
    Unit& behind = table.AddUnit(2, -4);
    table.Step();
    UnitList targets;
    // The buff hands out the targets in its snapshot, so the test sees whom the played card has
    // really chosen.
    const std::int32_t buff = table.Calls([&](BuffBase& started) { started.snapshot().CopyTargetList(targets); });
    const auto play = [&](const char* area, std::int64_t xSN, const String& targetId) {
        CardProperty& card =
            table.Put(Hand, "X", Format("atkAreaType={0} targetType=Enemy distance_SN=6 startBuffId={1}", area, buff));
        // Aims the card at the hero on purpose; that target must not turn up in any result.
        card.card()->SetTargetList(table.hero);
        table.team().AddOperation(0, xSN, 0, targetId, false, -1);
        table.Step();
        return targets;
    };
    // An x of -3 points to the unit behind and 0 to the foe. A single target goes by its id even
    // when x points the other way, and an id that no unit has falls back to the foe.
    EXPECT_EQ(play("Direction", -30000, ""), UnitList{&behind});
    EXPECT_EQ(play("Direction", 0, ""), UnitList{table.foe});
    EXPECT_EQ(play("Single", 50000, behind.uniqueId()), UnitList{&behind});
    EXPECT_EQ(play("Single", 50000, "gone"), UnitList{table.foe});
}

TEST(TeamDiscard, AsksBeforeQueueingAndNeverForRecordedInput) {
    CardTable table;
    TeamData& team = table.team();
    // Stands in for the game's scripts: it counts the questions and keeps the function behind the
    // yes button in confirm, so that the test can press it whenever it likes.
    table.RunLua(R"(PlayerData = {GetPid = function() return "p7" end}
        asked = 0
        CommonTips = {OpenDiscardTip = function(_, yes, no, onYes)
            assert(yes == "80600068" and no == "80600067")
            asked, confirm = asked + 1, onYes
        end})");
    // The button is still cooling down, so the player isn't even asked.
    team.SetDiscardCardsIntervalIndex(50);
    team.DiscardAllCards();
    table.RunLua("assert(asked == 0)");

    team.BeFullOfDiscardInterval();
    team.DiscardAllCards();
    table.Step();
    // Both answers come before the next step, so they are queued together. The first discard
    // starts the wait that stops the second.
    table.RunLua("assert(asked == 1) confirm() confirm()");
    EXPECT_EQ(LoggedBy(table), "") << "only the team's step discards";
    table.Step();
    EXPECT_EQ(LoggedBy(table), "discard, ") << "the second finds the button cooling down";

    team.BeFullOfDiscardInterval();
    // Goes straight into the queue, as recorded input does, and must discard without a question.
    team.QueueOperation({.isRefreshCard = true});
    table.Step();
    // With this setting for the player's id, the button discards at once and the count of
    // questions stays at 1.
    engine::PlayerPrefs::Get().SetInt("p7DiscardState", 1);
    team.BeFullOfDiscardInterval();
    team.DiscardAllCards();
    table.Step();
    EXPECT_EQ(LoggedBy(table), "discard, discard, discard, ");
    table.End();
    // The script can hold the function for longer than the battle lasts, so calling it after the
    // end must not raise an error.
    table.RunLua("assert(asked == 1) confirm()");
}

TEST(TeamDiscard, DiscardsWhatItMayAndDrawsUnlessABuffCancelsThat) {
    CardTable table;
    TeamData& team = table.team();
    table.Put(Hand, "a");
    table.Put(Hand, "k", "isNotDiscard=true");
    table.Fill(Deck, "bc");
    team.BtnDiscardClickCallBack();
    // Card k may not be discarded and stays. One card goes and one is drawn in its place, while c
    // stays in the deck.
    EXPECT_EQ(table.TakeNotes(),
              "[HandToGrave a] Discarded LeftHand:a InGrave:a [DeckDrawToHand b 1] LeftDeck:b InHand:b DiscardButton");
    // With this buff the button throws b away and draws nothing, which leaves k alone.
    table.Cast(table.Lasting("BuffDiscardBtnExtra", "isCancelAutoDraw=true"), *table.hero, team);
    team.BtnDiscardClickCallBack();
    EXPECT_EQ(table.Names(table.cards().hand), "k");

    // The percentage is the part of the wait that is left, so time added to the interval lowers it
    // from 1 to 0.75. Extreme amounts stop at 0 and 1 instead of overflowing. A cooldown of 0
    // means ready.
    team.AddDiscardInterval(270);
    EXPECT_FLOAT_EQ(team.GetDiscardCardPercent(), 0.75f);
    team.AddDiscardInterval(2147483647);
    EXPECT_EQ(team.GetDiscardCardPercent(), 0);
    team.AddDiscardInterval(-99999);
    EXPECT_EQ(team.GetDiscardCardPercent(), 1);
    table.SetTeam(TeamValue::DiscardBtnCooldown, 0);
    EXPECT_EQ(team.GetDiscardCardPercent(), 0);
    EXPECT_TRUE(team.IsDiscardBtnReady());
}

TEST(TeamData, DestroyRecyclesItsBuffsCardsConditionsAndAI) {
    CardTable table;
    TeamData& team = table.team();
    team.InitCardAICore(table.Row("CardAICore"), false);
    table.Cast(table.Lasting("BuffAdjustHandCost"), *table.hero, team);
    // The pointers are gathered before Destroy, while the team can still name its parts. The order
    // counts: the leader card has to be made before its condition can be looked up in the next
    // line.
    const Product* held[] = {&table.Put(Deck, "a"),
                             &table.Lead({table.Row("LeaderCardConditionShuffle")}),
                             table.cards().leaderCardConditionList()[0],
                             team.cardAICore(),
                             team.buffSystem().GetBuffLink().WithEnded().first(),
                             team.sysUnit()};
    team.Destroy();
    for (const Product* product : held) EXPECT_TRUE(product->isRecycled) << product->ToString();
}

}  // namespace
}  // namespace rail::battle
