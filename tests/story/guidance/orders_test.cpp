/*
 * Runs lesson orders one by one and checks both what they do and when they report their end.
 * Orders that must be over within their start go through Do; those that wait for time, a press or
 * a panel are started with StartOrder, and their isEnd is read again as frames pass. Parameters
 * are written as "name=value" columns, and the ones left out take their defaults. The fixture's
 * pause holds in the tests that don't lift it, while tips, fades and card movements still run.
 */
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_system.h"
#include "battle/control/card_controller.h"
#include "battle/flow/battle_data.h"
#include "battle/units/unit.h"
#include "battle/view/weather/weather_particle.h"
#include "battle/weather/weather_manager.h"
#include "engine/animation/animator.h"
#include "engine/lua/environment.h"
#include "engine/media/audio_mixer.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/unit_action_ca.h"
#include "records/unit_tag_fvo.h"
#include "tests/story/guidance/guided_battle.h"
#include "ui/audio/sound_manager.h"
#include "ui/components/panel_guide.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {
namespace {

using engine::Vector2;

class GuidanceOrders : public GuidedBattle {
protected:
    static std::string UsableCards() {  // from right to left, then the leader card
        // An o or L marks a card that may be used and a dash one that is banned: "o--L" leaves the
        // rightmost of three cards and the leader card.
        std::string marks;
        const battle::HandView& hand = screen().hand;
        for (std::int32_t i = 0; i < hand.Count(); ++i) marks += hand.IsBanCardView(*hand.GetCard(i)) ? '-' : 'o';
        return marks + (hand.IsBanCardView(hand.leaderCard()) ? "-" : "L");
    }
    // Element 0 is the card that is drawn next.
    static Ids DeckIds() {
        Ids ids;
        for (std::int32_t i = 0; i < cards().deck.count(); ++i) ids.push_back(cards().deck.At(i)->card()->ca().id);
        return ids;
    }
    void HoldOnly(const Ids& skills) {
        // The old hand goes first, so that afterwards it holds exactly the listed skills. The list
        // takes skill ids, whereas CardIdAt and DeckIds give card ids.
        cards().DiscardAllHandCards({});
        Do("OrderDrawCard", "unit={0} list={1}", stoker, List(skills));
        RunUntil(IsHandAtRest);
        app.Frames(1);  // the last card gets its slot
    }
    static engine::RectTransform& Mask() {
        return *Node("Guildance/GuildanceMask").GetComponent<engine::RectTransform>();
    }
    static String TipText() {
        return Node("Guildance/GuildanceTips/Tip/context").GetComponent<engine::TextGraphic>()->Text();
    }
    static ui::UIManager& Panels() { return CBus::Instance().Get<ui::UIManager>(); }
    static ui::SoundManager& Sounds() { return CBus::Instance().Get<ui::SoundManager>(); }
};

TEST_F(GuidanceOrders, OneWithNothingToActOnIsLoggedAndEnds) {
    std::string log;
    // The callback writes to `log`, so the subscription is declared after it and is destroyed
    // before it.
    const auto subscription = engine::Log::Subscribe([&](const engine::LogLine& line) {
        if (line.level != engine::LogLevel::Info) log += line.text;
    });
    // Each row lacks something or names what can't be found, such as a hand index beyond either
    // end, a unit on the wrong side or an unknown panel. The order must say so in the log and
    // still end, or a guidance would wait for it forever.
    const std::pair<const char*, const char*> cases[] = {
        {"OrderExchangeCard", "skillID=12300004"},
        {"OrderExchangeCard", "unitID=10000002"},
        {"OrderDrawCard", "unit=10000006"},
        {"OrderDrawCard", "unit=10000002 list=[12399999]"},
        {"OrderShowHandCard", "handIndex=40"},
        {"OrderShowHandCard", "handIndex=-40"},
        {"OrderExcuteAction", "side=Team3 unitId=10000002 actionId=10100012"},
        {"OrderSkillAction", "side=Team2 unitId=10000006 skillId=12300004"},
        {"OrderSkillAction", "side=Team1 unitId=10000002 skillId=12300004 skillLv=4"},
        {"OrderScreenDarkWithCard", "cardIndex=0"},
        {"OrderSelectUIByName", "panelName=Nowhere nodeName=Button"},
        {"OrderClickTip", "nodeName=Nowhere"},
        {"OrderShowTips", "text=abc tipsIndex=9"},
        {"OrderFingerShow", "fingerIndex=-1"},
        {"OrderSetObject", "parentName=Nowhere name=Child"},
        {"OrderParagraph", ""},
        {"OrderPlayVideo", "videoUrl=Video/Nowhere"},
        {"OrderSetAudioMixer", "list=[audioMixerPath=Nowhere]"},
    };
    for (const auto& [kind, columns] : cases) {
        SCOPED_TRACE(Format("{0} {1}", kind, columns));
        log.clear();
        const OrderBase& order = StartOrder(kind, columns);
        app.Frames(2);
        EXPECT_TRUE(order.isEnd);
        EXPECT_NE(log, "");
    }
}

TEST_F(GuidanceOrders, TheLockLeavesOnePositionIfItHoldsTheWantedCard) {
    HoldOnly({shovelSkill, shovelSkill, shovelSkill});
    // cardIndex counts from 1 at the right and from -1 at the left, and 0 stands for no position.
    // With three cards, 1 frees the first mark and -1 the third. At -2 the middle card isn't the
    // wanted one, so nothing is free. An index beyond the hand, such as 9, falls back to the
    // leftmost card whatever the target is.
    const std::pair<std::string, const char*> cases[] = {
        {"cardIndex=0", "----"},
        {"cardIndex=1 isUseLeader=True", "o--L"},
        {"cardIndex=-1", "--o-"},
        {Format("cardIndex=2 targetId={0}", shovelCard), "-o--"},
        {Format("cardIndex=-2 targetId={0}", coalCard), "----"},
        {Format("cardIndex=9 targetId={0}", coalCard), "--o-"},
    };
    for (const auto& [columns, usable] : cases) {
        // No release comes between the cases, so each lock has to replace the one before it.
        Do("OrderCardDisable", columns);
        EXPECT_EQ(UsableCards(), usable) << columns;
    }
    Do("OrderCardEnable");
    EXPECT_EQ(UsableCards(), "oooL");
}

TEST_F(GuidanceOrders, CardsAreDealtExchangedAndTakenBack) {
    HoldOnly({shovelSkill, shovelSkill});
    // cardIndex counts from 1 and hand indices from 0: position 2 is read back at index 1, and 100
    // at 99.
    Do("OrderExchangeCard", "cardIndex=2 unitID={0} skillID={1} skillLv=3", stoker, coalSkill);
    EXPECT_EQ((Ids{CardIdAt(0), CardIdAt(1)}), (Ids{shovelCard, coalCard}));
    // Values in SN are scaled by 10000, so skill level 3 reads 30000.
    EXPECT_EQ(cards().GetCardPropertyByHandIndex(1)->property().GetValueSN(Enum_Cards::CardPropertyType::SkillLv),
              30000);
    Do("OrderExchangeCard", "cardIndex=100 unitID={0} skillID={1}", stoker, shovelSkill);
    EXPECT_EQ(CardIdAt(99), shovelCard);
    Do("OrderExchangeCard", "cardIndex=5 unitID={0} skillID={1}", stoker, briquetteSkill);
    EXPECT_EQ(cards().GetHandCardNum(), 3);

    Do("OrderRemoveDrawCard");
    ASSERT_EQ(cards().GetHandCardNum(), 1);
    EXPECT_EQ(CardIdAt(0), briquetteCard);
}

TEST_F(GuidanceOrders, TheDeckIsStackedAndHeld) {
    // Names cards by unit and skill and lays them on top of the deck in the listed order.
    Do("OrderChangeCardRank", "cardList=[{0} skillID={1}; {0} skillID={2}]", stoker, coalSkill, briquetteSkill);
    Ids expected = DeckIds();
    EXPECT_EQ((Ids{expected.at(0), expected.at(1)}), (Ids{coalCard, briquetteCard}));
    Do("OrderChangeDeckCard", "cardList=[{0}]", briquetteCard);
    // The order above takes a card id and moves that card to the top. It lay second, so this
    // amounts to a swap with the first.
    std::swap(expected[0], expected[1]);

    Do("OrderControlDrawCard", "isBan=True");
    // Under the ban a draw leaves the deck as it is. Once the ban is lifted, the same call takes
    // the top card, and the coal card moves up.
    cards().DrawCard(1, true, false);
    EXPECT_EQ(DeckIds(), expected);
    Do("OrderControlDrawCard");
    cards().DrawCard(1, true, false);
    EXPECT_EQ(DeckIds().at(0), coalCard);
}

TEST_F(GuidanceOrders, AShownCardWaitsForAPressAndItsWayBack) {
    // Hand views count from the right, so the last index is the leftmost card, the one shown when
    // no handIndex is given.
    const battle::CardWithCost& leftmost = *screen().hand.GetCard(screen().hand.Count() - 1);
    const OrderBase& order = StartOrder("OrderShowHandCard", "posY=300 scaleX=2 scaleY=2");
    app.Frames(60);
    // While the enlarged card is on show, the one in the hand is hidden.
    EXPECT_FALSE(order.isEnd || leftmost.IsShown());
    Tap();
    // The press only starts the way back; the order ends when the card is in the hand again.
    EXPECT_FALSE(order.isEnd);
    app.Frames(60);
    EXPECT_TRUE(order.isEnd && leftmost.IsShown());
}

TEST_F(GuidanceOrders, ACardThatWasJustDealtIsShownWhenItHasArrived) {
    // Position 50 lies beyond the hand, and the card dealt for it is still on its way when the
    // next order wants to show it.
    Do("OrderExchangeCard", "cardIndex=50 unitID={0} skillID={1}", stoker, shovelSkill);
    const OrderBase& order = StartOrder("OrderShowHandCard");
    app.Frames(2);
    // This press comes too early, before the card has arrived, and must not count as the player's
    // answer.
    Tap();
    app.Frames(120);
    const battle::CardWithCost& dealt = *screen().hand.GetCard(cards().GetHandCardNum() - 1);
    EXPECT_FALSE(order.isEnd || dealt.IsShown());
    Tap();
    app.Frames(60);
    EXPECT_TRUE(order.isEnd && dealt.IsShown());

    Do("OrderExchangeCard", "cardIndex=50 unitID={0} skillID={1}", stoker, shovelSkill);
    const OrderBase& tooLate = StartOrder("OrderShowHandCard");
    // The awaited card is gone before it arrives, so the order has to give up and end.
    cards().DiscardAllHandCards({});
    app.Frames(2);
    EXPECT_TRUE(tooLate.isEnd);
}

TEST_F(GuidanceOrders, CostStopsAtItsLimitsAndTheDiscardIsReadied) {
    Do("OrderAddCost", "cost_SN=-99");
    EXPECT_EQ(team().Cost_SN(), 0);
    Do("OrderAddCost", "cost_SN=99");
    EXPECT_EQ(team().Cost_SN(), team().CostMax_SN());

    team().SetDiscardCardsIntervalIndex(100);
    Do("OrderBeFullOfDiscardBtn");
    Do("OrderForceHideDiscardTip");
    EXPECT_TRUE(team().IsDiscardBtnReady() && Peers().control->GetForceDiscardTip());
}

TEST_F(GuidanceOrders, ABuffReachesTheTaggedUnitsOfOneSide) {
    // The mask selects the side: 1 for Team1 and 2 for Team2.
    const auto carriers = [](std::int32_t mask, std::int32_t buff) {
        return std::ranges::count_if(Peers().units->GetUnitList(mask),
                                     [&](battle::Unit* unit) { return unit->buffSystem().GetBuffLevel(buff) > 0; });
    };
    // Two separate buffs, so that the carriers of the first can't be counted for the second.
    const std::int32_t forAll = Row("BuffStun", "bForever=True"), forTagged = Row("BuffStun", "bForever=True");
    Do("OrderAddTeamBuff", "team=Team2 buff={0}", forAll);
    EXPECT_EQ(carriers(1, forAll), 0);
    EXPECT_EQ(carriers(2, forAll), 3);

    UnitTagFVO tag;
    tag.tagId.id = 12600001;
    // The stoker has the tag only while the order runs. The buff must still be there after the tag
    // is taken away.
    Ally(stoker).SetExtraTagList({&tag, 1}, true);
    Do("OrderAddTeamBuff", "team=Team1 targetTagList=[12600001] buff={0}", forTagged);
    Ally(stoker).SetExtraTagList({&tag, 1}, false);
    EXPECT_EQ(carriers(1, forTagged), 1);
}

TEST_F(GuidanceOrders, UnitsPerformTheOrderedActionOrSkill) {
    const std::int32_t switched = Row("ConditionSwitchActionById", "actionId={0}", shovelAction);
    SetPaused(false);
    const std::int32_t byAction = WaitFor({switched});
    // Shows that the stoker doesn't perform the action unasked, so its later appearance is due to
    // the order.
    app.Frames(30);
    EXPECT_FALSE(IsDone(byAction));
    Do("OrderExcuteAction", "side=Team1 unitId={0} actionId={1}", stoker, shovelAction);
    ASSERT_TRUE(RunUntil([&] { return IsDone(byAction); }));
    // The first action has to be over before the second wait begins, as it would otherwise be
    // taken for the skill's.
    RunUntil([] { return Ally(stoker).currentAction->ca().id != shovelAction; });

    // A long cooldown, set before the skill is used, is sure to be running when OrderClearSkillCD
    // is tried.
    Peers().actionFactory->GetCA<UnitActionCA>(shovelAction).cdFrame = 500;
    const std::int32_t bySkill = WaitFor({switched});
    Do("OrderSkillAction", "side=Team1 unitId={0} skillId={1} skillLv=3", stoker, shovelSkill);
    ASSERT_TRUE(RunUntil([&] { return IsDone(bySkill); }));
    EXPECT_TRUE(Ally(stoker).currentAction->GetIsSkill());

    const auto& controller = *battle::CardController::Of(Ally(stoker));
    EXPECT_GT(controller.CardCDFrame(), 0);
    Do("OrderClearSkillCD");
    EXPECT_EQ(controller.CardCDFrame(), 0);
}

TEST_F(GuidanceOrders, TheWeatherTakesTheLevel) {
    Peers().weather->CreateWeather(Row("WeatherRain", "resUrl=Train/Sky/Rain rainLevel=[1; 2; 3]"), 1, true);
    StartOrder("OrderWeather", "level=3");
    const auto* rain = Peers().weather->Current(battle::WeatherManager::Slot::Primary);
    // The order counts levels from 1 and the particle from 0, so level 3 is index 2.
    EXPECT_EQ(dynamic_cast<const battle::WeatherParticle&>(*rain).curLvIndex, 2);
}

TEST_F(GuidanceOrders, TheWindowLiesAtAPlaceACardOrANode) {
    // Offsets count from the centre (960, 540), which puts the window at (1000, 500). Its half
    // sizes of 100 and 50 give a size of 200 by 100.
    Do("OrderScreenDark", "position_x=40 position_y=-40 height_half=50 width_half=100 isCircle=True");
    EXPECT_EQ(PointOn(Mask()), (Vector2{1000, 500}));
    EXPECT_EQ(Mask().SizeDelta(), (Vector2{200, 100}));
    EXPECT_FALSE(IsShown("Guildance/Square"));

    // Here the offset counts from the card, and position 2 is GetCard(1). Without isCircle the
    // window has its square frame.
    Do("OrderScreenDarkWithCard", "cardIndex=2 position_y=10 height_half=5 width_half=7");
    EXPECT_EQ(PointOn(Mask()), PointOn(*screen().hand.GetCard(1)) + (Vector2{0, 10}));
    EXPECT_EQ(Mask().SizeDelta(), (Vector2{14, 10}));
    EXPECT_TRUE(IsShown("Guildance/Square"));

    // position_x has no effect here: the window lies exactly on the node.
    Do("OrderSelectUIByName", "nodeName=CardArea/BtnRefresh position_x=77 height_half=2 width_half=3");
    EXPECT_EQ(PointOn(Mask()), PointOn(Node("CardArea/BtnRefresh")));
    EXPECT_EQ(Mask().SizeDelta(), (Vector2{6, 4}));

    Do("OrderScreenNormal");
    EXPECT_FALSE(IsShown("Guildance/GuildanceMask"));
}

TEST_F(GuidanceOrders, ATypedTipEndsWhenItIsCompleteSkippedOrReplaced) {
    for (const int presses : {1, 2}) {
        // Six letters at 9 seconds each take 54 seconds, so only presses can end the tip. The
        // first press completes the text; with isWait a second one is needed to end the order.
        const OrderBase& tip = StartOrder("OrderShowTips", "text=abcdef speed=9 isWait={0}", presses == 2);
        for (int i = 0; i < presses; ++i) {
            app.Frames(2);
            EXPECT_FALSE(tip.isEnd);
            Tap();
        }
        EXPECT_TRUE(tip.isEnd);
        EXPECT_EQ(TipText(), "abcdef");
    }
    // The tip is still typing when the next one takes its place, and it has to end so that nobody
    // waits for it any longer.
    const OrderBase& replaced = StartOrder("OrderShowTips", "text=abcdef speed=9");
    Do("OrderShowTips", "text=plain isDoTween=False");
    app.Frames(2);
    EXPECT_TRUE(replaced.isEnd);
    EXPECT_EQ(TipText(), "plain");
    Do("OrderHideTips");
    EXPECT_FALSE(IsShown("Guildance/GuildanceTips/Tip"));
}

TEST_F(GuidanceOrders, HintsAppearTogetherAndGoAgain) {
    const auto shownHints = [] {
        // Each bool counts as 0 or 1, so the sum is the number of visible hints.
        return IsShown("Guildance/GuildaceFingers/Finger") + IsShown("Guildance/Group_Drag") +
               IsShown("Guildance/Spine_ClickTip");
    };
    // A list starts its orders in one go and doesn't wait for them: the tip alone would take 27
    // seconds, yet Do expects the list to be over at once.
    Do("OrderList", "orderList={0}",
       List({Row("OrderShowTips", "text=abc speed=9"), Row("OrderFingerShow"),
             Row("OrderDragFinger", "isActiveSelf=True endX=40 endY=60 duration=0.1"),
             Row("OrderClickTip", "nodeName=CardArea/BtnRefresh")}));
    EXPECT_EQ(shownHints(), 3);
    // Ten frames are longer than the drag's 0.1 seconds, so the finger has reached its end, (40,
    // 60) from the centre.
    app.Frames(10);
    EXPECT_EQ(PointOn(Node("Guildance/Group_Drag/Group_Point")), (Vector2{1000, 600}));
    EXPECT_EQ(PointOn(Node("Guildance/Spine_ClickTip")), PointOn(Node("CardArea/BtnRefresh")));

    Do("OrderFingerHide");
    Do("OrderDragFinger");
    // Hiding the hint must work even though the named panel isn't open.
    Do("OrderClickTip", "isActive=False panelName=Closed nodeName=Button");
    EXPECT_EQ(shownHints(), 0);
}

TEST_F(GuidanceOrders, ButtonsAreLockedAndFreed) {
    const auto& guide = CBus::Instance().Get<ui::PanelGuide>();
    Do("OrderClickForbid");
    EXPECT_TRUE(guide.IsBtnClickForbidden());
    Do("OrderClickRelease");
    EXPECT_FALSE(guide.IsBtnClickForbidden());

    // Buttons that the row doesn't name are switched off, which is why the three below are gone.
    Do("OrderPauseBtn", "isActiveDeckBtn=True isActiveEnvironmentBtn=True");
    EXPECT_TRUE(screen().buttons.isActiveDeckBtn && screen().environment.isActiveEnvBtn);
    EXPECT_FALSE(IsShown("Other/BtnConfig") || screen().buttons.isActiveDiscardBtn ||
                 screen().environment.isActiveWeatherBtn);
}

TEST_F(GuidanceOrders, AHiddenObjectIsReachedThroughItsParent) {
    auto& animator = Node("Guildance/Square").Owner().AddComponent<engine::Animator>();
    // A disabled animator shows the difference: making the object visible leaves it alone, and
    // only an order with setAnimationName enables it.
    animator.SetEnabled(false);
    Do("OrderSetObject", "parentName=Guildance name=Square isActive=True");
    EXPECT_TRUE(IsShown("Guildance/Square") && !animator.IsEnabled());
    StartOrder("OrderSetObject", "parentName=Guildance name=Square isActive=True setAnimationName=Blink");
    EXPECT_TRUE(animator.IsEnabled());
    // Without parentName the Square ends up hidden, despite isActive=True.
    StartOrder("OrderSetObject", "name=Square isActive=True");
    EXPECT_FALSE(IsShown("Guildance/Square"));
}

TEST_F(GuidanceOrders, TheBattleIsResumedPausedAndEnded) {
    const auto framesInFiveSteps = [&] {
        const std::int32_t before = Peers().control->GetBattleFrame();
        app.Frames(5);
        return Peers().control->GetBattleFrame() - before;
    };
    // Lifts the pause that the fixture has set, so five steps are five battle frames.
    Do("OrderCancelPause");
    EXPECT_EQ(framesInFiveSteps(), 5);
    Do("OrderPauseGame");
    EXPECT_EQ(framesInFiveSteps(), 0);
    Do("OrderGameOver");
    EXPECT_TRUE(Peers().levels->IsGameOver());
    EXPECT_FALSE(team().battleData().result().isWin);
}

TEST_F(GuidanceOrders, EndingThePauseBehindThePlayersPausePanelFreezesNothing) {
    SetPaused(false);
    const OrderBase& tip = StartOrder("OrderShowTips", "text=abc speed=0.1");
    // The player's own pause lies around the order that ends the lesson's pause. Time must run
    // again afterwards: the tip needs 0.3 seconds, about 18 frames, and gets 30.
    Peers().control->Pause(true);
    Do("OrderCancelPause");
    Peers().control->Pause(false);
    app.Frames(30);
    EXPECT_TRUE(tip.isEnd);
}

TEST_F(GuidanceOrders, AVideoIsAwaitedAndEndsThePause) {
    const OrderBase& video = StartOrder("OrderPlayVideo", "videoUrl=Video/CV_Japanese/Hotfix/Intro");
    // 190 steps of 0.1 seconds make 19 seconds, with the video still playing. Another 1.5 seconds
    // take it past its end, which also lifts the fixture's pause.
    app.Frames(19 * 10, 0.1);
    EXPECT_TRUE(!video.isEnd && OEF::Instance().IsSysPause());
    app.Frames(15, 0.1);
    EXPECT_TRUE(video.isEnd && !OEF::Instance().IsSysPause());
}

TEST_F(GuidanceOrders, AMixerOrderEndsItsDelayAfterTheShortestFade) {
    const engine::AudioMixer& mixer = *Sounds().GetAudioMixer("AudioMixer/MixOut Test01");
    // The shorter fade takes 1 second and delayFrame adds half a second, so the order ends after
    // about 90 frames. It is still open after 85 and done after 95, although the 3 second fade
    // goes on.
    const OrderBase& order = StartOrder(
        "OrderSetAudioMixer", "list=[param=Music value=-20 duration=1; param=Other duration=3] delayFrame=0.5");
    app.Frames(85);
    EXPECT_EQ(mixer.GetFloat("Music"), -20);
    EXPECT_FALSE(order.isEnd);
    app.Frames(10);
    EXPECT_TRUE(order.isEnd);

    // With isWaitEnd=False the order is over at its start, while the fade still runs its course.
    Do("OrderSetAudioMixer", "list=[param=Music value=-5 duration=0.1] isWaitEnd=False");
    app.Frames(10);
    EXPECT_EQ(mixer.GetFloat("Music"), -5);
}

TEST_F(GuidanceOrders, ASoundIsNotAwaited) {
    const std::size_t before = Sounds().BusySourceCount();
    Do("OrderPlaySound", "soundId=30000001");
    EXPECT_EQ(Sounds().BusySourceCount(), before + 1);
}

TEST_F(GuidanceOrders, PicturesAndStoryScenesWaitForTheirPanels) {
    const OrderBase& pictures = StartOrder("OrderTutorial", "list=[UI/Icon/Goods/Coal]");
    app.Frames(30);
    EXPECT_FALSE(pictures.isEnd);
    // There is just one picture, so the first press on the button already ends the tutorial.
    finger.Click(PointOn(*screen().GetNodeByName("Battle_tutorial", "Btn_Next")));
    EXPECT_TRUE(pictures.isEnd);

    CBus::Instance().luaEnv().Require("Net");  // the dialogue panel's JSON reader
    // The paragraph row is bare, so the dialogue panel opens and the scene is over within a few
    // frames.
    const OrderBase& scene = StartOrder("OrderParagraph", "paragraphID={0}", Row("Paragraph"));
    EXPECT_TRUE(Panels().IsPanelOpened("UI/Dialog/Dialog") && !scene.isEnd);
    app.Frames(5);
    EXPECT_TRUE(scene.isEnd);
    EXPECT_EQ(faults, "");
}

TEST_F(GuidanceOrders, APanelThatClosesWithoutAnAnswerDoesntHoldTheGuidance) {
    const OrderBase& pictures = StartOrder("OrderTutorial", "list=[UI/Icon/Goods/Coal]");
    app.Frames(150);
    EXPECT_FALSE(pictures.isEnd) << "an open panel is awaited for as long as it takes";
    // Closes the panel from outside, without the button that would normally answer the order.
    Panels().CloseUI("UI/Battle/Tutorial/Battle_tutorial");
    app.Frames(150);
    EXPECT_TRUE(pictures.isEnd);
}

TEST_F(GuidanceOrders, APanelThatAnotherCoversIsAwaitedUntilItComesBack) {
    const String tutorial = "UI/Battle/Tutorial/Battle_tutorial";
    const OrderBase& pictures = StartOrder("OrderTutorial", "list=[UI/Icon/Goods/Coal]");
    // The tutorial is covered and no longer counts as opened, but the order must not take that for
    // a closed panel, which it would have noticed within the same 150 frames.
    Panels().Open("UI/Bag/Bag", "", {}, {}, false, true);
    app.Frames(150);
    EXPECT_FALSE(pictures.isEnd || Panels().IsPanelOpened(tutorial));
    Panels().GoBack();
    app.Frames(30);
    finger.Click(PointOn(*screen().GetNodeByName("Battle_tutorial", "Btn_Next")));
    EXPECT_TRUE(pictures.isEnd);
    EXPECT_EQ(faults, "");
}

}  // namespace
}  // namespace rail::story
