/*
 * Follows a stage's guidances from their conditions through their orders to the one call that
 * reports the stage complete, and checks what is undone when they are cut short. StartStage hands
 * the ids to the manager and counts the completion calls; starting another stage drops what is
 * left of the one before. Tests then broadcast events or run frames, and compare the list of
 * executed guidances, the count and the letters of Held. The endings covered are a new stage, the
 * battle's end and a change of scene.
 */
#include "engine/media/audio_mixer.h"
#include "records/guildance_ca.h"
#include "records/level_guildance_fvo.h"
#include "tests/story/guidance/guided_battle.h"
#include "ui/audio/sound_manager.h"
#include "ui/components/panel_guide.h"

namespace rail::story {
namespace {

using testing::ElementsAre;

class GuidanceStage : public GuidedBattle {
protected:
    // The callback counts its calls, so a second completion shows up as well as a missing one.
    // StartStage({}) is the way to drop a stage without starting anything.
    void StartStage(const Ids& guidances) {
        std::vector<LevelGuildanceFVO> rows(guidances.size());
        for (std::size_t i = 0; i < rows.size(); ++i) rows[i].guildanceID.id = guidances[i];
        Guidances().CreateStageStartGuildance(rows, [this] { ++completions; });
    }
    // The plain base condition doesn't come true by itself, so this guidance waits until something
    // removes it.
    std::int32_t Never() { return Guidance({Row("ConditionBase")}); }
    // Ends as soon as it starts and touches nothing that Held reports, which makes it a filler
    // that only takes up a step.
    std::int32_t Idle() { return Row("OrderFingerHide"); }
    // A letter for each thing that lessons have taken.
    static std::string Held() {
        std::string held;
        // Letters are added in the fixed order c, d, s, b, o, t, m, so expected strings must keep
        // to it.
        const auto add = [&](char letter, bool isHeld) { held += isHeld ? std::string(1, letter) : ""; };
        // The rightmost card speaks for the whole hand, so the hand must not be empty here.
        add('c', screen().hand.IsBanCardView(*screen().hand.GetCard(0)));
        add('d', cards().isBanDrawCard);
        add('s', IsShown("Guildance/GuildanceMask"));
        add('b', CBus::Instance().Get<ui::PanelGuide>().IsBtnClickForbidden());
        add('o', !screen().buttons.isActiveDiscardBtn);
        add('t', IsShown("Guildance/GuildanceTips/Tip"));
        // The level at rest is 0; the lessons here lower it to -20.
        add('m', MusicVolume() != 0);
        return held;
    }
    static float MusicVolume() {
        return *Ref(CBus::Instance().Get<ui::SoundManager>().GetAudioMixer("AudioMixer/MixOut Test01"))
                    ->GetFloat("Music");
    }

