/*
 * Plays battles through the screen, with a scripted finger, and checks both what the player would
 * see and what reaches the battle. A drop on the ground queues an operation with the team, the
 * running battle carries it out and logs it, and the views follow through a queue of card moves of
 * their own. Cards in the hand are views with their own copy of the card's state, so many tests
 * compare a widget with the original behind it. The fixture leaves the battle paused while frames
 * go on, and a test lets it run where an operation or a buff has to take effect.
 */
#include <gmock/gmock.h>

#include "base/text/json_reader.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/bullets/bullet_base.h"
#include "battle/cards/card_factory.h"
#include "battle/events.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "engine/lua/environment.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"
#include "records/shake_effect_base_ca.h"
#include "records/skill_active_ca.h"
#include "resources/loading/held_assets.h"
#include "resources/loading/reference_key.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/view/touched_battle.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {
namespace {

using engine::PointerScript;
using Area = Enum_Cards::AttackAreaType;

float XOf(const Unit& unit) { return PlaceOf(unit).x; }
// Needs a unit in team 2's list; the long battle below checks for one before each turn.
Unit& FirstEnemy() { return *Peers().units->GetUnitList(2).at(0); }

TEST(HandFan, SpreadsSymmetricallyAndNarrowsForLargeHands) {
    struct Case {
        std::int32_t count, index;
        float x, y, tilt;
    };
    // Index 0 is the rightmost card, and slots on the left mirror those on the right. Up to five
    // cards lie about 159 apart; eight have 416 / 3.5, about 119. An index equal to the count gets
    // the outer slot of a hand with one card more, so 3 of 3 lies where 3 of 4 would, and an empty
    // hand gets the slot of a single card.
    constexpr Case cases[] = {{1, 0, 0, -5, 0},     {2, 1, -79, 0, 2},    {4, 0, 238, -9, -4},
                              {4, 2, -79, 0, 2},    {5, 4, -318, -18, 4}, {5, 1, 159, -9, -2},
                              {8, 0, 416, -21, -6}, {0, -1, 0, -5, 0},    {3, 3, -238, -9, 4}};
    for (const Case& c : cases) {
        const auto slot = BattleUIConfig::GetCardPositionByCardIndex(c.count, c.index);
        EXPECT_EQ(slot.position, (engine::Vector3{c.x, c.y, 0})) << c.index << " of " << c.count;
        EXPECT_EQ(slot.rotation.z, c.tilt) << c.index << " of " << c.count;
    }
}

TEST(BattleByTouch, IsRepeatedStepForStepByAPlaybackWithoutViews) {
    // The battle's steps mustn't depend on how often the screen is drawn, so the same game is
    // tried with frames longer and shorter than usual.
    for (const int framesPerSecond : {20, 60, 144}) {
        SCOPED_TRACE(framesPerSecond);
        const double frame = 1.0 / framesPerSecond;
        BattleDigest touched, silent;
        // Filled before the inner block ends, because the game and its replay log are gone when
        // the playback begins.
        std::string replayInfo;
        {
            TouchedBattle game;
            game.Enter([&] { touched.Start(); });
            PointerScript finger(frame);
            // A turn is half a second of frames. The limit keeps a battle that doesn't end from
            // hanging the test; the assertion after the loop then reports it.
            for (int turn = 0; !SampleBattle::IsOver() && turn < 1000; ++turn) {
                game.app.Frames(framesPerSecond / 2, frame);
                const HandView& hand = game.screen().hand;
                if (!game.IsFighting() || Peers().units->GetUnitList(2).empty() || hand.Count() == 0) continue;
                // The battle is paused until a card is picked, so no other move would get it any
                // further.
                if (game.screen().choice.AwaitsPick()) {
                    finger.Click(game.PointOn(game.Node("TeamCards/TeamCard3")));
                } else if (turn % 29 == 0) {
                    finger.Click(game.PointOn(game.Node("CardArea/BtnRefresh")));
                } else {
                    const bool isLeaders = game.team().cardSystem().isLeaderCardEnable();
                    // The leader's card goes first whenever it can be used. Otherwise the turn
                    // number walks through the hand, so that cards from different slots get
                    // played.
                    const CardWidget& card =
                        isLeaders ? static_cast<CardWidget&>(hand.leaderCard()) : *hand.GetCard(turn % hand.Count());
                    const float x = XOf(FirstEnemy());
                    finger.Press(game.PointOn(card)).Move(game.PointOnGround(x - 3));
                    // Holds the card for 0 to 6 frames, so that operations fall at varying moments
                    // of bullet time. The enemy's place was read before that, and it may have
                    // moved on by the time of the drop.
                    game.app.Frames(turn % 7, frame);
                    finger.Move(game.PointOnGround(x)).Release();
                }
            }
            ASSERT_TRUE(SampleBattle::IsOver());
            // Two battles in which the player did next to nothing would agree too easily.
            EXPECT_GT(Peers().replays->replay.operationLogList.size(), 10u);
            EXPECT_EQ(game.faults, "");
            replayInfo = Peers().replays->replay.Serialize();
        }
        SampleBattle playback;
        // Both digests start from the same kind of hook, before the battle gets going, so that
        // they cover the same steps.
        playback.beforeLoading = [&] { silent.Start(); };
        playback.StartPlayback(replayInfo);
        playback.RunToEnd();
        EXPECT_EQ(touched.Difference(silent), "");
    }
}

TEST(BattleByTouch, ComesToItsEndWithoutItsTemplate) {
    TouchedBattle game;
    // Must happen before the game is entered, since entering loads the screen and its templates.
    ASSERT_TRUE(std::filesystem::remove(game.packaged / "Asset/ui/common/card.asset"));
    game.Enter();
    // Without card widgets the finger has nothing to hold, so the AI plays the cards.
    Peers().control->SetCardAIActive(true);
    EXPECT_TRUE(game.RunUntil(SampleBattle::IsOver, 1.0 / 20));
    EXPECT_TRUE(game.Said("UI/Common/Card/Card"));
}

TEST(BattleByTouch, TheCardDescriptionOfAnOlderTemplateStaysHiddenUntilAScriptShowsIt) {
    TouchedBattle game;
    const GCKeyStruct everyScene("test", true);
    const auto* screen = BusResources().GetRes<engine::GameObject>("UI/Battle/UI", everyScene);
    // The node is added to the loaded template and not to a screen, so the screen that Enter makes
    // from it already has the node, as with an older asset.
    engine::GameObject::Create("CardDes", *screen->GetTransform().Find("CardArea")).AddComponent<CardDes>();
    game.Enter();
    engine::Transform& node = game.Node("CardArea/CardDes");
    EXPECT_FALSE(node.Owner().IsActiveInHierarchy());

    auto& description = *node.Owner().GetComponent<CardDes>();
    description.SetLocalPosition(-40);
    description.SetActive(true);
    game.app.Frames(2);
    EXPECT_TRUE(node.Owner().IsActiveInHierarchy());
    EXPECT_EQ(node.LocalPosition().x, -40);
}

class BattleScreenTest : public testing::Test, public TouchedBattle, public BattleTables {
protected:
    BattleScreenTest() {
        Enter();
        RunUntil([] { return IsFighting() && IsHandAtRest() && screen().hand.Count() > 0; });
        // While the battle is paused, operations stay in the team's queue, where a test can count
        // them; widgets and panels still move with the frames.
        Peers().control->Pause(true);
        app.Frames(40);  // the fan settles
        // Full energy, so that no drop is refused for its cost unless a test wants that.
        team().MaxCost();
        app.Frames(1);
    }
    // A test that provokes a fault on purpose has to take it out of faults before it ends.
    void TearDown() override { EXPECT_EQ(faults, ""); }

