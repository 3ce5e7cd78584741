/*
 * Plays one prepared battle inside the whole game and moves between the Battle and Login scenes
 * around it. The tests ask the bus for a scene, step the app until it is reached, and then step on
 * until the level manager reports the end. The battle's length in frames, and in one test the
 * state of its random stream, serve as a fingerprint for comparing two runs. Apart from the bundle
 * test, each test ends by checking that no fault was gathered on the way.
 */
#include "battle/scene/battle_main.h"

#include <gmock/gmock.h>

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/s_random.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "core/frame/oef.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/res_manager.h"
#include "tests/battle/battle_rows.h"
#include "tests/battle/thrown.h"
#include "tests/core/started_game.h"
#include "ui/panels/loading_manager.h"

namespace rail::battle {
namespace {

// The whole game, with a battle prepared as the scripts prepare one.
class BattleScene : public testing::Test, public StartedGame, public BattleRows {
protected:
    // Start has to come first, because the body reaches the managers through the bus that it
    // returns. The battle is merely stored in the replay manager here; it is fought once a test
    // changes to the Battle scene. With a crit chance of one half, the course of the fight depends
    // on the seed.
    BattleScene() : bus(Start("require('BattleFormula') require('CommonTips') require('PlayerData') return '1'")) {
        Reset();
        auto& replays = bus.Get<ReplayManager>();
        replays.InitBattle({.levelId = Level({Wave({Enemy("hp_SN=200")})}), .randomSeed = 3});
        replays.AddRole({.id = Hero("atk_SN=10 crit_SN=0.5 critDMG_SN=3 controllerId={0}", AttacksWith(Damage()))}, 1);
    }

    // Returns its length in frames, or -1 when it doesn't end.
    std::int32_t PlayBattle() {
        // The limit turns a battle that hangs into -1 instead of an endless test.
        for (int frame = 0; frame < 2000; ++frame) {
            app.Frames(1);
            if (Peers().levels->IsGameOver()) return Peers().control->GetBattleFrame();
        }
        return -1;
    }

