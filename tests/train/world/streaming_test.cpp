/*
 * Plays the train map through MapGame and checks which chunk scenes are loaded while the camera,
 * the train or the current scene changes. Show enters a scene, LookFrom or Lua passed to Run
 * changes what is wanted, and Frames, Settle or Until lets time pass before the result is
 * compared. Problems collect in faults, so a test that provokes one matches its exact text or
 * clears it before going on. The long tests compare a census from before and after many
 * repetitions.
 */
#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "engine/time/clock.h"
#include "tests/train/map_game.h"
#include "train/environment/train_effect_manager.h"

namespace rail::train {
namespace {

// Takes the camera off the train and checks at once.
void LookFrom(float x, float z = 0, float yaw = 90) {
    engine::Transform& camera = MapGame::chunks().targetCam->GetTransform();
    camera.SetParent(nullptr);
    camera.SetPosition({x, 0, z});
    camera.SetEulerAngles({0, yaw, 0});
    MapGame::chunks().ThinkBurst();
}

TEST(MapCells, AreFoundByPositionAndByName) {
    const SliceSceneManager map;
    // Results are not mirrored around zero: 2999 lands in 1 but -2999 in -2. On the x axis, -750
    // still belongs to column 0 and -1000 already to -1.
    const struct {
        engine::Vector3 position;
        MapCell cell;
    } cases[] = {{{-1000, 0, 500}, {-1, 0}},
                 {{-750, 0, 0}, {0, 0}},
                 {{2999, 0, -2999}, {1, -2}},
                 {{0, 0, -2000}, {0, -1}},
                 {{1500, 0, 0}, {1, 0}}};
    for (const auto& c : cases) EXPECT_EQ(map.GetGridIndex(c.position), c.cell) << &c - cases;
    // The id is 99 * 10000 + 102. Both numbers in a name are shifted by 100, so the cell is (99 -
    // 100, 102 - 100). A scene that is no chunk gives 0.
    EXPECT_EQ(map.Name2Sceneid("crunk99_102"), 990102);
    EXPECT_EQ(map.Sceneid2Pos(990102), (MapCell{-1, 2}));
    EXPECT_EQ(map.Name2Sceneid("TrainMap2"), 0);
}

TEST(ChunkStreaming, LoadsWhatIsAheadOneByOneAndKeepsWhatIsBehind) {
    MapGame game;
    game.Show("TrainMap");
    for (int x = 18; x <= 22; ++x) {
        for (int y = 18; y <= 22; ++y) game.AddChunk({x, y});
    }
    GameSetting::Instance().currentVisualFarNum = 3000;
    game.chunks().cameraMaxOffset = 0;
    LookFrom(30100, 30100);
    EXPECT_EQ(game.chunks().loadedScene, std::vector{SliceSceneManager::Pos2Sceneid(20, 20)});
    game.Until([&] {
        EXPECT_LE(game.chunks().loadingScene.size(), 2u);
        return game.chunks().loadMustScene.empty();
    });
    game.Settle();
    EXPECT_EQ(game.chunks().loadedScene.size(), 19u);
    LookFrom(30100, 30100, -90);
    game.Settle();
    // Main and TrainMap2 are the 2. All 25 chunks are present after the turn, so the 19 loaded
    // before it were kept.
    EXPECT_EQ(engine::SceneManager::Get().Scenes().size(), 2u + 25);
    EXPECT_EQ(game.faults, "");
}

TEST(ChunkStreaming, AChunkThatIsLeftWhileItLoadsDoesNotStallTheQueue) {
    MapGame game;
    game.Show("TrainMap");
    game.AddChunk({9, 0});
    LookFrom(14000);
    // No frame runs between the two looks, so the chunk at 14000 is given up while it is still
    // loading.
    LookFrom(3100);
    game.app.Frames(40);
    EXPECT_EQ(game.LoadedScenes(), "Main TrainMap2 crunk101_100 crunk102_100 crunk103_100");

    LookFrom(14000);
    game.Show("Home");
    EXPECT_EQ(game.LoadedScenes(), "Home Main");
    game.Show("TrainMap");
    EXPECT_EQ(game.LoadedScenes(), "Main TrainMap2 crunk100_100 crunk101_100");
    EXPECT_EQ(game.faults, "");
}

TEST(ChunkStreaming, AMissingChunkIsReportedOnceAndTheOthersLoad) {
    MapGame game;
    game.AddChunk({0, 1}, false);
    game.Show("TrainMap");
    EXPECT_TRUE(game.Said("crunk100_101"));
    game.faults.clear();
    game.app.Frames(300);
    EXPECT_EQ(game.LoadedScenes(), "Main TrainMap2 crunk100_100 crunk101_100");
    EXPECT_EQ(game.faults, "");
}

TEST(RoadEffects, ExistOnlyNearTheTrain) {
    MapGame game;
    game.Show("TrainMap");
    auto& effects = CBus::Instance().Get<TrainEffectManager>();
    int loads = 0;
    // Rain hangs 900 up and must still appear as the train passes: height doesn't count towards
    // nearness.
    const auto spill = effects.AddEffect("Train/Sky/Rain", "", {600, 900, 60}, 100, [&](auto*) { ++loads; });
    effects.AddEffect("Train/Sky/Nothing", "", {600, 0, 60}, 100, {});
    game.app.Frames(50);
    EXPECT_FALSE(spill->go);
    game.Run("train:Drive(1200)");
    // Waiting for it to appear comes first, because it is also absent before the train arrives.
    game.Until([&] { return spill->go != nullptr; });
    game.Until([&] { return !spill->go; });
    EXPECT_EQ(loads, 1);
    EXPECT_EQ(game.faults, "the train effect \"Train/Sky/Nothing\" has no template\n");
}

TEST(LongPlay, AHundredSwitchesBetweenMapAndHomeLeaveNothingOver) {
    MapGame game;
    const auto thereAndBack = [&] {
        game.Show("TrainMap");
        game.Run("bus:GetManager('TrainEnvirParamManager'):SetSpline(90500002)");
        game.Show("Home");
    };
    // One trip before the first census keeps what the game loads once and holds on to from
    // counting as a leftover.
    thereAndBack();
    const std::string before = game.Census();
    for (int i = 0; i < 100; ++i) thereAndBack();
    EXPECT_EQ(game.Census(), before);
    EXPECT_EQ(game.faults, "");
}

TEST(LongPlay, AnHourOnTheLineLeavesNothingOver) {
    MapGame game;
    game.Show("TrainMap");
    const auto shuttle = [&](int roundTrips) {
        game.BeginShuttle(roundTrips);
        game.Until([&] { return game.Run("return tostring(train.IsRunning)") == "false"; }, 0.25);
        game.Settle();
    };
    shuttle(1);
    const std::string before = game.Census();
    const double start = engine::Clock::Get().Time();
    shuttle(18);
    // Proves that the hour was really played: 18 round trips must average over 200 s of engine
    // time.
    EXPECT_GT(engine::Clock::Get().Time() - start, 3600);
    EXPECT_EQ(game.Census(), before);
    EXPECT_EQ(game.faults, "");
}

TEST(BadJourneys, AreReportedAndTheNextOneRunsOnTheMap) {
    MapGame game;
    game.Show("TrainMap");
    // An empty route, a stop named Nowhere, a coach id that is rejected, and route entries that
    // are no tables.
    for (const char* start : {"PlayerData.coaches, {}, {}, 0, 100",
                              "PlayerData.coaches, {}, {{name = 'Nowhere', isForward = true, length = 500}}, 0, 100",
                              "{70500009}, {}, Line.Route(), 0, 100", "PlayerData.coaches, {}, {1, 2}, 0, 100"}) {
        SCOPED_TRACE(start);
        game.Run(Format("train:TravelOver() train:InitBasicEnv({0})", start));
        EXPECT_NE(game.faults, "");
        game.Run("train:TravelOver()");
        game.app.Frames(130);
        // Cleared after the 130 frames, so late reports from the bad journey don't count against
        // the good one.
        game.faults.clear();
        game.Run(
            "train:InitBasicEnv(PlayerData.coaches, {}, Line.Route(), 2, 100) train:InitAllSkin() train:Drive(400)");
        game.Until([&] { return game.Run("return tostring(train.IsRunning)") == "false"; });
        game.Settle();
        EXPECT_EQ(game.LoadedScenes(), "Main TrainMap2 crunk102_100 crunk103_100");
        EXPECT_EQ(game.faults, "");
    }
}

}  // namespace
}  // namespace rail::train