    // Looks the widget up anew at each call, so it may be another one after a card has moved. The
    // hand mustn't be empty.
    static CardWithCost& FirstCard() { return *screen().hand.GetCard(0); }
    static bool IsDescriptionOpen() {
        return CBus::Instance().Get<ui::UIManager>().IsPanelOpened("UI/Battle/Prefab/CardDes");
    }
    static bool IsShown(std::string_view path) { return Node(path).Owner().IsActiveInHierarchy(); }
    // Tells the screen of a move that the battle itself hasn't made: the card stays in its pile,
    // and what follows is the work of the views alone.
    static void Post(CardViewAction action, CardProperty& card) {
        Peers().screen->AddCardViewOperation(
            {.action = action, .cardProperty = &card, .cardIndex = 0, .handCardUniqueId = card.cardUniqueId});
    }
    // Counts the visible widgets below the hand's node whether or not the hand lists them, which
    // reveals one that was left behind or shown twice.
    static std::size_t ShownCardCount() {
        return static_cast<std::size_t>(std::ranges::count_if(
            screen().hand.Node().Owner().GetComponentsInChildren<CardWithCost>(), &CardWithCost::IsShown));
    }
    // Runs the battle until the queued operation is in the log.
    PlayerInput RunOperation() {
        Peers().control->Pause(false);
        RunUntil([] { return team().QueuedOperationCount() == 0; });
        app.Frames(20);  // a pause would hold the played card in front of the hand
        Peers().control->Pause(true);
        // Takes the newest entry, so an operation must have been queued before the call; with an
        // empty log there is no last entry to read.
        return Peers().replays->replay.operationLogList.back().team1;
    }
    void DragFirstCardTo(engine::Vector2 point) { finger.Press(PointOn(FirstCard())).Move(point).Release(); }

