/*
 * Drives characters through a `CharacterGame` frame by frame and checks how their states begin,
 * end and refuse to end. Orders go in through the move, work and state machine parts, then frames
 * pass before the outcome is read. Deadlines are counted at 60 frames to the second, with a few
 * frames of slack on both sides.
 */
#include <gtest/gtest.h>

#include "tests/home/characters/character_game.h"

namespace rail::home {
namespace {

using enum enCharacterStates;

// The loop checks after each frame, not just at the goal, that the walker is near the tile it is
// registered on and that the floor tiles together list it once. The limit of 100 frames keeps an
// endless walk from hanging the test.
TEST(CharacterWalks, GoRoundFurnitureAndAreRegisteredOnOneTileAllTheWay) {
    CharacterGame game;
    game.Put(sample::table, {4, 1});
    HomeCharacter& walker = game.Add(game.walker, {9, 1});
    TileVO& goal = game.tile(1, 2);
    walker.movePart().MovePos(&goal);
    EXPECT_TRUE(goal.isTarget);
    EXPECT_EQ(walker.animePart().aniName, "dorm_walk");
    for (int i = 0; i < 100 && !walker.stateMachine().IsIn(idle); ++i) {
        game.app.Frame();
        EXPECT_LT(Distance(walker.tranPart().GetPos(), walker.curTile()->centerPosition), 1.5);
        int registered = 0;
        for (const TileVO& tile : game.room().floorMap().vo.Tiles()) registered += std::ssize(tile.homeCharacter);
        EXPECT_EQ(registered, 1);
    }
    EXPECT_EQ(walker.curTile(), &goal);
    EXPECT_EQ(walker.tranPart().GetPos().x, goal.centerPosition.x);
    EXPECT_FALSE(goal.isTarget);
    EXPECT_LT(walker.animePart().localScale.x, 0) << "it faces left";

    walker.movePart().MovePos(&game.tile(11, 4, 1));
    EXPECT_GT(game.Until(walker, idle), 0);
    EXPECT_EQ(walker.RoomIdx, 1);
}

// The second tap is on the crate's own tile. The refused walk must also give up the first goal, or
// tile (8, 3) would stay marked.
TEST(CharacterWalks, ATappedWalkWithoutAWayEndsIdleAndTheTreeResumesLater) {
    CharacterGame game;
    game.Put(sample::crate, {5, 1});
    HomeCharacter& walker = game.Add(game.walker, {1, 1});
    walker.WalkToTap(game.tile(8, 3));
    game.app.Frames(3);
    walker.WalkToTap(game.tile(5, 1));
    EXPECT_TRUE(walker.movePart().IsError());
    EXPECT_FALSE(game.tile(8, 3).isTarget);
    EXPECT_EQ(game.Until(walker, idle), 1);
    // The tree stays off for about two seconds of idling: still off after 110 frames, on again by
    // 130.
    game.app.Frames(110);
    EXPECT_FALSE(walker.aiPart().IsPlaying());
    game.app.Frames(20);
    EXPECT_TRUE(walker.aiPart().IsPlaying());
}

TEST(CharacterWalks, ATapThatLeadsNowhereDoesntStopSomeoneForGood) {
    CharacterGame game;
    game.Put(sample::crate, {5, 1});
    HomeCharacter& walker = game.Add(game.walker, {1, 1});
    const auto goesOn = [&] {
        game.app.Frames(130);
        return walker.stateMachine().IsIn(idle) && walker.aiPart().IsPlaying();
    };
    walker.WalkToTap(game.tile(1, 1));
    EXPECT_TRUE(goesOn()) << "its own tile";
    walker.WalkToTap(game.tile(9, 1));
    game.app.Frames(3);
    walker.movePart().Stop();
    EXPECT_TRUE(goesOn()) << "stopped on the way";

    walker.WalkToTap(game.tile(9, 3));
    walker.ResetAIPart();
    walker.movePart().MovePos(&game.tile(5, 1));
    game.app.Frames(2);
    EXPECT_TRUE(walker.movePart().IsError()) << "its tree is told that there is no way";
}

TEST(CharacterWalks, SurviveTheRebuildingOfTheRooms) {
    CharacterGame game;
    HomeCharacter& walker = game.Add(game.walker, {1, 1});
    walker.movePart().MovePos(&game.tile(9, 3));
    game.app.Frames(3);
    game.BuildRooms({sample::plainCoach});
    // Cleared after the rebuild, so that just what is said in the three frames that follow counts.
    game.said.clear();
    game.app.Frames(3);
    EXPECT_TRUE(walker.movePart().IsError());
    EXPECT_EQ(game.said, "");
}

// `frames` is the time until idle, and -1 there means that idle is never reached. A hold of 1
// lasts a second, 60 frames; -1 lasts 30; 0 ends on the next frame; -2 and -3 go on, but just -2
// lets a move break in.
TEST(Emotes, EndByTheirHoldTime) {
    struct Case {
        const char* animation;
        float holdTime;
        int frames;
        bool canLeave;
    };
    constexpr Case cases[] = {
        {"wave", -1, 30, false}, {"wave", 1, 60, false},   {"wave", 0, 1, false}, {"wave", -2, -1, true},
        {"wave", -3, -1, false}, {"unknown", -1, 0, true},  // ends inside its own `Enter`, so the change to idle is
                                                            // deferred
    };
    CharacterGame game;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.holdTime);
        HomeCharacter& actor = game.Add(game.walker, {5, 1});
        game.app.Frame();
        StateMachine& states = actor.stateMachine();
        states.GotoState(emoj, EmojState::Request(c.animation, c.holdTime));
        EXPECT_EQ(states.curState().CanLeave(states.GetState(move)), c.canLeave);
        EXPECT_NEAR(game.Until(actor, idle), c.frames, c.frames > 1 ? 1 : 0);
    }
}

