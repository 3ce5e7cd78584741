/*
 * Checks how HotfixSetting chooses between the downloaded patch folder and the packaged files,
 * signs download addresses, trims a download list and turns an outdated client away. The fixture
 * binds references to two singletons; the tests steer them through their public fields and through
 * real files, then ask for a path, an address or a list. A finished download or the version file
 * decides which folder wins, so tests set these up before they ask.
 */
#include "core/files/hotfix_setting.h"

#include <gtest/gtest.h>

#include <array>
#include <regex>

#include "base/registry/class_builder.h"
#include "base/value/collection.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "engine/platform/outside_calls.h"
#include "engine/testing/headless_app.h"
#include "engine/time/loop.h"
#include "tests/packaged_key.h"

namespace rail {
namespace {

class HotfixSettingTest : public testing::Test {
protected:
    engine::HeadlessApp app;
    PackagedKey noKey;
    GameSetting& setting = GameSetting::Instance();
    HotfixSetting& files = HotfixSetting::Instance();
};

TEST_F(HotfixSettingTest, ThePatchFolderComesFirst) {
    setting.isDownloadingFinish = true;
    const std::string patched = files.localPatchPath_l.Str() + "Script/Main.lua";
    FileTool::Write(patched, "");
    EXPECT_EQ(files.GetFilePath(FileType::Lua, "Main.lua"), patched);
    EXPECT_FALSE(files.FindFile(FileType::Lua, "").isOnlyRead) << "a folder, by the slash at its end";

    // Nothing wrote Other.lua into the patch folder, so the lookup falls back to the packaged path
    // and marks the result read-only.
    const std::string packaged = engine::Application::Get().streamingAssetsPath + "/";
    EXPECT_EQ(files.GetFilePath(FileType::Lua, "Other.lua"), packaged + "Script/Other.lua");
    EXPECT_TRUE(files.FindFile(FileType::Lua, "Other.lua").isOnlyRead);
    setting.SetVirtualStreamingAddress("/elsewhere");
    EXPECT_EQ(files.GetFilePath(FileType::Binary, "A.bin"), "/elsewhere/BinaryConfig/A.bin");
}

TEST_F(HotfixSettingTest, ANewerProgramIgnoresAnOldPatchFolderUntilItIsUpdated) {
    struct Case {
        const char *app, *patch;
        bool prefersPackaged;
    };
    // Only a higher program version wins: 1.2.0 beats 1.1.9, but an equal or newer patch keeps its
    // folder. The two-part 1.2 also yields false, although it would rank above 1.1.9.
    constexpr Case cases[] = {
        {"1.2.0", "1.1.9", true}, {"1.2.0", "1.2.0", false}, {"1.2.0", "1.3.0", false}, {"1.2", "1.1.9", false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.app << c.patch);
        FileTool::Write(files.versionFilePath.Str(), std::string("a\r\nb\r\n") + c.patch + "\r\n");
        HotfixSetting fresh;
        fresh.clientAppVersion = c.app;
        EXPECT_EQ(fresh.IsInStreamingAssets(), c.prefersPackaged);
        setting.isDownloadingFinish = true;
        EXPECT_FALSE(fresh.IsInStreamingAssets());
        // The singleton outlives the case. Left true, this flag would let the later cases pass
        // without any look at the versions.
        setting.isDownloadingFinish = false;
    }
}

TEST_F(HotfixSettingTest, SignsUrlsForEachScheme) {
    files.serverPatch = "https://cdn.example/";
    files.auth_key = "key";
    struct Case {
        const char *type, *pattern;
    };
    // regex_match has to cover the whole address, so a row also rules out extra text at the end.
    // A, C2_oss and C2_obs append a query, while B and C1 put the signature and time before the
    // file name.
    constexpr Case cases[] = {
        {"", "https://cdn\\.example/a b\\.zip"},
        {"A", "https://cdn\\.example/a b\\.zip\\?auth_key=[0-9]+-0-0-[0-9a-f]+"},
        {"B", "https://cdn\\.example/20[0-9]+/[0-9a-f]+/a b\\.zip"},
        {"C1", "https://cdn\\.example/[0-9a-f]+/[0-9]+/a b\\.zip"},
        {"C2_oss", "https://cdn\\.example/a b\\.zip\\?KEY1=[0-9a-f]+&KEY2=[0-9]+"},
        {"C2_obs", "https://cdn\\.example/a b\\.zip\\?auth_key=[0-9a-f]+&timestamp=[0-9]+"},
    };
    for (const Case& c : cases) {
        files.auth_type = c.type;
        EXPECT_TRUE(std::regex_match(files.GetAuthURL("a b.zip"), std::regex(c.pattern)))
            << files.GetAuthURL("a b.zip");
    }
    // Builds the signed text of type A by hand.
    files.auth_type = "A";
    const std::string url = files.GetAuthURL("f");
    // The stamp comes from the clock, so it is read back from the address: in
    // ?auth_key=1700-0-0-ab it runs from behind the equals sign to the first hyphen after that, 4
    // characters.
    const std::string stamp = url.substr(url.find('=') + 1, url.find('-', url.find('=')) - url.find('=') - 1);
    EXPECT_TRUE(url.ends_with(HotfixSetting::GenerateMD5Hash("/f-" + stamp + "-0-0-key"))) << url;
    files.auth_key = "";
    EXPECT_TRUE(files.GetAuthURL("a b").starts_with("https://cdn.example/a%20b?"));
}

// A merged file also reports itself as an archive, since Decompression returns isMerged. The name
// is a bare pointer and has to outlive the object, as literals do.
struct ListedFile : IDownloadInfo {
    ListedFile(const char* givenName, bool small, bool merged) : name(givenName), isSmall(small), isMerged(merged) {}
    String FileName() const override { return name; }
    std::int64_t CrcCheckCode() const override { return 5; }
    std::int64_t Size() const override { return 7; }
    bool Decompression() const override { return isMerged; }
    bool IsSmallFileTag() const override { return isSmall; }
    bool IsMergeFileTag() const override { return isMerged; }
    const char* name;
    bool isSmall, isMerged;
};

TEST_F(HotfixSettingTest, TakesMergedFilesInPlaceOfManySmallOnes) {
    ListedFile small("small", true, false), merged("merged", false, true), other("other", false, false);
    // PrunePatchFile edits the vector in place. With 51 small files it gets 53 entries and keeps
    // merged and other; with 50 it gets 52 and drops merged alone, so the merged file takes over
    // only above 50.
    const auto kept = [&](std::size_t smallCount) {
        std::vector<IDownloadInfo*> list(smallCount, &small);
        list.insert(list.end(), {&merged, &other});
        files.PrunePatchFile(list);
        return list;
    };
    EXPECT_EQ(kept(51), (std::vector<IDownloadInfo*>{&merged, &other}));
    // The 51 small files are noted for verification along with other, though they have left the
    // download list.
    EXPECT_EQ(files.verificationFileInfoList.size(), 52u) << "all but the archive";
    const std::vector<IDownloadInfo*> few = kept(50);
    EXPECT_EQ(few.size(), 51u);
    EXPECT_EQ(few.back(), &other);
    EXPECT_EQ(std::ranges::count(few, &merged), 0);
    setting.isPrunePatchFile = false;
    EXPECT_EQ(kept(51).size(), 53u);
}

struct DownloadRecord {
    String fileName;
    std::int64_t size = 0;
    bool isArchive = false, isSmall = false, isMerged = false;
};

TEST_F(HotfixSettingTest, ScriptsGetWhatIsLeftOfTheirDownloads) {
    // A script's record is read through these registered names. Both crcCheckCode and size map to
    // one member, so a record of size 7 gives 7 for both.
    ClassRegistry::Get()
        .Add<DownloadRecord>("Tests.DownloadRecord")
        .Field("FileName", &DownloadRecord::fileName)
        .Field("crcCheckCode", &DownloadRecord::size)
        .Field("size", &DownloadRecord::size)
        .Field("Decompression", &DownloadRecord::isArchive)
        .Field("IsSmallFileTag", &DownloadRecord::isSmall)
        .Field("IsMergeFileTag", &DownloadRecord::isMerged);
    const auto prune = [&](const Value& last) {
        const Value merged = Convert<DownloadRecord>::Box({.fileName = "merged", .isMerged = true});
        const std::array<Value, 1> list = {MakeShared<ValueList>(std::vector<Value>{merged, last})};
        return files.GetClass().Call(&files, "PrunePatchFile", list);
    };
    // The merged record ahead of the bad entry is valid, yet nothing is noted: the entries have to
    // be checked before any state changes.
    EXPECT_THROW(prune("small"), ArgumentException);
    EXPECT_TRUE(files.verificationFileInfoList.empty());

    const Value small = Convert<DownloadRecord>::Box({.fileName = "small", .size = 7, .isSmall = true});
    const Value left = prune(small);
    ASSERT_EQ(left.GetCollection()->Count(), 1u);
    EXPECT_EQ(left.GetCollection()->At(0).GetObject(), small.GetObject()) << "the record itself, not a copy";
    // Neither record sets isArchive, so both are noted, in list order.
    ASSERT_EQ(files.verificationFileInfoList.size(), 2u);
    EXPECT_EQ(files.verificationFileInfoList[1].size, 7);
}

TEST_F(HotfixSettingTest, AnOutdatedClientOpensTheDownloadPageAndQuits) {
    setting.upgradeAndroidURL = "https://rail.example/android";
    engine::Application::Get().platform = engine::Platform::Android;
    files.UpdateClient();
    ASSERT_FALSE(engine::OutsideCalls::Get().Calls().empty());
    EXPECT_EQ(engine::OutsideCalls::Get().Calls().back().values[0], Value("https://rail.example/android"));
    EXPECT_TRUE(engine::Loop::Get().IsQuitting());
}

TEST_F(HotfixSettingTest, ACutVersionFileCountsAsNone) {
    // Cuts the version behind its last dot, so 1.2.3 would become "1.2." with no final number. The
    // patch version then takes the program's own, and equal versions don't favour the packaged
    // files.
    FileTool::Write(files.versionFilePath.Str(),
                    "a\nb\n" + files.clientAppVersion.Str().substr(0, files.clientAppVersion.View().rfind('.') + 1));
    EXPECT_FALSE(files.IsInStreamingAssets());
    EXPECT_EQ(files.clientPatchVersion, files.clientAppVersion);
}

}  // namespace
}  // namespace rail