    PointerScript finger;
};

TEST_F(BattleScreenTest, ADropSendsWhatItsAreaTypeNeeds) {
    for (const Area area :
         {Area::Single, Area::TargetArea, Area::FixedArea, Area::Direction, Area::Self, Area::AllAlly}) {
        SCOPED_TRACE(static_cast<int>(area));
        // A clone gets the area type under test, and the hand is emptied before it is dealt, so
        // that it is sure to be the card in the first slot.
        CardProperty& card = Peers().cardFactory->CloneCardProperty(*team().cardSystem().deck.last());
        card.card()->ca().atkAreaType = area;
        card.card()->ca().isNoCD = true;
        team().cardSystem().DiscardAllHandCards({});
        team().cardSystem().DealNewCard(card, Enum_Cards::CardPositionType::Hand, true, false);
        team().MaxCost();
        RunUntil(IsHandAtRest);
        app.Frames(40);

        const engine::Vector2 point = PointOnGround(XOf(FirstEnemy()));
        finger.Press(PointOn(FirstCard())).Move(point);
        // Read while the card is still held, because the release ends the aiming. The list belongs
        // to the view's card; the battle's card is a different object and has to stay without
        // targets.
        const std::vector<Unit*> marked = FirstCard().card()->targetList();
        // Kept now, since the unit may walk on while RunOperation lets the battle run.
        const std::int64_t markedX = marked.empty() ? 0 : marked.front()->x_SN;
        EXPECT_TRUE(card.card()->targetList().empty()) << "aiming must not touch the battle's card";
        finger.Release();
        ASSERT_EQ(team().QueuedOperationCount(), 1u);
        const PlayerInput sent = RunOperation();
        EXPECT_EQ(sent.cardIndex, 0);
        // A single target is sent by its id together with its place, and a target area by its
        // place alone. The other four types send neither, as the battle can work out their targets
        // itself.
        EXPECT_EQ(sent.targetUniqueId.Str(), area == Area::Single ? marked.at(0)->uniqueId().Str() : "");
        EXPECT_EQ(sent.xSN != 0, area == Area::Single || area == Area::TargetArea);
        if (area == Area::Single) {
            EXPECT_EQ(sent.xSN, markedX);
        }
    }
}

TEST_F(BattleScreenTest, APressSlowsTheBattleAndDescribesTheCardUntilItIsAimed) {
    finger.Press(PointOn(FirstCard()));
    EXPECT_TRUE(Peers().control->isBulletTime() && IsDescriptionOpen() && IsShown("CardArea/EnergyBar/CostUseSign"));
    // On the ground the arrow takes the place of the description, which would cover what the
    // player is aiming at.
    finger.Move(PointOnGround(0));
    EXPECT_FALSE(IsDescriptionOpen());
    EXPECT_NE(engine::GameObject::Find("ArrowUnit(Clone)"), nullptr);

    finger.Move({960, 100}).Release();
    // A drop that was queued by mistake would get into the log only while the battle runs, so
    // without this the empty log would prove nothing.
    Peers().control->Pause(false);
    app.Frames(20);
    EXPECT_TRUE(Peers().replays->replay.operationLogList.empty()) << "it was dropped in the cancel area";
    EXPECT_FALSE(Peers().control->isBulletTime() || IsDescriptionOpen() || IsShown("CardArea/EnergyBar/CostUseSign"));
    EXPECT_EQ(engine::GameObject::Find("ArrowUnit(Clone)"), nullptr);
}

TEST_F(BattleScreenTest, RefusesDropsThatTheCostOrATutorialForbids) {
    // The frames let the hand settle after the previous try, so that the drag really takes hold of
    // the first card. A refusal must also let go of it, or the next press would find a card still
    // held.
    const auto expectRefusal = [&](const char* why) {
        app.Frames(20);
        DragFirstCardTo(PointOnGround(0));
        EXPECT_EQ(team().QueuedOperationCount(), 0u) << why;
        EXPECT_EQ(screen().cardUse.PressedCard(), nullptr) << why;
    };
    // With -1 no card is singled out: the last one in the hand stays usable, and all others,
    // including the leader's, are banned.
    screen().overlays.SetCardDisable(-1, false);
    expectRefusal("only the last card is free");
    EXPECT_FALSE(screen().hand.IsBanCardView(*screen().hand.GetCard(screen().hand.Count() - 1)));
    EXPECT_TRUE(screen().hand.IsBanCardView(screen().hand.leaderCard()));
    screen().overlays.SetCardEnable();

    Peers().control->useSuccess = false;
    expectRefusal("the place is rejected");
    Peers().control->useSuccess = true;

    // The cost is raised on the battle's card, not on the view, so this also checks that the
    // widget picks up the new price.
    CardProperty& original = *FirstCard().shown.FindOriginal();
    original.AddCostSN(SafeMath::IntToSafeNumber(40), true);
    expectRefusal("it is too dear");
    EXPECT_GE(FirstCard().ShownCost(), 40);
    original.AddCostSN(SafeMath::IntToSafeNumber(-40), true);

    // The same drag goes through once all three obstacles are gone, which shows that they were the
    // reason for the refusals.
    app.Frames(20);
    DragFirstCardTo(PointOnGround(0));
    EXPECT_EQ(team().QueuedOperationCount(), 1u);
}

TEST_F(BattleScreenTest, ACardsViewHasBuffsOfItsOwn) {
    // The buff is cast on the battle's card each time. Wrapped by add, it passes the inner buff on
    // to that card's view; cast directly, the inner buff stays with the card itself.
    const auto cast = [&](std::int32_t buffId, CardProperty& card) { Peers().buffFactory->Apply(buffId, {}, &card); };
    const auto add = [&](std::int32_t buffId, CardProperty& card) {
        cast(Row("CardViewBuffAddBuffById", "buff={0}", buffId), card);
    };
    const auto lift = [&](std::int32_t buffId) { return Row("CardViewBuffDispelBuffById", "buff={0}", buffId); };
    struct Hearing : Object {
        // Counts only lasting buffs: the ones that do the adding act at once and may well be
        // heard.
        void Hear(BuffBase* buff) { lastingBuffs += buff->AsSustain() != nullptr; }
        int lastingBuffs = 0;
    } hearing;
    // It starts with both of its two levels, and a lift takes one of them, so two lifts are needed
    // to be rid of it.
    const std::int32_t forbidUse = Row("CardViewBuffBanUseCard", "bForever=true levelMax=2 level=2");
    const std::int32_t forbidDrag = Row("CardViewBuffBanDragCard", "bForever=true dispelEffectList=[{0}]", forbidUse);
    const std::int32_t price = Row("CardBuffLockCost", "bForever=true lockCost_SN=7");
    CardProperty& original = *FirstCard().shown.FindOriginal();
    CardProperty& leader = *team().cardSystem().leaderCard;

    Peers().events->AddListener(Events::OnBuffTrigger, hearing, &Hearing::Hear);
    for (const std::int32_t buffId : {forbidUse, forbidDrag, price}) add(buffId, original);
    add(forbidUse, leader);
    app.Frames(1);
    EXPECT_EQ(hearing.lastingBuffs, 0) << "the battle hears nothing of a view's buffs";
    EXPECT_EQ(FirstCard().ShownCost(), 7);
    // The locked price of 7 is the view's alone; the battle would still charge the usual cost.
    EXPECT_EQ(original.PriceSN(), original.GetCostSN(false, true));
    EXPECT_FALSE(screen().hand.IsBanCardView(screen().hand.leaderCard())) << "only cards in the hand are reached";
    cast(lift(forbidUse), original);
    app.Frames(1);
    EXPECT_TRUE(screen().hand.IsBanCardView(FirstCard())) << "one of its two levels is left";

    Snapshot& told = Peers().snapshotFactory->NewSnapshotOf(BattleFixture::Ally().property().snapshot());
    // Handed to the screen directly instead of being cast, to see what is reported back: the
    // snapshot gets the number of levels removed, 10000 for one. As nothing has applied this buff,
    // the test recycles it itself.
    auto& order = *Peers().buffFactory->Produce(lift(forbidUse), {.snapshot = &told}, nullptr);
    screen().SyncCardViewBuff(original.cardUniqueId, order, false);
    EXPECT_EQ(told.GetValueSN(Enum_Buff::DamageSource::DispelLevel), 10000);
    order.Recycle();
    Peers().control->Pause(false);
    app.Frames(2);
    Peers().control->Pause(true);
    EXPECT_FALSE(screen().hand.IsBanCardView(FirstCard()));

    team().MaxCost();
    // The ban on use is gone by now, but the one on dragging still lies on the view and is enough
    // to stop the finger.
    DragFirstCardTo(PointOnGround(0));
    EXPECT_EQ(team().QueuedOperationCount(), 0u) << "its view is banned";
    // Now the card itself gets the drag ban while its view loses the one it had, the reverse of
    // the state before.
    cast(forbidDrag, original);
    cast(lift(forbidDrag), original);
    Peers().control->Pause(false);
    app.Frames(2);
    Peers().control->Pause(true);
    DragFirstCardTo(PointOnGround(0));
    EXPECT_EQ(RunOperation().cardIndex, 0) << "the ban of the card itself doesn't stop the player";
}

TEST_F(BattleScreenTest, AUsedCardLeavesATrailToTheGraveyard) {
    // It has to last far longer than the frames that RunOperation takes, or the trail would be
    // gone before it is looked at.
    const_cast<BattleConfigCA*>(Peers().config)->cardUseEffectId = FactoryOrder(Row("BulletUI", "duration=600"));
    const auto trails = [] {
        std::vector<const BulletBase*> flying;
        for (Product* product : Peers().bulletFactory->productList()) {
            const auto* bullet = static_cast<const BulletBase*>(product);
            // Bullets fired by units have an owner, and the trail has none.
            if (bullet->Owner() == nullptr) flying.push_back(bullet);
        }
        return flying;
    };
    const engine::Transform& hand = screen().hand.Node();
    const float graveX = hand.TransformPoint(screen().piles.zones().gravePosition).x;
    // Both ends are taken in world coordinates before the drag, as the widget leaves its slot when
    // the card is used.
    const float cardX = FirstCard().GetTransform().Position().x;
    DragFirstCardTo(PointOnGround(0));
    RunOperation();
    ASSERT_EQ(trails().size(), 1u);
    // Its view is a child of the canvas.
    const float now = hand.Root().TransformPoint(trails()[0]->position.ExchangeToVector3()).x;
    // The order of the two ends is left open, so the test holds on whichever side the graveyard
    // lies.
    EXPECT_TRUE(std::min(cardX, graveX) < now && now < std::max(cardX, graveX));

    team().cardSystem().DiscardAllHandCards({});
    app.Frames(5);
    EXPECT_EQ(trails().size(), 1u) << "discarded cards leave none";
}

TEST_F(BattleScreenTest, ACardThatLeavesTheHandIsNoLongerHeld) {
    finger.Press(PointOn(FirstCard())).Move(PointOnGround(0));
    // The card goes while the finger is still down. The screen must forget it at once, so that the
    // release has nothing left to drop.
    team().cardSystem().DiscardAllHandCards({});
    EXPECT_EQ(screen().cardUse.PressedCard(), nullptr);
    finger.Release();
    EXPECT_EQ(team().QueuedOperationCount(), 0u);
}

TEST_F(BattleScreenTest, DrawsLeaveTheDeckTenStepsApartAndHoldUpWhatFollows) {
    const std::int32_t before = screen().hand.Count();
    team().cardSystem().DrawCard(2, true, false);
    // Queued behind the two draws. Ten frames bring in the first card; the eleventh brings the
    // second and, with it, the move that had to wait.
    Post(CardViewAction::HandToGrave, *team().cardSystem().hand.first());
    app.Frames(10);
    EXPECT_EQ(screen().hand.Count(), before + 1);
    const CardWithCost* first = &FirstCard();
    app.Frames(1);
    EXPECT_TRUE(screen().queue.IsEmpty());
    EXPECT_NE(&FirstCard(), first);
}

TEST_F(BattleScreenTest, EveryMoveEndsWithItsWidgetInTheHandOrThePool) {
    team().cardSystem().DiscardAllHandCards({});
    CardProperty& card = *team().cardSystem().deck.first();
    // Goes through the enumeration by number up to its last member, so a member added behind that
    // one has to become the new limit here.
    for (int action = 0; action <= static_cast<int>(CardViewAction::ChooseCardDeckToGrave); ++action) {
        // All moves use one card. An id of its own for each makes the screen treat them as
        // different cards instead of looking for the same widget again.
        card.cardUniqueId = action;
        Post(static_cast<CardViewAction>(action), card);
    }
    ASSERT_TRUE(RunUntil(IsHandAtRest));
    app.Frames(120);
    EXPECT_EQ(screen().hand.Count(), 5) << "five of the moves end in the hand";
    EXPECT_EQ(ShownCardCount(), 5u);
    for (std::int32_t i = 0; i < 5; ++i) {
        const engine::Transform& widget = screen().hand.GetCard(i)->GetTransform();
        // A widget that was shrunk or pushed aside during its move must end in its exact slot and
        // at full size.
        EXPECT_EQ(widget.LocalPosition(), BattleUIConfig::GetCardPositionByCardIndex(5, i).position);
        EXPECT_EQ(widget.LocalScale(), (engine::Vector3{1, 1, 1}));
    }
    EXPECT_TRUE(OEF::Instance().IsSysPause()) << "no card may resume a battle that the player has paused";
}

TEST_F(BattleScreenTest, AReusedWidgetBearsTheNameOfItsNewCard) {
    // Sends the widgets back to the pool, from which the three draws take them again with the
    // former names still on them.
    team().cardSystem().DiscardAllHandCards({});
    team().cardSystem().DrawCard(3, true, false);
    app.Frames(60);
    ASSERT_EQ(screen().hand.Count(), 3);
    for (std::int32_t i = 0; i < 3; ++i) {
        const CardWithCost& card = *screen().hand.GetCard(i);
        const auto* name = card.GetTransform().Find("Group_Front/Txt_Name")->GetComponent<engine::Label>();
        EXPECT_EQ(name->Text(), card.card()->ca().name);
    }
}

TEST_F(BattleScreenTest, ACardThatTurnsAroundShowsItsBackForAMoment) {
    const auto isFrontShown = [] { return FirstCard().GetTransform().Find("Group_Front")->Owner().IsActiveSelf(); };
    FirstCard().TurnAround();
    // The sides change partway through the turn, so right after the call the front is still there.
    EXPECT_TRUE(isFrontShown());
    app.Frames(20);  // of 0.16 s for each quarter
    EXPECT_FALSE(isFrontShown());
    app.Frames(30);
    EXPECT_TRUE(isFrontShown());
}

TEST_F(BattleScreenTest, AChoicePausesTheBattleAndIsLoggedOnce) {
    BattleControlManager& control = *Peers().control;
    // The fixture's own pause is lifted first; otherwise the check below couldn't tell that the
    // choice has paused the battle.
    control.Pause(false);
    control.isOpenCardChoosePanel = true;
    control.chooseCardPanelCardNum = 2;
    Post(CardViewAction::CreateToGrave, *team().cardSystem().deck.last());
    app.Frames(30);
    ASSERT_TRUE(screen().choice.IsActive() && OEF::Instance().IsSysPause());
    // Of two cards on offer, the second in the deck is shown at TeamCard2, and TeamCard1 stays
    // hidden.
    EXPECT_EQ(Node("TeamCards/TeamCard2").LocalPosition().x, 197);
    EXPECT_FALSE(IsShown("TeamCards/TeamCard1"));

    // Remembered before the pick, which takes the card out of the deck and moves the others up.
    const CardProperty* second = team().cardSystem().deck.At(1);
    screen().choice.SetGuideCardId(team().cardSystem().deck.At(0)->card()->ca().id);
    finger.Click(PointOn(Node("TeamCards/TeamCard2")));
    EXPECT_TRUE(screen().choice.AwaitsPick()) << "the tutorial wants another card";
    // A tutorial that insists on a card that isn't on offer would lock the player in, so its wish
    // is ignored then and the click counts.
    screen().choice.SetGuideCardId(1);
    finger.Click(PointOn(Node("TeamCards/TeamCard2")));
    EXPECT_FALSE(screen().choice.AwaitsPick()) << "the tutorial's card isn't on offer";
    // A second pick while the panel is closing must have no effect, which the single log entry
    // confirms.
    screen().choice.ChooseCardByIndex(0);
    app.Frames(30);
    EXPECT_EQ(second->pile(), &team().cardSystem().hand);
    EXPECT_EQ(Peers().replays->replay.operationLogList.size(), 1u);
    EXPECT_FALSE(screen().choice.IsActive() || OEF::Instance().IsSysPause());
}

TEST_F(BattleScreenTest, TheChoiceClosesAlsoWhenThePickMovesNoCard) {
    Peers().control->isOpenCardChoosePanel = true;
    Peers().control->chooseCardPanelCardNum = 2;
    app.Frames(1);
    // Index 1 is picked while the deck still has a card there. The loop then leaves one card, so
    // the pick finds nothing to move, and the panel can't rely on a card's arrival to close.
    screen().ChooseCardByIndex(1);
    CardSystem& cards = team().cardSystem();
    while (cards.deck.count() > 1)
        cards.DealCard(*cards.deck.first(), Enum_Cards::CardViewState::DrawToGrave, true, false);
    ASSERT_TRUE(screen().choice.IsActive());
    app.Frames(240);
    EXPECT_FALSE(screen().choice.IsActive());
}

TEST_F(BattleScreenTest, PressesReachTheLeadersButtonAndGoThroughFlyingCards) {
    finger.Press(PointOn(screen().hand.leaderCard()));
    EXPECT_EQ(screen().cardUse.PressedCard(), &screen().hand.leaderCard());
    finger.Move({960, 100}).Release();
    app.Frames(40);

    // A flying card is laid exactly over the first one. It is drawn in front but mustn't catch the
    // press that is meant for the card in the hand.
    const engine::Vector3 place = FirstCard().GetTransform().LocalPosition();
    screen()
        .CreateTweenCard(*team().cardSystem().deck.first(), place, {}, {1, 1, 1}, true)
        ->StartMove(CardMoves::CreateCardToDestroy, {}, {});
    app.Frames(1);
    finger.Press(PointOn(FirstCard()));
    EXPECT_EQ(screen().cardUse.PressedCard(), &FirstCard());
}

TEST_F(BattleScreenTest, OnlyAShakeThatIsMeantForItMovesTheScreen) {
    const std::int32_t tremor = SampleBattle::IdOf("EffectFactory", "Tremor");
    const engine::Vector3 rest = screen().Node().LocalPosition();
    Peers().control->Pause(false);
    // The shake that spares the screen comes first, so its comparison can't be disturbed by the
    // end of the other one.
    for (const bool isUIShake : {false, true}) {
        Peers().effectFactory->GetCA<ShakeEffectBaseCA>(tremor).isUIShake = isUIShake;
        CreateEffect(tremor)->Excute();
        app.Frames(2);
        EXPECT_EQ(screen().Node().LocalPosition() != rest, isUIShake);
        app.Frames(30);
    }
}

TEST_F(BattleScreenTest, ASkillVideoPlaysToItsEndAndGivesItsTextureBack) {
    BattleScreen& manager = *Peers().screen;
    bool hasEnded = false;
    ASSERT_TRUE(manager.PlaySkillVideo("Video/CV_Japanese/Hotfix/Intro", false, [&] { hasEnded = true; }));
    manager.SkillVideoFade(10, 1, 0, {});
    app.Frames(5);
    const engine::RawImage& picture = *screen().skillVideo().GetRawImg();
    EXPECT_TRUE(IsShown("Video_Skill") && picture.MainTexture());
    // Ten frames change the alpha by 0.1 each, so after five it is halfway; the tolerance allows
    // for one frame more or less.
    EXPECT_NEAR(picture.GetColor().a, 0.5, 0.11);
    EXPECT_TRUE(RunUntil([&] { return hasEnded; }, 1.0 / 20));
    // The video is closed when the fade is done, and closing both hides the node and takes the
    // texture off the picture.
    manager.SkillVideoFade(4, 0, 1, [&] { manager.CloseSkillVideo(); });
    app.Frames(10);
    EXPECT_FALSE(IsShown("Video_Skill") || picture.MainTexture());

    EXPECT_FALSE(manager.PlaySkillVideo("Video/None", false, {}));
    // Taking the message out empties faults. The second attempt must then fail silently, or
    // TearDown would find a new one.
    EXPECT_THAT(std::exchange(faults, ""), testing::HasSubstr("\"Video/None\" was not found"));
    EXPECT_FALSE(manager.PlaySkillVideo("Video/None", false, {}));
}

TEST_F(BattleScreenTest, ScriptsDriveItByNameAndTheirMistakesDoNoHarm) {
    // The screen and hasLanded are left global on purpose, because the later script reads them.
    // The mistakes are at the end: a card is removed twice, and another is recycled while it is
    // pressed.
    CBus::Instance().luaEnv().DoString(R"(
        local bus = Game.CBus.Instance
        screen = bus:GetManager("BattleUIManager").battleUI
        local team = bus:GetManager("BattleControlManager"):GetTeamData(1)
        local Find = Game.Engine.GameObject.Find
        screen:SetAtkArea(true, "TargetArea", "Red", 1, 0, 2, 3, 7, 1, 1, {})
        assert(Find("Attack area"))
        screen:SetAtkArea(false)
        assert(not Find("Attack area"))

        local first, second = screen:GetCard(0), screen:GetCard(1)
        screen:SetCardPress(first)
        screen:CardDisappear(first)
        assert(not first.transform:Find("Group_Front").gameObject.activeSelf)
        screen:SetCardPress(nil)
        assert(first.transform:Find("Group_Front").gameObject.activeSelf)

        local flying = screen:CreateTweenCard(first.cardProperty, {x = 0, y = 0, z = 0}, {x = 0, y = 0, z = 0}, {x = 1, y = 1, z = 1}, true)
        flying:HandToGrave(function() screen:CardTweeningFinishToGrave(flying) hasLanded = true end)

        screen:RemoveCardFromHand(first)
        screen:RemoveCardFromHand(first)
        screen:SetCardPress(second)
        second.cardProperty:Recycle()
        screen:UpdateUseCard()
        screen:HandleCardCooldown()
    )");
    app.Frames(60);
    CBus::Instance().luaEnv().DoString("assert(hasLanded and not screen.pressedCard)");
    // The screen has lost the removed card and the recycled one, while the team still counts both
    // in its hand.
    const std::int32_t left = team().cardSystem().GetHandCardNum() - 2;
    EXPECT_EQ(screen().hand.Count(), left);

    team().cardSystem().DrawCard(1, true, false);
    // The three moves name the same card with the same id, and the hand may show it just once.
    for (int i = 0; i < 3; ++i) Post(CardViewAction::CreateToHand, *team().cardSystem().deck.first());
    RunUntil(IsHandAtRest);
    EXPECT_EQ(ShownCardCount(), static_cast<std::size_t>(screen().hand.Count())) << "no widget is in the hand twice";
}

TEST_F(BattleScreenTest, TheDescriptionIsValidJsonWhateverItsText) {
    // The text holds quotes, something that looks like a member of its own, a backslash followed
    // by an n, and a real line break. Both kinds of break must come out as line breaks, and the
    // false id mustn't replace the real one.
    const_cast<SkillActiveCA*>(FirstCard().card()->skillCA)->description = "Say \"stop\",\"id\":1\\nor\nnot";
    const Value parameter = ReadJson(CardDescription::ParameterOf(FirstCard().shown, {1.5f, 0}));
    const Collection& members = *parameter.GetCollection();
    EXPECT_EQ(members.FindMember("id").Integer(), FirstCard().card()->skillCA->id);
    EXPECT_EQ(members.FindMember("cardDes").TextView(), "Say \"stop\",\"id\":1\nor\nnot");
    EXPECT_EQ(members.FindMember("Hand").GetCollection()->Count(), static_cast<std::size_t>(screen().hand.Count()));
    EXPECT_EQ(members.FindMember("offsetX").Real(), 1.5);
}

TEST_F(BattleScreenTest, TheEnergyBarFollowsTheTeamsMaximum) {
    team().SetCostMax(SafeMath::IntToSafeNumber(3));
    team().MaxCost();
    app.Frames(1);
    std::vector<float> dividers;
    for (const auto* image :
         Node("CardArea/EnergyBar/partitionLayer").Owner().GetComponentsInChildren<engine::Graphic>())
        dividers.push_back(image->GetTransform().LocalPosition().x);
    // Three points need two dividers, one fewer than the maximum, placed evenly around the middle
    // and 320 apart.
    EXPECT_THAT(dividers, testing::ElementsAre(-160, 160));
    EXPECT_EQ(Node("CardArea/EnergyBarSub/Cost").GetComponent<engine::TextGraphic>()->Text(), "<sprite=3>");
    EXPECT_TRUE(IsShown("CardArea/EnergyBar/HighLight"));
}

TEST_F(BattleScreenTest, TutorialsPointAtCardsAndGetTheirCallbacks) {
    TutorialOverlays& overlays = screen().overlays;
    finger.Press(PointOn(FirstCard()));
    // Darkening the screen takes the card from the finger, so the release that follows drops
    // nothing.
    overlays.SetScreenDarkWithCard(0, 0, 200, 150, 1, false, 600);
    EXPECT_EQ(screen().cardUse.PressedCard(), nullptr);
    finger.Release();
    app.Frames(40);
    EXPECT_EQ(PointOn(Node("Guildance/GuildanceMask")), PointOn(FirstCard()));
    // The mask moves onto the card, but its background has to stay in the middle of the screen or
    // part of it would be left bright.
    EXPECT_EQ(PointOn(Node("Guildance/GuildanceMask/bg")), (engine::Vector2{960, 540}));

    std::string calls;
    const std::int32_t cardId = FirstCard().cardProperty()->cardUniqueId;
    // Compared again at the end: showing a card must neither leave an extra widget behind nor lose
    // the one in the hand.
    const std::size_t cardCount = ShownCardCount();
    overlays.DragFinger(true, 0, 900, 0, 0.2f);
    overlays.SetTipsShow(
        "Drag\\nit", 0, true, 0.02f, [&] { calls += "typed "; }, 0);
    overlays.ShowHandCard(cardId, 0, 400, 2, 2, 0, 0);
    app.Frames(30);
    EXPECT_TRUE(IsDescriptionOpen() && IsShown("Guildance/Group_Drag/Group_Point/Spine_Box"));
    EXPECT_GT(Node("Guildance/Group_Drag/Img_Line").LocalEulerAngles().z, 270) << "it leans to the right";
    EXPECT_EQ(Node("Guildance/GuildanceTips/Tip/context").GetComponent<engine::TextGraphic>()->Text(), "Drag\nit");
    overlays.ShowHandCardOver(cardId, [&] { calls += "back "; });
    // No card has this id, so there is nothing to fly back and the callback comes without a wait,
    // ahead of the one requested before it. A script that waits for it would otherwise be stuck.
    overlays.ShowHandCardOver(-5, [&] { calls += "none "; });
    app.Frames(30);
    EXPECT_EQ(calls, "typed none back ");
    EXPECT_TRUE(FirstCard().IsShown() && !IsDescriptionOpen());
    EXPECT_EQ(ShownCardCount(), cardCount);
}

TEST_F(BattleScreenTest, ClosesAlsoWhenAScriptHasClearedTheEvents) {
    const Ref<BattleUI> open(screen());
    // The screen's own listeners are gone after this, so closing can't depend on finding them.
    Peers().events->Clear();
    Peers().screen->Destroy();
    EXPECT_FALSE(open);
}

TEST_F(BattleScreenTest, ButtonsObeyTutorialsAndTheScriptsPermission) {
    // Switches off the refresh and deck buttons, among others; the clicks on them must be without
    // effect.
    screen().SetBtnState(true, false, false, true, true, true);
    finger.Click(PointOn(Node("CardArea/BtnRefresh"))).Click(PointOn(Node("CardArea/Deck/ScaleUnit/BtnIcon")));
    EXPECT_EQ(team().QueuedOperationCount(), 0u);
    EXPECT_FALSE(CBus::Instance().Get<ui::UIManager>().IsPanelOpened("UI/CardYardOnBattle/CardYard"));

    finger.Click(PointOn(Node("Other/Btn_AutoBattle")));
    EXPECT_TRUE(Peers().control->isUseCardAI() && IsShown("Other/Btn_AutoBattle/Group_On"));
    DragFirstCardTo(PointOnGround(0));
    EXPECT_EQ(team().QueuedOperationCount(), 0u) << "the cards are the AI's now";
    // Without the permission the click can still switch the AI off, so the player isn't left
    // without control of the cards, and the button shows itself as disabled.
    CBus::Instance().luaEnv().DoString("UIAutoBattle.isAvailable = false");
    finger.Click(PointOn(Node("Other/Btn_AutoBattle")));
    EXPECT_TRUE(!Peers().control->isUseCardAI() && IsShown("Other/Btn_AutoBattle/Group_Disabled"));
}

}  // namespace
}  // namespace rail::battle
