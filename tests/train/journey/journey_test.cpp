/*
 * Checks a journey as a whole: speed conversion, timing, recovery from bad set-up, clean-up, the
 * camera and picture effects of a rush, and survival under random script calls. Commands mostly go
 * in through Lua, as from the game's scripts, and the results are read from the journey, its train
 * or the camera. Tests that look at the camera call ShowMap before Begin, because that builds the
 * camera rig and makes Begin create the visible parts too.
 */
#include <gmock/gmock.h>

#include "engine/platform/player_prefs.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "resources/effects/vj_uber.h"
#include "tests/damage.h"
#include "tests/train/journey_game.h"

namespace rail::train {
namespace {

using testing::HasSubstr;

TEST(Journey, SpeedsFromScriptsAreDividedByTheRatioExceptSetSpeed) {
    JourneyGame game;
    game.Begin("Seg(300)", 250);
    // With speedRatio=2 the 10 given to Drive becomes 5, while the 10 given to SetSpeed is kept as
    // it is.
    game.Run("train:Drive(10) train:SetSpeed(10)");
    EXPECT_EQ(game.Text("train.TargetSpeed .. ' ' .. train.CurrSpeed"), "5.0 10.0");
    // The handler answers with the kind it was asked about, so the differing results show that
    // gaining and losing speed are asked for separately.
    game.Run(
        "on.GetTrainAcceleratedSpeedChange = function(kind) return kind end train:UpdateTrainAcceleratedSpeed(true)");
    EXPECT_EQ(game.journey().SpeedAdd(), 7);
    EXPECT_EQ(game.journey().SpeedReduce(), 8);

    game.Run("train:SetTargetSpeed(8)");
    EXPECT_EQ(game.player().TargetSpeed, 4);
    // A stopping train has to keep its target of 0, or a late script call would set it going
    // again.
    game.Run("train:ChangeState(State.Stopping) train:SetTargetSpeed(8)");
    EXPECT_EQ(game.player().TargetSpeed, 0);
}

TEST(Journey, TheTrainMovesOnlyAsFastAsTheStepsRun) {
    JourneyGame game;
    game.Begin("Seg(300)", 300);
    // The speed of 24 is 12 inside, so 60 frames cover 12 units, and 36 at three times the
    // processing speed.
    game.Run("train:ChangeBasicState(State.Running, 0, 300, 24, 24)");
    const auto runASecond = [&] {
        const float from = game.player().FirstTrain->Position();
        game.app.Frames(60);
        return game.player().FirstTrain->Position() - from;
    };
    EXPECT_NEAR(runASecond(), 12, 0.01);
    GameSetting::Instance().processSpeed = 3;
    EXPECT_NEAR(runASecond(), 36, 0.01);
    OEF::Instance().SetSysPause(true);
    EXPECT_EQ(runASecond(), 0);
    OEF::Instance().SetSysPause(false);
    // This setting and the pause belong to shared instances, not to the fixture, so they are put
    // back for the tests that follow.
    GameSetting::Instance().processSpeed = 1;
}

TEST(Journey, TheStoredPreferenceShowsTestTrains) {
    JourneyGame game;
    for (const char* stored : {"0", "1"}) {
        engine::PlayerPrefs::Get().SetString("displayTrain", stored);
        EXPECT_EQ(game.Text("train.IsTestDisplay"), *stored == '1' ? "True" : "False");
    }
}

TEST(Journey, ABadSetUpIsLoggedAndTheNextJourneyWorks) {
    struct Case {
        const char *arguments, *error;
    };
    constexpr Case cases[] = {
        {"Skins(10), {}, {Seg(55)}, 0, 20", "没有资源S55"},
        {"Skins(11), {}, {Seg(100)}, 0, 20", "70500011"},
        {"Skins(10), {}, {}, 0, 20", "a route of 0 segments has no segment 0"},
        {"Skins(10), {}, {Seg(100)}, -1, 20", "has no segment -1"},
        {"Skins(10), {}, nil, 0, 20", "the route: expected a table"},
        {"Skins(10), {}, {5}, 0, 20", "a segment of the route: expected a table"},
        {"Skins(10), {}, {Seg(100, {events = 'none'})}, 0, 20", "events"},
        {"Skins(10), {}, {Seg(100)}, 0, 0 / 0", "must be finite"},
        {"Skins(10), {u_bid = 'u', id = 'ram'}, {Seg(100)}, 0, 20", "ram"},
    };
    JourneyGame game;
    game.ShowMap();
    // All cases share one game on purpose. After each failed set-up a normal journey starts at 80,
    // has to reach its stop at 99 and may log nothing, which shows that the failure left no
    // half-built state behind.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.arguments);
        game.Run(Format("train:InitBasicEnv({0})", c.arguments));
        game.app.Frames(2);
        EXPECT_THAT(game.TakeErrors(), HasSubstr(c.error));

        game.Begin("Seg(100)", 20);
        game.Run("train:Drive(20)");
        game.DriveUntil(TrainState::Arrive);
        EXPECT_EQ(game.Positions(game.player()), "99");
        game.Run("train:TravelOver()");
        EXPECT_EQ(game.TakeErrors(), "");
    }
}

TEST(Journey, LeavesNoObjectBehindAndGivesTheMapItsCameraBack) {
    JourneyGame game;
    game.ShowMap();
    const auto countObjects = [&] {
        // Frames run first so that objects waiting for destruction are gone before the count,
        // which includes inactive ones.
        game.app.Frames(2);
        return engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include).size();
    };
    const auto travel = [&] {
        // Uses the player's train, a trailer, a display train, a light and events together, so
        // that each has something to clean up. The box at 190 stands at x = 110, close to the head
        // at 100, and the 70 frames below give it time to load.
        game.Begin("Seg(300, {events = {At(E.plain, 30)}, box_events = {At(E.box, 190)}})", 200, "Skins(10, 12)");
        game.Run("train:InitBasicTrailerTrain(Skins(10), 0, 5, 5, 5, 30) train:SetHuoOutSideCheLeight(true, 0)");
        game.Run("train:NextPlayerDisplayTrainEnv({{skinIds = Skins(14)}}, 1) train:InitAllSkin() train:Drive(10)");
        game.app.Frames(70);
        EXPECT_TRUE(game.journey().TranCamera->IsChildOf(game.player().FirstTrain->GetTransform()));
        EXPECT_NE(game.player().GetLight(), nullptr);
        game.Run("train:TravelOver()");
    };
    travel();
    // The baseline is taken after one journey, so objects that are created once and then kept do
    // not count as leaks.
    const std::size_t afterOne = countObjects();
    for (int i = 0; i < 3; ++i) travel();
    EXPECT_EQ(countObjects(), afterOne);
    EXPECT_EQ(&game.journey().TranCamera->Owner().GetScene(), &engine::SceneManager::Get().ActiveScene());
    EXPECT_EQ(game.Text("train.RemainDistance .. ' ' .. tostring(train.IsRunning)"), "-1.0 false");
}

