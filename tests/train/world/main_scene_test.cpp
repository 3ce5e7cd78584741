/*
 * Checks how inner scenes replace each other beside Main: delayed, repeated and overtaken
 * switches, a full change in the middle of a load, and the coach factory that takes the train
 * along. Each test starts its own MapGame, which begins in Station, asks MainManager or the
 * factory for scenes, and compares the loaded scenes, the callbacks and the recorded faults. Loads
 * take several frames, so some tests repeat one sequence with different numbers of frames between
 * two requests. The last two tests are about MainEntrance, with its monster and its camera.
 */
#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/input/gyroscope.h"
#include "engine/media/audio.h"
#include "resources/effects/scene_filters.h"
#include "tests/train/map_game.h"
#include "train/bodies/home_coach_factory_manager.h"
#include "train/bodies/home_train_manager.h"
#include "train/world/main_entrance.h"

namespace rail::train {
namespace {

using engine::GameObject;

TEST(InnerScenes, ADelayedSwitchStartsOnItsStepAndRefusesARepeat) {
    MapGame game;
    std::string story;
    game.main().SetTrainMode(false, "Home", 5, [&] { story += "first "; });
    // A request for the scene that is already awaited is refused with a fault, even though its
    // delay is shorter. The first keeps its five steps, and "second" never runs.
    game.main().SetTrainMode(false, "Home", 1, [&] { story += "second "; });
    EXPECT_EQ(game.faults, "重复加载Home\n");
    for (int step = 0; step < 4; ++step) game.app.Step();
    EXPECT_EQ(game.main().curSceneName, "Station");
    game.app.Step();
    // The name changes on the fifth step, when the switch starts; the scene itself is there only
    // after Reach.
    EXPECT_EQ(game.main().curSceneName, "Home");
    EXPECT_TRUE(game.Reach("Home"));

    // Upper and lower case don't matter, so this asks for the scene that is shown: nothing loads
    // and the callback isn't called.
    game.main().SetTrainMode(false, "HOME", 0, [&] { story += "third "; });
    game.app.Frames(10);
    game.main().SetTrainMode(true, "TrainMap", 5, {});
    // Asking for the shown scene still cancels the map, which was waiting for its five steps.
    game.main().SetTrainMode(false, "Home", 0, [&] { story += "fourth "; });
    game.app.Frames(10);
    EXPECT_EQ(game.LoadedScenes(), "Home Main") << "the last request counts";
    // Station arrives after two requests whose callbacks never ran. Neither may be called for it.
    game.main().DelayLoading("Station", 0, true);
    EXPECT_TRUE(game.Reach("Station"));
    EXPECT_EQ(story, "first ") << "a scene that is shown doesn't load, and its callbacks aren't another's";
}

TEST(InnerScenes, TheCallbackOfADelayedSwitchWaitsForItsOwnScene) {
    MapGame game;
    String shown;
    game.main().SetTrainMode(false, "Home", 0, {});
    game.main().SetTrainMode(false, "Station", 60, [&] { shown = game.main().curSceneName; });
    game.app.Frames(50);
    EXPECT_EQ(game.LoadedScenes(), "Home Main");
    // Home has arrived by now, but the callback belongs to Station, which is still waiting. A
    // String that was never set equals nullptr.
    EXPECT_EQ(shown, nullptr);
    game.Reach("Station");
    EXPECT_EQ(shown, "Station");
}

TEST(InnerScenes, OneThatArrivesDuringAFullChangeDoesNotStart) {
    MapGame game;
    // Between 0 and 11 frames pass before the full change, so that it meets the load of Home at
    // different stages.
    for (int framesBetween = 0; framesBetween < 12; ++framesBetween) {
        SCOPED_TRACE(framesBetween);
        game.main().SetTrainMode(false, "Home", 0, {});
        game.app.Frames(framesBetween);
        CBus::Instance().ChangeScene("Login");
        game.Reach("Login");
        // A scene that arrives late would show up within these frames.
        game.app.Frames(30);
        EXPECT_EQ(game.LoadedScenes(), "Login");
        EXPECT_EQ(CBus::Instance().currentScene, "Login");
        CBus::Instance().ChangeScene("Main");
        // The main panel shows Station again, so the next round begins like the first.
        game.Reach("Station");
    }
}

TEST(InnerScenes, TheLastOfSeveralQuickSwitchesWins) {
    MapGame game;
    for (int framesBetween = 0; framesBetween < 12; ++framesBetween) {
        SCOPED_TRACE(framesBetween);
        // Asks for one scene, turns back after some frames, and returns what is loaded in the end.
        // The extra frames and Settle let leftovers of the abandoned switch arrive. IsInTrainMap
        // is added because the train must agree with the scenes.
        const auto turnBack = [&](const char* passing, const char* wanted) {
            game.main().SetTrainMode(true, passing, 0, {});
            game.app.Frames(framesBetween);
            game.Show(wanted);
            game.app.Frames(10);
            game.Settle();
            return game.LoadedScenes() + " " + game.Run("return tostring(train.IsInTrainMap)");
        };
        EXPECT_EQ(turnBack("TrainMap", "Home"), "Home Main false");
        // The other direction needs the map fully shown first; Home at the end of the round
        // restores the start for the next.
        game.Show("TrainMap");
        EXPECT_EQ(turnBack("Home", "TrainMap"), "Main TrainMap2 crunk100_100 crunk101_100 true");
        game.Show("Home");
    }
    EXPECT_EQ(game.faults, "");
}

TEST(InnerScenes, ScanLinesFadeInAndLeaveAfterTheLoad) {
    MapGame game;
    game.main().SetTrainViewFilter(0, true);
    const auto& lines = *GameObject::Find("UICamera")->GetComponent<VHSEffect>();
    game.app.Frames(5);
    EXPECT_TRUE(lines.IsEnabled() && lines.ScanPower == 1);
    game.Show("Home");
    // The lines are still fading when the scene is shown, so the load doesn't cut them off. They
    // are switched off once the fade is over.
    EXPECT_TRUE(lines.IsEnabled() && lines.ScanPower < 1);
    game.app.Frames(30);
    EXPECT_FALSE(lines.IsEnabled());
}

TEST(InnerScenes, TheMapListensAtItsCameraAndAFullChangeTakesItAlong) {
    MapGame game;
    // Kept as a reference, to see the same component go off with the map and on again after it has
    // gone.
    const auto& listener = CBus::Instance().mainGO->AddComponent<engine::AudioListener>();
    game.Show("TrainMap");
    EXPECT_EQ(game.LoadedScenes(), "Main TrainMap2 crunk100_100 crunk101_100");
    EXPECT_EQ(game.Run("return tostring(train.IsInTrainMap)"), "true");
    EXPECT_FALSE(CBus::Instance().mainGO->GetComponent<engine::AudioListener>()->IsEnabled());

    CBus::Instance().ChangeScene("Login");
    game.Reach("Login");
    game.app.Frames(3);
    EXPECT_EQ(game.LoadedScenes(), "Login");
    // The full change removes the inner scene without a switch, so its name and the train's map
    // flag must be cleared as well.
    EXPECT_EQ(game.main().curSceneName, "");
    EXPECT_EQ(game.Run("return tostring(train.IsInTrainMap)"), "false");
    EXPECT_TRUE(listener.IsEnabled());
    EXPECT_EQ(game.faults, "");
}

TEST(InnerScenes, TheUnstreamedMapLoadsWholeAndShowsEffectsAtOnce) {
    MapGame game;
    // TrainMap needs an entry in the settings as well as a scene to load; the sample has the
    // streamed TrainMap2 instead.
    SceneRenderSettingsData whole;
    whole.sceneName = "TrainMap";
    SceneRenderSettings::GetInstance()->SaveSettings(whole);
    engine::SceneManager::Get().AddScene("TrainMap", [](engine::Scene&) {});
    GameSetting::Instance().SetIsUseTrainMap2(false);
    game.Show("TrainMap");
    EXPECT_EQ(game.LoadedScenes(), "Main TrainMap");
    game.Run("train:GetHomeLinePollutePathObj('Train/Sky/Rain', 'MapEffect', 5000, 0, 0, 10)");
    // No frame has passed since the call, so the effect must have been made within it.
    EXPECT_NE(GameObject::Find("Rain(Clone)"), nullptr);
    game.Show("Home");
    EXPECT_EQ(game.faults, "");
}

// Registers an empty works scene under that name, with the FactoryTrain object as its content.
// Both the settings and the scene manager must know a scene before it can be loaded.
void AddFactoryScene(const char* name) {
    SceneRenderSettingsData settings;
    settings.sceneName = name;
    SceneRenderSettings::GetInstance()->SaveSettings(settings);
    engine::SceneManager::Get().AddScene(name, [](engine::Scene& scene) { GameObject::Create("FactoryTrain", scene); });
}

TEST(InnerScenes, TheCoachFactoryBorrowsTheTrainUntilItIsRecycled) {
    MapGame game;
    AddFactoryScene("Works");
    auto& train = CBus::Instance().Get<HomeTrainManager>();
    auto& factory = CBus::Instance().Get<HomeCoachFactoryManager>();
    train.LoadTrains({70500001}, 0, false);
    const engine::Transform& coach = train.trains[0]->view->GetTransform();

    int opened = 0;
    // Adds 100 so that a call from this abandoned visit can't be mistaken for one of the later
    // calls, which add 1.
    factory.Create("Works", [&] { opened += 100; });
    game.app.Frame();
    factory.Recycle();  // left while it loads
    // Two requests for the same works open it once, so the count is 1 and not 2.
    for (int i = 0; i < 2; ++i) factory.Create("Works", [&] { ++opened; });
    game.Reach("Works");
    factory.MoveTrain(-50, 10, 0.5f);
    const Ref<GameObject> sample = factory.GenerateTempSkin(70500002).view;
    // 40 frames are 0.67 s, more than the 0.5 s that the train takes to reach 10.
    game.app.Frames(40);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(coach.Position().x, 10);
    // Asking for the same skin again returns the existing sample.
    EXPECT_EQ(factory.GenerateTempSkin(70500002).view, sample);

    factory.Recycle();
    // Destroyed objects go at the end of a frame. The coach must be back under HomeTrain by then,
    // while the sample is gone and its Ref turns false.
    game.app.Frame();
    EXPECT_EQ(coach.Parent()->Owner().name, "HomeTrain");
    EXPECT_FALSE(sample);
    // Works is still loaded, so the callback runs within the call and no frame is needed.
    factory.Create("Works", [&] { ++opened; });
    EXPECT_EQ(opened, 2);
    EXPECT_EQ(game.faults, "");
}

TEST(InnerScenes, TheCoachFactoryOpensThoughThePlayerChangesTheirMind) {
    MapGame game;
    AddFactoryScene("Works");
    AddFactoryScene("Paint");
    auto& train = CBus::Instance().Get<HomeTrainManager>();
    auto& factory = CBus::Instance().Get<HomeCoachFactoryManager>();
    train.LoadTrains({70500001}, 0, false);
    // Each case leaves an earlier request in some state, and the loop below then asks for Works.
    // In the first, the switch home waits 30 steps: after 0 to 4 frames it is still pending and
    // must be dropped, after 40 it has already started.
    const struct {
        const char* name;
        std::function<void(int frames)> begin;
    } cases[] = {
        {"the way home is delayed",
         [&](int frames) {
             factory.Create("Works", {});
             game.Reach("Works");
             factory.Recycle();
             game.main().SetTrainMode(false, "Home", 30, {});
             game.app.Frames(frames);
         }},
        {"the home overtakes it",
         [&](int frames) {
             // There is no Recycle here; the switch home has to end the visit by itself.
             factory.Create("Works", {});
             game.app.Frames(frames);
             game.main().SetTrainMode(false, "Home", 0, {});
         }},
        {"another one is still loading",
         [&](int frames) {
             factory.Create("Paint", {});
             game.app.Frames(frames);
             factory.Recycle();
         }},
    };
    for (const auto& c : cases) {
        // Small numbers meet a load at its different stages, and 40 lets it finish.
        for (const int frames : {0, 1, 2, 3, 4, 40}) {
            SCOPED_TRACE(Format("{0}, {1} frames", c.name, frames));
            c.begin(frames);
            int opened = 0;
            factory.Create("Works", [&] { ++opened; });
            game.app.Frames(60);
            EXPECT_EQ(opened, 1);
            EXPECT_EQ(game.LoadedScenes(), "Main Works");
            // The coach would be destroyed with a scene that is unloaded around it, so its view is
            // tested before its scene is read.
            ASSERT_TRUE(train.trains[0]->view);
            EXPECT_EQ(train.trains[0]->view->GetScene().name, "Works");
            // Giving the train back and going home lets the next round start without Works.
            factory.Recycle();
            game.Show("Home");
        }
    }
    EXPECT_EQ(game.faults, "");
}

TEST(MainScene, TheMonsterCrossesOnceAndHides) {
    MapGame game;
    auto& scene = *GameObject::Find("Main")->GetComponent<MainEntrance>();
    scene.monster = GameObject::Create("Monster");
    scene.monsterTargetPos = {100, 0, 0};
    scene.monsterDurationTime = 10;
    // 20 frames of 0.25 s are 5 of the 10 s, so the monster is halfway to 100.
    game.app.Frames(20, 0.25);
    EXPECT_NEAR(scene.monster->GetTransform().Position().x, 50, 1);
    game.main().cameraTween = true;
    // 15 s have passed after these frames, more than the crossing takes, but the monster isn't
    // hidden while cameraTween is set. Once it is cleared, it goes within 5.25 s.
    game.app.Frames(40, 0.25);
    EXPECT_TRUE(scene.monster->IsActiveSelf());
    game.main().cameraTween = false;
    game.app.Frames(21, 0.25);
    EXPECT_FALSE(scene.monster->IsActiveSelf());
}

TEST(MainScene, TheCameraFollowsTheDeviceBetweenADeadZoneAndABound) {
    MapGame game;
    GameObject::Find("Main")->GetComponent<MainEntrance>()->isOpenGyro = true;
    engine::Gyroscope::Get().isEnabled = true;
    const engine::Transform& camera = game.main().cam->GetTransform();
    // A quarter of the turn counts; 2 degrees of that are the dead zone, and the bound is 5.
    const struct {
        float turn, yaw;
    } moves[] = {{0, 0}, {6, 0}, {20, 3}, {60, 5}, {56, 4}, {0, -5}};
    // The rows build on each other. 20 degrees give 5 - 2 = 3, and 60 would give 13 but stop at 5.
    // Turning back to 56 takes off a quarter of 4 and gives 4, so what went beyond the bound is
    // forgotten. From there to 0 would be 4 - 14 = -10, which stops at -5.
    for (const auto& move : moves) {
        engine::Gyroscope::Get().Report(engine::Quaternion::AngleAxis(-move.turn, engine::Vector3::forward) *
                                        engine::Quaternion::AngleAxis(90, engine::Vector3::up));
        game.app.Frame();
        // Euler angles run from 0 to 360, so -5 is read as 355; DeltaAngle turns it back.
        EXPECT_NEAR(engine::DeltaAngle(0, camera.LocalEulerAngles().y), move.yaw, 0.01) << move.turn;
    }
    // The entrance switches the gyroscope off when it is destroyed, although the test had switched
    // it on.
    GameObject::DestroyImmediate(GameObject::Find("Main"));
    EXPECT_FALSE(engine::Gyroscope::Get().isEnabled);
}

}  // namespace
}  // namespace rail::train
