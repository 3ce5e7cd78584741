/*
 * Tests the parts of a character together in a small running home: reservations, figures, carried
 * dishes, talk and touches. Tests give an order, let frames pass and look at the state, the scene
 * or the Lua trace. At 60 frames a second an animation of half a second lasts 30 frames, and many
 * frame counts lie just before or after such an end. Figures exist only while the camera sees
 * them, so several tests look away and back to have them unloaded and rebuilt.
 */
#include <gtest/gtest.h>

#include "engine/ui/text/label.h"
#include "records/home_chat_content_ca.h"
#include "tests/home/characters/character_game.h"
#include "train/touch/touch_handler.h"

namespace rail::home {
namespace {

// Plays the end of a touch without a pointer. The character must already have a touch handler with
// an action for it.
void ReleaseOn(HomeCharacter& character) {
    const train::TouchHandler& touch = *character.effectPart().touchHandler;
    touch.ClickLevel(touch.clickUpAction);
}

TEST(Characters, ARecycledOneLeavesItsTileFurnitureDestinationAndGroup) {
    CharacterGame game;
    HomeFurniture& table = game.Put(sample::table, {3, 1});
    HomeCharacter &leader = game.Add(game.walker, {8, 3}), &follower = game.Add(game.walker, {9, 3});
    leader.groupPart().MakeGroup();
    follower.groupPart().JoinGroup(*leader.groupPart().group);
    EXPECT_FALSE(follower.aiPart().CanUpdateAI());
    // The leader now holds four things at once: its tile (8,3), the table, the destination (2,1)
    // and the group.
    leader.workPart().SetWork(&table);
    leader.movePart().MovePos(&game.tile(2, 1));

    // A stopped character must still be recycled by the next frame.
    leader.isStop = leader.needRecycle = true;
    game.app.Frame();
    EXPECT_FALSE(leader.view);
    EXPECT_TRUE(game.tile(8, 3).IsBare() && game.tile(2, 1).IsBare() && table.user.empty());
    EXPECT_TRUE(follower.aiPart().CanUpdateAI());
    // The follower can still break up the group after its leader has gone.
    follower.groupPart().BreakUpGroup();
    EXPECT_FALSE(follower.groupPart().CheckExist());
}

TEST(Characters, CrewStandsAtTheReceptionAndAnOwnTreeStaysOutOfTheRecord) {
    CharacterGame game;
    HomeFurniture& desk = game.Put(sample::reception, {3, 1});
    desk.SetSkinId(90400002);
    HomeCharacter &crew = game.Add(game.walker, {9, 3}), &guest = game.Add(game.walker, {8, 3});
    guest.aiTree = "test:other";
    // Entering the room again starts the tree that was just set. The character added at the end
    // shows that others with this id keep "test:walk".
    guest.SetRoom(0, false);
    crew.aiPart().Stop();
    crew.pro = enHomeProType::trainman;
    // The room sends a trainman to the reception, away from (9,3), while the guest stays where it
    // was.
    crew.SetRoom(0, false);
    EXPECT_EQ(crew.curTile(), &game.tile(4, 3));
    EXPECT_EQ(desk.trainman.size(), 1u);
    EXPECT_EQ(guest.curTile(), &game.tile(8, 3));
    EXPECT_EQ(guest.aiPart().curTree, "test:other");
    EXPECT_EQ(game.Add(game.walker, {7, 3}).aiPart().curTree, "test:walk");
}

TEST(Figures, ComeBackIntoViewAsTheyWereAndCallBackOnTimeWhileOutOfIt) {
    CharacterGame game;
    HomeCharacter& actor = game.Add(game.walker, {5, 1});
    AnimePart& figure = actor.animePart();
    game.app.Frame();
    // These are set on a loaded figure, and the model that replaces it after the camera returns
    // has to receive them again.
    figure.SetSortOrder(7);
    figure.SetLayer(5);
    actor.flipPart().SetFlip(false);
    actor.facePart().ChangeFace("glad", 1.5f);
    game.LookAway();
    game.app.Frame();
    EXPECT_FALSE(figure.IsLoaded());

    int ends = 0;
    figure.Play("wave", true, [&] { ++ends; });
    // The animation ends after 30 frames although no figure is there to play it: 28 are too few,
    // and 45 are enough for one end.
    game.app.Frames(28);
    EXPECT_EQ(ends, 0);
    game.app.Frames(17);
    EXPECT_EQ(ends, 1);

    game.LookAt(*actor.curTile());
    game.app.Frame();
    engine::SkeletonPlayer& player = figure.model->GetComponent<engine::SkeletonAnimation>()->player;
    // The loop went on unseen: 45 frames are 0.75 seconds, which is 0.25 into the second turn.
    EXPECT_NEAR(player.Tracks().Current(0)->time, 0.25, 0.02);
    EXPECT_EQ(figure.model->GetComponent<engine::MeshRenderer>()->sortingOrder, 7);
    EXPECT_EQ(figure.model->layer, 5);
    EXPECT_EQ(figure.model->GetTransform().LocalScale().x, -1);
    EXPECT_EQ(player.GetSkeleton().GetAttachment(0)->name, "glad");
    // The face was to last 1.5 seconds, or 90 frames, and the time out of view counts towards it.
    game.app.Frames(50);
    EXPECT_EQ(player.GetSkeleton().GetAttachment(0)->name, "calm");
}

TEST(Figures, APausedOneMovesAgainWithItsNextAnimation) {
    CharacterGame game;
    AnimePart& figure = game.Add(game.walker, {5, 1}).animePart();
    game.app.Frame();
    // Fetches the player anew for each check and compares its track time across two frames.
    const auto isStill = [&] {
        engine::SkeletonPlayer& player = figure.model->GetComponent<engine::SkeletonAnimation>()->player;
        const float before = player.Tracks().Current(0)->time;
        game.app.Frames(2);
        return player.Tracks().Current(0)->time == before;
    };
    figure.Play("dorm_stand");
    figure.Pause();
    EXPECT_TRUE(isStill());
    // Hiding and showing must not start a paused figure again; the next Play does.
    figure.SetModelActive(false);
    figure.SetModelActive(true);
    EXPECT_TRUE(isStill()) << "after being hidden";
    figure.Play("wave");
    EXPECT_FALSE(isStill());
}

TEST(Figures, TakeTheirEffectsAndSlidesWithThem) {
    CharacterGame game;
    HomeCharacter& actor = game.Add(game.walker, {5, 1});
    // Runs two frames before it looks, so that effects have time to appear or go.
    const auto hasHalo = [&] {
        game.app.Frames(2);
        return engine::GameObject::Find("Halo(Clone)") != nullptr;
    };
    actor.animePart().AddSpineEffectRes("Halo", {});
    EXPECT_TRUE(hasHalo());
    game.LookAway();
    EXPECT_FALSE(hasHalo());
    game.LookAt(*actor.curTile());
    EXPECT_TRUE(hasHalo());

    int arrivals = 0;
    actor.animePart().DoLocalMove({2, 0, 0}, 0.2f, [&] { ++arrivals; });
    game.app.Frames(15);
    EXPECT_EQ(actor.animePart().model->GetTransform().LocalPosition().x, 2);
    // The character is recycled before this slide ends, so its callback must not come and the
    // count stays at 1.
    actor.animePart().DoLocalMove({}, 0.2f, [&] { ++arrivals; });
    actor.Recycle();
    EXPECT_FALSE(hasHalo());
    game.app.Frames(15);
    EXPECT_EQ(arrivals, 1);
}

TEST(Figures, AFailedLoadIsReportedOnceAndTriedAgainWhenNextSeen) {
    CharacterGame game;
    HomeCharacter& actor = game.Add(game.faceless, {5, 1});
    game.app.Frame();
    EXPECT_TRUE(game.Said("has no figure at \"Nothing\""));
    game.said.clear();
    // The figure could be loaded from here on, but it isn't tried again while the character stays
    // in view. Otherwise a missing file would be reported in frame after frame.
    game.Lua("PlayerData.GetRoleInCoachSkinPath = function() return 'Figure' end");
    game.home().Scripts().InitLuaDelegate();
    game.app.Frames(3);
    EXPECT_FALSE(game.Said("has no figure") || actor.animePart().IsLoaded());
    game.LookAway();
    game.app.Frame();
    game.LookAt(*actor.curTile());
    game.app.Frame();
    EXPECT_TRUE(actor.animePart().IsLoaded());
}

TEST(Orders, FollowTheHandMirroredAndReplaceTheOneBefore) {
    CharacterGame game;
    HomeCharacter& customer = game.Add(game.walker, {5, 1});
    PickPart& hands = customer.pickPart();
    hands.SetOrderDrink("Dish");
    // The reference turns empty once the object is destroyed, which shows that the second drink
    // replaced the first.
    const Ref<engine::GameObject> firstDrink = hands.dirnkObj;
    hands.SetOrderDrink("Dish");
    hands.SetOrderFood("Dish");
    hands.SetOrderFoodFollowBone(true);
    customer.movePart().MovePos(&game.tile(1, 1));
    game.app.Frames(4);
    EXPECT_FALSE(firstDrink);
    EXPECT_EQ(customer.animePart().aniName, "dorm_walk_canpan");
    // The bone "handle02" is at (0.5, 1). The customer walks to the left, so x is mirrored to
    // -0.5.
    EXPECT_LT(Distance(hands.foodObj->GetTransform().LocalPosition(), {-0.5f, 1, 0}), 1e-4);
}

TEST(Talks, AChatShowsItsBubbleThenWaitsAndTheButtonReportsATap) {
    CharacterGame game;
    HomeCharacter& talker = game.Add(game.walker, {5, 1});
    TalkPart& talk = talker.talkPart();
    const TalkBubble& bubble = talk.talkBubble();
    // The bubble shows for 30 frames and the talk waits for 30 more: after 25 it is visible, after
    // 35 hidden but not over, and after 65 over.
    talk.DoChat("Hello", "", 0.5f, 0.5f);
    game.app.Frames(25);
    EXPECT_TRUE(bubble.txt->Owner().IsActiveInHierarchy());
    game.app.Frames(10);
    EXPECT_FALSE(bubble.Owner().IsActiveSelf() || talk.isOver());
    game.app.Frames(30);
    EXPECT_TRUE(talk.isOver());
    // Without words there is nothing to show, so the text stays hidden.
    talk.DoChat("", "", 0.5f, 0.5f);
    EXPECT_FALSE(bubble.txt->Owner().IsActiveSelf());

    talk.ShowBubble();
    const auto& button = *bubble.talkBtn->GetComponent<train::TouchHandler>();
    button.ClickLevel(button.clickDownAction);
    EXPECT_TRUE(talker.IsChatClick);
    EXPECT_FALSE(bubble.talkBtn->IsActiveSelf() || bubble.txt->Owner().IsActiveSelf());
}

TEST(Talks, AnAutomaticOneSpeaksEachLineForItsTime) {
    CharacterGame game;
    TalkPart& talk = game.Add(game.walker, {5, 1}).talkPart();
    HomeChatContentCA first, second;
    // The words hold both a written-out "\n" and a real line break, and the label must show
    // neither.
    first.words = "Nice \\nday\n!", first.chatTime = 0.5, first.actionName = "wave";
    second.words = "Bye", second.chatTime = 1, second.actionName = "sit";
    std::string actions;
    talk.DoAutomaticTalk({first, second}, [&](const String& action, float) { actions += action.Str() + ' '; });
    const auto& label = *talk.talkBubble().Owner().GetComponentInChildren<engine::Label>();
    game.app.Frames(25);
    EXPECT_EQ(label.Text(), "Nice day!");
    // The first line lasts 30 frames and the second 60, so frame 85 still shows "Bye" and frame 95
    // is past the end.
    game.app.Frames(60);
    EXPECT_EQ(label.Text(), "Bye");
    EXPECT_FALSE(talk.isOver());
    game.app.Frames(10);
    EXPECT_TRUE(talk.isOver());
    EXPECT_EQ(actions, "wave sit ");

    const TalkBubble& bubble = talk.talkBubble();
    // The two kinds of talk share a bubble, so starting one has to hide what the other shows.
    talk.DoAutomaticTalk({first}, {});
    talk.DoChat("Hello", "", 1, 0);
    EXPECT_TRUE(bubble.txt->Owner().IsActiveSelf() && !bubble.automaticTalk->IsActiveSelf());
    talk.DoAutomaticTalk({first}, {});
    EXPECT_TRUE(!bubble.txt->Owner().IsActiveSelf() && bubble.automaticTalk->IsActiveSelf());
}

TEST(Touches, TheTreeGoesOnAfterAnOutlineAndAfterBeingCarried) {
    CharacterGame game;
    HomeCharacter& passenger = game.Add(game.portable, {5, 1});
    passenger.pro = enHomeProType::speical;
    passenger.effectPart().ShowOutline(0.5f);
    // The outline lasts 30 frames and holds the tree back: it is still stopped after 25 and goes
    // on by 35.
    game.app.Frames(25);
    EXPECT_FALSE(passenger.aiPart().IsPlaying());
    game.app.Frames(10);
    EXPECT_TRUE(passenger.aiPart().IsPlaying());

    passenger.effectPart().ShowOutline(0.5f);
    passenger.effectPart().touchHandler->longPressAcion();
    // The outline runs out during these frames, but its end must not restart the tree of someone
    // who is still held up.
    game.app.Frames(40);
    EXPECT_FALSE(passenger.aiPart().IsPlaying()) << "the outline has ended, but it is still held";
    EXPECT_EQ(game.home().drag.moveCharacter(), &passenger);
    EXPECT_EQ(passenger.animePart().localPos.y, 1);
    ReleaseOn(passenger);
    game.app.Frames(2);
    EXPECT_TRUE(passenger.aiPart().IsPlaying());
    EXPECT_EQ(passenger.animePart().localPos.y, 0);
}

TEST(Touches, ACarriedResidentIsSetDownByTheReleaseThatReportsAClick) {
    CharacterGame game;
    game.Lua("function PosClickHandler.CharacterClick(id) trace = trace .. id .. ' ' end");
    game.home().Scripts().InitLuaDelegate();
    HomeCharacter& resident = game.Add(game.portable, {5, 1});
    resident.effectPart().SetCharacterTouchEvent();
    resident.effectPart().touchHandler->longPressAcion();
    game.app.Frames(3);
    // Drops what was traced so far, so that the text below comes from the release alone.
    game.TakeTrace();
    ReleaseOn(resident);
    game.app.Frames(2);
    EXPECT_EQ(game.TakeTrace(), "70000002 ");
    EXPECT_TRUE(resident.aiPart().IsPlaying());
    EXPECT_EQ(resident.animePart().aniName, "dorm_stand");
    EXPECT_EQ(resident.animePart().localPos.y, 0);
}

TEST(Touches, LiftingSomeoneFreesItsFurnitureAndItsGroup) {
    CharacterGame game;
    HomeFurniture& table = game.Put(sample::table, {3, 1});
    HomeCharacter &leader = game.Add(game.portable, {2, 1}), &follower = game.Add(game.walker, {9, 3});
    leader.groupPart().MakeGroup();
    follower.groupPart().JoinGroup(*leader.groupPart().group);
    leader.workPart().SetWork(&table);
    leader.stateMachine().GotoState(enCharacterStates::work, &table);
    leader.effectPart().touchHandler->longPressAcion();
    // Lifting takes effect at once, without a frame in between.
    EXPECT_TRUE(table.user.empty() && !leader.workPart().curWork);
    EXPECT_TRUE(follower.aiPart().CanUpdateAI());
    // Someone who is held must not start walking, whatever MovePos answers.
    EXPECT_FALSE(leader.movePart().MovePos(&game.tile(9, 1)) && leader.stateMachine().IsIn(enCharacterStates::move));
}

TEST(Touches, ATapBubbleReportsItsLatestDataAndHidesWithTheOutline) {
    CharacterGame game;
    game.Lua(R"(
        function PosClickHandler.OnSpecialCharacterTouch(data) trace = trace .. "touch:" .. data .. " " end
        function PosClickHandler.OnSpecialCharacterOver(data) trace = trace .. "over:" .. data .. " " end)");
    game.home().Scripts().InitLuaDelegate();
    HomeCharacter& passenger = game.Add(game.walker, {5, 1});
    passenger.pro = enHomeProType::speical;
    EffectPart& effect = passenger.effectPart();
    effect.SetTouchEventWithObj("Halo", String("shop"));
    // This reference is used again after the second SetTouchEventWithObj, so the handler has to
    // stay the same when its picture and data change.
    const train::TouchHandler& bubble = *effect.childTouchHandler;
    game.TakeTrace();
    bubble.ClickLevel(bubble.clickUpAction);

    // The data may be text or a number, and the end of the outline must report the new value, 7,
    // rather than "shop".
    effect.SetTouchEventWithObj("Dish", 7);
    effect.ShowOutline(0.1f);
    game.app.Frames(10);
    EXPECT_EQ(game.TakeTrace(), "touch:shop over:7 ");
    EXPECT_FALSE(bubble.Owner().IsActiveSelf());
}

TEST(Touches, PassengersAndPetsWaitForAConfirmationThatMayComeTooLate) {
    for (const int id : {CharacterGame::walker, CharacterGame::pet}) {
        CharacterGame game;
        HomeCharacter& tapped = game.Add(id, {1, 1});
        id == game.pet ? tapped.effectPart().SetPetTouchEvent("u1") : tapped.effectPart().SetPassengerTouchEvent("u1");
        tapped.movePart().MovePos(&game.tile(9, 1));
        game.app.Frames(3);
        game.TakeTrace();
        // The tap stops the walk and the tree at once, and both wait until Lua runs the callback
        // it was given.
        ReleaseOn(tapped);
        EXPECT_EQ(game.TakeTrace(), "u1 ");
        EXPECT_TRUE(tapped.stateMachine().IsIn(enCharacterStates::idle));
        EXPECT_FALSE(tapped.aiPart().IsPlaying());
        game.Lua("confirm()");
        EXPECT_TRUE(tapped.aiPart().IsPlaying());

        tapped.stateMachine().GotoState(enCharacterStates::pick);
        game.app.Frames(2);
        ReleaseOn(tapped);
        // This answer arrives while the character is still being set down, and must neither leave
        // it in the air nor its tree stopped.
        game.Lua("confirm()");
        game.app.Frames(2);
        EXPECT_TRUE(tapped.aiPart().IsPlaying()) << "after being carried";
        EXPECT_EQ(tapped.animePart().localPos.y, 0);

        tapped.Recycle();
        game.app.Frame();
        // Lua still keeps the callback of a character that no longer exists, so a late answer must
        // do nothing.
        CBus::Instance().GetFactory("HomeCharacterFactory")->FreeDestroyedProducts();
        EXPECT_NO_THROW(game.Lua("confirm()"));
    }
}

}  // namespace
}  // namespace rail::home
