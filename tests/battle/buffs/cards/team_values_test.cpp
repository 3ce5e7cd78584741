// The buffs on a team's cost, timers, card prices, leader card and chain.

#include <gmock/gmock.h>

#include <vector>

#include "battle/cards/card_factory.h"
#include "battle/events.h"
#include "core/events/event_manager.h"
#include "tests/battle/buffs/cards/team_buff_table.h"

namespace rail::battle {
namespace {

// Checks the buffs that change a team's cost, discard cooldown, draw interval, card prices, leader
// card and chain. Tests cast rows through the base table, either at once or, through Lasts, for a
// number of frames, then step the battle to see whether the change is undone. Card prices are
// compared as strings with one digit for each card, so a test must keep them below 10. The
// snapshot is shared by all casts of a test, and values that add up in it have to be compared with
// what they were before.
class TeamValueBuffTest : public testing::Test, public TeamBuffTable {
protected:
    using TeamAttribute = Enum_Unit::TeamAttritebuteType;

    std::int32_t Lasts(int frames, std::string_view kind, const std::string& columns = "") {
        const std::int32_t id = Row(kind, "durationFrame={0} {1}", frames, columns);
        CastOn(team(), id);
        return id;
    }
    static std::string Prices(const CardPile& pile) {
        std::string prices;
        for (CardProperty* card : pile) prices += std::to_string(card->PriceSN() / 10000);
        return prices;
    }
};

// Collects the costs that the event reports, so that a test sees both their values and how often
// the event was raised.
struct CostStatistics : Object {
    void OnCostUse(std::int32_t cost) { uses.push_back(cost); }
    std::vector<std::int32_t> uses;
};

// Amounts are counted as the difference between whole points: from 10.5 to the limit of 12 is 12 -
// 10 = 2. A start above the limit stays as it is, and bMore lets the gain pass it. Taking 4 from
// 2.5 takes only the 2 whole points and leaves 0.5. BuffBattleCost reports the amount as negative
// for gains and losses alike, BuffUseAllCost as positive.
TEST_F(TeamValueBuffTest, CostChangesInWholePointsWithinTheLimit) {
    const struct {
        const char* kind;
        const char* columns;
        std::int64_t before_SN, after_SN;
        int spent, recorded;
    } cases[] = {
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=3", 55000, 85000, 3, -3},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=3", 105000, 120000, 2, -2},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=3", 130000, 130000, 0, 0},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=3 bMore=true", 120000, 150000, 3, -3},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=-4", 25000, 5000, 2, -2},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=1 isSetCost=true", 40000, 10000, 3, -3},
        {"BuffBattleCost", "costSource=FixedValue costRate_SN=6 isSetCost=true", 40000, 60000, 2, -2},
        {"BuffBattleCost", "costSource=CustomData customDataTag=Saved costRate_SN=2", 0, 80000, 8, -8},
        {"BuffUseAllCost", "", 74000, 4000, 7, 7},
    };
    snapshot.SetAttributeBase(40000, "Saved", NumType::Number, true);
    CostStatistics statistics;
    Peers().events->AddListener(Events::Record_CostUse, statistics, &CostStatistics::OnCostUse);
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} from {1}", row.columns, row.before_SN));
        // Adding the difference brings the team to the row's own start, whatever the row before
        // has left.
        team().AddCost(row.before_SN - team().Cost_SN(), true);
        // SpendCost keeps growing from row to row, so only its increase belongs to this cast.
        const std::int64_t spent_SN = snapshot.GetValueSN("SpendCost");
        statistics.uses.clear();
        CastNew(row.kind, "isRecord=true {0}", row.columns);
        EXPECT_EQ(team().Cost_SN(), row.after_SN);
        EXPECT_EQ(snapshot.GetValueSN("SpendCost") - spent_SN, row.spent * 10000);
        // Exactly one event is expected for each cast, also when the cost did not change and the
        // amount is 0.
        EXPECT_THAT(statistics.uses, testing::ElementsAre(row.recorded));
    }
    End();
}

// The first cast still writes its 3 points. It also gives the second cast something to spend, so
// the unchanged 30000 shows that BuffUseAllCost wrote nothing.
TEST_F(TeamValueBuffTest, OnlyACostChangeWritesToASnapshotThatSavesNoValues) {
    snapshot.isNotSaveValue = true;
    CastNew("BuffBattleCost", "costSource=FixedValue costRate_SN=3");
    CastNew("BuffUseAllCost");
    EXPECT_EQ(snapshot.GetValueSN("SpendCost"), 30000);
}