TEST(Journey, ScriptsMayShowTheSpeedLinesButSwitchingOffAlwaysReachesTheScene) {
    JourneyGame game;
    game.ShowMap();
    InternalTrainManager& journey = game.journey();
    // Returning true tells the journey that the script shows the effect itself, so switching on
    // leaves the scene's objects alone. Clearing the handler later brings back the default answer,
    // false.
    game.Run("on.SetSpeedEffect = function() return true end");
    journey.SetSpeedEffect(false);
    journey.SetSpeedEffect(true);
    EXPECT_FALSE(journey.GoSpeedEffect->IsActiveSelf());
    EXPECT_TRUE(journey.GoSpeedHide->IsActiveSelf());
    game.Run("on.SetSpeedEffect = nil");
    journey.SetSpeedEffect(true);
    EXPECT_TRUE(journey.GoSpeedEffect->IsActiveSelf());
    EXPECT_FALSE(journey.GoSpeedHide->IsActiveSelf());
}

TEST(RushView, SwitchingToARushCameraJumpsToTheWideViewOnlyOnce) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300)", 290);
    game.Run("train.InternalTrainManager:Rush(0, 20, 5, false, 45)");
    game.Steps(3);
    engine::Camera& camera = *game.journey().rushView.MainCamera;
    EXPECT_EQ(camera.fieldOfView, 45);

    auto& panels = CBus::Instance().Get<ui::UIManager>();
    // The first switch after a rush goes to cam_ViewMasterDistance, 60. The second must leave the
    // 50 set by hand, so the jump happens once per rush and not on each call.
    panels.SetCamera({}, {}, {}, 0, "");
    EXPECT_EQ(camera.fieldOfView, 60);
    camera.fieldOfView = 50;
    panels.SetCamera({}, {}, {}, 0, "");
    EXPECT_EQ(camera.fieldOfView, 50);
    // The configured camera list has a single entry, so index 1 is out of range.
    EXPECT_THROW(panels.SetCamera({}, {}, {}, 1, ""), OutOfRangeException);
}

