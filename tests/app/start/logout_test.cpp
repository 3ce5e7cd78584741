/*
 * Drives the ways out of a running game: a logout with or without deleting the stored account
 * data, a restore of the installation and a stop after a fatal error. The fixture starts a new
 * game for each test; the tests then act through its CBus and let frames pass until the expected
 * scene is active. Deleted data shows in PlayerPrefs, and the end of the game in the Loop.
 */
#include <gtest/gtest.h>

#include "core/files/hotfix_setting.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/lua/environment.h"
#include "engine/platform/player_prefs.h"
#include "engine/time/loop.h"
#include "framework/errors/utils_error_report.h"
#include "tests/core/started_game.h"
#include "train/world/main_manager.h"

namespace rail {
namespace {

using engine::PlayerPrefs;

class LogoutTest : public testing::Test {
protected:
    StartedGame game;
    // Must stay below game, since members are initialised in the order of their declaration.
    CBus& bus = game.Start();
};

TEST_F(LogoutTest, ClearsTheRequestedDataAndOpensTheLogin) {
    bus.ChangeScene("Main");
    ASSERT_TRUE(game.Reach("Main"));
    const auto store = [] {
        PlayerPrefs::Get().SetString("username", "ana");
        PlayerPrefs::Get().SetString("AccountList", "ana,ben");
    };
    // A value that is gone leaves its side of the bar blank: "|ana,ben" means no username but a
    // kept account list.
    const auto stored = [] {
        return PlayerPrefs::Get().GetString("username") + "|" + PlayerPrefs::Get().GetString("AccountList");
    };
    store();
    // With 0 only the username goes, with 1 the account list too, while NewLogout touches neither.
    bus.Logout(0);
    EXPECT_EQ(stored(), "|ana,ben");
    EXPECT_TRUE(game.Reach("Login"));
    EXPECT_EQ(bus.Get<LuaManager>().GetPid(), "");

    // A Ref turns null when its object dies, so loading the login again would show at the end of
    // the test.
    const Ref<engine::Scene> login = engine::SceneManager::Get().ActiveScene();
    store();
    bus.Logout(1);
    EXPECT_EQ(stored(), "|");
    store();
    bus.NewLogout();
    EXPECT_EQ(stored(), "ana|ana,ben");
    game.app.Frames(5);
    EXPECT_TRUE(login) << "the login scene isn't loaded again";
}

TEST_F(LogoutTest, WaitsForASceneThatIsLoading) {
    bus.ChangeScene("Main");
    // No frame passes after the request for the main scene, so the logout meets a change that is
    // still under way.
    bus.NewLogout();
    game.app.Frames(30);
    EXPECT_EQ(engine::SceneManager::Get().ActiveScene().name, "Login");

    // The login only leads on to the main scene.
    bus.ChangeScene("Main");
    ASSERT_TRUE(game.Reach("Main"));
    // The callback asks for the main scene once the login is there, so the logout below competes
    // with that next change and has to win.
    bus.ChangeScene("Login", [this] { bus.ChangeScene("Main"); });
    while (engine::SceneManager::Get().ActiveScene().name != "Login") game.app.Frames(1);
    bus.NewLogout();
    game.app.Frames(60);
    EXPECT_EQ(engine::SceneManager::Get().ActiveScene().name, "Login");
}

TEST_F(LogoutTest, CanComeWhileTheMainSceneLoadsItsInnerOne) {
    // Tries the logout after 0 to 5 frames, to meet the inner scene at different stages of its
    // loading.
    for (int frames = 0; frames < 6; ++frames) {
        bus.ChangeScene("Main");
        ASSERT_TRUE(game.Reach("Main"));
        bus.Get<train::MainManager>().SetTrainMode(false, "Home", 0, nullptr);
        game.app.Frames(frames);
        bus.NewLogout();
        ASSERT_TRUE(game.Reach("Login"));
        EXPECT_EQ(game.faults, "") << "after " << frames << " frames";
    }
}

TEST_F(LogoutTest, RestoreNeedsAnInstallation) {
    PlayerPrefs::Get().SetString("username", "ana");
    bus.Restore();
    EXPECT_TRUE(PlayerPrefs::Get().HasKey("username"));
    EXPECT_FALSE(engine::Loop::Get().IsQuitting());
    // An empty file will do: its presence counts as an installation, whatever it contains.
    FileTool::Write(HotfixSetting::Instance().versionFilePath.Str(), "");
    bus.Restore();
    EXPECT_FALSE(PlayerPrefs::Get().HasKey("username"));
    EXPECT_TRUE(engine::Loop::Get().IsQuitting());
}

TEST_F(LogoutTest, OnlyTheFirstFatalErrorIsShownAndNothingRunsAfterIt) {
    int steps = 0;
    // Added just before the error, with no frame in between. Reaching the error scene takes
    // frames, so a count of zero shows that the registered steps were stopped.
    OEF::Instance().Add(bus, {"Count", [&] { ++steps; }});
    CBus::ShowError("the bridge fell");
    EXPECT_TRUE(bus.errored());
    EXPECT_TRUE(game.Said("【FATAL_ERROR】{"));
    EXPECT_TRUE(game.Said(R"("desc": "Exception: the bridge fell")"));
    CBus::ShowError("so did the train");
    EXPECT_FALSE(game.Said(R"("desc": "Exception: so did)"));
    EXPECT_TRUE(game.Reach("Error"));
    EXPECT_EQ(steps, 0);
}

TEST_F(LogoutTest, WithoutTheErrorSceneThePlayerConfirmsAndTheGameEnds) {
    // Without the error scene, ShowError asks the player by a prompt, and confirming it quits the
    // loop.
    GameSetting::Instance().isOpenErrorScene = false;
    CBus::ShowError("the bridge fell");
    EXPECT_TRUE(engine::Loop::Get().IsQuitting()) << "the sample's prompt confirms at once";
    EXPECT_FALSE(UtilsErrorReport::ErrorExist());
}

}  // namespace
}  // namespace rail
