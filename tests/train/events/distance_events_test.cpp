/*
 * Drives a train along routes written as Lua tables and checks how the level events, stop points
 * and boxes on them are shown, reported and settled. A test sets up a route, drives until a state
 * or condition holds, answers through the train's LevelEvent or NeedleEvent calls and compares the
 * recorded script calls, the models or the remaining distance. Distances count down to the end of
 * a segment, so an event at 60 is met before one at 30. Calls empties the record when read, so
 * later checks depend on what was read before.
 */
#include <gmock/gmock.h>

#include "tests/train/journey_game.h"

namespace rail::train {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

// The ram is only tried on the map, so this opens just the main panel.
class EventGame : public JourneyGame {
public:
    EventGame(std::string_view route, float remaining = 90, std::string_view skins = "Skins(10)") {
        Open("UI/MainUI/MainUI");
        Begin(route, remaining, skins);
        Run(Format("train:ChangeBasicState(State.Running, 0, {0}, 24, 24)", remaining));
    }

    // Lists the event objects in child order as id:distance, each followed by a space and with the
    // hidden ones in brackets. With the event at 60 hidden and the one at 30 shown, the result is
    // "(82800001:60) 82800002:30 ".
    static std::string Models() {
        std::string names;
        const engine::Transform& group = events().LevelCtrl.Go->GetTransform();
        for (int i = 0; i < group.ChildCount(); ++i) {
            const engine::GameObject& model = group.GetChild(i).Owner();
            names += Format(model.IsActiveSelf() ? "{0} " : "({0}) ", model.name);
        }
        return names;
    }
};

TEST(LevelEvents, FaceTheTrainAndAreReportedOneStepAfterItReachesThem) {
    struct Case {
        const char* route;
        float before, at, modelX, facing;
    };
    // On a forward segment of 100 an event at 30.5 lies at x 100 - 30.5 = 69.5, on a Back one at x
    // 30.5. The model stands 3 units beyond, at 72.5 or 27.5, and looks back at the train. The
    // heads at 69 and 31 are both half a unit short of the event.
    constexpr Case cases[] = {
        {"Seg(100, {events = {At(E.plain, 30.5)}})", 69, 69.5f, 72.5f, -1},
        {"Back(100, {events = {At(E.plain, 30.5)}})", 31, 30.5f, 27.5f, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.route);
        EventGame game(c.route);
        const engine::Transform& model = game.events().LevelCtrl.Go->GetTransform().GetChild(0);
        EXPECT_EQ(game.Models(), "82800001:30.5 ");
        EXPECT_FLOAT_EQ(model.Position().x, c.modelX);
        EXPECT_NEAR(model.Forward().x, c.facing, 1e-4);

        game.PutHeadAt(c.before);
        game.Steps(3);
        game.PutHeadAt(c.at);
        game.Steps(1);
        EXPECT_EQ(game.Calls(), "");
        game.Steps(3);
        EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800001,30.5,9,3,4) ");
        EXPECT_EQ(game.player().CurrSpeed(), 0);
    }
}

TEST(LevelEvents, TheTrainBrakesForOneAndTheReportWaitsForTheMainPanel) {
    // JourneyGame is used directly so that the main panel stays closed until the test opens it.
    // The train halts at 30 all the same, but the report is held back.
    JourneyGame game;
    game.Begin("Seg(100, {events = {At(E.braking, 30)}})", 90);
    game.Run("train:ChangeBasicState(State.Running, 0, 90, 24, 24)");
    game.DriveUntil(TrainState::Eventing);
    EXPECT_NEAR(game.player().RemainDistance(), 42, 0.5);
    game.DriveUntil(TrainState::Event);
    game.Steps(2);
    EXPECT_NEAR(game.player().RemainDistance(), 30, 0.5);
    EXPECT_EQ(game.Calls(), "Eventing(82800002,3) ");
    game.Open("UI/MainUI/MainUI");
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800002,30,9,3,4) ");
}

