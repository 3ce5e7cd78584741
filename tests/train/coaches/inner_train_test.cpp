/*
 * Checks where the coaches of the player's train stand on its route, at set-up, across segment
 * changes and when coaches are added or dropped. A position is measured along the spline of a
 * coach's segment: it grows in the direction of travel on `Seg` and falls on `Back`, so a head
 * with 50 left of 200 is at 150 on the first and at 50 on the second. Each coach stands its own
 * span behind the one before it.
 */
#include <gmock/gmock.h>

#include "data/framework/factory_base.h"
#include "tests/train/journey_game.h"
#include "train/bodies/home_coach_skin.h"

namespace rail::train {
namespace {

TEST(PlayersTrain, CoachesStandTheirOwnSpanBehindEachOther) {
    struct Case {
        const char* route;
        float remaining;
        const char* positions;
        float toGo;
    };
    // The distance to go runs to the end of the route: 50 + 100 + 40 = 190 in the second case. In
    // the third the head belongs at 10, which would put the tail at -16, so the train is moved up
    // until the head is at its full length, 36. In the last the tail is held at the segment's
    // start, 200, and the head is 12 + 14 ahead of it.
    constexpr Case cases[] = {
        {"Seg(200)", 50, "150 138 124", 50},
        {"Back(200), Seg(100), Back(40)", 50, "50 62 76", 190},
        {"Seg(200)", 190, "36 24 10", 164},      // the tail would be off the spline
        {"Back(200)", 999, "174 186 200", 174},  // before the start
    };
    JourneyGame game;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.route);
        game.Begin(c.route, c.remaining, "Skins(10, 12, 14)");
        EXPECT_EQ(game.Positions(game.player()), c.positions);
        EXPECT_EQ(game.player().RemainDistance(), c.toGo);
        EXPECT_EQ(game.player().TrainTotalLength, 36);
        // The cases share one game, so the journey is ended before the next begins.
        game.Run("train:TravelOver()");
    }
}

TEST(PlayersTrain, AutomaticTrailersLeadAndTheOwnCoachesSurviveASecondSetUp) {
    JourneyGame game;
    game.ShowMap();
    game.Run("on.IsStopCarriage = function(id) return id == 70500020 end trailers = Skins(20, 20)");
    // Giving the same trailers twice must not double them: the positions below show two in front.
    game.Run("train:SetAutoTrailerIds(trailers) train:SetAutoTrailerIds(trailers)");
    game.Begin("Seg(200)", 50, "Skins(10, 12)");
    // A copy of the list, so that the coaches can be compared with those present after the second
    // set-up.
    const std::vector<Ref<Train>> first = game.player().Trains;
    EXPECT_EQ(game.Positions(game.player()), "150 130 120 108");
    // The camera goes to the first of the player's own coaches, behind the two trailers.
    EXPECT_EQ(game.journey().TranCamera->Parent(), first[2]->Model());
    EXPECT_EQ(first[1]->Skin->InnerIndex, -1);
    EXPECT_EQ(first[3]->Skin->InnerIndex, 1);

    const Ref<HomeCoachSkin> model = first[3]->Skin;
    game.Begin("Seg(200)", 100, "Skins(14, 14)");
    EXPECT_EQ(game.Positions(game.player()), "100 80 70 58") << "the old skins stay";
    EXPECT_EQ(game.player().LastTrain->Skin, model);
    EXPECT_EQ(first[2]->Model()->Owner().GetComponentsInChildren<engine::Behaviour>(engine::Inactive::Include).size(),
              4u)
        << "one spot light, besides the rig, its camera and its effects";

    game.Begin("Seg(200)", 100, "Skins(14)");
    // With another number of coaches the own ones are rebuilt, and the last now stands 14 behind
    // the trailer, 80 - 14 = 66.
    EXPECT_EQ(game.Positions(game.player()), "100 80 66");
}

TEST(PlayersTrain, CarriesTheCameraOnTheChosenCoachOrElseTheLast) {
    JourneyGame game;
    game.ShowMap();
    CBus::Instance().GetFactory("ConfigFactory")->GetCA(99900001)->SetValue("bestTrainCamera", 1);
    // The setting is a zero-based index. A train of one has no coach 1, so the camera falls back
    // to its last.
    for (const auto& [skins, coach] : {std::pair("Skins(10, 12, 14)", 1), std::pair("Skins(10)", 0)}) {
        game.Begin("Seg(200)", 50, skins);
        EXPECT_EQ(game.journey().TranCamera->Parent(), game.player().Trains[coach]->Model()) << skins;
    }
}

