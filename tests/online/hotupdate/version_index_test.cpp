/*
 * Checks how the version index is parsed and matched, how start texts are read, and what the
 * download model and settings report. The index tests share one sample text: it's parsed into
 * lines, and a build is then matched against them in order. The fuzz test feeds damaged copies
 * through the same two calls. The download tests need a headless app alive first.
 */
#include "online/hotupdate/version_index.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/platform/application.h"
#include "engine/platform/system_info.h"
#include "engine/testing/headless_app.h"
#include "framework/io/relative_path.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/start_texts.h"
#include "tests/damage.h"

namespace rail::online {
namespace {

// The first two lines fit any build, so a parser that kept the commented one or the one with only
// eight fields would give them to everybody. Line ends are mixed, and the last line has none.
constexpr std::string_view sampleIndex =
    "//*,*,*,*,9.9.9,9.9.9,comment:1,n,s\r\n"
    "*,*,*,*,9.9.9,9.9.9,short:1,n\r\n\r\n"
    "Android, CN, 1.2.0, *, 1.2.0, 1.2.5, first:1, http://n/, http://s, pkg, patch, TRUE, QUJD, more\n"
    "Android,*,1.2,*,1.2.0,1.2.5,too few parts:1,n,s\n"
    "Android,*,*,1.2.1,1.2.1,1.2.5,second:1,n,s\n"
    "IOS,*,*,*,1.2.1,1.2.5,third:1,n,s";

TEST(VersionIndex, GivesTheFirstLineThatServesTheBuild) {
    const std::vector<IndexData> lines = AnalysisIndex(sampleIndex);
    // The JP build skips the CN line and the line with 1.2, which doesn't stand for 1.2.0, and
    // gets the second. 1.02.0 isn't taken for 1.2.0, and platform names are case-sensitive.
    const std::pair<ClientBuild, const char*> cases[] = {
        {{"Android", "CN", "1.2.0", "1.2.1"}, "first:1"}, {{"Android", "JP", "1.2.0", "1.2.1"}, "second:1"},
        {{"Android", "CN", "1.02.0", "1.2.0"}, "none"},   {{"IOS", "CN", "1.2.0", "1.2.0"}, "third:1"},
        {{"android", "CN", "1.2.0", "1.2.1"}, "none"},
    };
    for (const auto& [build, server] : cases) {
        const IndexData* line = MatchIndex(lines, build);
        EXPECT_EQ(line == nullptr ? "none" : line->serverIpPort, server);
    }
    EXPECT_EQ(lines[0].noticeURL_l + lines[0].staticURL_l, "http://n/http://s/");
    EXPECT_EQ(lines[0].patchMD5 + lines[0].bdhu, "patchQUJD");
    EXPECT_TRUE(lines[0].isResetApp);
}

TEST(VersionIndexFuzz, ADamagedIndexNamesNoFolderOutsideThePatchFolder) {
    Damage damage(sampleIndex);
    for (int round = 0; round < 3000; ++round) {
        const std::vector<IndexData> lines = AnalysisIndex(damage.Next());
        // The result doesn't matter here; matching just has to survive damaged lines.
        MatchIndex(lines, {"Android", "CN", "1.2.0", "1.2.1"});
        for (const IndexData& line : lines) {
            ASSERT_TRUE(StaysInFolder(line.serverPackageVersion) && StaysInFolder(line.serverPatchVersion));
        }
    }
}

TEST(StartTexts, AreCountedByTheLinesThatHaveOne) {
    // A line needs a number, then #, then its text. "#second" and "third" are dropped, and only
    // the first # splits, so "fourth#" keeps its own.
    EXPECT_THAT(ParseStartTexts("7#first\r\n#second\nthird\n\n0#fourth#\n"), testing::ElementsAre("first", "fourth#"));
}

TEST(DownloadModel, TellsTheProgressAndThenCyclesDots) {
    const engine::HeadlessApp app;
    // 3 << 19 bytes are 1.5 MB and 4 << 20 are 4 MB, yet the percentage comes from Progress, not
    // from these sizes.
    DownloadModel model{.State = BackgroundState::STATE_DOWNLOADING,
                        .Progress = 0.25f,
                        .TotalFileSize = 4 << 20,
                        .DownloadedFileSize = 3 << 19,
                        .TotalFileCount = 10,
                        .DownloadedFileCount = 3,
                        .DownloadSpeed = 2 << 20};
    EXPECT_EQ(model.GetDownloadStateTextType1(), "(25.0%)3/10(1.50 MB/4.00 MB)2.00 MB/s");
    model.DownloadedFileCount = 10;
    // Each call moves the dots on by one, and after three they start again at one.
    for (const char* end : {"L.", "L..", "L...", "L."})
        EXPECT_THAT(model.GetDownloadStateTextType1(), testing::EndsWith(end));
}

TEST(DownloadSetting, UsesTheBackgroundServiceOnlyOnRecentPhonesAndTablets) {
    // The number is compared as a number: as text, "10" would sort before "9". A phone without a
    // readable number counts as recent.
    const std::pair<const char*, bool> cases[] = {
        {"iPhone9,4", false}, {"iPhone10,1", true}, {"iPad8,1", false},
        {"iPad9,1", true},    {"iPhoneX", true},    {"Other1,1", false},
    };
    for (const auto& [model, isUsed] : cases) {
        const engine::HeadlessApp app;
        engine::SystemInfo::Get().deviceModel = model;
        EXPECT_FALSE(DownloadSetting::IsUseBackgroundDownload());
        engine::Application::Get().platform = engine::Platform::IPhone;
        EXPECT_EQ(DownloadSetting::IsUseBackgroundDownload(), isUsed) << model;
    }
}

}  // namespace
}  // namespace rail::online