    CBus& bus;
};

TEST_F(BattleScene, StartsWhenTheLoadingScreenIsGoneAndLeavesNothingBehind) {
    bus.ChangeScene("Battle");
    // Set before the scene is reached, so that the battle finds the loading screen up when it
    // arrives.
    bus.Get<ui::LoadingManager>().isLoading = true;
    ASSERT_TRUE(Reach("Battle"));
    // The scene is there and the system isn't paused, yet the wave stays at 0: it is the loading
    // screen that holds the fight back.
    app.Frames(137);
    EXPECT_TRUE(bus.IsInBattleScene());
    EXPECT_FALSE(OEF::Instance().IsSysPause());
    EXPECT_EQ(Peers().levels->currentEnemyWave(), 0);

    bus.Get<ui::LoadingManager>().isLoading = false;
    const std::int32_t frames = PlayBattle();
    EXPECT_GT(frames, 0);
    EXPECT_TRUE(Peers().replays->replay.isWin);
    // Read while the battle is still there, to be compared with the run from the replay below.
    const std::int64_t stream = SRandom::GetRandSeed(SRandom::RandomType::battle);
    const std::string replayInfo = Peers().replays->replay.Serialize();

    bus.ChangeScene("Login");
    ASSERT_TRUE(Reach("Login"));
    EXPECT_EQ(bus.FindManager("BattleControlManager"), nullptr);
    EXPECT_EQ(Peers().control, nullptr);

    // The second run has no loading screen to wait for, so it spends far fewer frames before the
    // fight. Its length and random stream must still equal the first run's, and the replay's
    // callback must come exactly once.
    int endings = 0;
    bus.Get<ReplayManager>().SetReplay(replayInfo, [&] { ++endings; });
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    EXPECT_EQ(PlayBattle(), frames);
    EXPECT_EQ(SRandom::GetRandSeed(SRandom::RandomType::battle), stream) << "the time spent loading must not matter";
    EXPECT_EQ(endings, 1);
    EXPECT_EQ(faults, "");
}

TEST_F(BattleScene, ALogoutWhileItLoadsLeavesItUnfought) {
    bus.ChangeScene("Battle");
    // Called before the app has stepped even once since the change of scene, so the battle hasn't
    // come up yet.
    bus.NewLogout();
    app.Frames(60);
    EXPECT_EQ(engine::SceneManager::Get().ActiveScene().name, "Login");
    EXPECT_EQ(faults, "");
}

// The running scene calls itself "BattleMain", while its bundle was opened for "Battle".
TEST_F(BattleScene, LeavingReleasesItsBundle) {
    auto& loader = dynamic_cast<ResLoaderBundle&>(*bus.Get<ResManager>().resloader());
    // The key is made from the name that the bundle was opened for, not from the name of the
    // running scene.
    const std::string key = ResManager::KeyOfScene("Battle");
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    app.Frames(2);
    // Without this difference between the two names the test would not cover its case.
    ASSERT_EQ(bus.currentScene, "BattleMain");
    EXPECT_THAT(loader.dump(true), testing::HasSubstr(key));

    bus.ChangeScene("Login");
    ASSERT_TRUE(Reach("Login"));
    EXPECT_THAT(loader.dump(true), testing::Not(testing::HasSubstr(key)));
}

TEST_F(BattleScene, RestartsInPlace) {
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    const std::int32_t frames = PlayBattle();
    // Puts an entry into the log after the end, so that the empty list further down proves that
    // the restart has dropped it.
    Peers().replays->AddOperationLogRefreshCards(frames, 1);

    // The scene asked for is the one already running, so its name can't tell the old battle from
    // the new one; the game-over state does.
    bus.ChangeScene("Battle");
    app.Frames(2);
    ASSERT_FALSE(Peers().levels->IsGameOver());
    EXPECT_EQ(PlayBattle(), frames);
    EXPECT_TRUE(Peers().replays->replay.operationLogList.empty());
    EXPECT_EQ(faults, "");
}

TEST_F(BattleScene, WithANegativePreloadStrategyAScriptStartsTheBattle) {
    // The field is static, so the usual value is kept and put back once the scene is up. Otherwise
    // later tests in the same process would wait for a script too.
    const std::int32_t usual = std::exchange(BattleMain::WIP_PRELOAD_STRATEGY, -1);
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    app.Frames(60);
    BattleMain::WIP_PRELOAD_STRATEGY = usual;
    ASSERT_EQ(Peers().levels->currentLevel, nullptr);

    bus.luaEnv().DoString("scene = Game.Engine.GameObject.FindAll(Game.BattleMain)[1] scene:Preload()");
    const auto start = [&] { bus.luaEnv().DoString("scene:GameStart()"); };
    // The first call takes the waiting battle, so the same call again has nothing to start and
    // must raise an error.
    start();
    EXPECT_THAT(Thrown(start), testing::HasSubstr("No battle is waiting"));
    EXPECT_GT(PlayBattle(), 0);
    EXPECT_EQ(faults, "");
}

TEST_F(BattleScene, AScriptMayLeaveFromTheFinishCallback) {
    // The change of scene is asked for from inside the battle's own ending, while its frame is
    // still being worked on.
    bus.Get<ReplayManager>().RegBattleFinishCallback([&](bool) { bus.ChangeScene("Login"); });
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    PlayBattle();
    EXPECT_TRUE(Reach("Login"));
    EXPECT_EQ(faults, "");
}

TEST_F(BattleScene, WhatAScriptMakesWhileItIsLeftEndsWithIt) {
    const int enemy = Enemy(), bullet = Row("BulletGrenade");
    bus.ChangeScene("Battle");
    ASSERT_TRUE(Reach("Battle"));
    app.Frames(60);
    bus.ChangeScene("Login");
    // Units and bullets are produced in every frame of the clearing, so some of them come after
    // the teardown has begun.
    while (bus.IsClearing) {
        bus.GetFactory("UnitFactory")->Produce(enemy);
        bus.GetFactory("BulletFactory")->Produce(bullet);
        app.Frames(1);
    }
    app.Frames(3);
    EXPECT_EQ(bus.GetFactory("UnitFactory")->ProductCount(), 0u);
    EXPECT_EQ(faults, "");
}

}  // namespace
}  // namespace rail::battle
