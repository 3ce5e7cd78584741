/*
 * Runs a train that carries a coach weapon towards an event and checks when the strike is decided,
 * which state it takes and which script calls it makes, in order. RamGame first writes the
 * weapon's settings and the script globals, then starts a 200-unit route; after that a test moves
 * the head or drives on and reads CurrStrikeState and Calls. Reading Calls also empties the
 * record, so an expectation covers what happened since the last read.
 */
#include <gmock/gmock.h>

#include "data/framework/factory_base.h"
#include "engine/render/camera.h"
#include "resources/effects/vj_uber.h"
#include "tests/train/journey_game.h"

namespace rail::train {
namespace {

// The train runs at 10 outside units, 81 before the end; the event, with 20 hit points on this line, stands at 30.
class RamGame : public JourneyGame {
public:
    // The script argument runs after the defaults and before Begin, so an override such as
    // durability = 11 holds when the route is set up. The on functions read the globals when they
    // are called, which lets a test change power later. Format turns doubled braces into single
    // ones: "barrier" gives Seg(200, {events = {At(E.barrier, 30)}}).
    RamGame(std::string_view event, std::string_view script) {
        CABase& ram = *CBus::Instance().GetFactory("HomeWeaponFactory")->GetCA(83100001);
        ram.SetValue("configWinPercent", 0.2);
        ram.SetValue("configNumMax", 1.0);
        ram.SetValue("configNumPer", 1.0);
        Run(R"(ram, power, durability = {u_bid = "u1", id = "83100001"}, 15, 12
               records.HomeLineFactory = {eventHpRatio = 2}
               on.GetIndexCoachWeapon = function() return {83100001} end
               on.GetStrikePower = function() return power end
               on.GetCurrentDurable = function() return durability end)");
        Run(script);
        ShowMap();
        Begin(Format("Seg(200, {{events = {{At(E.{0}, 30)}}}})", event), 81);
        Run("train:ChangeBasicState(State.Running, 0, 81, 10, 10)");
    }
};

TEST(Ram, DecidesWhenTheEventComesIntoRange) {
    struct Case {
        const char *event, *script;
        StrikeState decision;
        const char* call;
    };
    // Every row but the last keeps the barrier and changes at most one value. A durability of 12
    // passes and 11 fails, a power of 15 passes and 5 fails, and the two failures have different
    // tips.
    constexpr Case cases[] = {
        {"barrier", "", StrikeState::Ready, "StrikeReadyStep1(82800004,9) "},
        {"barrier", "durability = 11", StrikeState::Fail, "OpenStrikeTip(80601502,nil,true) "},
        {"barrier", "power = 5", StrikeState::Fail, "OpenStrikeTip(80601983,nil,true) "},
        {"barrier", "ram.u_bid = ''", StrikeState::NoHave, "OpenStrikeTip(80601501,nil,false) "},
        {"tree", "", StrikeState::NoUse, "StrikeFail(82800005,false) "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.call);
        RamGame game(c.event, c.script);
        // The start leaves 81 - 30 = 51 units to the event and nothing is decided yet.
        // PutHeadAt(121) leaves 200 - 121 = 79 of the segment, so 49 to the event, and the
        // decision falls.
        game.Steps(1);
        EXPECT_EQ(game.Calls(), "");
        game.PutHeadAt(121);
        game.Steps(2);
        EXPECT_EQ(game.journey().CurrStrikeState(), c.decision);
        EXPECT_EQ(game.Calls(), "TrainStrikeDisTrigger(" + game.Text(Format("E.{0}", c.event)) + ") " + c.call);
    }
}

TEST(Ram, OneThatWasTakenOffTheCoachNoLongerRams) {
    RamGame game("barrier", "");
    game.Run("train.TrainCtrl.FirstTrain.Skin:RemoveWeapon(0)");
    game.PutHeadAt(121);
    game.Steps(1);
    EXPECT_EQ(game.journey().CurrStrikeState(), StrikeState::NoHave);
}

TEST(Ram, HasItsNewPowerOnTheNextRoute) {
    RamGame game("barrier", "");
    game.Run("power = 99 train:TravelReset() train:InitBasicEnv(Skins(10), ram, {Seg(200)}, 0, 81)");
    EXPECT_EQ(game.Text("train.TrainCtrl.FirstTrain.Strike.Power"), "99");
}

TEST(Ram, TheSpeedOfARushDoesNotSpareTheTrain) {
    RamGame game("barrier", "power = 5");
    game.Run("train:SetRushSpeed(10) train:Rush(0, 20, 5, false, 56)");
    game.PutHeadAt(121);
    game.Steps(1);
    // Without the rush a power of 5 ends in tip 80601983. With it the durability tip comes
    // instead, though durability is still 12, which passes at speed 10.
    EXPECT_THAT(game.Calls(), testing::EndsWith("OpenStrikeTip(80601502,nil,true) ")) << "fast enough, but too worn";
}

TEST(Ram, PreparesInTimedStepsThenReportsOneImpactWithoutBraking) {
    // The handler runs in addition to the recording, so Step3 still shows in Calls, and it starts
    // the strike itself.
    RamGame game("barrier", "on.StrikeReadyStep3 = function() train:ChangeStrikeState(Strike.Start) end");
    game.DriveUntil([&] { return game.journey().CurrStrikeState() == StrikeState::Ready; });
    game.Calls();
    game.app.Frames(90);
    EXPECT_EQ(game.Calls(), "");
    game.DriveUntil([&] { return game.player().RemainDistance() < 25; });
    EXPECT_EQ(
        game.Calls(),
        "StrikeReadyStep2(82800004,9) StrikeReadyStep3(82800004,9) StrikeStart(82800004,9) Strike(7,82800004,10) ");
    game.Run("train:LevelEventFinish()");
    EXPECT_EQ(game.journey().CurrStrikeState(), StrikeState::None);
}

TEST(Ram, CanBeTriedWhileTheTrainBrakesForTheEvent) {
    RamGame game("barrier", "");
    game.DriveUntil(TrainState::Eventing);
    game.Steps(1);
    game.Run("train:ChangeStrikeState(Strike.Start)");
    game.DriveUntil([&] { return game.player().RemainDistance() < 25; });
    // The last number is below the 10 of an unbraked run because the strike began in Eventing,
    // when the train was already braking.
    EXPECT_THAT(game.Calls(), testing::EndsWith("StrikeStart(82800004,9) Strike(7,82800004,9.75) "));
}

TEST(Ram, BendsTheViewUntilTheAttemptIsOver) {
    RamGame game("barrier", "");
    const RushView& view = game.journey().rushView;
    game.Run("train:ChangeStrikeState(Strike.Start)");
    game.Steps(30);
    EXPECT_GT(view.PostProcessVol->ca_intensity, 0.5f);
    EXPECT_LT(view.MainCamera->fieldOfView, 56);
    game.Run("train:ChangeStrikeState(Strike.Finish)");
    game.Steps(70);
    EXPECT_FLOAT_EQ(view.PostProcessVol->ca_intensity, 0.08f);
    EXPECT_FALSE(view.PostProcessVol->isEnableLD);
    EXPECT_EQ(view.MainCamera->fieldOfView, 56) << "that of the camera, as there was no rush before";
}

TEST(Ram, OneThatAScriptCallsOffAtOnceLeavesTheTrainAlone) {
    // The change to Fail happens while the change to Start is still running, and must not be
    // overwritten when that one resumes.
    RamGame game("barrier", "on.StrikeStart = function() train:ChangeStrikeState(Strike.Fail) end");
    game.Run("train:ChangeStrikeState(Strike.Start)");
    EXPECT_EQ(game.journey().CurrStrikeState(), StrikeState::Fail);
    EXPECT_EQ(game.State(), TrainState::Running);
}

TEST(Ram, WithoutOneTwoTipsAreShownAndTheTrainStopsAtTheEvent) {
    RamGame game("barrier", "ram = nil");
    game.DriveUntil(TrainState::Event);
    EXPECT_THAT(game.Calls(), testing::StartsWith("TrainStrikeDisTrigger(82800004) OpenStrikeTip(80601501,nil,false) "
                                                  "OpenStrikeTip(80601977,nil,true) Eventing(82800004,3) "));
    game.Steps(1);
    EXPECT_EQ(game.journey().CurrStrikeState(), StrikeState::None);
}

}  // namespace
}  // namespace rail::train
