/*
 * Follows the player's train through its states by giving script commands, advancing steps or
 * frames, and comparing the speed, the distance left and the script callbacks made on the way.
 * Calls() hands over the callbacks recorded since it was last read, so each expectation covers
 * just the stretch before it. Speeds given by scripts are twice those of CurrSpeed(): Drive(24)
 * runs up to 12.
 */
#include <gmock/gmock.h>

#include "data/framework/factory_base.h"
#include "data/framework/factory_order.h"
#include "tests/train/journey_game.h"
#include "ui/audio/sound.h"

namespace rail::train {
namespace {

TEST(TrainStates, DriveRunsUpToSpeedAndArrivesOnceTheMainPanelCanSaySo) {
    JourneyGame game;
    game.Begin("Seg(100), Back(200)", 50, "Skins(10, 12)");
    game.Run("train:Drive(24)");
    EXPECT_NEAR(game.DriveUntil(TrainState::Running), 121, 1) << "12 at 0.1002 a step";
    game.DriveUntil(TrainState::Arriving);
    EXPECT_NEAR(game.player().RemainDistance(), 12, 0.5) << "its braking distance";
    game.DriveUntil(TrainState::Arrive);
    game.app.Frames(3);
    EXPECT_EQ(game.Positions(game.player()), "1 13");
    // The tip is missing here because the map is not shown yet. The arrived state has to keep
    // trying until it is.
    EXPECT_EQ(game.Calls(), "Rush(0,0) Arriving() ");
    game.ShowMap();
    game.app.Frames(3);
    EXPECT_EQ(game.Calls(), "OpenArriveTip() ");
}

// Four coaches of 20 need 80, twice the last segment. The train must arrive by its head and not
// wait for the tail to cross.
TEST(TrainStates, ATrainThatIsLongerThanTheLastSegmentArrivesOnIt) {
    JourneyGame game;
    game.Begin("Seg(200), Seg(40)", 100, "Skins(20, 20, 20, 20)");
    game.Run("train:Drive(24)");
    game.DriveUntil(TrainState::Arrive);
    EXPECT_EQ(game.player().FirstTrain->PathIndex(), 1);
    EXPECT_EQ(game.player().RemainDistance(), 0);
}

TEST(TrainStates, StoppingCallsItsCallbackOnceAndIsRefusedWhileStopped) {
    JourneyGame game;
    game.Begin("Seg(200)", 150);
    game.Run("train:ChangeBasicState(State.Running, 0, 150, 2, 2) train:ChangeState(State.Stopping, Train.Braking)");
    // A script speed of 2 is 1 here. At 0.1002 a step it takes ten steps to brake, and the
    // eleventh leaves the state.
    game.Steps(10);
    EXPECT_EQ(game.State(), TrainState::Stopping);
    game.Steps(1);
    EXPECT_EQ(game.player().CurrSpeed(), 0);
    // Both requests come when the train has already stopped, so neither may call Stop() a second
    // time.
    game.Run("train:ChangeState(State.Stopping) train:ChangeState(State.Stop)");
    EXPECT_EQ(game.Calls(), "Braking() Stop(7,150,false) ");

    game.Run("train:Drive(2) train:ChangeState(State.Stopping) on.Stop = function() train:Drive(4) end");
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "Stop(7,150,false) ");
    EXPECT_EQ(game.State(), TrainState::AddSpeed) << "the script's change from inside `Stop` holds";
}

TEST(TrainStates, AsternBrakesReversesItsDistanceAndStops) {
    JourneyGame game;
    game.Begin("Seg(200), Seg(200)", 0, "Skins(10, 12)");
    game.Run("train:ChangeBasicState(State.Astern, 1, 180, 2, 0)");
    // The train was still rolling forwards at 1, so it has to brake first. That is the first
    // Stop(), with the distance unchanged.
    game.Steps(11);
    EXPECT_EQ(game.Calls(), "Stop(7,180,true) ");
    game.DriveUntil(TrainState::Stop);
    // The head began 20 into the second segment, and 38.3 of reversing takes it 18.3 back into the
    // first.
    EXPECT_EQ(game.journey().InnerPathIndex(), 0);
    EXPECT_NEAR(game.player().RemainDistance(), 180 + 30 + 8.3, 0.5) << "braking from 10 takes another 8.3";
    EXPECT_THAT(game.Calls(), testing::MatchesRegex(R"(Stop\(7,18.*,true\) )"));
    EXPECT_FALSE(game.player().IsAstern());
}

TEST(TrainStates, ReversingEndsAtTheStartOfTheRouteAndDriveTurnsTheTrainRound) {
    JourneyGame game;
    game.Begin("Back(200)", 170, "Skins(10, 12)");
    game.Run("train:ChangeState(State.Astern)");
    game.DriveUntil(TrainState::Back);
    EXPECT_EQ(game.Calls(), "Backing() Back() ");
    // Positions on a `Back` segment count down in the direction of travel, so the route starts at
    // 200, where the last coach ends up.
    EXPECT_NEAR(game.player().LastTrain->Position(), 200, 0.5);

    game.Run("train:Drive(12)");
    game.DriveUntil(TrainState::Running);
    // Reaching 6 at about 6 per second squared takes 36 / 12 = 3 units, hence 197.
    EXPECT_NEAR(game.player().LastTrain->Position(), 197, 0.5);
}

TEST(TrainStates, AReversingTrainThatIsSetRunningGoesForwards) {
    JourneyGame game;
    game.Begin("Seg(200)", 100);
    game.Run("train:ChangeState(State.Astern)");
    game.app.Frames(30);
    game.Run("train:ChangeBasicState(State.Running, 0, 100, 12, 12)");
    // One second at 6, half the script's 12, takes the distance left from 100 to 94. A train still
    // in reverse would have more than 100.
    game.app.Frames(60);
    EXPECT_NEAR(game.player().RemainDistance(), 94, 0.5);
}

TEST(TrainStates, ARushWaitsForItsDelayThenReportsItsTimeInEveryStep) {
    JourneyGame game;
    game.config().rushDelay = 0.04;
    game.ShowMap();
    game.Begin("Seg(300)", 290);
    game.Run("train:ChangeBasicState(State.Running, 0, 290, 10, 10) train:Rush(0, 100, 0.25, true, 56)");
    // The delay has not run out after three steps, so the speed is still the 5 it started with.
    game.Steps(3);
    EXPECT_EQ(game.player().CurrSpeed(), 5);
    game.Steps(1);
    EXPECT_FLOAT_EQ(game.player().CurrSpeed(), 5.2004f) << "twice the usual rate";
    EXPECT_EQ(game.Calls(), "RushEnter() SetRushEffectState(true) RushDelayComplete() Rush(0.25,0.25) ");
    EXPECT_EQ(game.Text("train.TrainCtrl.StateCtrl:GetData('rushTime')"), "0.25");

    game.HideMap();
    // With the map hidden the rush still reports its time, while the effect is switched on again
    // only when the map returns.
    game.Steps(1);
    game.ShowMap();
    game.Steps(1);
    EXPECT_EQ(game.Calls(), "Rush(0.125,0.25) Rush(0.125,0.25) SetRushEffectState(true) ") << "back on the map";

    game.Run("train:SetTargetSpeed(2) on.RushLeave = function() train:SetTargetSpeed(4) end");
    game.DriveUntil(TrainState::ReduceSpeed);
    EXPECT_THAT(game.Calls(), testing::EndsWith("Rush(0,0.25) RushLeave() SetRushEffectState(false) "));
    EXPECT_FALSE(game.journey().GoSpeedEffect->IsActiveSelf());
    game.DriveUntil(TrainState::Running);
    // The callback's target of 4 replaces the 2 set before it, and 4 is 2 in CurrSpeed().
    EXPECT_EQ(game.player().CurrSpeed(), 2);
}

TEST(TrainStates, AStatesSoundLastsAsLongAsTheStateAndCanBeSilencedOnce) {
    JourneyGame game;
    for (const char* column : {"soundDrive", "soundStop"})
        game.config().SetValue(column, Convert<FactoryOrder>::Box(FactoryOrder(30000001)));
    const auto playing = [&] {
        game.app.Frames(2);
        return CBus::Instance().GetFactory("SoundFactory")->productList().count;
    };
    game.Begin("Seg(300)", 290);
    game.Run("train:Drive(2)");
    game.app.Frames(100);
    EXPECT_EQ(playing(), 1) << "it loops, and `Running` has replaced that of `AddSpeed`";
    game.Run("train:SetData({IsNotPlayMusic = true}) train:ChangeState(State.Stop)");
    EXPECT_EQ(playing(), 0);
    // The flag silenced one change only. The second argument enters a state the train is already
    // in, which starts the sound this time.
    game.player().StateCtrl.ChangeState(TrainState::Stop, true);
    EXPECT_EQ(playing(), 1);
    game.app.Frames(70);
    EXPECT_EQ(playing(), 0) << "the stop sound plays once";
}

}  // namespace
}  // namespace rail::train
