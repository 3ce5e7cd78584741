/*
 * Checks a settings asset that saves its values to a folder and loads them again, in seven formats
 * chosen by bit flags. Export, Import and Clear each take flags and a folder, and their effect is
 * seen in the values, the files and DataFilePath. Most tests write a file, then use Change and
 * IsChanged to see whether a later call replaced the values in memory. Later tests cover
 * timestamps, the binary layout, use by name from scripts, and the packaged instance.
 */
#include "framework/settings/sasset.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "base/registry/class.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "framework/settings/game_settings.h"

namespace rail {
namespace {

using engine::Files;
using O = SAssetOperateOptions;
using testing::Contains;
using testing::HasSubstr;

// Describes a format by its flag for clearing. The flags for import and export are the same bit
// moved up by 9 and 18, so the three groups must keep the same order. ExportJson, for example, is
// 524288, which is 2 << 18.
struct Form {
    const char* name;
    std::int32_t clear;
    const char* file;

    std::int32_t Import() const { return clear << 9; }
    std::int32_t Export() const { return clear << 18; }
};
// Six of the formats share GameSettings.data, so writing one of them replaces what another has
// left there.
constexpr Form forms[] = {
    {"json", O::ForceClearJson, "GameSettings.json"},        {"aes", O::ForceClearJsonAes, "GameSettings.data"},
    {"des", O::ForceClearJsonDes, "GameSettings.data"},      {"hs256", O::ForceClearTokenHs256, "GameSettings.data"},
    {"hs384", O::ForceClearTokenHs384, "GameSettings.data"}, {"hs512", O::ForceClearTokenHs512, "GameSettings.data"},
    {"binary", O::ForceClearBinary, "GameSettings.data"},
};

class SAssetTest : public testing::Test {
protected:
    SAssetTest() { Restart(); }

    // Restarts the engine, keeping only the files.
    void Restart() {
        // The asset goes first and comes back last, so it never exists without an engine. The
        // member order gives the same sequence when the fixture is destroyed.
        asset.reset();
        _app.reset();
        _app = std::make_unique<engine::HeadlessApp>();
        engine::Application::Get().persistentDataPath = folder / "prefs";
        asset = std::make_unique<GameSettings>();
    }
    void Change() {
        asset->body.downloadSettings.retryInterval = 9;
        // The character outside ASCII shows whether the text encoding survives as well.
        asset->body.hotfixConfig.clientUrl_PC = "https://example.net/车";
    }
    bool IsChanged() const {
        return asset->body.downloadSettings.retryInterval == 9 &&
               asset->body.hotfixConfig.clientUrl_PC == "https://example.net/车";
    }

