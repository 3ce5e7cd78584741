/*
 * Plays out how conditions charge a leader card, what makes it ready and what locks it again. The
 * fixture writes table rows, hands them to the hero through Lead and reads the outcome from
 * cards(). Counting tests pass a list of deeds to ProgressOf, which runs them in order against one
 * condition and records its running progress. The other tests step the battle or raise events
 * themselves and then ask IsReady. Deeds are closures, so nothing in them happens until they are
 * called.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/buffs/buff_sustain.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/events.h"
#include "battle/units/snapshot.h"
#include "core/events/event_manager.h"
#include "tests/battle/card_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;

class LeaderCardTest : public testing::Test, public CardTable {
protected:
    // Without a cooldown the conditions alone decide when the card is ready; tests about the
    // cooldown set their own value.
    LeaderCardTest() { Config("leaderCardBaseCDFrame=0"); }

    // Gives the hero a leader card with one condition of that kind.
    LeaderCardConditionBase& Charging(const std::string& kind, const std::string& columns = "") {
        // Row takes a pattern and its arguments, so the finished columns go in as the argument for
        // {0}.
        Lead({Row("LeaderCardCondition" + kind, "{0}", columns)});
        return *cards().leaderCardConditionList()[0];
    }
    // The progress after each of the deeds.
    std::vector<int> ProgressOf(const std::string& kind, const std::string& columns,
                                const std::vector<std::function<void()>>& deeds) {
        // A test may call this several times, so the cards of the previous round are cleared
        // before the new leader card is given.
        cards().Clear();
        // 99 is above the highest progress expected here, 29, so no deed fills the condition
        // halfway through a list.
        const LeaderCardConditionBase& condition = Charging(kind, "progressMax=99 " + columns);
        std::vector<int> progress;
        for (const auto& deed : deeds) {
            deed();
            progress.push_back(condition.progress());
        }
        return progress;
    }
    // The card is put in the hand when the deed runs, which is after ProgressOf has cleared the
    // cards. The columns are copied because the deed outlives this call.
    std::function<void()> Playing(const std::string& columns) {
        return [=, this] { Use(Put(Hand, "X", columns)); };
    }
    template <class Event, class... A>
    static std::function<void()> Raising(const Event& event, A... arguments) {
        // Event and arguments are captured by value, so a deed can be kept in a list and run
        // later. A trailing () at the call raises the event at once.
        return [=] { Peers().events->Broadcast(event, arguments...); };
    }
    // Being static, it can be passed to RunUntil as a plain function.
    static bool IsReady() { return cards().isLeaderCardEnable(); }

    // Members are initialised in the order of declaration, so both tag rows must stay above the
    // strings that format their ids.
    const std::int32_t fire = Row("Tag"), ice = Row("Tag");
    const std::string withFire = Format("tagList=[{0}]", fire), withIce = Format("tagList=[{0}]", ice);
    const std::string withBoth = Format("tagList=[{0}; {1}]", fire, ice);
};

using testing::ElementsAre;

TEST_F(LeaderCardTest, UnlocksAtTheFirstReportAfterTheCooldownAndLocksWhenPlayed) {
    Config("leaderCardBaseCDFrame=10");
    LeaderCardConditionBase& condition = Charging("Shuffle", "progressMax=3");
    condition.AddProgress(4);
    Step(5);
    // The condition is already past its 3, yet the percentage follows the cooldown while that
    // runs: 5 of 10 frames give 0.5.
    EXPECT_FLOAT_EQ(cards().GetLeaderCardProgressPercent(), 0.5f);
    Step(20);
    EXPECT_FALSE(IsReady());
    // The end of the cooldown doesn't unlock the card by itself. It takes a report from a
    // condition, and one that adds 0 is enough.
    condition.AddProgress(0);
    EXPECT_TRUE(IsReady());

    // The operation is only queued here; the next Step carries it out. The notes then fix the
    // order: the card leaves the hand before it enters the grave, between the two use callbacks.
    team().AddOperation(99, 0, 0, "", false, -1);
    Step();
    EXPECT_EQ(TakeNotes(), "BeforeUse:L LeftHand:L InGrave:L AfterUse:L");
    EXPECT_FALSE(IsReady());
    EXPECT_EQ(condition.progress(), 0);
    cards().OrderFullLeaderProgress();
    EXPECT_TRUE(IsReady());

    cards().leaderCard->card()->SetCardType(Enum_Cards::CardType::UseOnce);
    Use(*cards().leaderCard);
    cards().OrderFullLeaderProgress();
    EXPECT_FALSE(IsReady()) << "destroyed by its use";
}

TEST_F(LeaderCardTest, NeedsEveryConditionAndShowsTheirMean) {
    const std::int32_t first = Row("LeaderCardConditionShuffle", "progressMax=10");
    Lead({first, Row("LeaderCardConditionShuffle", "progressMax=10")});
    // The id -1 reaches both conditions and 0 reaches neither. With 6 more for the first they
    // stand at 9 and 3 of 10, and the mean of 0.9 and 0.3 is 0.6.
    Raising(Events::LeaderAddProcessById, -1, 3)();
    Raising(Events::LeaderAddProcessById, 0, 5)();
    Raising(Events::LeaderAddProcessById, first, 6)();
    EXPECT_FLOAT_EQ(cards().GetLeaderCardProgressPercent(), 0.6f);
    Raising(Events::LeaderAddProcessById, first, 1)();
    EXPECT_FALSE(IsReady());

    // Passing false starts the ban and true ends it. Under the ban even the order to fill up does
    // nothing, so the second condition still has 3 and needs exactly the 7 that follow.
    cards().BuffBanProgressing(false);
    cards().OrderFullLeaderProgress();
    EXPECT_FALSE(IsReady());
    cards().BuffBanProgressing(true);
    Raising(Events::LeaderAddProcessById, -1, 7)();
    EXPECT_TRUE(IsReady());
}

TEST_F(LeaderCardTest, WithoutConditionsIsReadyAtOnceButNeverAfterACooldown) {
    Lead({});
    EXPECT_TRUE(IsReady());
    Config("leaderCardBaseCDFrame=10");
    Use(*cards().leaderCard);
    // The cooldown of 10 is long over after 100 steps, but with no condition there is nobody to
    // send the report that unlocks the card.
    Step(100);
    EXPECT_FALSE(IsReady());
}

TEST_F(LeaderCardTest, EnableBuffIsGivenOncePerUnlockEvenIfItMakesAConditionReport) {
    std::vector<int> levels;
    // The buff's start raises another report while the unlock is still being handled. If that
    // counted as a new unlock, levels would get extra entries.
    const std::int32_t buff = Calls([&](BuffBase& started) {
        levels.push_back(started.snapshot().skillLv());
        Raising(Events::LeaderAddProcessById, -1, 1)();
    });
    Lead({Row("LeaderCardConditionShuffle")}, Format("leaderCardEnableBuffId={0}", buff)).SetCardLv(3);
    // The first shuffle unlocks the card and gives the buff; the second finds it ready and gives
    // nothing. After the use has locked it, the third unlocks it again, which makes two entries,
    // both with the card's level 3.
    cards().ShuffleCards(false, false);
    cards().ShuffleCards(false, false);
    Use(*cards().leaderCard);
    cards().ShuffleCards(false, false);
    EXPECT_THAT(levels, ElementsAre(3, 3));
}

TEST_F(LeaderCardTest, ExchangeMayBringTheNewSkillsConditions) {
    const LeaderCardConditionBase& old = Charging("Shuffle");
    const std::int32_t next = NamedSkill("N");
    Set(next, "leaderCardConditionList=[{0}]", Row("LeaderCardConditionPressDiscardBtn"));
    cards().ExchangeCard(cards().leaderCard->originalSkillID, next, LeaderCard, false, false, true, true);
    // Shuffling charged the old condition's kind. After the exchange it must reach neither that
    // condition nor the new one, which waits for the discard button.
    cards().ShuffleCards(false, false);
    EXPECT_EQ(old.progress(), 0);
    EXPECT_FALSE(IsReady());
    team().BtnDiscardClickCallBack();
    EXPECT_TRUE(IsReady());
    // The error text has to contain the id of the condition that was asked for.
    EXPECT_THAT(Thrown([&] { Lead({10899999}); }), testing::HasSubstr("10899999"));
}

TEST_F(LeaderCardTest, ChargesAgainAfterItsOwnersRevivalByWhateverMeans) {
    // The hero is dead when the revival is cast, so another unit of its team has to cast it.
    Unit& priest = AddUnit(1, 2);
    const std::int32_t revivals[] = {Row("BuffRevive"), Row("BuffReviveUnit", "team=Team1 unit={0}", hero->ca().id)};
    for (const std::int32_t revival : revivals) {
        Charging("Shuffle");
        Kill(*hero);
        // The death takes a step to be processed; only then is the condition list expected to be
        // empty. A shuffle that makes the card ready after the revival shows that the conditions
        // are back.
        Step();
        EXPECT_TRUE(cards().leaderCardConditionList().empty());
        Cast(revival, priest, priest);
        cards().ShuffleCards(false, false);
        EXPECT_TRUE(IsReady());
    }
}

TEST_F(LeaderCardTest, BanKindOpensOnlyToABuffAndShowsNoNaN) {
    Charging("Ban");
    Step(100);
    Raising(Events::LeaderAddProcessById, -1, -1)();
    // NaN compares unequal to everything, itself included, so this check would fail on a 0/0 share
    // as well as on a wrong number.
    EXPECT_EQ(cards().GetLeaderCardProgressPercent(), 0);
    Raising(Events::LeaderAddProcessById, -1, 1)();
    EXPECT_TRUE(IsReady());
    EXPECT_EQ(cards().GetLeaderCardProgressPercent(), 1);
}

TEST_F(LeaderCardTest, SecondsLastSixtyOneFramesAndThoseOfABanAreLost) {
    Charging("WaitSecond", "progressMax=3");
    // Three seconds of 61 frames each make 183 steps.
    EXPECT_EQ(RunUntil(IsReady), 183);
    for (const char* kind : {"UseCardByTag", "MakeBuffChange", "HealUnit", "DrawCardCount", "CreateCardCount"}) {
        const auto wait = [this] { Step(61); };
        // A whole second passes under the ban. It must not be credited when the ban ends, so
        // progress goes 1, 1, 2 and not 1, 1, 3.
        const auto waitBanned = [this] {
            cards().BuffBanProgressing(false);
            Step(61);
            cards().BuffBanProgressing(true);
        };
        EXPECT_THAT(ProgressOf(kind, "isTimeProg=true", {wait, waitBanned, wait}), ElementsAre(1, 1, 2)) << kind;
        EXPECT_THAT(ProgressOf(kind, "", {wait}), ElementsAre(0)) << kind;
    }
}

TEST_F(LeaderCardTest, BulletTimeDoesNotLetASecondOvertakeTheUnits) {
    Charging("WaitSecond", "progressMax=1");
    control().SetBulletTimeActive(true);
    // The run stops at the step on which the second completes. That must be a step the battle
    // really takes, not one that bullet time skips.
    RunUntil(IsReady);
    EXPECT_TRUE(control().isBulletTime());
    EXPECT_FALSE(control().IsStepSkipped());
}

TEST_F(LeaderCardTest, CountsPlayedCards) {
    const auto playLeader = [this] { Use(*cards().leaderCard); };
    // Using the leader card itself puts the progress back to 0.
    EXPECT_THAT(ProgressOf("UseCard", "", {Playing(""), Playing(""), playLeader}), ElementsAre(1, 2, 0));
    // Costs below 2 count, and isContinuous makes a miss end the run: the card that costs exactly
    // 2 isn't less, so 2 falls to 0.
    EXPECT_THAT(ProgressOf("UseCard", "condition=Less cost_SN=2 isContinuous=true",
                           {Playing("cost_SN=1"), Playing(""), Playing("cost_SN=2")}),
                ElementsAre(1, 2, 0));
    const std::int32_t named = NamedSkill("N");
    EXPECT_THAT(ProgressOf("UseCard", Format("condition=All cardId={0}", CardOf(named)),
                           {[&] { Use(Put(Hand, named)); }, Playing("")}),
                ElementsAre(1, 1));

    // A progAddNum of 0 still adds 1 per card. The last value is 1 and not 0, which fits a reset
    // by the leader card's use that is then counted itself.
    EXPECT_THAT(ProgressOf("UseCardByTag", "progAddNum=0", {Playing(""), Playing(""), playLeader}),
                ElementsAre(1, 2, 1));
    // A card must have fire and must not have ice. The one with both therefore breaks the run, as
    // does the one without tags, and the next match starts again from 2.
    EXPECT_THAT(
        ProgressOf("UseCardByTag", Format("{0} reverseTagList=[{1}] progAddNum=2 isContinue=true", withFire, ice),
                   {Playing(withFire), Playing(withBoth), Playing(withFire), Playing("")}),
        ElementsAre(2, 0, 2, 0));
    team().MaxCost();
    // A cost of 2.5 shows as 2, and 3 more make 5.
    EXPECT_THAT(ProgressOf("AddCost", "", {Playing("cost_SN=2.5"), Playing("cost_SN=3")}), ElementsAre(2, 5));
}

TEST_F(LeaderCardTest, CountsCardsThatMove) {
    const auto discarding = [this](std::string columns) {
        return [=, this] { Put(Hand, "X", columns).card()->Discard({}); };
    };
    const auto creating = [this](std::string columns) { return [=, this] { Put(Hand, "X", columns); }; };
    // The fire card goes to the library first and is then drawn, so that it reaches the hand as a
    // draw and not as a newly made card.
    const auto drawFire = [this] {
        cards().AddCardToLibrary(NamedSkill("X", withFire), 1, *hero, 1);
        cards().DrawCard(1, false, false);
    };
    // Changes the first card in the hand, so an earlier deed must have left one there.
    const auto turnToFire = [this] {
        cards().hand.first()->ChangeCard(NamedSkill("X", withFire), *hero, false, false);
    };
    const auto charging = [this](bool isLeader) {
        return [=, this] { Raising(Events::CardCharge, isLeader ? cards().leaderCard : &Put(Hand, "X"), 2)(); };
    };

    // Wrong counts the ice card but not the untagged one, although that lacks fire too.
    EXPECT_THAT(ProgressOf("DiscardCardByTag", withFire + " tagType=Wrong",
                           {discarding(withIce), discarding(withFire), discarding("")}),
                ElementsAre(1, 1, 1));
    // Just the discarded card that has both fire and the type Derive counts as exiled.
    EXPECT_THAT(
        ProgressOf("ExiledCardByTag", withFire,
                   {discarding(withFire), discarding(withFire + " cardType=Derive"), discarding("cardType=Derive")}),
        ElementsAre(0, 1, 1));
    // By default a card made straight into the hand is no draw; isOnlyDeck=false lets it count, if
    // its tag fits.
    EXPECT_THAT(ProgressOf("DrawCardCount", withFire + " progAddNum=3", {creating(withFire), drawFire}),
                ElementsAre(0, 3));
    EXPECT_THAT(ProgressOf("DrawCardCount", withFire + " isOnlyDeck=false", {creating(withFire), creating("")}),
                ElementsAre(1, 1));
    // Drawing from the library isn't creating, so the third value stays at 2, but turning a held
    // card into a fire card is, and adds 2 more.
    EXPECT_THAT(ProgressOf("CreateCardCount", withFire + " progAddNum=2",
                           {creating(""), creating(withFire), drawFire, turnToFire}),
                ElementsAre(0, 2, 2, 4));
    EXPECT_THAT(ProgressOf("CardCharge", "", {charging(false), charging(true)}), ElementsAre(0, 2));
}

TEST_F(LeaderCardTest, CardCountIsMirroredEveryTenthStep) {
    // The fire card in the deck isn't counted and the one in the hand has the wrong tag, so the
    // grave gives the one card needed. A second fire card makes 2, which is no longer equal to 1,
    // and the card locks again without being used.
    Charging("CardNumByTag", "judgeType=Equal cardNum=1 isIncludeHand=true isIncludeGrave=true " + withFire);
    Put(Deck, "a", withFire);
    Put(Hand, "b", withIce);
    Put(Grave, "c", withFire);
    EXPECT_EQ(RunUntil(IsReady), 10);
    Put(Hand, "d", withFire);
    EXPECT_EQ(RunUntil([] { return !IsReady(); }), 10);
}

TEST_F(LeaderCardTest, CostIsMirroredEvenDuringABanAndFromEitherTeam) {
    Charging("AdjustCost", "progressMax=5");
    // The ban is never lifted in this test. Amounts are in ten-thousandths: 54000 is 5.4, enough
    // for the 5 needed, and taking off 10000 drops it below that.
    cards().BuffBanProgressing(false);
    team().AddCost(54000, false);
    EXPECT_TRUE(IsReady());
    team().AddCost(-10000, false);
    EXPECT_FALSE(IsReady());
    team(2).AddCost(60000, false);
    EXPECT_TRUE(IsReady());
}

TEST_F(LeaderCardTest, CountsBuffLevels) {
    const auto stacking = [this] { return Row("BuffSustain", "bForever=true levelMax=9 level=3"); };
    const auto casting = [this](std::int32_t buff, Unit* by, Unit* on) { return [=, this] { Cast(buff, *by, *on); }; };
    const auto dispelling = [](std::int32_t buff, Unit* on) { return [=] { on->Dispel(buff, 2, false); }; };
    std::int32_t buff = stacking();
    // Follows the levels the hero carries, whoever cast them: the cast on the foe gives 0, the
    // foe's cast on the hero 3, a different buff changes nothing, and dispelling 2 levels leaves
    // 1.
    EXPECT_THAT(ProgressOf("LeaderBuffLevel", Format("buffFO={0}", buff),
                           {casting(buff, hero, foe), casting(buff, foe, hero), casting(stacking(), hero, hero),
                            dispelling(buff, hero)}),
                ElementsAre(0, 3, 3, 1));
    // A fresh buff row keeps the levels left by the checks above out of these counts.
    buff = stacking();
    // Only the hero's casts count. Its 3 levels score 2 each by the main columns and 1 each by the
    // first list entry, 6 + 3 = 9; the 2 dispelled levels score 10 each by the second entry,
    // giving 29.
    EXPECT_THAT(ProgressOf("MakeBuffChange",
                           Format("buffFO={0} isPositive=true progAddNum=2 buffFoList=[{0} isPositive=true; {0} "
                                  "isNegative=true progAddNum=10]",
                                  buff),
                           {casting(buff, foe, hero), casting(buff, hero, foe), dispelling(buff, foe)}),
                ElementsAre(0, 9, 29));
}

TEST_F(LeaderCardTest, CountsWhatHappensToUnits) {
    Unit* ally = &AddUnit(1, -3, withFire);
    // A bare nullptr would be deduced as nullptr_t in Raising; the typed variable passes a
    // Snapshot pointer.
    Snapshot* const none = nullptr;
    EXPECT_THAT(ProgressOf("AllyShieldAbsorb", "",
                           {Raising(Events::ShieldAbsorb, ally, 7), Raising(Events::ShieldAbsorb, foe, 5)}),
                ElementsAre(7, 7));
    EXPECT_THAT(ProgressOf("AddStunTime", "",
                           {Raising(Events::LeaderConditionAddStunTime, ally),
                            Raising(Events::LeaderConditionAddStunTime, foe)}),
                ElementsAre(0, 1));
    // The first kill fits. The second has its flag off, the third has another killer, and the
    // fourth has an ally as victim, which counts only with OnlyEnemy=false.
    const std::vector kills = {
        Raising(Events::Kill, hero, foe, true, none), Raising(Events::Kill, hero, foe, false, none),
        Raising(Events::Kill, ally, foe, true, none), Raising(Events::Kill, hero, ally, true, none)};
    EXPECT_THAT(ProgressOf("KillWithSkill", Format("buffOwnerId={0}", hero->ca().id), kills), ElementsAre(1, 1, 1, 1));
    EXPECT_THAT(ProgressOf("KillWithSkill", Format("buffOwnerId={0} OnlyEnemy=false", hero->ca().id), kills),
                ElementsAre(1, 1, 1, 2));
    EXPECT_THAT(ProgressOf("UnitKilled", "targetType=Every " + withFire,
                           {Raising(Events::UnitKilled, foe), [&] { Kill(*ally); }}),
                ElementsAre(0, 1));

    // The leader, an ally, a foe and the system unit of the neutral side are healed in turn.
    const std::pair<const char*, std::vector<int>> sides[] = {
        {"Ally", {2, 4, 4, 4}},      {"AllyExceptSelf", {0, 2, 2, 2}}, {"Self", {2, 2, 2, 2}},
        {"Leader", {2, 2, 2, 2}},    {"Enemy", {0, 0, 2, 4}},          {"ExceptSelf", {0, 2, 4, 6}},
        {"OnlyTeam1", {2, 4, 4, 4}}, {"OnlyTeam2", {0, 0, 2, 2}},      {"OnlyTeam3", {0, 0, 0, 2}}};
    // The values are running totals. Enemy takes in the foe and the neutral unit, hence 0, 0, 2,
    // 4, while OnlyTeam2 stops at 2. The ally was killed above, yet its pointer still counts for
    // its side.
    for (const auto& [side, expected] : sides) {
        EXPECT_EQ(ProgressOf("HealUnit", Format("progAddNum=2 targetType={0}", side),
                             {Raising(Events::OnHeal, hero), Raising(Events::OnHeal, ally),
                              Raising(Events::OnHeal, foe), Raising(Events::OnHeal, team(3).sysUnit())}),
                  expected)
            << side;
    }
}

TEST_F(LeaderCardTest, ConditionThatAScriptHasMadeIgnoresTheBattle) {
    const std::int32_t buff = Row("BuffSustain", "bForever=true");
    for (const std::string kind : {"CardNumByTag", "AllyShieldAbsorb", "UnitKilled", "HealUnit", "LeaderBuffLevel"}) {
        const std::int32_t id =
            Row("LeaderCardCondition" + kind, "{0}", kind == "LeaderBuffLevel" ? Format("buffFO={0}", buff) : "");
        // Start(nil) leaves the condition without a leader card to charge. The events below must
        // pass it by without a script error.
        RunLua(Format("Game.CBus.Instance:GetFactory('LeaderCardConditionFactory'):Produce({0}):Start(nil)", id));
    }
    Cast(buff, *hero, *hero);
    Raising(Events::ShieldAbsorb, hero, 7)();
    Raising(Events::OnHeal, hero)();
    Kill(AddUnit(1, -3));
    // Twenty steps take in the every-tenth-step check of CardNumByTag.
    Step(20);
    EXPECT_EQ(errors, "");
}

}  // namespace
}  // namespace rail::battle