TEST_F(TeamValueBuffTest, DiscardCooldownMovesBothWaysAndResets) {
    SetTeam(TeamAttribute::DiscardBtnCooldown, 400);
    team().SetDiscardCardsIntervalIndex(300);
    // The fraction is dropped: 300 - 100 leaves 200 of 400, which is 0.5. The -900 below lengthens
    // the cooldown instead, and the share stops at 1.
    CastNew("BuffReduceDiscardCD", "costSource=FixedValue costRate_SN=100.9");
    EXPECT_FLOAT_EQ(team().GetDiscardCardPercent(), 0.5f);
    CastNew("BuffReduceDiscardCD", "costSource=FixedValue costRate_SN=-900");
    EXPECT_FLOAT_EQ(team().GetDiscardCardPercent(), 1);
    CastNew("BuffResteCD");
    EXPECT_TRUE(team().IsDiscardBtnReady());
}

// The buffs change the interval by -60 and -30. When the first ends it gives back 60, so 30
// becomes 90, and the second then restores 120. Putting back the value that each had found would
// give 120 and then 60.
TEST_F(TeamValueBuffTest, DrawIntervalsGiveBackTheirOwnDifference) {
    const auto interval = [] { return team().GetIntValue(TeamAttribute::AutoDrawInterval); };
    SetTeam(TeamAttribute::AutoDrawInterval, 120);
    Lasts(5, "BuffSetAutoDrawCardInterval", "frameSN=60");
    EXPECT_EQ(interval(), 60);
    Lasts(15, "BuffSetAutoDrawCardInterval", "frameSN=30");
    EXPECT_EQ(interval(), 30);
    Step(10);
    EXPECT_EQ(interval(), 90);
    Step(10);
    EXPECT_EQ(interval(), 120);
}

TEST_F(TeamValueBuffTest, HandCostBuffsSelectTheirCardsWhileTheyLast) {
    const std::int32_t fire = Row("Tag"), ice = Row("Tag");
    Put(Where::Hand, "A", Format("cost_SN=1 tagList=[{0}]", fire));
    Put(Where::Hand, "B", Format("cost_SN=2 tagList=[{0}; {1}]", fire, ice));
    // Printed cost 3 but price 2, which tells apart the buffs that look at the one or the other.
    // Greater than 2 selects this card alone, so it goes by the printed cost.
    Put(Where::Hand, "C", "cost_SN=3").AddCostSN(-10000, false);
    Put(Where::Deck, "D", "cost_SN=1");
    const struct {
        const char* kind;
        std::string columns;
        const char* prices;
    } cases[] = {
        {"BuffAdjustHandCost", "", "677"},
        {"BuffAdjustHandCost", "isFixCost=true", "555"},
        {"BuffAdjustHandCardByIndex", "handIndexStart=1 handNum=2", "672"},
        {"BuffAdjustHandCardByIndex", "handIndexStart=-1 handNum=2", "177"},
        {"BuffAdjustHandCardByIndex", "handNum=0", "122"},
        {"BuffAdjustHandCostByCost", "", "677"},
        {"BuffAdjustHandCostByCost", "condition=Greater target_Cost_SN=2", "127"},  // by the printed cost
        {"BuffAdjustHandCostByCost", "condition=Equal target_Cost_SN=2", "172"},
        {"BuffAdjustHandCostByCost", "condition=Less target_Cost_SN=2", "622"},
        {"BuffAdjustHandCostByTag", Format("tagList=[{0}; {1}]", fire, ice), "172"},
        {"BuffAdjustHandCostByTag", Format("tagList=[{0}] tagType=Wrong", ice), "622"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.kind + (" " + row.columns));
        Lasts(1, row.kind, "cost_SN=5 " + row.columns);
        EXPECT_EQ(Prices(cards().hand), row.prices);
        EXPECT_EQ(Prices(cards().deck), "1");
        // The buff lasts one frame, so after three the prices must be back at 122 before the next
        // row starts.
        Step(3);
        EXPECT_EQ(Prices(cards().hand), "122");
    }
}

