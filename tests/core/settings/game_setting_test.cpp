/*
 * Checks the settings object by itself, without a settings file: its defaults, and the values it
 * derives from the region, the stored preferences and the device. Some derived values are computed
 * once and then kept, others follow their source at each call, and the tests pin down which is
 * which. That is why the language test makes a new object for each region.
 */
#include "core/settings/game_setting.h"

#include <gtest/gtest.h>

#include "engine/platform/player_prefs.h"
#include "engine/platform/system_info.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

class GameSettingTest : public testing::Test {
protected:
    engine::HeadlessApp app;
    GameSetting setting;
};

TEST_F(GameSettingTest, StartsWithItsDefaults) {
    EXPECT_TRUE(setting.IsSplitPackage());
    EXPECT_TRUE(setting.IsGuideAsset());
    EXPECT_FALSE(setting.IsShowErrorDetail());
    EXPECT_EQ(setting.frameTime_SN, 167);
    EXPECT_EQ(setting.factoryDataType(), "bin");
    EXPECT_EQ(setting.areaColorRed.g, 0.3f);
    EXPECT_EQ(setting.persistentABList.size(), 26u);
    EXPECT_EQ(setting.persistentABList[0], "generate_guide/system.asset");
    EXPECT_EQ(setting.persistentABList[1], "system.asset");
    EXPECT_EQ(setting.softUnloadABDic.size(), 4u);
}

TEST_F(GameSettingTest, GuideAssetsFollowTheSplitPackageUntilTheyAreSet) {
    // While nobody has set the guide flag itself, it mirrors this one; an explicit value then
    // wins.
    setting.SetIsSplitPackage(false);
    EXPECT_FALSE(setting.IsGuideAsset());
    setting.SetIsGuideAsset(true);
    EXPECT_TRUE(setting.IsGuideAsset());
}

TEST_F(GameSettingTest, LanguagesFollowTheRegion) {
    struct Case {
        const char *region, *text, *voice;
        bool usesNoWordSpaces;
    };
    // An unknown region gets Chinese text with Japanese voices. English has Japanese voices too,
    // and is the one case here that needs non-breaking spaces off.
    constexpr Case cases[] = {
        {.region = "JP", .text = "jp", .voice = "jp", .usesNoWordSpaces = true},
        {.region = "CN", .text = "zh", .voice = "zh", .usesNoWordSpaces = true},
        {.region = "EN", .text = "en", .voice = "jp", .usesNoWordSpaces = false},
        {.region = "elsewhere", .text = "zh", .voice = "jp", .usesNoWordSpaces = true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.region);
        GameSetting fresh;
        fresh.fromRes = c.region;
        EXPECT_EQ(fresh.defaultLanguage(), c.text);
        EXPECT_EQ(fresh.defaultSVLanguage(), c.voice);
        EXPECT_EQ(fresh.isNonBreakingSpaceUsed(), c.usesNoWordSpaces);
        // The text language was fixed by the first question above, so a later change of region has
        // no effect on it.
        fresh.fromRes = "KR";
        EXPECT_EQ(fresh.defaultLanguage(), c.text) << "once asked for, it stays";
    }
}

TEST_F(GameSettingTest, TakesTheRegionsAddressUnlessOneIsSet) {
    setting.fromRes = "KR";
    // Entries are separated by "|", and just the first "=" of an entry ends the region's name: the
    // address itself contains "a=b" and must arrive whole.
    setting.mainIndexURLs = "JP=https://jp.example|KR=https://kr.example/index?a=b";
    EXPECT_EQ(setting.mainIndexURL(), "https://kr.example/index?a=b");
    setting.SetMainIndexURL("https://other.example");
    EXPECT_EQ(setting.mainIndexURL(), "https://other.example");
}

TEST_F(GameSettingTest, BuildModeIsDebugOnlyByTheStoredPreference) {
    // Of the two values tried, 1 means debug and 2 does not. The same object answers differently
    // after the change, so the preference is not cached.
    engine::PlayerPrefs::Get().SetInt("BuildMode", 2);
    EXPECT_EQ(setting.serverId(), "1001");
    engine::PlayerPrefs::Get().SetInt("BuildMode", 1);
    EXPECT_EQ(setting.serverId(), "101");
}

TEST_F(GameSettingTest, TruncatesTheDeviceIdOnce) {
    engine::SystemInfo::Get().deviceUniqueIdentifier = "0123456789abcdef0123456789abcdef01234567";
    // The first 16 of the 40 characters are kept. The result is remembered, so the new identifier
    // below is not seen.
    EXPECT_EQ(setting.RandomUID(), "0123456789abcdef");
    engine::SystemInfo::Get().deviceUniqueIdentifier = "another";
    EXPECT_EQ(setting.RandomUID(), "0123456789abcdef");
}

}  // namespace
}  // namespace rail
