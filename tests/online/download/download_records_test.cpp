#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/bytes/deflate.h"
#include "engine/testing/headless_app.h"
#include "framework/io/relative_path.h"
#include "framework/utils/utils_time.h"
#include "online/download/download_desc.h"
#include "online/download/download_speed.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"
#include "tests/damage.h"

namespace rail::online {
namespace {

using namespace std::string_literals;

// The payload up to the file count.
std::string DescStart() {
    const std::string payload =
        VO_hotfixDesc::Uncompress(WriteHotfixDesc({.version = "1.0.1", .baseVersion = "1.0.0"}));
    return payload.substr(0, payload.size() - 4);
}

std::string DescEntry(char shared, char suffix, const std::string& rest) {
    return std::string{shared, suffix, static_cast<char>(rest.size()), 0} + rest + "\7\0\0\0\5\0\0\0"s;
}

std::string PayloadWithArchives() {
    const std::string archive = PackJab({.files = {{.path = "Asset/a.asset", .bytes = std::string(500, 'a')}}});
    return VO_hotfixDesc::Uncompress(WriteHotfixDesc(
        {.version = "1.0.1",
         .baseVersion = "1.0.0",
         .files = {{.path = "a.jab", .bytes = archive}, {.path = "b.jab", .bytes = archive, .listsContents = false}},
         .overriddenArchives = {"old.jab"}}));
}

TEST(HotfixDesc, ExpandsSharedPrefixesAndSuffixCodes) {
    const engine::HeadlessApp app;
    const auto desc = VO_hotfixDesc::Deserilize(
        "patch", DescStart() + "\2\0\0\0"s + DescEntry(0, 0, "界面/ui/a") + DescEntry(5, 2, "x"));
    EXPECT_EQ(desc->files.Get("界面/uix.asset.manifest").size, 7);
    EXPECT_EQ(desc->files.Get("界面/ui/a").crc, 5u);
    EXPECT_EQ(desc->baseVersion, "1.0.0");
}

TEST(HotfixDesc, ListsArchivesAlsoWhenNested) {
    const engine::HeadlessApp app;
    std::string nested = Deflate(PayloadWithArchives(), DeflateForm::Zlib);
    nested[0] = static_cast<char>(~nested[0]);
    const auto desc = VO_hotfixDesc::Deserilize("package", nested);
    EXPECT_EQ(desc->jabItemInfoDic.Get("Asset/a.asset").jabName, "a.jab");
    EXPECT_EQ(desc->jabItemInfoDic.Get("Asset/a.asset").size, 500);
    EXPECT_THAT(desc->compressedJabNames, testing::ElementsAre("b.jab"));
    EXPECT_TRUE(desc->Overrides("old.jab"));
    EXPECT_FALSE(desc->Overrides("a.jab"));
}

TEST(HotfixDesc, RefusesWhatItCantReadAndPathsThatLeaveTheFolder) {
    const engine::HeadlessApp app;
    const std::string oneFile = DescStart() + "\1\0\0\0"s;
    const std::pair<std::string, const char*> cases[] = {
        {"\0\5"s, "无法解析版本5的文件：patch，解析范围[3,4]，解压后体积2"},
        {oneFile + DescEntry(0, 6, "a"), "解析出错, 未知的suffix @"},
        {oneFile + DescEntry(1, 0, "a"), "begins with 1 characters"},
        {oneFile + DescEntry(0, 0, "Asset/../../a"), "leaves the patch folder"},
        {oneFile + DescEntry(0, 0, "..\\a"), "leaves the patch folder"},
        {oneFile + DescEntry(0, 0, "/etc/passwd"), "leaves the patch folder"},
        {oneFile + DescEntry(0, 0, "C:a"), "leaves the patch folder"},
    };
    for (const auto& c : cases) {
        EXPECT_THAT([&] { VO_hotfixDesc::Deserilize("patch", c.first); },
                    testing::ThrowsMessage<Exception>(testing::HasSubstr(c.second)));
    }
}

TEST(HotfixDescFuzz, DamagedDescriptionsThrowOrHoldOnlySafePaths) {
    const engine::HeadlessApp app;
    Damage damage(PayloadWithArchives());
    for (int round = 0; round < 3000; ++round) {
        try {
            const auto desc = VO_hotfixDesc::Deserilize("package", damage.Next());
            for (const auto& file : desc->files) ASSERT_TRUE(StaysInFolder(file.Key()));
            for (const auto& file : desc->jabItemInfoDic) ASSERT_TRUE(StaysInFolder(file.Key()));
        } catch (const Exception&) {
        }
    }
}

TEST(DownloadDesc, RefusesRepeatedFilesAndCopiesItsList) {
    DownloadDesc desc = *DownloadDesc::Create("today", "1.0.0", "1.0.1", 1, 1, 10, 77, "me");
    desc.AddDownloadFileDesc(DownloadFileDesc::Create("a", 3, 10));
    EXPECT_THROW(desc.AddDownloadFileDesc(DownloadFileDesc::Create("a", 3, 10)), DownloadDescException);
    EXPECT_THROW(desc.AddDownloadFileDesc(DownloadFileDesc::Create("b", 0, 10)), DownloadDescException);

    DownloadDesc copy;
    EXPECT_TRUE(copy.ApplyData(desc));
    EXPECT_EQ(copy.patchVer.Short(), "1.0.1");
    ASSERT_EQ(copy.list.size(), 1u);
    EXPECT_TRUE(copy.list[0].Equals(desc.list[0]));
}

TEST(DownloadSpeed, IsMeasuredOverTheWindowOnly) {
    const std::int64_t now = UtilsTime::GetCurDateTimeTicks();
    // The second start is one before the device's clock was set back.
    for (const std::int64_t start : {now - 200'000, now + 3'600'000}) {
        DownloadSpeed speed;
        speed.Init(start, 100);
        speed.AddSpeedPoint(DownloadSpeedUnit::Create("old", 1'000'000, start + 80'000));
        EXPECT_EQ(speed.CalcDownloadSpeed(), 0);
        speed.AddSpeedPoint(DownloadSpeedUnit::Create("a", 1000, now - 600));
        speed.AddSpeedPoint(DownloadSpeedUnit::Create("a", 1000, now - 100));
        EXPECT_EQ(speed.CalcDownloadSpeed(), 4);
    }
}

}  // namespace
}  // namespace rail::online