TEST(LevelEvents, MayBeFinishedFromInsideTheirReport) {
    EventGame game("Seg(100, {events = {At(E.automatic, 60), At(E.automatic, 60), At(E.plain, 30)}})");
    // The plain event is left unanswered so that the train stays there. Finishing an automatic one
    // puts the train 5 units past it, at 60 - 5 = 55. The second event at 60 is then already
    // behind the train and must still be reported, with the train still at 55 afterwards.
    game.Run(R"(on.Event = function(_, id)
                    if id == E.plain then return end
                    train:LevelEventFinish()
                    train:Drive(24)
                    calls = calls .. ("%.0f at %.0f "):format(train.RemainDistance, train.CurrSpeed)
                end)");
    game.DriveUntil(TrainState::Event);
    const std::string passed = "StrikeDialogClose() Event(7,82800003,60,9,3,4) 55 at 12 ";
    EXPECT_EQ(game.Calls(), passed + passed + "StrikeDialogClose() Event(7,82800001,30,9,3,4) ");
    EXPECT_EQ(game.Models(), "82800001:30 ");
}

TEST(LevelEvents, AnAutomaticOneIsReportedOnceThoughTheTrainArrivesMeanwhile) {
    EventGame game("Seg(100, {events = {At(E.automatic, 8)}})");
    game.DriveUntil(TrainState::Arrive);
    game.Steps(3);
    // Arriving starts, the event's report interrupts it, and Arriving starts afresh; the report
    // itself must not be repeated.
    EXPECT_EQ(game.Calls(),
              "Rush(0,0) Arriving() StrikeDialogClose() Event(7,82800003,8,9,3,4) "
              "Rush(0,0) Arriving() OpenArriveTip() ");
}

TEST(LevelEvents, AnAutomaticOneThatWaitsForItsAnswerLeavesTheTrainToThePlayer) {
    EventGame game("Seg(300, {events = {At(E.automatic, 200)}, needleEvents = {At(E.needle, 150)}})", 290);
    game.DriveUntil(TrainState::Event);
    game.Run("calls = '' train:ChangeState(State.Stopping)");
    game.DriveUntil(TrainState::Stop);
    EXPECT_THAT(game.Calls(), testing::StartsWith("Stop("));

    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    game.app.Frames(60);
    EXPECT_NEAR(game.player().RemainDistance(), 150, 0.5) << "it halts at the stop point";
    EXPECT_EQ(game.Calls(), "") << "which the scripts don't hear of before they have answered";
    game.Run("train:LevelEventFinish()");
    game.Steps(1);
    // The answer belonged to the automatic event at 200. Settling that one lets the stop point at
    // 150, where the train has been waiting, be reported on the next step.
    EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800008,150,9,3,4) ");
}

TEST(LevelEvents, OneNearTheEndOfTheRouteStopsTheTrainBeforeItArrives) {
    EventGame game("Seg(100, {events = {At(E.braking, 8)}})");
    game.DriveUntil(TrainState::Event);
    game.Steps(5);
    EXPECT_EQ(game.Calls(), "Eventing(82800002,3) StrikeDialogClose() Event(7,82800002,8,9,3,4) ");
    game.Run("train:LevelEventFinish() train:Drive(24)");
    game.DriveUntil(TrainState::Arrive);
    EXPECT_EQ(game.Calls(), "Rush(0,0) Arriving() OpenArriveTip() ");
}

TEST(LevelEvents, TheTrainCanBackAwayFromOneAndMeetsItAgain) {
    EventGame game("Seg(300, {events = {At(E.plain, 100)}})", 290);
    game.DriveUntil(TrainState::Event);
    game.Run("train:ChangeState(State.Astern)");
    game.DriveUntil([&] { return game.State() != TrainState::Astern; });
    EXPECT_EQ(game.State(), TrainState::Stop);
    EXPECT_GT(game.player().RemainDistance(), 130);
    game.Run("calls = '' train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800001,100,9,3,4) "));
}

