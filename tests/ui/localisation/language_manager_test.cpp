#include "ui/localisation/language_manager.h"

#include <gtest/gtest.h>

#include "base/bytes/byte_writer.h"
#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"
#include "tests/damage.h"
#include "tests/packaged_key.h"

namespace rail::ui {
namespace {

class LanguageManagerTest : public testing::Test {
protected:
    ~LanguageManagerTest() override { CBus::Instance().Destroy(); }

    static void WriteCounted(ByteWriter& file, std::string_view text) {
        file.Write(static_cast<std::uint16_t>(text.size()));
        file.WriteText(text);
    }
    // One factory with one column and one string.
    static std::string Pack(std::string_view translation) {
        ByteWriter block;
        block.Write(std::int32_t{1});
        WriteCounted(block, "name");
        block.Write(std::int32_t{1});
        WriteCounted(block, "票");
        WriteCounted(block, translation);

        ByteWriter file;
        file.Write(std::uint8_t{1});
        WriteCounted(file, "built today");
        file.Write(std::int64_t{0});
        file.Write(std::int16_t{1});
        WriteCounted(file, "ItemFactory");
        file.Write(static_cast<std::int32_t>(block.Size()));
        file.WriteBytes(block.Bytes());
        return {reinterpret_cast<const char*>(file.Bytes().data()), file.Size()};
    }
    void Install(const std::string& language, std::string_view bytes) {
        GameSetting::Instance().isDownloadingFinish = true;
        FileTool::Write(
            HotfixSetting::Instance().localPatchPath_l.Str() + "Translate/" + language + "/Config/ConfigLanguage.bin",
            bytes);
    }
    String Ticket() { return manager->GetLanguagePack("ItemFactory", true)->GetText("name", "票"); }

    engine::HeadlessApp app;
    const PackagedKey withoutKey;  // the packs aren't signed
    std::unique_ptr<LanguageManager> manager = Make<LanguageManager>();
};

TEST_F(LanguageManagerTest, TextsFollowTheLoadedLanguage) {
    Install("en", Pack("ticket"));
    EXPECT_EQ(Ticket(), "票");
    for (const bool isLazy : {true, false}) {
        manager->LoadLanguage("en", false, isLazy);
        EXPECT_EQ(Ticket(), "ticket");
        EXPECT_EQ(manager->GetLanguagePack("BuffFactory", false), nullptr);
    }
    GameSetting::Instance().currentTextLanguage = "zh";
    manager->LoadLanguage("readPlayerPrefs", true, true);
    EXPECT_EQ(Ticket(), "票");
}

TEST_F(LanguageManagerTest, ScriptsCanTranslateWithAPack) {
    Install("en", Pack("ticket"));
    manager->LoadLanguage("en", false, true);
    engine::LuaEnvironment lua;
    lua.Global()->Set("languages", manager.get());
    EXPECT_EQ(lua.DoString("return languages:GetLanguagePack('ItemFactory', true):GetText('name', '票')")[0].Text(),
              "ticket");
    EXPECT_TRUE(lua.DoString("return languages:GetLanguagePack('BuffFactory', false)")[0].IsNull());
}

using LanguageManagerFuzz = LanguageManagerTest;

TEST_F(LanguageManagerFuzz, AFailedChangeKeepsTheOldLanguage) {
    Install("en", Pack("ticket"));
    manager->LoadLanguage("en", true, false);
    EXPECT_THROW(manager->LoadLanguage("fr", true, false), Exception);
    const std::string whole = Pack("billet");
    for (std::size_t size = 0; size < whole.size(); ++size) {
        Install("fr", whole.substr(0, size));
        EXPECT_THROW(manager->LoadLanguage("fr", true, false), Exception) << size;
    }
    Damage damage(whole);
    for (int i = 0; i < 1000; ++i) {
        Install("fr", damage.Next());
        try {
            manager->LoadLanguage("fr", true, false);
            manager->LoadLanguage("en", true, false);
        } catch (const Exception&) {
        }
        ASSERT_EQ(Ticket(), "ticket") << i;
    }
}

}  // namespace
}  // namespace rail::ui