TEST(RushView, SlowingDownBeforeTheFirstRushLeavesTheCameraAlone) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300)", 290);
    engine::Camera& camera = *game.journey().rushView.MainCamera;
    camera.fieldOfView = 50;
    // Slowing down with no rush before it must not arm the jump to the wide view, so the 50 set
    // above has to survive the camera switch.
    game.Run("train:ChangeBasicState(State.ReduceSpeed, 0, 290, 24, 12)");
    CBus::Instance().Get<ui::UIManager>().SetCamera({}, {}, {}, 0, "");
    EXPECT_EQ(camera.fieldOfView, 50);
}

TEST(RushView, AJourneyThatEndsInARushStraightensThePicture) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300)", 290);
    game.Run("train:Rush(0, 20, 5, true, 45)");
    game.Steps(20);
    const RushView& view = game.journey().rushView;
    EXPECT_TRUE(view.PostProcessVol->isEnableLD);
    EXPECT_NE(view.MainCamera->fieldOfView, 45);
    // Ending halfway through the ramp has to switch the distortion off and return the field of
    // view to the rush's own 45, as no later step will finish the job.
    game.Run("train:TravelOver()");
    EXPECT_FALSE(view.PostProcessVol->isEnableLD);
    EXPECT_EQ(view.MainCamera->fieldOfView, 45);
}

TEST(RushView, RampsToTheConfiguredLookAndComesBackToRestExactly) {
    JourneyGame game;
    game.ShowMap();
    game.config().viewField1 = 70, game.config().viewFieldTime1 = 0.5, game.config().viewField2 = 65;
    RushView& view = game.journey().rushView;
    const VJUBer& effects = *view.PostProcessVol;
    // Sets the view's state by hand and calls the ramp directly, so the step count is exact and no
    // journey interferes.
    view._isRushView = true;
    view._fieldViewBase = 60;
    view.StartRampIn();
    // Going from 60 to 70 in half a second is 20 a second, so three steps of 1/60 add 1.
    for (int i = 0; i < 3; ++i) view.SetPostProcessVolume();
    EXPECT_FLOAT_EQ(view.MainCamera->fieldOfView, 61);
    EXPECT_FLOAT_EQ(effects.ld_intensity, 10);
    for (int i = 0; i < 80; ++i) view.SetPostProcessVolume();
    EXPECT_FALSE(view.isSpeed);
    EXPECT_EQ(effects.ld_intensity, -70);
    EXPECT_NEAR(effects.ca_intensity, 1, 0.02);

    view.StartRampOut();
    // Thirty steps undo half of the -70. The next 32 go slightly past the end, where the values
    // must be exactly those at rest and not merely close.
    for (int i = 0; i < 30; ++i) view.ResertPostProcessVolume();
    EXPECT_NEAR(effects.ld_intensity, -35, 0.01);
    for (int i = 0; i < 32; ++i) view.ResertPostProcessVolume();
    EXPECT_FALSE(view.isReduce || effects.isEnableLD);
    EXPECT_EQ(view.MainCamera->fieldOfView, 60);
    EXPECT_FLOAT_EQ(effects.ca_intensity, 0.08f);
}