TEST(LevelEvents, AnswersToWhatWasNotReportedChangeNothing) {
    EventGame game("Seg(100, {events = {At(E.plain, 60), At(E.plain, 30)}, needleEvents = {At(E.needle, 20)}})");
    const char* answers =
        "train:LevelEventFinish() train:LevelEventMaybeFinish() train:LevelEventNotFinish() train:NeedleEventFinish()";
    game.Run(answers);
    // The segment has two events, but only the nearer one has a model so far; the one at 30 gets
    // its own when the first is hidden.
    EXPECT_EQ(game.Models(), "82800001:60 ");
    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish() train:LevelEventMaybeFinish()");
    EXPECT_EQ(game.Models(), "(82800001:60) 82800001:30 ");
    game.Run("train:LevelEventFinish()");
    game.Run(answers);
    EXPECT_EQ(game.Models(), "82800001:30 ");
    game.Run("calls = '' train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800001,30,9,3,4) "));
}

TEST(LevelEvents, FinishingOneNeverMovesTheTrainBackwards) {
    // The events of a segment begin when the last coach has entered it.
    EventGame game("Seg(100), Seg(100, {events = {At(E.automatic, 95)}})", 20, "Skins(10, 12, 14)");
    game.DriveUntil([&] { return game.State() == TrainState::Event; });
    const float remaining = game.player().RemainDistance();
    // Finishing an automatic event at 95 would put the train at 95 - 5 = 90. With less than 80
    // remaining that would be a jump backwards, so the finish must leave the train where it is.
    EXPECT_LT(remaining, 80);
    game.Run("train:LevelEventFinish()");
    EXPECT_EQ(game.player().RemainDistance(), remaining);
}

TEST(LevelEvents, OneThatMayBeFinishedIsHiddenUntilTheScriptsSettleIt) {
    EventGame game("Seg(100, {events = {At(E.plain, 60), At(E.braking, 30)}})");
    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish() train:Drive(24)");
    EXPECT_EQ(game.Models(), "(82800001:60) 82800002:30 ");
    game.Run("calls = '' train:LevelEventNotFinish()");
    game.Steps(1);
    EXPECT_EQ(game.Models(), "82800001:60 82800002:30 ");
    EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800001,60,9,3,4) ");
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "") << "it is reported once";

    // Hiding and restoring the event in one script asks for a fresh report, even with the train
    // standing where it was.
    game.Run("calls = '' train:LevelEventMaybeFinish() train:LevelEventNotFinish()");
    game.Steps(2);
    EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800001,60,9,3,4) ")) << "though the train has not left the event";

    // The finish takes the event away before the fresh report can go out, so nothing is left to
    // report here; the next event is still 30 units ahead.
    game.Run("calls = '' train:LevelEventMaybeFinish() train:LevelEventNotFinish() train:LevelEventFinish()");
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "") << "the next one is not reported from here";
    EXPECT_EQ(game.Models(), "82800002:30 ");
    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800002,30,9,3,4) ")) << "the next one is not skipped";
    game.Run("train:LevelEventMaybeFinish() train:LevelEventFinish()");
    EXPECT_EQ(game.Models(), "");
}

TEST(LevelEvents, SettlingAHiddenOneLeavesTheNextAlone) {
    EventGame game("Seg(100, {events = {At(E.automatic, 60), At(E.automatic, 30)}})");
    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish() train:LevelEventFinish()");
    // Finishing the second event by mistake would have given 30 - 5 = 25.
    EXPECT_EQ(game.player().RemainDistance(), 55) << "moved past the first, not the second";
    EXPECT_EQ(game.Models(), "82800003:30 ");

    game.Begin("Seg(100, {events = {At(E.plain, 20)}}), Seg(100, {events = {At(E.plain, 40)}})", 90);
    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish() train:Drive(24)");
    game.DriveUntil([&] { return game.journey().InnerPathIndex() == 1; });
    game.Run("train:LevelEventFinish()");
    EXPECT_EQ(game.Models(), "82800001:40 ") << "not taken off the segment in its place";

    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish()");
    game.Begin("Seg(100, {events = {At(E.plain, 60)}})", 90);
    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Event);
    // The hidden event belonged to the route that Begin replaced, so this finish must reach the
    // event of the new route, at which the train now stands.
    game.Run("train:LevelEventFinish()");
    EXPECT_EQ(game.Models(), "") << "a hidden event of an old route is forgotten";
}

