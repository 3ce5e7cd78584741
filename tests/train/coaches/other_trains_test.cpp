/*
 * Checks the trains other than the player's: display trains, which wait for the player, cross the
 * route and give way to the next in their list, and trailer trains, which start behind the last
 * coach and close up to it. Both take their place from the player's train, so each test first
 * begins a journey and then sets up the other train. Results are read from the controllers' states
 * and from the positions of their first and last coaches.
 */
#include <gmock/gmock.h>

#include <set>

#include "engine/render/text_mesh.h"
#include "tests/train/journey_game.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/trailer_train_ctrl.h"

namespace rail::train {
namespace {

TEST(DisplayTrains, TheFirstWaitsForThePlayerCrossesTheRouteAndMakesWayForTheNext) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300), Back(200)", 150);
    game.Run(R"(
        train:InitBasicDisplayTrainEnv({
            {title = "Coal", skinIds = Skins(10, 12), bornPathIndex = 1, bornPos = 100, triggerPos = 340,
             targetSpeed = 60, speedAdd = 60, speedDec = 60},
            {title = "Mail", skinIds = Skins(14), targetSpeed = 60},
        }, 1, false)
        train:InitDisplayTrainSkin()
        train:ChangeDisplayState(Game.Dravn.DisplayTrainState.Waiting))");
    DisplayTrainCtrl& display = *game.journey().DisplayTrainCtrl;
    const auto title = [&] {
        return display.FirstTrain->Owner().GetComponentInChildren<engine::TextMesh>()->text.Str();
    };
    game.app.Frames(5);
    // The train runs against the player, so on this `Back` segment its positions grow in its
    // direction of travel and the second coach is 12 lower.
    EXPECT_EQ(game.Positions(display), "100 88");
    EXPECT_EQ(title(), "Coal");

    // The trigger is a distance left to the player. At 150 the head has 350 of the route's 500 to
    // go, above 340, and at 160 it has exactly 340.
    game.PutHeadAt(160);
    game.DriveUntil([&] { return display.StateCtrl.CurrState() == DisplayTrainState::Stop; });
    EXPECT_EQ(game.journey().DisplayPathIndex(), 0);
    // Running against the player, the train leaves the route at its start, position 0 of the first
    // segment, with its tail on the higher side.
    EXPECT_NEAR(display.FirstTrain->Position(), 0.5, 1);
    EXPECT_NEAR(display.LastTrain->Position() - display.FirstTrain->Position(), 12, 0.01);

    game.app.Frame();
    EXPECT_EQ(title(), "Mail");
    EXPECT_EQ(display.StateCtrl.CurrState(), DisplayTrainState::AddSpeed);
    // Index 3 is past the end of the two entries. Nothing follows, so the frames after it must
    // change neither the index nor the train.
    game.DriveUntil([&] { return display.CurrLuaIndex == 3; });
    game.app.Frames(600);
    EXPECT_EQ(display.CurrLuaIndex, 3);
    EXPECT_EQ(title(), "Mail") << "the last one stays";
}

TEST(DisplayTrains, HoldTogetherWhereTheLineLoopsOrASegmentIsShorterThanTheTrain) {
    for (const char* route : {"Seg(300), Seg(300)", "Seg(100), Seg(40), Seg(200)"}) {
        JourneyGame game;
        game.Begin(route, 90);
        game.Run(R"(
            train:InitBasicDisplayTrainEnv({{skinIds = Skins(10, 20, 20, 20), isSameDirection = true, bornPos = 90,
                targetSpeed = 60, speedAdd = 60, speedDec = 60}}, 1, false)
            train:ChangeDisplayState(Game.Dravn.DisplayTrainState.AddSpeed))");
        const DisplayTrainCtrl& display = *game.journey().DisplayTrainCtrl;
        game.DriveUntil([&] { return display.StateCtrl.CurrState() == DisplayTrainState::Stop; });
        // Three coaches of 20 follow the head, so the whole train is 60 from first to last, also
        // after crossing the segment of 40.
        EXPECT_NEAR(display.FirstTrain->Position() - display.LastTrain->Position(), 60, 0.1) << route;
    }
}