TEST(PlayersTrain, ChangesSegmentWhenItsLastCoachHasCrossed) {
    JourneyGame game;
    game.Run("BugLogReporter = {AddTailCS = function(_, text) calls = calls .. text .. '|' end}");
    // The delegates are bound again here, after the script has defined the reporter whose text the
    // test reads.
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    game.Begin("Seg(100), Back(200, {events = {At(E.plain, 30)}})", 5, "Skins(10, 12)");
    game.Run("train:ChangeBasicState(State.Running, 0, 5, 20, 20)");
    game.app.Frames(60);
    // One second at 10 carries the head 5 into the second segment, at 200 - 5. The coach 12 behind
    // is still 7 short of the first one's end, so the index stays 0 until the next second takes it
    // across.
    EXPECT_EQ(game.Positions(game.player()), "195 93");
    EXPECT_EQ(game.journey().InnerPathIndex(), 0);
    game.app.Frames(60);
    EXPECT_EQ(game.Positions(game.player()), "185 197");
    EXPECT_EQ(game.journey().InnerPathIndex(), 1);
    EXPECT_EQ(game.Calls(),
              "切换线路 toIndex:1 toCity:7 eventCount:1 curEventId:82800001|"
              "LevelCtrl: dataNull:[False] trainNull:[False] curTrainState:[Running] |");
}

TEST(PlayersTrain, TakesItsPlaceOnANewRouteWithoutEndingTheLast) {
    JourneyGame game;
    game.Begin("Seg(100), Seg(100), Seg(300)", 90, "Skins(10, 12)");
    game.Run("train:ChangeBasicState(State.Running, 2, 250, 20, 20)");
    // The old journey is at index 2, which the new route of two segments does not have. The train
    // must take index 1 and the 50 given here and keep nothing of its old place.
    game.Run("train:InitBasicEnv(Skins(10, 12), {}, {Seg(100), Back(200, {events = {At(E.plain, 30)}})}, 1, 50)");
    EXPECT_EQ(game.Positions(game.player()), "50 62");
    EXPECT_EQ(game.player().RemainDistance(), 50);
    game.Steps(3);
    EXPECT_EQ(game.State(), TrainState::Running);
}

TEST(PlayersTrain, DrivesOnWithoutItsAutomaticTrailers) {
    JourneyGame game;
    game.Run("train:SetAutoTrailerIds(Skins(20))");
    game.Begin("Seg(200)", 50, "Skins(10, 12)");
    game.Run("train:Drive(20) train.TrainCtrl:ClearTrailerTrain()");
    // The trailer led at 150 and the first own coach stood 10 behind it. That coach is now the
    // head, so the distance left grows from 50 to 60.
    EXPECT_EQ(game.player().RemainDistance(), 60);
    // Length is the distance from the first coach to the last, so the head's own span of 10 does
    // not count.
    EXPECT_EQ(game.player().Length, 12);
    game.DriveUntil(TrainState::Arrive);
    EXPECT_EQ(game.Positions(game.player()), "199 187");
}

// The parameter is the frame rate. At the lowest, one frame's move is longer than a segment.
class CoachGaps : public testing::TestWithParam<int> {};

// Adds up the error over many crossings. The speed is about 617 a second, or 88 in a frame at the
// lowest rate, against segments of 40 and 100. The high acceleration ratio gets it there almost at
// once.
TEST_P(CoachGaps, HoldOverAThousandSegmentChangesBothWays) {
    JourneyGame game;
    game.Run("route = {} for i = 1, 1020 do route[i] = i % 3 == 0 and Back(40) or Seg(i % 2 == 0 and 40 or 100) end");
    game.Run("train:InitBasicEnv(Skins(10, 12, 14, 20), {}, route, 4, 50) train:SetAccerlationRatio(1e4)");
    InternalTrainManager& journey = game.journey();
    // Distance from the start of the route, which can be compared between coaches on different
    // segments: the segment's start plus what lies behind the coach on it, hence the opposite
    // direction.
    const auto along = [&](const Train& coach) {
        return coach.CurrInfo->routeStart +
               RemainingAt(coach.Position(), coach.SplineLength(), Opposite(coach.Direction));
    };
    double worst = 0;
    const auto driveTo = [&](const std::function<bool(int)>& isThere) {
        game.DriveUntil(
            [&] {
                const std::vector<Ref<Train>>& coaches = game.player().Trains;
                // The check runs between frames for the whole drive, so a gap that opens at one
                // crossing and closes later is still caught.
                for (std::size_t i = 1; i < coaches.size(); ++i)
                    worst = std::max(worst, std::abs(along(*coaches[i - 1]) - along(*coaches[i]) - coaches[i]->Span()));
                return isThere(journey.InnerPathIndex());
            },
            1.0 / GetParam());
    };
    game.Run("train:Drive(1234.567)");
    driveTo([](int index) { return index > 1005; });
    journey.SpeedReverse = 617.3f;
    // The route is 170 times 360, or 61,200 long, so this limit lets the train reverse all the way
    // to the first segments without stopping.
    game.config().disReverse = 1'000'000;
    game.Run("train:ChangeState(State.Astern)");
    driveTo([](int index) { return index < 5; });
    EXPECT_LT(worst, 1e-3);
}

INSTANTIATE_TEST_SUITE_P(, CoachGaps, testing::Values(7, 60, 144));

}  // namespace
}  // namespace rail::train
