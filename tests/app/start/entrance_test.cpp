/*
 * Starts a complete game without a display and checks what the start leaves behind: the scene
 * reached, the registered managers, the frame and second callbacks, the screen settings and the
 * language. Except for the screen test, which drives an Entrance by itself, the tests make a
 * StartedGame, prepare the preferences or files they need and then call Start, passing a Lua main
 * script where its outcome matters. The results are read from shared objects such as CBus and
 * GameSetting, so they count only after Start has returned.
 */
#include "app/start/entrance.h"

#include <gtest/gtest.h>

#include "core/events/event_manager.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/lua/environment.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/screen.h"
#include "framework/utils/utils_devices.h"
#include "tests/core/started_game.h"
#include "ui/localisation/language_manager.h"

namespace rail {
namespace {

TEST(GameStart, ReachesTheLoginWithEverythingRegistered) {
    StartedGame game;
    game.Start("require('CommonTips') steps = 0 LuaUpdate = {Update = function() steps = steps + 1 end} return '1'");
    EXPECT_EQ(game.faults, "");
    CBus& bus = CBus::Instance();
    EXPECT_EQ(bus.currentScene, "Login");
    EXPECT_NE(bus.GetCA(99900012), nullptr);
    // The script counts its own LuaUpdate calls, so a positive number shows that the Lua loop runs
    // too, not just the main script.
    EXPECT_GT(bus.luaEnv().Global()->Get<int>("steps"), 0);
    EXPECT_TRUE(UtilsDevices::Enable()) << "error reports name the device, as the player agreed";
}

TEST(GameStart, QuitsIfTheMainScriptFails) {
    // The main script has to return the string '1'. No result, false and another string all end
    // the start with a logged error and without the login.
    for (const std::string_view main : {"", "return false", "return '2'"}) {
        StartedGame game;
        game.Start(main);
        EXPECT_TRUE(game.Said("Entrance::LUA虚拟机启动失败")) << main;
        EXPECT_NE(CBus::Instance().currentScene, "Login") << main;
        EXPECT_FALSE(game.Said("场景信息不存在")) << "the error screen is no further error";
    }
}

class SecondCounter : public Object {
public:
    // Stores the frame plus one, which makes the rhythm easy to check: calls in frames 60, 121 and
    // 182 are kept as 61, 122 and 183, multiples of 61.
    void OnSecond() { steps.push_back(CBus::Instance().currentFrame() + 1); }
    std::vector<int> steps;
};

TEST(GameStart, ASecondHasSixtyOneSteps) {
    StartedGame game;
    game.Start();
    SecondCounter counter;
    auto& events = CBus::Instance().Get<EventManager>();
    events.AddOnSecondEvent(counter, &SecondCounter::OnSecond);
    // Three intervals of 61 frames take 183, so 200 frames give at least three calls wherever the
    // count stood at the beginning.
    game.app.Frames(200);
    // The counter is declared after the game and dies before it, so its handler has to be removed
    // while both exist.
    events.RemoveOnSecondEvent(counter, &SecondCounter::OnSecond);
    ASSERT_GE(counter.steps.size(), 3u);
    EXPECT_EQ(counter.steps[0] % 61, 0);
    EXPECT_EQ(counter.steps[1] - counter.steps[0], 61);
    EXPECT_EQ(counter.steps[2] - counter.steps[1], 61);
}

TEST(GameStart, ScriptsHearEachFrame) {
    StartedGame game;
    game.Start(R"(
        frames = 0
        Game.EventDispatcher():addEventListener('enterFrame', function() frames = frames + 1 end)
        return '1')");
    const auto heard = [] { return CBus::Instance().luaEnv().Global()->Get<int>("frames"); };
    // Frames have already passed during the start, so only the difference counts.
    const int before = heard();
    game.app.Frames(5);
    EXPECT_EQ(heard() - before, 5);
}

TEST(GameStart, AReplacedEventManagerHasSecondsToo) {
    StartedGame game;
    CBus& bus = game.Start();
    bus.luaEnv().DoString("Game.CBus.Instance:RegManager('EventManager', Game.EventManager, 'None')");
    bus.ChangeScene("Main");  // frees the old one
    ASSERT_TRUE(game.Reach("Main"));
    SecondCounter counter;
    // Fetched after the scene change, because a reference taken earlier would point to the manager
    // which that change frees.
    auto& events = bus.Get<EventManager>();
    events.AddOnSecondEvent(counter, &SecondCounter::OnSecond);
    // More than the 61 frames of one second, so at least one call falls into them.
    game.app.Frames(70);
    events.RemoveOnSecondEvent(counter, &SecondCounter::OnSecond);
    EXPECT_FALSE(counter.steps.empty());
}

TEST(GameStart, SettingsFollowTheScreen) {
    const engine::HeadlessApp app;
    GameSetting& setting = GameSetting::Instance();
    Entrance entrance;
    struct Case {
        int width, height;
        float widthRate, scale, fieldOfView, size;
    };
    // The rows run in order on the same settings, and the last one depends on the row before it.
    // The numbers fit a reference screen of 1920 by 1080: 2400 by 1080 is 1.25 times as wide for
    // its height, and 1024 / 1920 gives the scale 0.5333. The width rate doesn't fall below 1 on
    // the 4:3 screen, where the same sum would give 0.75.
    constexpr Case cases[] = {
        {2400, 1080, 1.25f, 1, 32, 6},
        {1920, 1080, 1, 1, 32.059f, 6.011f},
        {1024, 768, 1, 0.5333f, 43.913f, 8.234f},
        {2400, 1080, 1.25f, 1, 43.913f, 8.234f},  // keeps the narrow screen's field of view
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.width);
        engine::Screen::Get().resolution = {.width = c.width, .height = c.height};
        entrance.Resize();
        EXPECT_EQ(setting.screenWidthRate, c.widthRate);
        EXPECT_NEAR(setting.scaleFactor, c.scale, 0.001);
        EXPECT_NEAR(setting.battleCameraFOV, c.fieldOfView, 0.001);
        EXPECT_NEAR(setting.battleCameraSize, c.size, 0.001);
    }
    // The width follows the last resize, although the field of view didn't go back.
    EXPECT_EQ(setting.screenWidthCurrent, 2400);
}

TEST(GameStart, ChosenLanguageAppliesOnlyWithAnInstalledPatch) {
    for (const bool isInstalled : {true, false}) {
        StartedGame game;
        engine::PlayerPrefs::Get().SetString("LanguageSVType", "jp");
        if (isInstalled) FileTool::Write(HotfixSetting::Instance().versionFilePath.Str(), "\n\n1.0.0");
        game.Start();
        EXPECT_EQ(GameSetting::Instance().currentSVLanguage, isInstalled ? "jp" : "zh");
        // Without a patch the stored choice isn't merely ignored but deleted, and the language is
        // zh.
        EXPECT_EQ(engine::PlayerPrefs::Get().HasKey("LanguageSVType"), isInstalled);
    }
}

TEST(GameStart, TheMainScriptMayChooseTheLanguage) {
    StartedGame game;
    const std::string file = "Translate/en/Config/ConfigLanguage.bin";
    FileTool::Write(game.packaged / file, FileTool::Read("content/patch/" + file).value());
    // The script sets the language before it returns, and the language manager must have loaded
    // that one by the end of the start.
    CBus& bus = game.Start("require('CommonTips') Game.GameSetting.Instance.currentTextLanguage = 'en' return '1'");
    EXPECT_EQ(bus.Get<ui::LanguageManager>().currentLoadedLanguage, "en");
}

}  // namespace
}  // namespace rail