TEST(Work, PlaysItsAnimationsInOrderAndLeavesOnlyAfterTheClosingOnes) {
    CharacterGame game;
    HomeFurniture& seat = game.Put(game.seat, {3, 1});
    HomeCharacter& sitter = game.Add(game.walker, {4, 1});
    game.app.Frame();
    std::string played;
    // Samples animation and height before each frame and adds them when they differ from the last
    // entry. `in2` shows up twice because the height changes from 0 to 0.25 during it. The text is
    // emptied on return, so each call reports its own span.
    const auto watch = [&](int frames) {
        for (int i = 0; i < frames; ++i, game.app.Frame()) {
            const std::string now = Format("{0}@{1} ", sitter.animePart().aniName, sitter.animePart().localPos.y);
            if (!played.ends_with(now)) played += now;
        }
        return std::exchange(played, "");
    };
    sitter.workPart().SetWork(&seat);
    sitter.stateMachine().GotoState(work, &seat);
    EXPECT_EQ(watch(70), "in1@0 in2@0 in2@0.25 sit@0.25 ");
    EXPECT_FALSE(sitter.flipPart().faceToRight);

    bool isDone = false;
    sitter.stateMachine().GotoState(idle, &seat, true, [&] { isDone = true; });
    EXPECT_EQ(watch(55), "out1@0.25 out2@0.25 out2@0 ");
    EXPECT_TRUE(sitter.IsWorking() && !isDone);
    watch(10);
    EXPECT_TRUE(sitter.stateMachine().IsIn(idle) && isDone);
    EXPECT_TRUE(seat.user.empty());
    EXPECT_EQ(sitter.workPart().lastWork, &seat);
}

// The work time is one second. After the pause 50 frames are too few and 65 are enough; if the
// pause merely held the count, 50 + 50 = 100 frames would already have freed the guest.
TEST(Work, LastsItsTimeWhichAPauseRestarts) {
    CharacterGame game;
    HomeFurniture& table = game.Put(sample::table, {3, 1});
    HomeCharacter& guest = game.Add(game.walker, {2, 1});
    guest.workPart().SetWorkTime(1);
    guest.stateMachine().GotoState(work, &table);
    game.app.Frames(50);
    guest.workPart().workPause = true;
    game.app.Frames(50);
    guest.workPart().workPause = false;
    game.app.Frames(50);
    EXPECT_FALSE(guest.stateMachine().GotoState(idle));
    game.app.Frames(15);
    EXPECT_TRUE(guest.stateMachine().GotoState(idle));
}

TEST(Work, AnOrderedUseStartsOnArrivalAndIsStoppedWhenItsTimeIsUp) {
    CharacterGame game;
    HomeFurniture& bunk = game.Put(sample::bunk, {3, 1}, "77");
    HomeCharacter& guest = game.Add(game.walker, {8, 3});
    EXPECT_FALSE(bunk.CanAddUser(guest));
    // The two seconds run from the order, not from the arrival, so the walk is taken off below:
    // 115 frames after the order the use goes on, and by 125 it has been stopped.
    guest.workPart().SetOpData(&bunk, engine::Clock::Get().Time(), 2, &game.tile(2, 1), 0);
    EXPECT_TRUE(bunk.CanAddUser(guest));
    guest.movePart().MovePos(&game.tile(2, 1));
    const int walked = game.Until(guest, work);
    game.app.Frames(115 - walked);
    EXPECT_FALSE(game.supervisor().stopped);
    game.app.Frames(10);
    EXPECT_EQ(game.supervisor().stopped, &guest);
}

TEST(Work, SeatsAreCountedOnceHoweverTheyAreTakenAndLeft) {
    CharacterGame game;
    CharacterSupervisor& counts = game.supervisor();
    counts.passengerSitNum = 1;
    HomeFurniture &first = game.Put(game.seat, {3, 1}), &second = game.Put(game.seat, {6, 1});
    HomeCharacter &a = game.Add(game.walker, {4, 1}), &b = game.Add(game.walker, {7, 1});
    game.app.Frame();
    a.stateMachine().GotoState(work, &first);
    a.stateMachine().GotoState(work, &first);
    EXPECT_FALSE(a.stateMachine().GotoState(idle)) << "within the quota";
    b.stateMachine().ForceInitWorkState(second);
    // With a quota of 1 a sole sitter may not get up. The second one counts although it was forced
    // in, and at 2 one of them may leave.
    EXPECT_EQ(counts.curPassengerSitNum, 2);

    EXPECT_TRUE(a.stateMachine().GotoState(idle, &first, false, [] {}));
    a.stateMachine().GotoState(wait, {}, true);  // cuts the closing animations short
    // Longer than the closing animations take, so a leftover ending would show as a change to
    // idle.
    game.app.Frames(70);
    EXPECT_TRUE(a.stateMachine().IsIn(wait));
    EXPECT_EQ(counts.curPassengerSitNum, 1);
    EXPECT_FALSE(b.stateMachine().GotoState(idle));
    second.Recycle();
    EXPECT_TRUE(b.stateMachine().workState.CanLeave(b.stateMachine().GetState(idle))) << "its seat is gone";
    b.Recycle();
    EXPECT_EQ(counts.curPassengerSitNum, 0);
}

}  // namespace
}  // namespace rail::home