TEST(LevelEvents, AnAnswerIsForTheOneThatTheScriptsWereAskedAbout) {
    for (const char* second : {"automatic", "plain"}) {
        SCOPED_TRACE(second);
        EventGame game(
            Format("Seg(300, {{events = {{At(E.automatic, 250), At(E.{0}, 200), At(E.plain, 100)}}}})", second), 290);
        // Reading Calls empties the record, so the predicate consumes the report it finds, and the
        // later checks for an empty record see only what came after it.
        const auto isReported = [&] { return game.Calls().find(" Event(") != std::string::npos; };
        game.DriveUntil(isReported);
        game.Run("train:LevelEventMaybeFinish()");
        game.DriveUntil(isReported);
        // This restores the event at 250 while the one at 200 is still open. The finish that
        // follows goes to the one at 200, the last to be reported, and then the restored one gets
        // its turn.
        game.Run("train:LevelEventNotFinish()");
        game.Steps(2);
        EXPECT_EQ(game.Calls(), "") << "the first one waits until the second is settled";
        game.Run("train:LevelEventFinish()");
        EXPECT_EQ(game.Models(), "82800003:250 82800001:100 ");
        game.Steps(1);
        EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800003,250,9,3,4) ");
        game.Run("train:LevelEventFinish() train:Drive(24)");
        game.DriveUntil(isReported);
        EXPECT_NEAR(game.player().RemainDistance(), 100, 0.5);
    }
}

TEST(LevelEvents, OneThatComesBackBehindAReversingTrainIsMetAgain) {
    // The event is restored once while the train is still backing away and once after it has
    // stopped. In both cases the report must wait until the train has driven up to it again.
    for (const TrainState state : {TrainState::Astern, TrainState::Stop}) {
        SCOPED_TRACE(Format("{0}", state));
        EventGame game("Seg(300, {events = {At(E.plain, 100)}})", 290);
        game.DriveUntil(TrainState::Event);
        game.Run("train:LevelEventMaybeFinish() train:ChangeState(State.Astern)");
        game.app.Frames(10);
        game.DriveUntil(state);
        game.Run("calls = '' train:LevelEventNotFinish()");
        game.app.Frames(3);
        game.DriveUntil(TrainState::Stop);
        EXPECT_THAT(game.Calls(), Not(HasSubstr("Event("))) << "the train isn't there";
        game.Run("train:Drive(24)");
        game.DriveUntil(TrainState::Event);
        EXPECT_NEAR(game.player().RemainDistance(), 100, 0.5);
        EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800001,100,9,3,4) "));
    }
}

TEST(LevelEvents, OneThatIsSettledWhileTheTrainBrakesForItLeavesTheNextAlone) {
    EventGame game("Seg(300, {events = {At(E.braking, 150), At(E.plain, 50)}})", 290);
    game.DriveUntil(TrainState::Event);
    game.Run("train:ChangeState(State.Astern)");
    game.DriveUntil(TrainState::Stop);
    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Eventing);
    // The event is finished before the train has halted at it, so there is nothing left to report,
    // and the train ends in Stop rather than in the Event state of the one at 50.
    game.Run("calls = '' train:LevelEventFinish()");
    game.DriveUntil([&] { return game.State() != TrainState::Eventing; });
    EXPECT_EQ(game.State(), TrainState::Stop);
    EXPECT_THAT(game.Calls(), testing::StartsWith("Stop("));
}

TEST(LevelEvents, AnObjectLeftOnAnotherSegmentIsNotTakenForAnEventAtTheSameDistance) {
    EventGame game("Seg(100, {events = {At(E.automatic, 30)}}), Seg(200, {events = {At(E.plain, 30)}})");
    // The move to segment 1 leaves the automatic event's object behind on segment 0. Both events
    // are at 30, so the distance alone can't tell them apart; a halt at speed 0 shows that the
    // plain record was used.
    game.Run("train:ChangeBasicState(State.Running, 1, 40, 24, 24)");
    game.DriveUntil(TrainState::Event);
    EXPECT_EQ(game.player().CurrSpeed(), 0) << "the other record would let the train roll on";
    game.Run("train:TravelReset()");
    EXPECT_EQ(game.Models(), "");
}