// Random commands, between frames and from inside every call into Lua. They may throw, but not crash or wedge the
// train.
TEST(JourneyFuzz, ScriptsMayCallBackFromAnywhere) {
    JourneyGame game;
    game.ShowMap();
    game.Run(Format("math.randomseed({0})", Damage::Seed()));
    // Setting calls to nil stops the recording, which would otherwise grow without end. Misbehave
    // runs a random command one time in three, and pcall swallows what it throws. It hangs on the
    // lookup in `on`, so a recorded call whose handler is not set there can re-enter the train,
    // and such commands can nest. The automatic pickup is set directly on the table and so
    // bypasses that lookup. isWild comes last, so nothing fires during this set-up.
    game.Run(R"(
        calls = nil
        local R = math.random
        local function Events() return {events = {At(E.animated, 80), At(E.barrier, 50), At(E.plain, 20)},
            needleEvents = {At(E.needle, 60)}, box_events = {At(E.box, 70), At(E.box, 68)}} end
        local commands = {
            function() train:InitBasicEnv(Skins(10, R(2) * 2 + 10), {}, {Seg(100, Events()), Back(100, Events())}, R(0, 1), R(90)) end,
            function() train:ChangeBasicState(R(0, 14), R(0, 2), R(100), R(60), R(60)) end,
            function() train:ChangeState(R(0, 15), Misbehave) end,
            function() train:ChangeStrikeState(R(0, 7)) end,
            function() train:ChangeDisplayState(R(0, 5)) end,
            function() train:NextPlayerDisplayTrainEnv({{skinIds = Skins(10)}, {skinIds = Skins(12, 14), targetSpeed = 90}}, R(2)) end,
            function() train:InitBasicTrailerTrain(Skins(10), 0, 30, 30, 30, R(60)) end,
            function() train:Drive(R(120)) end,
            function() train:Rush(0, R(120), 0.2, true, 56) end,
            function() train:DeleteBoxByIndex(R(0, 1)) end,
        }
        for name in ("TravelOver TravelReset InitAllSkin ClearAllSkin TrailerStart LevelEventFinish LevelEventNotFinish "
            .. "LevelEventMaybeFinish NeedleEventFinish"):gmatch("%w+") do
            table.insert(commands, function() train[name](train) end)
        end
        function Misbehave() if isWild and R(3) == 1 then pcall(commands[R(#commands)]) end end
        local questions = getmetatable(on).__index
        setmetatable(on, {__index = function(_, name)
            Misbehave()
            return questions[name]
        end})
        on.GetIsAutoPickGoods = function() return true end
        isWild = true)");
    // Long frames of 0.05 seconds cover 150 seconds of play.
    for (int frame = 0; frame < 3000; ++frame) {
        game.Run("Misbehave()");
        game.app.Frame(0.05);
    }

    // Wildness has to end before the train is stopped, or TravelOver itself could start something
    // new. Errors logged up to here are expected and dropped; those of the normal journey below
    // still count.
    game.Run("isWild = false train:TravelOver()");
    game.errors.clear();
    game.Begin("Seg(100), Seg(100)", 50, "Skins(10, 12)");
    game.Run("train:Drive(40)");
    game.DriveUntil(TrainState::Arrive);
    // The second coach stands its own span of 12 behind the head.
    EXPECT_EQ(game.Positions(game.player()), "99 87");
}

}  // namespace
}  // namespace rail::train
