/*
 * Follows characters through creation, walking, hiding, ordered use of furniture and removal, and
 * then through a station store and a crowd of passers-by. `Residents` works in the home itself;
 * `Station` adds prefabs, behaviour trees and two more managers. Tests create characters through
 * their manager or `Settle`, disturb them, let frames pass and compare tiles, users of furniture
 * and the behaviour tree. A character's tree pauses while an order or a hand holds it, so many
 * tests end by checking that it plays again.
 */
#include <gtest/gtest.h>

#include "engine/render/render_settings.h"
#include "engine/scene/scene_manager.h"
#include "home/managers/home_chat_bubble.h"
#include "home/managers/main_scene_character_manager.h"
#include "tests/home/managers/peopled_home.h"
#include "train/cameras/train_camera_manager.h"
#include "train/touch/touch_handler.h"

namespace rail::home {
namespace {

using enum enCharacterStates;

class Residents : public PeopledHome, public testing::Test {};

TEST_F(Residents, AreCreatedOnceFromBothFormsOfText) {
    Put(counter, {5, 1});
    // One string per room: the first fills room 0, the second room 1. The first form maps a record
    // to two flags, the second maps it to a list of placements.
    const std::vector<String> characters{
        R"({"70000001": [true, true], "70000002": [false, false], "1": [false, false]})",
        R"({"70000010": [{"isRandom": false, "offsetX": 3, "offsetZ": 2, "aiTree": "test:other"}]})"};
    // The second pass must find everybody present and add nobody. Record 1 is unknown, so it is
    // logged and skipped, which leaves two roles in room 0.
    for (int i = 0; i < 2; ++i) people().CreateAll(characters, {"", R"({"rex": 70000004})"});
    EXPECT_EQ(people().GetRoleCountByRoomIdx(0), 2);
    EXPECT_TRUE(Said("没有家园人物,id:1"));
    HomeCharacter &crew = *people().GetCharacterById(walker), &placed = *people().GetCharacterById(host);
    EXPECT_TRUE(crew.IsCrew() && crew.isReceptionist);
    EXPECT_EQ(crew.curTile(), &tile(5, 0));
    EXPECT_EQ(placed.curTile(), &tile(3, 2, 1));
    EXPECT_EQ(placed.aiPart().curTree, "test:other");
    // The tree in the text applied to the placed character only; another one from the same record
    // starts with the record's tree.
    EXPECT_EQ(Settle(host, {1, 1}).aiPart().curTree, "test:walk") << "the record keeps its own tree";
    EXPECT_EQ(people().GetHomeCharactersByIdx(placed.id), &placed);

    people().RecycleAll();
    EXPECT_EQ(people().GetCharacterById(walker), nullptr);
    // An empty list lacks the flags that this form needs.
    EXPECT_THROW(people().CreateAll({R"({"70000001": []})"}, {}), OutOfRangeException);
    EXPECT_THROW(people().CreateCharacter(walker, 2, -1), Exception);
}

TEST_F(Residents, CrewSharesOutTheReceptionsPlaces) {
    Put(counter, {5, 1});
    people().CreateAll({R"({"70000001": [true, false], "70000002": [true, false]})"}, {});
    EXPECT_EQ(people().GetCharacterById(walker)->curTile(), &tile(5, 0));
    // The first place behind the counter is taken, so the second crew member gets the next column.
    EXPECT_EQ(people().GetCharacterById(portable)->curTile(), &tile(6, 0));
}

TEST_F(Residents, PetsAndPassengersExistOncePerUniqueId) {
    HomePet* rex = people().CreatePet("rex", pet, 0, false, TileNumber({2, 2}));
    // The known id returns the same pet, now moved to room 1 and hidden. Its former tile must
    // forget it.
    EXPECT_EQ(people().CreatePet("rex", pet, 1, true, TileNumber({4, 1})), rex);
    EXPECT_TRUE(tile(2, 2).homeCharacter.empty());
    EXPECT_FALSE(rex->IsVisible());
    people().ReShowAll();
    EXPECT_TRUE(rex->IsVisible());
    EXPECT_EQ(people().CreatePet("tom", walker, 0, false, -1), nullptr) << "not a pet's record";

    // The last argument is a tile number, and 0 stands for tile (0, 0). Calling through Lua also
    // checks that scripts can reach this method and pass nil for a text.
    Lua(R"(Game.CBus.Instance:GetManager("HomeCharacterManager"):CreatePassengerCharacter("p", 70000001, "7", 0, 0, nil, 0, 0))");
    ASSERT_NE(people().GetPassenger("p"), nullptr);
    EXPECT_EQ(people().GetPassenger("p")->curTile(), &tile(0, 0));
    // The id "p" is in use, so no second passenger is made.
    EXPECT_EQ(people().CreatePassengerCharacter("p", walker, "", 0, 0, "", 0, -1), nullptr);
    people().RecyclePassenger("p");
    people().RecyclePet("rex");
    EXPECT_EQ(people().GetPassenger("p"), nullptr);
    EXPECT_TRUE(tile(0, 0).homeCharacter.empty() && tile(4, 1, 1).homeCharacter.empty());
}

// Three walkers are moved in mid-walk, each by a different route: creation under a known id,
// `SetTile`, and `SetRoom` followed by `SetTile`.
TEST_F(Residents, MovedOnTheirWayForgetItsEnd) {
    HomePet& rex = *people().CreatePet("rex", pet, 0, false, TileNumber({1, 2}));
    HomeCharacter &guest = Settle(walker, {1, 1}), &visitor = Settle(walker, {1, 3});
    guest.movePart().MovePos(&tile(9, 1));
    visitor.movePart().MovePos(&tile(9, 3));
    rex.movePart().MovePos(&tile(9, 2));
    app.Frames(3);
    people().CreatePet("rex", pet, 1, false, TileNumber({4, 1}));
    guest.SetTile(&tile(3, 4));
    visitor.SetRoom(1, false);
    visitor.SetTile(&tile(5, 1, 1));
    // Long enough for a remembered walk to show itself by pulling somebody away from the new tile.
    // The trees must play on, and the log must not report that one was played again.
    app.Frames(60);
    EXPECT_EQ(rex.curTile(), &tile(4, 1, 1));
    EXPECT_EQ(guest.curTile(), &tile(3, 4));
    EXPECT_EQ(visitor.curTile(), &tile(5, 1, 1));
    EXPECT_TRUE(rex.aiPart().IsPlaying() && guest.aiPart().IsPlaying() && visitor.aiPart().IsPlaying());
    EXPECT_FALSE(Said("行为树重新播放了"));
}

TEST_F(Residents, OneInThePlayersHandIsSetDownWhenAllAreHidden) {
    HomeCharacter& held = Settle(portable, {5, 1});
    // With 2, the lift and the hiding have frames in which to proceed; with 0, pressing, hiding
    // and showing all fall between two frames. In both cases the character must end at height 0.
    for (const int frames : {2, 0}) {
        held.effectPart().touchHandler->longPressAcion();
        app.Frames(frames);
        people().HideAll();
        app.Frames(frames);
        people().ReShowAll();
        app.Frames(2);
        EXPECT_EQ(held.animePart().localPos.y, 0);
        EXPECT_TRUE(held.aiPart().IsPlaying());
    }
    EXPECT_FALSE(Said("行为树重新播放了"));
}

TEST_F(Residents, OfOneRecordAreRemovedSinglyAndAPerformerComesFirst) {
    const Ref first(Settle(walker, {1, 1})), second(Settle(walker, {2, 1}));
    people().RemoveCharacter(*second);
    app.Frames(2);
    // Removal may destroy the character or keep it as recycled, and either is accepted.
    EXPECT_TRUE(!second || second->isRecycled);
    HomeCharacter* performer = people().CreatePerformCharactor(walker);
    // While a performer exists, a lookup by record id returns it before the residents. A second
    // one of the same record is refused, and clearing brings `first` back.
    EXPECT_EQ(people().GetCharacterById(walker), performer);
    EXPECT_THROW(people().CreatePerformCharactor(walker), DuplicateKeyException);
    people().ClearPerformRoles();
    EXPECT_EQ(people().GetCharacterById(walker), first.Get());
}

TEST_F(Residents, ComeBackOnFreeTilesAfterBeingHidden) {
    Put(counter, {5, 1});
    // The -3 puts `crew` at the counter's place, (5, 0), to which it must return at the end.
    HomeCharacter &crew = *people().CreateSpeicalCharacter(host, 0, -3, "", -1), &spared = Settle(portable, {9, 1});
    HomeCharacter &buried = Settle(walker, {1, 1}), &unseen = Settle(walker, {2, 1}), &late = Settle(walker, {9, 3});
    // Invisible before `HideAll`, so it must stay invisible when the others are shown again.
    unseen.view->SetActive(false);
    people().AddFilterHideId(portable);
    people().StopAll();
    // This walk starts after `StopAll`, so only hiding and showing can end it.
    late.movePart().MovePos(&tile(1, 5));
    // The second call finds them hidden already and must not forget that they are to be shown
    // again.
    for (int i = 0; i < 2; ++i) people().HideAll();
    EXPECT_TRUE(spared.IsVisible() && !buried.IsVisible() && !crew.IsVisible());
    // The crate takes the tile on which `buried` stood, so it has to come back on another one.
    Put(sample::crate, {1, 1});
    people().ReShowAll(true);
    EXPECT_TRUE(buried.IsVisible() && !buried.isStop && !unseen.IsVisible());
    EXPECT_TRUE(buried.curTile()->homeFurniture().empty());
    EXPECT_TRUE(late.stateMachine().IsIn(idle)) << "its way began elsewhere";
    EXPECT_EQ(crew.curTile(), &tile(5, 0));
}

TEST_F(Residents, CrewComesBackBehindItsReceptionWhereverThatIsNow) {
    HomeFurniture& desk = Put(counter, {5, 1});
    HomeCharacter& crew = *people().CreateSpeicalCharacter(host, 0, -3, "", -1);
    // The steps of a redesign in their order: characters stop and hide, the room changes, and then
    // they look for their places in the new layout.
    const auto redesign = [&](const std::function<void()>& change) {
        people().StopAll();
        people().HideAll();
        change();
        people().ReShowAll(true);
        app.Frames(2);
    };
    // The desk moves to (8, 2), so the place behind it is (8, 1), one row nearer to 0.
    redesign([&] { room().SetFurniture(8, 2, desk); });
    EXPECT_EQ(crew.curTile(), &tile(8, 1));
    EXPECT_EQ(desk.trainman.size(), 1u);
    redesign([&] {
        String replaced;
        // The new counter takes over from `desk`. The crew member must follow to (2, 2) and be
        // registered with the new piece.
        room().InitFurniture(counter, "new", replaced, 2, 3, 0);
    });
    EXPECT_EQ(crew.curTile(), &tile(2, 2));
    EXPECT_EQ(room().GetFurniture("new")->trainman.size(), 1u);
    redesign([&] { home().editor.CleanRoom(0); });
    EXPECT_EQ(crew.curTile(), &tile(2, 2)) << "there is no other reception";
}

TEST_F(Residents, TheNearestIsFoundByTagsAndFlags) {
    HomeCharacter &seeker = Settle(host, {5, 1}), &far = Settle(walker, {11, 1}), &near = Settle(walker, {3, 1});
    // Stands in the seeker's column but in room 1, so it must not be found.
    Settle(walker, {5, 1}, 1);
    near.tagPart().Add("busy", 1);
    const TileVO* from = seeker.curTile();
    // Columns 3 and 11 are 2 and 6 away from column 5, so `near` wins. The seeker itself, at
    // distance 0, isn't returned.
    EXPECT_EQ(people().GetCloseRole(from, {}, {}, {}), &near);
    // The last list excludes tags and the one before it requires them. Below, `near` alone has the
    // tag but is in the list of those to skip, so nobody is left.
    EXPECT_EQ(people().GetCloseRole(from, {}, {}, {"busy"}), &far);
    EXPECT_EQ(people().GetCloseRole(from, {near}, {"busy"}, {}), nullptr);
    far.AddFlag("ill", 1);
    near.AddFlag("ill", 2);
    // A value of -1 accepts both flags. `normal` gives `far`, which was created first, whereas
    // `closest` goes by distance. Value 1 fits only `far`, which the next argument but one rules
    // out.
    EXPECT_EQ(people().GetRoleByFlag("ill", -1, nullptr, &seeker, enOrderRole::normal), &far);
    EXPECT_EQ(people().GetRoleByFlag("ill", -1, nullptr, &seeker, enOrderRole::closest), &near);
    EXPECT_EQ(people().GetRoleByFlag("ill", 1, &far, &seeker, enOrderRole::closest), nullptr);
}

TEST_F(Residents, AreFoundInTheRoomThatTheyHaveMovedToAndTheOlderWinsATie) {
    HomeCharacter &older = Settle(walker, {3, 1}, 1), &younger = Settle(walker, {7, 1});
    // The pet is nearest to (5, 1) but is never the answer, and it doesn't add to the role count
    // below either.
    people().CreatePet("rex", pet, 1, false, 0)->SetTile(&tile(5, 2));
    EXPECT_EQ(people().GetCloseRole(&tile(5, 1), {}, {}, {}), &younger);
    // Columns 3 and 7 are both 2 away from column 5. The older character wins although it entered
    // this room later.
    older.SetTile(&tile(3, 1));
    EXPECT_EQ(people().GetCloseRole(&tile(5, 1), {}, {}, {}), &older);
    EXPECT_EQ(people().GetCloseRole(&tile(5, 1, 1), {}, {}, {}), nullptr);
    people().RemoveCharacter(older);
    EXPECT_EQ(people().GetRoleCountByRoomIdx(0), 1);
}

TEST_F(Residents, AnOrderedUseEndsIfItsPieceGoesOrMovesAway) {
    // Each case takes the piece away at a different point. The last waits until the character
    // works there, so that the reload removes a piece in use.
    const std::pair<const char*, std::function<void(HomeCharacter&, HomeFurniture&)>> cases[] = {
        {"removed on the way", [](HomeCharacter&, HomeFurniture& piece) { room().RemoveFurniture(piece); }},
        {"moved on the way", [](HomeCharacter&, HomeFurniture& piece) { room().SetFurniture(9, 1, piece); }},
        {"reloaded in use",
         [&](HomeCharacter& user, HomeFurniture&) {
             Until(user, work);
             home().LoadJson(0, home().GetRoomJson(0));
         }},
    };
    for (const auto& [name, disturb] : cases) {
        SCOPED_TRACE(name);
        // Clears what the previous case left, so that ufid "1" names only the new piece.
        home().editor.CleanRoom(0);
        HomeFurniture& piece = Put(seat, {2, 1}, "1");
        HomeCharacter& hero = Settle(walker, {5, 4});
        people().StartOp(&hero, "1", 0, 2);
        disturb(hero, piece);
        // Asking for more than 0 rejects a wait that never succeeds, reported as -1, and also a
        // tree that the order never paused.
        EXPECT_GT(FramesUntil([&] { return hero.aiPart().IsPlaying(); }), 0);
        EXPECT_TRUE(hero.stateMachine().IsIn(idle));
        EXPECT_EQ(people().curPassengerSitNum, 0);
    }
}

TEST_F(Residents, AnOrderedUseIsReachedWhateverInterruptsTheWalk) {
    Put(seat, {2, 1}, "1");
    // An interruption may delay the order but not cancel it: afterwards the character sets out
    // again and reaches the seat.
    const std::pair<const char*, std::function<void(HomeCharacter&)>> cases[] = {
        {"a chat", [](HomeCharacter& guest) { guest.stateMachine().GotoState(emoj, EmojState::Request("wave", -1)); }},
        {"a new place", [](HomeCharacter& guest) { guest.SetTile(&tile(8, 2)); }},
        {"another way", [](HomeCharacter& guest) { guest.movePart().MovePos(&tile(8, 2)); }},
        {"a halt", [](HomeCharacter& guest) { guest.movePart().Stop(); }},
    };
    for (const auto& [name, interrupt] : cases) {
        SCOPED_TRACE(name);
        HomeCharacter& guest = Settle(walker, {9, 4});
        people().StartOp(&guest, "1", 0, 100);
        app.Frames(5);
        interrupt(guest);
        // More than 3 frames shows that it walked the rest instead of being put on the seat.
        EXPECT_GT(Until(guest, work), 3);
        // Frees the only seat for the next case.
        guest.Recycle();
    }
}

TEST_F(Residents, TheTreeResumesEvenIfAnEmoteIsAskedForWhileAnOrderedUseCloses) {
    Put(seat, {2, 1}, "1");
    HomeCharacter& hero = Settle(walker, {5, 4});
    people().InitContinuousOp(&hero, "1", 0, -1);
    app.Frame();
    // Stopping takes time, and the emote is requested while it is under way. The emote must not
    // swallow the step that hands control back to the tree.
    people().StopOp(&hero);
    hero.stateMachine().GotoState(emoj, EmojState::Request("wave", EmojState::once));
    EXPECT_GT(FramesUntil([&] { return hero.aiPart().IsPlaying(); }), 0);
}

TEST_F(Residents, AnOrderedUseRestsTheTreeMovesOnAndEndsOnTime) {
    HomeFurniture &first = Put(sample::bunk, {2, 1}, "1"), &second = Put(sofa, {8, 1}, "2");
    HomeCharacter& hero = Settle(walker, {5, 4});
    // The third argument selects a seat. There are two, numbered 0 and 1, so 2 is out of range and
    // no order begins.
    EXPECT_THROW(people().StartOp(&hero, "1", 2, 1), OutOfRangeException);
    people().StartOp(&hero, "1", 0, -1);
    EXPECT_GT(Until(hero, work), 3) << "it walks there";
    // A duration of -1 has no end, so the order still holds after 100 frames.
    app.Frames(100);
    EXPECT_TRUE(hero.IsWorking() && !hero.aiPart().IsPlaying());

    // A new order replaces the old one and releases the first piece. Seat 1 of the sofa at column
    // 8 is column 9, and seat 0 is column 7.
    people().StartOp(&hero, "2", 1, 100);
    EXPECT_GT(FramesUntil([&] { return hero.IsWorking() && hero.curTile() == &tile(9, 1); }), 0);
    EXPECT_TRUE(first.user.empty());
    EXPECT_EQ(second.user.size(), 1u);
    // Takes the record id, not the character, and changes the seat at once without a walk.
    people().ChangeOpFurniture(walker, "2", 0);
    EXPECT_EQ(hero.curTile(), &tile(7, 1));
    people().ChangeOpTime(hero, 0.1f);
    EXPECT_NE(FramesUntil([&] { return hero.aiPart().IsPlaying(); }), -1);
    EXPECT_TRUE(second.user.empty() && !hero.IsWorking());
    // The tag, which means "can't be interrupted", is held during an order; if it stayed, later
    // actions would remain blocked.
    EXPECT_EQ(hero.tagPart().Find("不能打断"), 0);
}

TEST_F(Residents, AnOrderOutlastsACloseUpButNotTheHandOfThePlayer) {
    HomeFurniture& piece = Put(seat, {2, 1}, "1");
    HomeCharacter& hero = Settle(portable, {9, 4});
    // Both halves of an order must go together: the seat's user and the tag on the character.
    const auto isFree = [&] { return piece.user.empty() && hero.tagPart().Find("不能打断") == 0; };
    people().InitContinuousOp(&hero, "1", 0, -1);
    // Hiding without `StopAll` beforehand is a mere close-up, so the order must survive it.
    people().HideAll();
    app.Frame();
    people().ReShowAll();
    app.Frames(2);
    EXPECT_TRUE(hero.IsWorking() && !hero.aiPart().CanUpdateAI());

    // Being picked up ends the order, and being set down lets the tree play again.
    hero.stateMachine().GotoState(pick, {}, true);
    app.Frames(2);
    EXPECT_TRUE(hero.stateMachine().IsIn(pick) && isFree());
    hero.stateMachine().GotoState(normal);
    app.Frames(2);
    EXPECT_TRUE(hero.aiPart().IsPlaying());

    people().StartOp(&hero, "1", 0, -1);
    // A tap drops the order at once, without waiting for a frame.
    hero.WalkToTap(tile(9, 2));
    EXPECT_TRUE(isFree());

    people().InitContinuousOp(&hero, "1", 0, -1);
    // With `StopAll` first, as before a redesign, the same hiding and showing ends the order.
    people().StopAll();
    people().HideAll();
    people().ReShowAll(true);
    app.Frames(2);
    EXPECT_TRUE(hero.aiPart().IsPlaying() && !hero.IsWorking() && isFree());
}

TEST_F(Residents, AnOrderAfterATapGivesTheTreeBackInTheEnd) {
    Put(seat, {2, 1}, "1");
    HomeCharacter& hero = Settle(walker, {9, 4});
    hero.WalkToTap(tile(9, 2));
    // The tap has switched the tree off before the order starts, so the order can't rely on
    // finding it active; it must still give it back at the end.
    EXPECT_FALSE(hero.aiPart().BehaviorTree().IsTreeAcitve());
    people().StartOp(&hero, "1", 0, 0.1f);
    EXPECT_NE(FramesUntil([&] { return hero.aiPart().IsPlaying() && !hero.workPart().HasOrder(); }), -1);
}

TEST_F(Residents, WhatTheyCarryIsSavedAndStaysBehindWhenTheyGo) {
    HomeCharacter& porter = Settle(walker, {3, 2});
    const auto pickUp = [&](HomeFurniture& piece) {
        // The piece is handed to the porter first and then gives up its cells in the room.
        EXPECT_TRUE(porter.pickPart().SetPick(piece));
        piece.ReleaseContain();
        app.Frames(2);
    };
    pickUp(Put(stool, {5, 1}, "1"));
    // Saved while carried, the piece has to reappear on the carrier's tile. The old reference
    // isn't used after loading; the piece is fetched again by ufid.
    home().LoadJson(0, home().GetRoomJson(0));
    app.Frames(2);
    HomeFurniture& piece = *Ref(room().GetFurniture("1"));
    EXPECT_EQ(tile(3, 2).homeFurniture(), std::vector{Ref(piece)});

    room().SetFurniture(5, 1, piece);
    pickUp(piece);
    people().RecycleAll();
    // One stool, not two: dropping it must not leave a copy where it was picked up.
    EXPECT_EQ(room().GetFurnitureByCaId(stool), FurnitureList{piece});
    EXPECT_EQ(tile(3, 2).homeFurniture(), std::vector{Ref(piece)});
}

TEST_F(Residents, WhatTheyCarryGetsFreeTilesEvenIfATableWasSetOverThem) {
    for (const bool isLoaded : {true, false}) {
        home().editor.CleanRoom(0);
        HomeCharacter& porter = Settle(walker, {3, 2});
        for (const char* ufid : {"1", "2"}) {
            HomeFurniture& piece = Put(stool, {5, 1}, ufid);
            ASSERT_TRUE(porter.pickPart().SetPick(piece));
            piece.ReleaseContain();
        }
        // Covers columns 2 to 4 and rows 2 to 3, including the porter's tile (3, 2), so neither
        // stool can be put down there.
        Put(sample::table, {2, 2});
        ASSERT_FALSE(porter.curTile()->isEmpty());
        // Both ways of putting down are tried: from the saved text, and directly when the carrier
        // goes.
        if (isLoaded) home().LoadJson(0, home().GetRoomJson(0));
        people().RecycleAll();
        ASSERT_EQ(room().GetFurnitureByCaId(stool).size(), 2u);
        // Neither stool may be lost, and neither may share a tile with the other or with the
        // table.
        for (TileVO& each : room().floorMap().vo.Tiles()) EXPECT_LE(each.homeFurniture().size(), 1u) << isLoaded;
    }
}

TEST_F(Residents, AUseThatNobodySeesStartsInPlaceAndSeatsAreCounted) {
    Put(seat, {2, 1}, "1");
    Put(seat, {8, 1}, "2");
    HomeCharacter &a = Settle(walker, {5, 4}), &b = Settle(portable, {5, 3});
    // Out of view there is no need to walk, so one order starts at once and the other within a
    // frame.
    LookAway();
    people().InitContinuousOp(&a, "1", 0, -1);
    people().StartOp(&b, "2", 0, -1);
    EXPECT_TRUE(a.IsWorking());
    EXPECT_LE(Until(b, work), 1);
    EXPECT_EQ(people().curPassengerSitNum, 2);
    // The count of sitters must fall both when an order is stopped and when the character itself
    // goes.
    people().StopOp(&a);
    b.Recycle();
    EXPECT_EQ(people().curPassengerSitNum, 0);
}

TEST_F(Residents, AreDressedByScriptsWithListsOfSkins) {
    HomeCharacter& actor = Settle(walker, {5, 1});
    app.Frames(2);
    // Scripts may pass the parts as JSON text or as a Lua table, and an empty list in either form.
    // The two frames before this let the model appear, since its skin is what gets changed.
    Lua(R"(local figure = Game.CBus.Instance:GetManager("HomeCharacterManager"):GetCharacterById(70000001).animePart
           figure:ChangeSkin("{}", "")
           figure:ChangeSkin({{resPath = "Figure", skinPath = "default"}}, {}))");
    const auto& figure = *actor.animePart().model->GetComponent<engine::SkeletonAnimation>();
    EXPECT_EQ(Ref(figure.player.Find()->GetSkin())->name, "custom");
}

TEST_F(Residents, AChatBubbleStepsThroughItsLinesAndStops) {
    auto& chat = *CBus::Instance().GetFactory("HomeChatBubbleFactory")->Produce<HomeChatBubble>(duet);
    chat.PlayBubble(&Settle(walker, {1, 1}), nullptr);
    // The first line is still shown after 40 frames and has given way to the second by 50; after
    // 80 the bubble has ended and holds no content.
    app.Frames(40);
    EXPECT_EQ(chat.content()->ca().id, 70600001);
    app.Frames(10);
    EXPECT_EQ(chat.content()->ca().id, 70600002);
    app.Frames(30);
    EXPECT_FALSE(chat.IsPlaying() || chat.content() != nullptr);
}

class Station : public PeopledHome, public testing::Test {
protected:
    Station() : PeopledHome(Scenery()) {
        CBus::Instance().RegManager(Make<train::TrainCameraManager>());
        CBus::Instance().RegManager(Make<MainSceneCharacterManager>());
    }

