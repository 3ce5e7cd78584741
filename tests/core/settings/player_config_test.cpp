/*
 * Checks how graphics settings are chosen for a device, applied to the engine and stored per
 * player. A test sets the memory size, starts the sample game with a signed-in player, and lets
 * LoadPlayerConfig combine the device's preset with the stored text. Setters then change single
 * values, and the results are read from the settings object, the engine's globals and the
 * preference string.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/settings/game_setting.h"
#include "engine/lua/environment.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/render/quality_settings.h"
#include "engine/time/loop.h"
#include "tests/core/started_game.h"

namespace rail {
namespace {

// The player id becomes part of the preference key, which is why Stored reads "playerConfig1001".
constexpr std::string_view signedIn = "require('CommonTips') require('PlayerData') PlayerData.pid = '1001' return '1'";

// The sample table has presets for devices with up to 4 GB and up to 64 GB.
class GraphicsTest : public testing::Test {
protected:
    // The memory size must be in place before the configuration is loaded, since the preset is
    // chosen by it.
    void Start(int megabytes) {
        engine::SystemInfo::Get().systemMemorySize = megabytes;
        game.Start(signedIn);
        setting().LoadPlayerConfig();
    }
    static GameSetting& setting() { return GameSetting::Instance(); }
    static std::string Stored() { return engine::PlayerPrefs::Get().GetString("playerConfig1001", "nothing"); }

    StartedGame game;
};

TEST_F(GraphicsTest, DefaultsMatchTheDevice) {
    Start(4096);
    EXPECT_EQ(setting().currentVisualQuality, 2);
    EXPECT_EQ(engine::Screen::Get().resolution.height, 720);
    EXPECT_EQ(engine::Screen::Get().resolution.width, 1280);
    EXPECT_EQ(setting().currentVisualFarNum, 2400);
    EXPECT_EQ(engine::Loop::Get().targetFrameRate, 60);
    // Loading alone applies the defaults but writes nothing, so the player's key stays absent
    // until a setter is called.
    EXPECT_EQ(Stored(), "nothing") << "nobody has chosen yet";
}

TEST_F(GraphicsTest, AWeakDeviceCapsOnlyTheStoredLevel) {
    Start(4000);
    // Level 4 is asked for, but 3 is what the settings keep and write out. The same happens to the
    // far value below.
    setting().SetVisualQuality(4, false);
    EXPECT_EQ(setting().currentVisualQuality, 3);
    EXPECT_EQ(engine::Screen::Get().resolution.height, 1080);
    setting().SetFarValue(4, false);
    EXPECT_EQ(setting().currentVisualFar, 3);
    EXPECT_EQ(setting().currentVisualFarNum, 3000);
    EXPECT_EQ(Stored(),
              "version=1&fps=1&trainFps=1&visualQuality=3&shadowQuality=0&farValue=3&visualBloom=0&textureLimit=1&"
              "antiAliasing=0");
}

TEST_F(GraphicsTest, AnUnlistedDeviceUsesTheHighestPreset) {
    // More than the 64 GB of the last preset, so no entry matches: the chosen data is null, and
    // the index points to the last of the three entries.
    Start(100'000);
    EXPECT_EQ(setting().defaultQuality, 4);
    EXPECT_EQ(setting().defaultTextureQuality, 3);
    EXPECT_EQ(setting().currentVisualQuality, 4);
    EXPECT_EQ(setting().defaultIndex, 2);
    EXPECT_EQ(setting().chooseDefultData, nullptr);
}

TEST_F(GraphicsTest, TheSettingsPanelSeesWhatTheDeviceAllows) {
    Start(4096);
    // defaultIndex counts from 0 and Lua lists from 1, hence the + 1.
    const auto seen = CBus::Instance().luaEnv().DoString(
        "local s = Game.GameSetting.Instance "
        "local device = s.setEveryDefault[s.defaultIndex + 1] "
        "return #s.setEveryDefault .. ' entries, of this device: ' .. device.greyQualityMin .. ' up to ' .. "
        "s.chooseDefultData.memory .. ' GB'");
    EXPECT_EQ(seen.at(0).TextView(), "3 entries, of this device: 3 up to 4 GB");
}

TEST_F(GraphicsTest, ChoicesAreSavedAndRestored) {
    // Unknown keys such as "newer" are skipped, so text from another version can still be read.
    // The value 1 stands for 60 frames per second and 0 for 30; both pairs set the engine's frame
    // rate, so trainFps, which comes later, leaves it at 30.
    engine::PlayerPrefs::Get().SetString("playerConfig1001", "fps=1&trainFps=0&newer=9&visualBloom=1&antiAliasing=1");
    Start(4096);
    EXPECT_EQ(setting().currentVisualFPSNum, 60);
    EXPECT_EQ(setting().currentVisualTrainFPSNum, 30);
    EXPECT_EQ(engine::Loop::Get().targetFrameRate, 30) << "the later pair decides";
    EXPECT_EQ(setting().currentVisualBloom, 1);
    EXPECT_EQ(setting().currentAntiAliasing, 1);
    // A pair without "=", a value that is no number and an empty pair are each refused with an
    // exception.
    for (const char* damaged : {"fps", "fps=high", "fps=1&&"}) {
        engine::PlayerPrefs::Get().SetString("playerConfig1001", damaged);
        EXPECT_THROW(setting().LoadPlayerConfig(), FormatException) << damaged;
    }
}

TEST_F(GraphicsTest, AChoiceMadeBeforeTheFirstLoadKeepsTheDevicesOtherDefaults) {
    // Start of the fixture is not used here, because it would load the configuration before the
    // choice is made.
    engine::SystemInfo::Get().systemMemorySize = 4096;
    game.Start(signedIn);
    setting().SetVisualbloom(1, false);
    // The setter has to fetch the device's defaults first: quality and far value are 2, as in
    // DefaultsMatchTheDevice, and only the bloom differs.
    EXPECT_EQ(Stored(),
              "version=1&fps=1&trainFps=1&visualQuality=2&shadowQuality=0&farValue=2&visualBloom=1&textureLimit=1&"
              "antiAliasing=0");
}

TEST_F(GraphicsTest, TexturesAreCoarseOnlyInTheTrainWorldAndInBattles) {
    Start(4096);
    struct Case {
        const char *current, *active;
        int level, limit;
    };
    // A higher level gives a lower limit: in "Battle", level 0 gives 2 and level 3 gives 0. The
    // first case shows that the bus's scene name decides, not the active scene: "Home" gives 0
    // although the train map is active.
    constexpr Case cases[] = {
        {"Home", "TrainMap2", 0, 0}, {"Login", "Login", 0, 0},       {"TrainMap2", "TrainMap2", 0, 3},
        {"Battle", "Battle", 0, 2},  {"BattleMain", "Battle", 1, 1}, {"Battle", "Battle", 3, 0},
    };
    auto& scenes = engine::SceneManager::Get();
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.current << c.level);
        scenes.AddScene(c.active, [](engine::Scene&) {});
        scenes.LoadScene(c.active);
        // Set by hand after loading, so that it can differ from the active scene.
        CBus::Instance().currentScene = c.current;
        setting().SetTextureLimit(c.level, true);
        EXPECT_EQ(engine::QualitySettings::Get().textureMipmapLimit, c.limit);
    }
}

}  // namespace
}  // namespace rail