    int completions = 0;
};

TEST_F(GuidanceStage, CompletesExactlyOnceWhenNoGuidanceIsLeft) {
    struct Case {
        const char* name;
        Ids guidances;
        // Frames until the stage is complete. Guidances advance side by side, so two orders next
        // to a single one take 2 frames, not 3.
        int steps;
    };
    // With neither conditions nor orders it is done within the call that creates it, so the stage
    // completes before any frame has run.
    const std::int32_t instant = Guidance({});
    const std::int32_t twoOrders = Guidance({}, {Idle(), Idle()});
    const Case cases[] = {
        {"no rows", {}, 0},
        {"only unset rows", {0, -5}, 0},
        {"one that completes as it is created", {instant}, 0},
        {"such a one before a longer one", {instant, twoOrders}, 2},
        {"the longer one counts", {twoOrders, Guidance({}, {Idle()})}, 2},
        {"one that removes the others", {Never(), Guidance({}, {Row("OrderRemoveGuildanceExceptSelf")})}, 1},
        {"one that creates another", {Guidance({}, {Row("OrderCreateGuildance", "guildanceID={0}", twoOrders)})}, 2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        completions = 0;
        StartStage(c.guidances);
        for (int step = 0; step < c.steps; ++step) {
            EXPECT_TRUE(completions == 0 && Guidances().isGuild);
            app.Frames(1);
        }
        EXPECT_EQ(completions, 1);
        EXPECT_FALSE(Guidances().isGuild);
        // Further frames would bring out a second, late call.
        app.Frames(3);
        EXPECT_EQ(completions, 1);
    }
    EXPECT_EQ(faults, "");
}

TEST_F(GuidanceStage, TheNextStageDropsWhatIsLeftButRemembersWhatWasDone) {
    const std::int32_t done = Guidance({});
    const std::int32_t dropped = Guidance({Row("ConditionDiscardBtnConfirm")});
    // Its condition asks for a guidance that the stage before has finished, so it can complete at
    // once only if that record outlives the change of stage.
    const std::int32_t sequel = Guidance({Row("ConditionGuild", "guildanceID={0}", done)});
    StartStage({done, dropped});
    StartStage({sequel});
    // If the dropped guidance still listened, this would finish it and add its id to the list.
    Peers().events->Broadcast(Events::PressDiscardCardBtn);
    EXPECT_THAT(Guidances().excutedGuildanceID(), ElementsAre(done, sequel));
    EXPECT_EQ(completions, 1);
}

TEST_F(GuidanceStage, AGuidanceThatIsRemovedDuringABroadcastDoesNotStart) {
    const std::int32_t condition = Row("ConditionDiscardBtnConfirm");
    // Both guidances share one condition row, so a single broadcast reports to both, and the first
    // one's order removes the second while that is going on.
    const std::int32_t first = Guidance({condition}, {Row("OrderRemoveGuildanceExceptSelf")});
    StartStage({first, Guidance({condition})});
    Peers().events->Broadcast(Events::PressDiscardCardBtn);
    app.Frames(2);
    EXPECT_THAT(Guidances().excutedGuildanceID(), ElementsAre(first));
}

TEST_F(GuidanceStage, WaitsForAnOpenOrderAndIgnoresFurtherReports) {
    const std::int32_t addCost = Row("OrderAddCost", "cost_SN=1");
    // Five letters at 0.1 seconds each take half a second, about 30 frames. After 20 frames only
    // the first addCost has run, and after 40 the second has too.
    const std::int32_t tip = Row("OrderShowTips", "text=abcde speed=0.1");
    // Brings the cost to zero, so the sums below come from the orders alone: a cost_SN of 1 adds
    // 10000.
    team().AddCost(-team().Cost_SN(), false);
    StartStage({Guidance({Row("ConditionDiscardBtnConfirm")}, {addCost, tip, addCost})});
    for (int step = 0; step < 20; ++step) {
        Peers().events->Broadcast(Events::PressDiscardCardBtn);
        app.Frames(1);
    }
    EXPECT_EQ(team().Cost_SN(), 10000);
    app.Frames(20);
    EXPECT_EQ(team().Cost_SN(), 20000);
    EXPECT_EQ(completions, 1);
}

TEST_F(GuidanceStage, WithoutAnOrderListAGuidanceKeepsWaiting) {
    const std::int32_t id = Guidance({});
    // An empty list lets a guidance complete at once, but a list that is absent holds it. The
    // record must be changed before the stage is started.
    FactoryOrder(id).RequireCA<GuildanceCA>().orderList = {};  // XML tables always have one
    StartStage({id});
    app.Frames(3);
    EXPECT_EQ(completions, 0);
}

TEST_F(GuidanceStage, OrdersThatStartThemselvesNeitherOverflowNorFreezeTheStep) {
    const std::int32_t list = Row("OrderList");
    // The row needs its own id in its list, so it is created first and filled in afterwards.
    Set(list, "orderList=[{0}; {0}]", list);
    const std::int32_t create = Row("OrderCreateGuildance");
    Set(create, "guildanceID={0}", Guidance({}, {create}));
    StartStage({Guidance({}, {list, create})});
    app.Frames(5);
    EXPECT_EQ(completions, 1);
    EXPECT_TRUE(Said("it starts itself"));

    const std::int32_t repeat = Row("OrderCreateGuildance");
    const std::int32_t loop = Guidance({}, {Idle(), repeat});
    Set(repeat, "guildanceID={0}", loop);
    StartStage({loop});
    app.Frames(10);
    // The last order creates the same guidance anew, and ten frames see nine rounds finished: the
    // loop moves on with the frames and doesn't spin inside one.
    EXPECT_EQ(std::ranges::count(Guidances().excutedGuildanceID(), loop), 9);
}

TEST_F(GuidanceStage, AGuidanceWithAnUnknownConditionLeavesNoListener) {
    // The first condition is valid and the second is unknown, so the failure comes halfway through
    // and the listener of the first has to be taken back.
    EXPECT_THROW(StartStage({Guidance({Row("ConditionChooseCard"), 20499999})}), Exception);
    EXPECT_FALSE(Peers().events->HasListener(Enum_Event::OnChooseCard));
}

TEST_F(GuidanceStage, WhatADroppedGuidanceHasTakenOrWouldGiveBackIsGivenBack) {
    const std::int32_t lockCards = Row("OrderCardDisable"), freeCards = Row("OrderCardEnable");
    const std::int32_t darken = Row("OrderScreenDark"), lighten = Row("OrderScreenNormal");
    // Three letters at 9 seconds each take 27 seconds, so a guidance that reaches this order is
    // still busy when the stage is dropped.
    const std::int32_t wait = Row("OrderShowTips", "text=abc speed=9");
    // The release lies deep: a waiting guidance creates this one, whose list holds the order that
    // frees the cards. It still counts as something the dropped guidance would have given back.
    const std::int32_t laterRelease =
        Guidance({Row("ConditionBase")}, {Row("OrderList", "orderList=[{0}]", freeCards)});
    struct Case {
        const char* name;
        Ids guidances;
        const char *during, *after;
    };
    // In the second case the locking guidance has finished, and the dropped one would have freed
    // only the cards, so the dark screen stays. In the third the dropped one would only have
    // lightened the screen, so the card lock stays. In the fourth the dismissed guidance loses its
    // card lock at once, while the dismissing one keeps its dark screen and tip until it is
    // dropped itself.
    const Case cases[] = {
        {"the dropped one's own",
         {Guidance({}, {lockCards, Row("OrderControlDrawCard", "isBan=true"), darken, Row("OrderClickForbid"),
                        Row("OrderPauseBtn"), Row("OrderSetAudioMixer", "list=[param=Music value=-20] isWaitEnd=false"),
                        wait})},
         "cdsbotm",
         ""},
        {"another one's, which it was to lift later",
         {Guidance({}, {lockCards, darken}),
          Guidance({Row("ConditionBase")}, {Row("OrderCreateGuildance", "guildanceID={0}", laterRelease)})},
         "cs",
         "s"},
        {"it has nothing to do with the lock",
         {Guidance({}, {lockCards}), Guidance({Row("ConditionBase")}, {lighten})},
         "c",
         "c"},
        {"one that dismisses the others keeps its own",
         {Guidance({}, {lockCards, wait}), Guidance({Row("ConditionBase")}, {lighten}),
          Guidance({}, {Idle(), darken, Row("OrderRemoveGuildanceExceptSelf"), wait, lighten})},
         "st",
         ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        StartStage(c.guidances);
        app.Frames(15);
        EXPECT_EQ(Held(), c.during);
        StartStage({});
        app.Frames(5);
        EXPECT_EQ(Held(), c.after);
        // The end of the game also lifts what finished guidances have left behind.
        Guidances().GameOver();
        EXPECT_EQ(Held(), "");
    }
}

TEST_F(GuidanceStage, NothingGoesOnAfterTheBattlesEnd) {
    SetPaused(false);
    // The two idle orders keep OrderClickForbid back until after the battle's end, where it must
    // no longer run.
    StartStage({Guidance({}, {Row("OrderCardDisable"), Row("OrderPauseGame"), Idle(), Idle(), Row("OrderClickForbid")}),
                Never()});
    app.Frames(2);
    Peers().levels->GameOver(false, true);
    app.Frames(10);
    EXPECT_EQ(Held(), "");
    EXPECT_EQ(completions, 0);
    EXPECT_FALSE(OEF::Instance().IsSysPause() || Guidances().isGuild);
}

TEST_F(GuidanceStage, WhatALessonTakesAfterTheBattlesEndDoesNotLast) {
    const std::int32_t mute = Row("OrderSetAudioMixer", "list=[param=Music value=-20] isWaitEnd=false");
    // The battle ends with the first order, so the others take their locks afterwards.
    StartStage({Guidance(
        {}, {Row("OrderGameOver"), Row("OrderClickForbid"), Row("OrderPauseGame"), mute, Row("OrderShowHandCard")})});
    app.Frames(10);
    // The lowered music is the one thing that outlasts the battle's end; the change of scene below
    // brings it back to 0.
    EXPECT_EQ(Held(), "m") << "the result's buttons must work";
    EXPECT_FALSE(OEF::Instance().IsSysPause());
    CBus::Instance().ChangeScene("Login");
    ASSERT_TRUE(Reach("Login"));
    EXPECT_EQ(MusicVolume(), 0);
}

TEST_F(GuidanceStage, WhatAScriptTakesByAnOrderAloneEndsWithTheScene) {
    // Started without a guidance, the order has no owner whose end could undo it, which leaves
    // that to the change of scene.
    Do("OrderClickForbid");
    EXPECT_EQ(Held(), "b");
    CBus::Instance().ChangeScene("Login");
    ASSERT_TRUE(Reach("Login"));
    EXPECT_FALSE(CBus::Instance().Get<ui::PanelGuide>().IsBtnClickForbidden());
}

TEST_F(GuidanceStage, LeavingTheSceneInTheMiddleForgetsEverything) {
    // The list ends at once, but the two orders it starts stay open: the tip for 27 seconds and
    // the card until a press.
    const std::int32_t waitingOrders =
        Row("OrderList", "orderList=[{0}; {1}]", Row("OrderShowTips", "text=abc speed=9"), Row("OrderShowHandCard"));
    const std::int32_t mute = Row("OrderSetAudioMixer", "list=[param=Music value=-20] isWaitEnd=false");
    // The three guidances are caught in different states: finished, still waiting for its
    // condition, and with orders that have taken something.
    StartStage({Guidance({}), Guidance({Row("ConditionUseCardArea")}),
                Guidance({}, {Row("OrderClickForbid"), mute, waitingOrders, Idle()})});
    app.Frames(5);
    EXPECT_EQ(MusicVolume(), -20);
    CBus::Instance().ChangeScene("Login");
    ASSERT_TRUE(Reach("Login"));
    // A press would move on the tip or the shown card if either still listened.
    Tap();
    app.Frames(5);
    EXPECT_EQ(completions, 0);
    EXPECT_TRUE(Guidances().excutedGuildanceID().empty() && Guidances().lastGuildanceList().empty());
    EXPECT_EQ(CBus::Instance().GetFactory("GuildanceOrderFactory")->ProductCount(), 0u);
    EXPECT_FALSE(CBus::Instance().Get<ui::PanelGuide>().IsBtnClickForbidden());
    EXPECT_EQ(MusicVolume(), 0);
    EXPECT_EQ(faults, "");
}

}  // namespace
}  // namespace rail::story