    engine::TempFolder folder;
    std::unique_ptr<engine::HeadlessApp> _app;
    std::unique_ptr<GameSettings> asset;
};

TEST_F(SAssetTest, EachFormatSurvivesARestart) {
    for (const bool isAsync : {false, true}) {
        for (const Form& form : forms) {
            SCOPED_TRACE(form.name);
            Restart();
            Change();
            asset->Export(form.Export(), folder.path, isAsync);
            Restart();
            // A new asset starts with the defaults, so the changed values can only come from the
            // file.
            EXPECT_FALSE(IsChanged());
            asset->Import(form.Import(), folder.path, isAsync);
            EXPECT_TRUE(IsChanged());
            EXPECT_TRUE(asset->body.Dirty());
            EXPECT_EQ(asset->DataFilePath, folder / form.file);
            asset->Clear(form.clear, folder.path);
            EXPECT_FALSE(IsChanged());
            EXPECT_FALSE(std::filesystem::exists(folder / form.file));
        }
    }
}

TEST_F(SAssetTest, ADamagedFileChangesNothing) {
    for (const Form& form : forms) {
        SCOPED_TRACE(form.name);
        // The file gets the defaults while memory holds the changed values. If a damaged file were
        // accepted, even in part, IsChanged would turn false.
        asset->body.Clear();
        asset->Export(form.Export(), folder.path);
        const std::string whole = Files::Read(folder / form.file);
        Change();
        // Nothing at all, the first half, the content twice, and bytes that fit no format.
        // Trailing data is thus refused as well as missing data.
        for (const std::string& damaged :
             {std::string(), whole.substr(0, whole.size() / 2), whole + whole, std::string("\xff\xff\xff\xff")}) {
            Files::Write(folder / form.file, damaged);
            asset->Import(form.Import(), folder.path);
            EXPECT_TRUE(IsChanged());
            EXPECT_TRUE(asset->DataFilePath.IsNull());
        }
        // A file in another format changes nothing either. Tokens name their own algorithm.
        for (const Form& other : forms) {
            // Zero remains only if both flags are token flags. Such pairs are skipped because any
            // token import reads any token file.
            const bool areTokens = ((form.clear | other.clear) & ~O::ForceClearTokenAll) == 0;
            // The same format is skipped too, and so is JSON against the others, since its file
            // has another name and the import wouldn't see what was written.
            if (areTokens || other.clear == form.clear || std::string_view(other.file) != form.file) continue;
            asset->body.Clear();
            asset->Export(other.Export(), folder.path);
            Change();
            asset->Import(form.Import(), folder.path);
            EXPECT_TRUE(IsChanged()) << "from " << other.name;
        }
    }
    asset->body.Clear();
    asset->Export(O::ExportJsonAes, folder.path);
    Change();
    // Nor does one encrypted by another asset.
    asset->checkCode = "0123456789ABCDEF0123456789ABCDEF";
    // The file is intact; only the checkCode has changed since it was written, and that is enough
    // to make it unreadable.
    asset->Import(O::ImportJsonAes, folder.path);
    EXPECT_TRUE(IsChanged());
}

TEST_F(SAssetTest, OptionsSelectTheFormats) {
    std::vector<std::string> lines;
    const auto log = engine::Log::Subscribe([&](const engine::LogLine& line) { lines.push_back(line.text); });
    asset->Export(O::ExportAll, folder.path);
    EXPECT_TRUE(std::filesystem::exists(folder / "GameSettings.json"));
    EXPECT_EQ(asset->DataFilePath, folder / "GameSettings.data");
    asset->Import(O::ImportBinary, folder.path);  // the last format written
    EXPECT_EQ(asset->DataFilePath, folder / "GameSettings.data");

    // Import runs before export, and clearing the values keeps the files.
    Change();
    // The file still holds the defaults. In the opposite order the changed values would be written
    // first and read straight back, and IsChanged would stay true.
    asset->Export(O::ImportJson | O::ExportJson, folder.path);
    EXPECT_FALSE(IsChanged());
    Change();
    // The plain Clear flag wins over the force flags given along with it.
    asset->Clear(O::Clear | O::ForceClearAll, folder.path);
    EXPECT_FALSE(IsChanged());
    EXPECT_TRUE(std::filesystem::exists(folder / "GameSettings.json"));

    // A flag meant for another operation is logged and otherwise ignored.
    asset->Import(O::ExportJson, folder.path);
    EXPECT_THAT(lines, Contains("Import():Unknown Operation Options:524288"));
    EXPECT_THAT(lines, Not(Contains(HasSubstr("secretKey"))));
}

TEST_F(SAssetTest, OnlyAChangeUpdatesTheTimestamp) {
    asset->header.updateTime = 5;
    asset->Import(O::ImportJson, folder.path);  // no such file
    EXPECT_EQ(asset->header.updateTime, 5);
    asset->Export(O::ExportJson, folder.path);
    // The file holds the values already in memory, so this import succeeds without counting as a
    // change.
    asset->Import(O::ImportJson, folder.path);
    EXPECT_EQ(asset->header.updateTime, 5);
    asset->body.isUseTrainMap2 = true;
    asset->Import(O::ImportJson, folder.path);
    EXPECT_GT(asset->header.updateTime, 5);
}

TEST_F(SAssetTest, AFileThatCantBeDeletedIsNotCleared) {
    // A folder with something in it has the file's name, so an ordinary delete fails.
    std::filesystem::create_directories(folder / "GameSettings.json/in the way");
    Change();
    asset->Clear(O::ForceClearJson, folder.path);
    // The values are kept if the file can't be removed, so memory and disk don't drift apart.
    EXPECT_TRUE(IsChanged());
    EXPECT_TRUE(asset->DataFilePath.IsNull());
}

TEST_F(SAssetTest, TheBinaryFormHasItsOwnOrder) {
    asset->body.isUseTrainMap2 = true;
    // Both times are set to zero so that the expected bytes below can be fixed.
    asset->body.verSettings.verUrlInfo.created = asset->body.verSettings.verBackUrlInfo.created = 0;
    asset->Export(O::ExportBinary, folder.path);
    const std::string bytes = Files::Read(folder / "GameSettings.data");
    // The binary form has no field names, only positions, so changing the order would make files
    // written earlier unreadable. The length is given because the text is full of zero bytes.
    EXPECT_EQ(bytes.substr(0, 29), std::string("\0\0"
                                               "\0\0\0\0"
                                               "\0\0\0\0"
                                               "\0"
                                               "\3\0\0\0"
                                               "\3\0\0\0"
                                               "\3\0\0\0"
                                               "\5\0\0\0"
                                               "\0\1",
                                               29));
    // The text has twelve letters and 0x0c in front as its length. The escape ends there because
    // 'n' is not a hexadecimal digit.
    const std::string nothing = "\x0cnullAndEmpty";
    const std::string encrypted = nothing + std::string(8, '\0') + nothing;
    EXPECT_EQ(bytes.substr(29), encrypted + encrypted + std::string("\0\0\0\0\0\0\0\0\1\0\0\0", 12) + nothing +
                                    nothing + nothing + nothing + nothing);
}

TEST_F(SAssetTest, OwnFieldsAreNotOverwritten) {
    GameSettingsData other;
    other.isOnline = true;
    other.isEncryptionResAndLua = true;
    // True because one field was taken over, although isOnline was left as it is.
    EXPECT_TRUE(asset->body.ApplyData(other));
    EXPECT_FALSE(asset->body.isOnline);
    asset->body.Clear();
    EXPECT_EQ(asset->body.hotfixConfig.videoResPath, "");
    EXPECT_TRUE(asset->ResetAppVer("1.2.3"));
    // The result tells whether the version changed, so setting the same one again gives false.
    EXPECT_FALSE(asset->ResetAppVer("1.2.3"));
    EXPECT_EQ(asset->AppVer(), "1.2.3");
    EXPECT_THROW(asset->ResetAppVer("1.2"), InvalidSAssetVersionException);
}

TEST_F(SAssetTest, ScriptsUseItByName) {
    const Class& type = asset->GetClass();
    const auto call = [&](std::string_view method) {
        return type.Call(asset.get(), method, std::vector<Value>{folder.path});
    };
    EXPECT_EQ(call("GetJsonDataFilePath"), Value(folder / "GameSettings.json"));
    EXPECT_EQ(call("GetTokenDataFilePath"), Value(folder / "GameSettings.data"));
    // Scripts use flat names for nested fields; this one sets body.downloadSettings.retryInterval.
    type.Set(*asset, "DownloadRetryInterval", 9);
    type.Set(*asset, "ClientUrl_PC", "https://example.net/车");
    EXPECT_TRUE(IsChanged());
    EXPECT_EQ(call("ExportTokenHs384"), Value(folder / "GameSettings.data"));
    asset->body.Clear();
    call("ImportTokenHs512");
    EXPECT_TRUE(IsChanged()) << "tokens say themselves how they are signed";
    call("ClearTokenHs256");
    EXPECT_FALSE(IsChanged());
    // Code can change this field directly, but access by name treats it as read-only.
    EXPECT_THROW(type.Set(*asset, "IsEncryptionResAndLua", true), Exception);
}

TEST_F(SAssetTest, ThePackagedInstanceIsLoadedOnce) {
    engine::Application::Get().dataPath = folder.path;
    // There is no packaged file yet. The failure must not be remembered, because the call after
    // the file is written has to succeed.
    EXPECT_THROW(GameSettings::GetInstance(), SAssetException);
    Files::Write(
        folder / "resources/SAssets/GameSettings.asset",
        R"({"class": "ZR.Core.Settings.GameSettings", "header": {"version": {"max": 2}}, "checkCode": "0123456789ABCDEF",)"
        R"("body": {"downloadSettings": {"threadNum": 7}}})");
    GameSettings& settings = GameSettings::GetInstance();
    EXPECT_EQ(settings.body.downloadSettings.threadNum, 7);
    // The file gives only max; the other two parts, 0 and 1, are defaults that loading leaves in
    // place.
    EXPECT_EQ(settings.header.version.Short(), "2.0.1");
    EXPECT_EQ(settings.CheckCode(), "0123456789ABCDEF");
    EXPECT_EQ(&GameSettings::GetInstance(), &settings);
}

}  // namespace
}  // namespace rail
