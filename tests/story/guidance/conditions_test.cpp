/*
 * Checks when each condition of a guidance counts as met. A test writes condition rows, lets a
 * guidance wait for them, then acts through taps, dropped cards, orders or broadcast events and
 * asks whether the guidance is done. Several guidances often wait at once, so that one action
 * shows both what is met and what must stay open. Where the awaited thing doesn't arrive in a
 * paused battle, the test lifts the pause before running frames.
 */
#include "battle/cards/card_factory.h"
#include "battle/units/unit.h"
#include "engine/platform/screen.h"
#include "tests/story/guidance/guided_battle.h"

namespace rail::story {
namespace {

class GuidanceConditions : public GuidedBattle {
protected:
    void Deal(std::int32_t skill) { Do("OrderExchangeCard", "cardIndex=50 unitID={0} skillID={1}", stoker, skill); }
    // Cost is filled up first so that the card can be paid for. The frames after the release give
    // the drop time to take effect.
    void DropAt(engine::Vector2 point) {
        team().MaxCost();
        finger.Press(PointOn(*screen().hand.GetCard(0))).Move(point).Release();
        app.Frames(20);
    }
    static void SetHealth(battle::Unit& unit, double part) {
        const auto full_SN = static_cast<double>(unit.property().GetValueSN(battle::Attribute::HpMax));
        // The cast cuts the product to a whole number, so the health lands at the wanted share or
        // just below it, not above.
        unit.property().SetAttributeBase(static_cast<std::int64_t>(full_SN * part), battle::Attribute::CurrentHp,
                                         battle::NumType::Number);
    }
    // Reports a card as played without touching the hand, the cost or the queue.
    static void ReportPlayed(std::int32_t skill) {
        battle::CardFactory& factory = *Peers().cardFactory;
        Peers().events->Broadcast(Events::GuildanceCondition_UseCard,
                                  &factory.ProduceCardProperty(&factory.ProduceCard(skill, &Ally(stoker))));
    }
};

TEST_F(GuidanceConditions, TimeCountsStepsAndAPauseOnlyDelaysItsReport) {
    EXPECT_TRUE(IsDone(WaitFor({Row("ConditionTime", "frame=0")})));
    // A count of 3 is met on the fourth frame. The one without cantPause has counted the paused
    // frames too, so it reports on the first frame after the pause. The count of 8 is still open
    // after 5 frames and met after 9.
    const std::int32_t delayed = WaitFor({Row("ConditionTime", "frame=3")});
    const std::int32_t inPause = WaitFor({Row("ConditionTime", "frame=3 cantPause=True")});
    const std::int32_t later = WaitFor({Row("ConditionTime", "frame=8")});
    app.Frames(3);
    EXPECT_FALSE(IsDone(inPause));
    app.Frames(1);
    EXPECT_TRUE(IsDone(inPause));
    EXPECT_FALSE(IsDone(delayed));
    SetPaused(false);
    app.Frames(1);
    EXPECT_TRUE(IsDone(delayed));
    EXPECT_FALSE(IsDone(later));
    app.Frames(4);
    EXPECT_TRUE(IsDone(later));
}

TEST_F(GuidanceConditions, APressCountsOnceItsDelayHasPassed) {
    const std::int32_t atOnce = WaitFor({Row("ConditionMouseDown")});
    const std::int32_t delayed = WaitFor({Row("ConditionMouseDown", "frame=30")});
    app.Frames(5);
    EXPECT_FALSE(IsDone(atOnce));
    // This press comes before the 30 frames have passed and isn't remembered: the delayed guidance
    // stays open after the wait and needs the second press.
    Tap();
    app.Frames(30);
    EXPECT_TRUE(IsDone(atOnce));
    EXPECT_FALSE(IsDone(delayed));
    Tap();
    EXPECT_TRUE(IsDone(delayed));
}

TEST_F(GuidanceConditions, HealthIsCheckedAtCreationAndOnHitsOfThePlayersSideOnly) {
    // Full health keeps the 0.9999 condition from being met at creation.
    for (battle::Unit* ally : Peers().units->GetUnitList(1)) SetHealth(*ally, 1);
    const std::int32_t hurt = WaitFor({Row("ConditionHP", "hpPercent=0.9999")});
    const std::int32_t half = Row("ConditionHP", "hpPercent=0.5");
    const std::int32_t enemyOnly = WaitFor({half});
    battle::Unit& enemy = *Peers().units->GetUnitList(2).at(0);
    // The enemy is far below both limits, so a check that ignored sides would finish both
    // guidances here.
    SetHealth(enemy, 0.1);
    Peers().events->Broadcast(Events::GuildanceCondition_HP, &enemy);
    EXPECT_FALSE(IsDone(hurt) || IsDone(enemyOnly));

    SetPaused(false);
    EXPECT_TRUE(RunUntil([&] { return IsDone(hurt); }));
    // No hit is reported after this, so the new guidance can be met only by the check at its
    // creation. Exactly half is enough.
    SetHealth(Ally(stoker), 0.5);
    EXPECT_TRUE(IsDone(WaitFor({half})));
}

TEST_F(GuidanceConditions, APlayedCardIsLookedUpInTheList) {
    Do("OrderExchangeCard", "cardIndex=1 unitID={0} skillID={1}", stoker, shovelSkill);
    app.Frames(60);
    struct Case {
        Ids list;
        bool isNot, isReached;
        std::int32_t guidance = 0;
    };
    Case cases[] = {{{coalCard, shovelCard}, false, true},
                    {{coalCard}, false, false},
                    {{}, false, false},
                    {{shovelCard}, true, false},
                    {{}, true, true}};
    // All five wait together, so the single drop of the shovel card settles them. An empty list
    // contains no card: the plain condition fails and the negated one holds.
    for (Case& c : cases)
        c.guidance = WaitFor({Row("ConditionUseCard", "cardList={0} isNot={1}", List(c.list), c.isNot)});
    DropAt(PointOnGround(0));
    for (const Case& c : cases) EXPECT_EQ(IsDone(c.guidance), c.isReached) << List(c.list) << c.isNot;
}

TEST_F(GuidanceConditions, APlayedCardIsRememberedButADrawnOneIsNot) {
    cards().DiscardAllHandCards({});
    const std::int32_t both = WaitFor(
        {Row("ConditionUseCard", "cardList=[{0}]", shovelCard), Row("ConditionGetCard", "cardID={0}", coalCard)});
    // The coal card drawn here comes before the shovel card is played, so it must not count later.
    Deal(coalSkill);
    ReportPlayed(shovelSkill);
    Deal(shovelSkill);
    EXPECT_FALSE(IsDone(both));
    ReportPlayed(coalSkill);
    Deal(coalSkill);
    EXPECT_FALSE(IsDone(both)) << "another card was played in between";
    // Now the shovel card is the last one played and the coal card is drawn after it, which meets
    // both rows.
    ReportPlayed(shovelSkill);
    Deal(coalSkill);
    EXPECT_TRUE(IsDone(both));
}

TEST_F(GuidanceConditions, ACardDroppedOutsideTheAreaComesBack) {
    const std::int32_t area = Row("ConditionUseCardArea", "position_x=300 position_y=-80 half_width=50 half_height=50");
    const std::int32_t guidance = WaitFor({area});
    // On a 1920 by 1080 screen the centre is (960 + 300, 540 - 80) = (1260, 460), so the area
    // spans 1210 to 1310 and 410 to 510. One miss is 10 too far left, the other 10 too low.
    for (const engine::Vector2 miss : {engine::Vector2{1200, 460}, {1260, 400}}) DropAt(miss);
    EXPECT_TRUE(!IsDone(guidance) && IsShown("Guildance/GuildanceMask"));
    // A miss must not queue the card, and the hit below queues it once.
    EXPECT_EQ(team().QueuedOperationCount(), 0u);
    DropAt({1300, 500});
    EXPECT_TRUE(IsDone(guidance));
    EXPECT_EQ(team().QueuedOperationCount(), 1u);

    WaitFor({area});
    DropAt({1200, 460});
    Guidances().ClearGuildance();
    EXPECT_TRUE(Peers().control->useSuccess) << "a miss must not outlast the guidance";
}

TEST_F(GuidanceConditions, TheAreasCentreScalesWithTheScreensHeight) {
    engine::Screen::Get().SetResolution(1280, 720, engine::FullScreenMode::Windowed);
    const std::int32_t guidance = WaitFor({Row("ConditionUseCardArea", "position_x=300 half_width=9 half_height=9")});
    const auto dropAt = [](float x) {
        Peers().events->Broadcast(Events::GuildanceCondition_CardArea,
                                  engine::Camera::Main()->ScreenToWorldPoint({x, 360, 10}));
    };
    // At a height of 720 the offset shrinks to 300 * 720 / 1080 = 200, which puts the centre at
    // 640 + 200 = 840. The unscaled offset would give 940.
    dropAt(940);
    EXPECT_FALSE(IsDone(guidance));
    dropAt(840);
    EXPECT_TRUE(IsDone(guidance));
}

TEST_F(GuidanceConditions, TheDiscardIsHeardAtThePressAndAgainWhenItHappens) {
    const std::int32_t pressed = WaitFor({Row("ConditionPressDiscardBtn")});
    const std::int32_t discarded = WaitFor({Row("ConditionDiscardBtnConfirm")});
    // The button has to be full before the click.
    Do("OrderBeFullOfDiscardBtn");
    finger.Click(PointOn(Node("CardArea/BtnRefresh")));
    // The press is heard while the battle is paused, the discard itself only once it runs again.
    EXPECT_TRUE(IsDone(pressed) && !IsDone(discarded));
    SetPaused(false);
    app.Frames(10);
    EXPECT_TRUE(IsDone(discarded));
}

TEST_F(GuidanceConditions, AChargedLeaderCardIsHeard) {
    const std::int32_t charged = WaitFor({Row("ConditionLeaderChargeOver")});
    // The event carries false, so hearing it isn't enough to meet the condition.
    Peers().events->Broadcast(Events::LeaderChargeOver, false);
    EXPECT_FALSE(IsDone(charged) || cards().isLeaderCardEnable());
    Do("OrderFullLeaderPower");
    SetPaused(false);
    app.Frames(2);
    EXPECT_TRUE(IsDone(charged) && cards().isLeaderCardEnable());
}

TEST_F(GuidanceConditions, OnlyTheOrderedCardCanBeChosen) {
    Do("OrderChangeCardRank", "cardList=[{0} skillID={1}; {0} skillID={2}]", stoker, coalSkill, shovelSkill);
    Do("OrderSetChooseCard", "targetId={0}", shovelCard);
    const std::int32_t coal = WaitFor({Row("ConditionChooseCard", "cardID={0}", coalCard)});
    const std::int32_t shovel = WaitFor({Row("ConditionChooseCard", "cardID={0}", shovelCard)});
    screen().choice.ShowCards(cards().deck, 2, false);
    // Index 0 is the coal card, which isn't the ordered one. Choosing it must have no effect,
    // although a guidance waits for it, and must not block the choice of the shovel card after it.
    screen().choice.ChooseCardByIndex(0);
    screen().choice.ChooseCardByIndex(1);
    EXPECT_TRUE(IsDone(shovel) && !IsDone(coal));
}

}  // namespace
}  // namespace rail::story