TEST(LevelEvents, GiveWayWithTheBoxesToThoseOfANewRoute) {
    EventGame game("Seg(100, {events = {At(E.plain, 60)}, box_events = {At(E.box, 70), At(E.box, 20)}})");
    game.Begin("Seg(100, {events = {At(E.plain, 30)}, box_events = {At(E.box, 50)}})", 90);
    EXPECT_EQ(game.Models(), "82800001:30 ");
    EXPECT_EQ(game.events().BoxCtrl.Boxes().size(), 1u);
}

TEST(LevelEvents, OneAtTheEndOfASegmentIsReportedThoughTheHeadHasLeftIt) {
    EventGame game("Seg(100, {events = {At(E.plain, 0)}}), Seg(100)", 20, "Skins(10, 12)");
    // The event at 0 lies just where the head passes into the next segment, so driving ends on
    // whichever shows first, the state or the new index, and the report must have been made by
    // then.
    game.DriveUntil([&] { return game.State() == TrainState::Event || game.journey().InnerPathIndex() == 1; });
    EXPECT_THAT(game.Calls(), EndsWith("Event(7,82800001,0,9,3,4) "));
}

TEST(LevelEvents, OneAtTheEndOfASegmentCanComeBack) {
    EventGame game("Seg(100, {events = {At(E.plain, 0)}}), Seg(100)", 20);
    game.DriveUntil(TrainState::Event);
    game.Run("train:LevelEventMaybeFinish()");
    game.Steps(5);
    game.Run("calls = '' train:LevelEventNotFinish()");
    game.Steps(1);
    EXPECT_EQ(game.Calls(), "StrikeDialogClose() Event(7,82800001,0,9,3,4) ");
}

// A short train can pass an event and leave its segment, or several, in one frame.
TEST(LevelEvents, NoneIsSkippedByATrainOfOneCoach) {
    // At speed 300 a frame of 1/60 covers 5 units and one of 0.25 covers 75, more than a whole
    // segment of 40.
    for (const double frameTime : {1.0 / 60, 0.25}) {
        SCOPED_TRACE(frameTime);
        EventGame game(R"(Seg(40, {events = {At(E.automatic, 20), At(E.automatic, 0.1)}}),
                          Back(40, {needleEvents = {At(E.needle, 0)}}),
                          Seg(40, {events = {At(E.braking, 0)}}), Seg(300))",
                       30);
        game.Run(R"(on.Event = function(_, id, distance)
                        reported = (reported or "") .. distance .. " "
                        if id == E.needle then train:NeedleEventFinish() else train:LevelEventFinish() end
                        train:Drive(600)
                        train:SetSpeed(300)
                    end
                    train:SetSpeed(300))");
        game.DriveUntil([&] { return game.journey().InnerPathIndex() == 3; }, frameTime);
        // The 0.1 comes back as the nearest float, printed by Lua with 14 digits. The last two
        // zeros are the stop point on segment 1 and the braking event on segment 2.
        EXPECT_EQ(game.Text("reported"), "20.0 0.10000000149012 0.0 0.0 ");
    }
}

TEST(LevelEvents, BadRecordsAreLoggedAndTheTrainGoesOn) {
    struct Case {
        const char *id, *error;
        TrainState end;
    };
    // An id without an event record is logged and the train runs on to Arrive; the id of a box
    // counts as missing here. A record whose resource fails is logged too, but still halts the
    // train as an event.
    constexpr Case cases[] = {
        {"5", "LevelCtrl::无法从AfkEventFactory找到产品5，请检查配置", TrainState::Arrive},
        {"E.box", "LevelCtrl::无法从AfkEventFactory找到产品82800009", TrainState::Arrive},
        {"E.broken", "LevelFactory中82800007 中资源有问题", TrainState::Event},
    };
    for (const Case& c : cases) {
        EventGame game(Format("Seg(100, {{events = {{At({0}, 30)}}}})", c.id));
        game.DriveUntil(c.end);
        EXPECT_THAT(game.TakeErrors(), HasSubstr(c.error));
    }
}