    // The stage prefab holds three slots under its first child and two more beside it, each slot
    // with one child of its own. The spots prefab has five places. All three passenger trees do
    // the same: cross a distance of 2 while waving, so a crossing ends within a test.
    static Sources Scenery() {
        using namespace ai::json;
        const std::string slot = R"({"children": [{}]})", spot = R"({"name": "Spot"})";
        const auto crossing = [](const char* name) {
            return Tree(name,
                        Kind("MoveInBg", {Const("moveDistance", "int", "2"), Const("anim", "string", Text("wave"))}));
        };
        return {{"Home/Prefabs/HomeLit.prefab",
                 R"({"children": [{}, {"components": [{"class": "Engine.Camera"}, {"class": "HomeCamera"}]}]})"},
                {"Home/Prefabs/FastFood.prefab",
                 Format(R"({{"name": "Set", "children": [{{"children": [{0}, {0}, {0}]}}, {0}, {0}]}})", slot)},
                {"Home/Prefabs/NpcActionPos.prefab", Format(R"({{"children": [{0}, {0}, {0}, {0}, {0}]}})", spot)},
                {"AI/Passenger_New_compressed.bytes",
                 ai::CompileTreeFile("Passenger_New",
                                     File({crossing("trainRun"), crossing("trainWalk"), crossing("trainNpcRun")}))}};
    }
    // Counts characters by their behaviour trees, so it needs no list from a manager and also
    // notices one left behind in the scene.
    static std::size_t Figures() {
        return engine::GameObject::Find("HomeMain/Home")->GetComponentsInChildren<ai::BehaviorTree>().size();
    }
};

TEST_F(Station, TheStoreReplacesTheHomeAndGivesBackItsLight) {
    engine::RenderSettings::Get().ambientLight = engine::Color::white;
    const Ref resident(Settle(walker, {1, 1}));
    // No store exists yet, so there is no camera that could be reset.
    EXPECT_THROW(store().SetDefaultCamera(), InvalidOperationException);
    const HomeCamera& homeCamera = *home().cam;
    home().cameraModes.SetCameraType("Wall", true, false);
    for (int i = 0; i < 2; ++i) {  // the second store replaces the first
        store().Create(sample::plainCoach, -1);
        // Must be 0 in the second round too: the replaced store's customer is gone.
        EXPECT_EQ(store().GetCustomNum(), 0);
        EXPECT_EQ(store().CreateCustom(walker, 0, false, 3, 2, "", 0)->curTile(), &tile(3, 2));
    }
    app.Frames(2);
    EXPECT_TRUE(!resident || resident->isRecycled);
    EXPECT_FALSE(homeCamera.isLock) << "by a flight that the store has cut short";
    EXPECT_EQ(home().rooms, std::vector{store().room});
    // The middle of the coach, 12 / 2.
    EXPECT_EQ(home().cam->GetTransform().Position().x, 6);
    EXPECT_EQ(engine::RenderSettings::Get().ambientLight, engine::Color::black);

    store().QuitStationStore();
    app.Frames(2);
    // The second store began under the first one's black light. White shows that the home's own
    // light was kept, not the last one found.
    EXPECT_EQ(engine::RenderSettings::Get().ambientLight, engine::Color::white);
    EXPECT_EQ(Figures(), 0u);
}

TEST_F(Station, AStoreThatWasNeverQuitLeavesTheHomeItsCamera) {
    engine::SceneManager::Get().ActiveScene().name = "Home";
    HomeCamera& homeCamera = *home().cam;
    home().SetCamera(nullptr);  // as at a station
    store().Create(sample::plainCoach, -1);
    // The first store began without a home camera, the second with one. Quitting must restore the
    // latter instead of the null noted at first.
    home().SetCamera(&homeCamera);  // the player has gone home
    store().Create(sample::plainCoach, -1);
    store().QuitStationStore();
    EXPECT_EQ(home().cam, &homeCamera);
}

TEST_F(Station, AStagedMealHidesTheCustomersAndLeavesNothingBehind) {
    store().Create(sample::plainCoach, -1);
    store().effectPath = "Dish";
    HomeCharacter& customer = *store().CreateCustom(walker, 0, true, 0, 0, "", 0);
    store().orderQueue.Add(customer);
    store().HideAll();
    store().CreateRole({walker, portable, host});
    store().CreatFoodList(1, "Dish");
    store().CreateNPC({host, walker});
    // Held as a `Ref`, so that the test can see later that the stage has been destroyed.
    const Ref<engine::GameObject> set = engine::GameObject::Find("Set(Clone)");
    ASSERT_TRUE(set);
    const engine::Transform& slots = set->GetTransform().GetChild(0);
    // The 3 children are the slot's own child and two performers.
    EXPECT_EQ(slots.GetChild(1).ChildCount(), 3) << "the last slot is the captain's, so two share the one before";
    EXPECT_EQ(set->GetComponentsInChildren<ai::BehaviorTree>().size(), 4u);
    EXPECT_EQ(home().cam->Lens().fieldOfView, 30);
    EXPECT_FALSE(customer.IsVisible() || store().orderQueue.Contains(customer));

    int ended = 0;
    store().TempCharacterPlay("wave", false, [&] { ++ended; });
    EXPECT_THROW(store().TempCharacterPauseSingle(4), OutOfRangeException);
    app.Frames(35);
    // One call for each of the three roles given to `CreateRole`, not one for the whole scene.
    EXPECT_EQ(ended, 3);
    store().AfterStorePlay();
    app.Frames(2);
    EXPECT_FALSE(set);
    EXPECT_TRUE(customer.IsVisible());
    // The view narrows to 30 for the meal and must return to 60.
    EXPECT_EQ(home().cam->Lens().fieldOfView, 60);
}

TEST_F(Station, PassersByCrossTheSceneAndVanish) {
    auto& crowd = CBus::Instance().Get<MainSceneCharacterManager>();
    // The eleventh passenger has no place and throws, but the ten made before it stay and go on
    // walking.
    EXPECT_THROW(crowd.CreatePassengers(std::vector<int>(11, walker), true), OutOfRangeException);
    EXPECT_EQ(Figures(), 10u);
    // More than 20 frames shows that they crossed the scene instead of vanishing at once.
    EXPECT_GT(FramesUntil([] { return Figures() == 0; }), 20);

    // The places don't exist until `InitNpcPos` has run.
    EXPECT_THROW(crowd.CreateNpc(walker, 1, false), InvalidOperationException);
    crowd.InitNpcPos();
    crowd.CreateNpc(walker, 1, false);
    const Ref<engine::GameObject> spot = engine::GameObject::Find("Spot");
    // `Find` may return a different spot from the one used, so the test goes through the parent to
    // the spot with index 1.
    EXPECT_EQ(spot->GetTransform().Parent()->GetChild(1).ChildCount(), 1);
    crowd.RecycleAll();
    app.Frames(2);
    EXPECT_FALSE(spot);
}

}  // namespace
}  // namespace rail::home