TEST(DisplayTrains, AreBornNearThePlayerAndNeverOffTheSpline) {
    struct Case {
        const char* route;
        float remaining;
        std::set<std::string> births;
    };
    // The player is at 100 in the first two cases. Trains in its direction are born 50 ahead or
    // behind, and those against it only ahead, which is 150 on `Seg` and 50 on `Back`. On a
    // segment of 40 those places would be off the spline, so they are held within it.
    const Case cases[] = {
        {"Seg(300)", 200, {"with 150", "with 50", "against 150"}},
        {"Back(300)", 100, {"with 150", "with 50", "against 50"}},
        {"Seg(40)", 20, {"with 40", "against 0", "against 39"}},
    };
    JourneyGame game;
    const DisplayTrainCtrl& display = *game.journey().DisplayTrainCtrl;
    for (const Case& c : cases) {
        game.Begin(c.route, c.remaining);
        std::set<std::string> births;
        // The birthplace varies from one set-up to the next. The sets must be equal, so the
        // repeats have to bring up each place at least once as well as no other.
        for (int i = 0; i < 100; ++i) {
            game.Run("train:DisposeDisplay() train:NextPlayerDisplayTrainEnv({{skinIds = Skins(10)}}, 1)");
            births.insert((display.IsSameDirection ? "with " : "against ") + game.Positions(display));
        }
        EXPECT_EQ(births, c.births) << c.route;
        game.Run("train:TravelOver()");
    }
}

TEST(TrailerTrains, ArePlacedBehindTheLastCoach) {
    struct Case {
        int segment;
        float gap;
        const char* place;
    };
    // The last coach is 10 into its segment. A gap of 5 stays on it, and 20 reaches 10 back into
    // the one before, at 30. With no segment before it the trailer is held at 0.
    constexpr Case cases[] = {{1, 5, "1: 5"}, {1, 20, "0: 30"}, {0, 20, "0: 0"}};
    JourneyGame game;
    const TrailerTrainCtrl& trailer = *game.journey().TrailerTrainCtrl;
    for (const Case& c : cases) {
        game.Run(Format("train:InitBasicEnv(Skins(10), {{}}, {{Seg(40), Seg(40)}}, {0}, 30)", c.segment));
        game.Run(Format("train:InitBasicTrailerTrain(Skins(10), 0, 0, 0, 0, {0})", c.gap));
        EXPECT_EQ(Format("{0}: {1}", trailer.FirstTrain->PathIndex(), game.Positions(trailer)), c.place);
        game.Run("train:TravelOver()");
    }
}

TEST(TrailerTrains, CloseUpAndReportOnceEvenWhileTheMapIsHidden) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300)", 100, "Skins(10, 20)");
    game.Run("train:InitBasicTrailerTrain(Skins(10), 0, 10, 60, 6.5, 100) train:TrailerStart()");
    const TrailerTrainCtrl& trailer = *game.journey().TrailerTrainCtrl;
    game.HideMap();
    game.DriveUntil([&] { return trailer.StateCtrl.CurrState() == TrailerTrainState::Stopping; });
    // The last coach is 20 behind the head, at 180. Braking from 10 at 6.5 takes 100 / 13 = 7.7,
    // so the trailer has to begin that much before its mark.
    EXPECT_NEAR(trailer.FirstTrain->Position(), 180 - 15 - 7.7, 0.3);
    game.app.Frames(200);
    EXPECT_NEAR(trailer.FirstTrain->Position(), 180 - 16, 0.2);
    // The trailer has long been at rest by now, and still there is a single report.
    EXPECT_EQ(game.Calls(), "TrailerStop() ");
}

TEST(TrailerTrains, ComeAsCloseAsTheirSegmentLets) {
    struct Case {
        float remaining, gap, end;
    };
    // The first two start at 85 and 15 and end at the same place, which depends on the player and
    // not on the gap. In the last, 16 behind the coach at 20 would be on the next segment, so the
    // trailer stops at the end of its own, 100.
    constexpr Case cases[] = {{95, 20, 94}, {95, 90, 94}, {80, 40, 100}};
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.remaining, c.gap));
        JourneyGame game;
        game.ShowMap();
        game.Run(Format("train:InitBasicEnv(Skins(10), {{}}, {{Seg(100), Seg(100)}}, 1, {0})", c.remaining));
        game.journey().InitAllSkin();
        game.Run(Format("train:InitBasicTrailerTrain(Skins(10), 0, 10, 60, 6.5, {0}) train:TrailerStart()", c.gap));
        game.app.Frames(900);
        EXPECT_NEAR(game.journey().TrailerTrainCtrl->FirstTrain->Position(), c.end, 0.2);
        EXPECT_EQ(game.Calls(), "TrailerStop() ");
    }
}

}  // namespace
}  // namespace rail::train