TEST(LevelEvents, AnEntranceIsNotMissedWhenAScriptMovesTheTrain) {
    for (const int segment : {0, 1}) {
        JourneyGame game;
        game.ShowMap();
        // Lua counts from 1, so route[{0} + 1] is the segment with index {0}. The train starts on
        // the other segment, 15 before its end, and the script then puts it on the one with the
        // event, at 90. The two rounds cover a move back from 1 to 0 and a move on from 0 to 1.
        game.Run(Format(R"(
            route = {{Seg(100), Seg(100)}}
            route[{0} + 1].events = {{At(E.animated, 10)}}
            train:InitBasicEnv(Skins(10), {{}}, route, 1 - {0}, 15)
            train:ChangeBasicState(State.Running, {0}, 90, 0, 0))",
                        segment));
        game.PutHeadAt(75);
        game.app.Frames(2);
        EXPECT_TRUE(game.panels().IsTipOpened("UI/Common/CommonMask") ||
                    game.panels().IsPanelOpened("UI/Common/CommonMask"))
            << segment;
    }
}

TEST(LevelEvents, AnEntranceBlocksInputUntilItHasPlayedButIsSkippedOffTheMap) {
    JourneyGame game;
    game.ShowMap();
    const auto isMasked = [&] {
        return game.panels().IsTipOpened("UI/Common/CommonMask") || game.panels().IsPanelOpened("UI/Common/CommonMask");
    };
    game.Begin("Seg(100, {events = {At(E.animated, 60), At(E.animated, 10)}})", 90);
    game.app.Frames(2);
    EXPECT_FALSE(isMasked());
    // This leaves 79, which is 19 short of the event at 60 and near enough for its entrance; at
    // the start it was still 30 away.
    game.PutHeadAt(21);
    game.app.Frames(20);
    EXPECT_TRUE(isMasked());
    game.app.Frames(20);
    EXPECT_FALSE(isMasked());

    // The first event has to be met and finished so that the one at 10 comes next. The head then
    // goes to 75, 15 short of that one, while the map is hidden, and showing the map afterwards
    // must not play the entrance late.
    game.PutHeadAt(40);
    game.app.Frames(60);
    game.Run("train:LevelEventFinish()");
    game.HideMap();
    game.PutHeadAt(75);
    game.app.Frames(2);
    game.ShowMap();
    game.app.Frames(2);
    EXPECT_FALSE(isMasked());
}

TEST(StopPoints, TakeTurnsWithLevelEventsWhichWinATie) {
    EventGame game("Seg(100, {events = {At(E.plain, 30)}, needleEvents = {At(E.needle, 50), At(E.needle, 30)}})");
    const auto nextReport = [&] {
        game.Run("calls = '' train:Drive(24)");
        game.DriveUntil(TrainState::Event);
        return game.Calls();
    };
    EXPECT_THAT(nextReport(), EndsWith("Event(7,82800008,50,9,3,4) "));
    // The callback is used up by this finish: the NeedleEventFinish at the end leaves the record
    // empty.
    game.Run("train:SetData({EventFinish = Train.Finished}) train:NeedleEventFinish()");
    EXPECT_EQ(game.Calls(), "Finished() ");
    EXPECT_THAT(nextReport(), EndsWith("Event(7,82800001,30,9,3,4) "));
    game.Run("train:LevelEventFinish()");
    EXPECT_THAT(nextReport(), EndsWith("Event(7,82800008,30,9,3,4) "));
    // The second finish has no report to answer, so it must not disturb the acceleration that
    // Drive has begun.
    game.Run("train:NeedleEventFinish() train:Drive(24) train:NeedleEventFinish()");
    EXPECT_EQ(game.State(), TrainState::AddSpeed) << "a repeated answer does nothing";
    EXPECT_EQ(game.Calls(), "");
}

}  // namespace
}  // namespace rail::train