TEST_F(TeamValueBuffTest, HandPositionsCountInTheHandThatHoldsTheCardWhoeverOwnsIt) {
    Fill(Where::Hand, "AB");
    CardFactory& factory = *Peers().cardFactory;
    // The foe owns this card but it lies in the team's hand. Position -1 must find it there as the
    // last card, so its price alone becomes 5.
    CardProperty& curse = factory.ProduceCardProperty(factory.ProduceCard(NamedSkill("C"), foe), team());
    cards().DealNewCard(curse, Where::Hand, true, false);
    Lasts(1, "BuffAdjustHandCardByIndex", "cost_SN=5 handIndexStart=-1");
    EXPECT_EQ(Prices(cards().hand), "005");
}

TEST_F(TeamValueBuffTest, SkillCostsAddUpInEveryPileUntilRestored) {
    const std::int32_t a = NamedSkill("A", "cost_SN=3"), b = NamedSkill("B", "cost_SN=3");
    Put(Where::Hand, a);
    Put(Where::Deck, a);
    Put(Where::Deck, b);
    // Two casts add up: A goes from 3 to 5, and B from 3 to -7, which shows as a price of 0.
    for (int i = 0; i < 2; ++i) {
        CastNew("BuffSetSkillCost", "adjustCostList=[{0} cost_SN=1; {1} cost_SN=-5]", CardOf(a), CardOf(b));
    }
    EXPECT_EQ(Prices(cards().hand) + Prices(cards().deck), "550");
    // Only A's records are restored, in hand and deck alike; B keeps its reduction and stays at 0.
    CastNew("BuffRestoreSkillCost", "cardId={0}", CardOf(a));
    EXPECT_EQ(Prices(cards().hand) + Prices(cards().deck), "330");
}

TEST_F(TeamValueBuffTest, ABanPausesTheLeaderCardsChargeAndSuspendsAReadyCard) {
    const std::int32_t condition = Row("LeaderCardConditionShuffle", "progressMax=3");
    Lead({condition}, Format("leaderCardEnableBuffId={0}", Notes("ready")));
    const std::int32_t charge = Row("LeaderBuffAddProcessById", "leaderId={0} progress=2", condition);
    CastOn(*hero, charge);
    Lasts(2, "BuffBanLeaderCard");
    // This charge falls into the ban and is lost. Had it counted, progress would be 4 of 3 and the
    // card would be ready at the check below. The next cast names another condition and adds
    // nothing either.
    CastOn(*hero, charge);
    Step(5);
    CastNew("LeaderBuffAddProcessById", "leaderId={0}", Row("LeaderCardConditionShuffle"));
    EXPECT_FALSE(cards().isLeaderCardEnable());
    CastNew("LeaderBuffAddProcessById");
    EXPECT_TRUE(cards().isLeaderCardEnable());

    // Drops the notes made so far, so the "ready" below can only come from the card's return after
    // the ban.
    TakeNotes();
    Lasts(2, "BuffBanLeaderCard");
    EXPECT_FALSE(cards().isLeaderCardEnable());
    Step(5);
    EXPECT_TRUE(cards().isLeaderCardEnable());
    EXPECT_EQ(TakeNotes(), "ready");

    Lasts(2, "BuffBanLeaderCard");
    // Progress restarts during the ban, so there is no ready card left to give back when the ban
    // ends.
    cards().StartLeaderCardProgress();  // as an exchange of the card does
    Step(5);
    EXPECT_FALSE(cards().isLeaderCardEnable());

    CastNew("LeaderBuffAddProcessById");
    Lasts(100, "BuffBanLeaderCard");
    // The battle ends while the ban still runs, and that must not run the card's enable buff.
    End();
    EXPECT_EQ(TakeNotes(), "");
}

// The same chain buff is tried three ways. Cast directly on the foe or carried by an action played
// without a skill it leaves no point; from a used card it leaves one. The 40 frames give each
// action time to hit.
TEST_F(TeamValueBuffTest, OnlyASkillsActionLeavesAChainPoint) {
    const std::int32_t chain = Row("BuffAddChain");
    Place(*foe, 1.5, Direction::left);
    CastOn(*foe, chain);
    Play(Strike(chain));
    Step(40);
    EXPECT_EQ(control().ChainPointCount(), 0u);

    team().UseCard(Put(Where::Hand, CardSkill(chain)), foe, 0, 0, "", false, true, true);
    Step(40);
    EXPECT_EQ(control().ChainPointCount(), 1u);
}

}  // namespace
}  // namespace rail::battle
