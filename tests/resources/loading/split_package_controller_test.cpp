/*
 * Tests the split package's two files: the gzip list of files needed by the guide, and the flags
 * that record the current phase. Lists are built section by section, written to the place where
 * the controller looks and read back, after which IsGuideFile answers from them. Damaged input may
 * shorten the list or reset flags, but must not stop the controller from working.
 */
#include "resources/loading/split_package_controller.h"

#include <gtest/gtest.h>

#include "base/bytes/deflate.h"
#include "base/bytes/sized_text.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "tests/damage.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using SplitPackage = SplitPackageController;

// Lays out one section as the number of texts, each text with its size, and then the checksum over
// all of them. A checksumError other than 0 makes the section invalid while its layout stays
// readable.
std::string GuideSection(const std::vector<std::string>& texts, std::int32_t checksumError = 0) {
    ByteWriter writer;
    writer.Write(static_cast<std::int32_t>(texts.size()));
    for (const std::string& text : texts) WriteSizedText(writer, text);
    writer.Write(SplitPackage::CalculateChecksum(texts) + checksumError);
    return {reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size()};
}

// The sections are joined first and compressed as one stream. The result is the reader's own
// verdict, false when a section fails its check.
bool ReadGuideList(const std::string& sections) {
    engine::Files::Write(SplitPackage::guideAssetPath(), Deflate(sections, DeflateForm::Gzip),
                         engine::Files::Flush::Later);
    return SplitPackage::ReadGuideAssetBinary();
}

std::string FlagFile() { return GameSetting::Instance().GetPatchPath().Str() + "/Config.bin"; }

TEST(SplitPackage, HashesStringsInTwoLanesOfUtf16Units) {
    EXPECT_EQ(SplitPackage::CalculateChecksum({}), 0);
    // One empty string has a hash of its own and so differs from an empty list, which gives 0.
    EXPECT_EQ(SplitPackage::CalculateChecksum({""}), 371857150);
    // The text takes five bytes in UTF-8 but three UTF-16 units, so hashing the bytes would give
    // another number. The odd count also covers a last unit without a partner.
    EXPECT_EQ(SplitPackage::CalculateChecksum({"ab站"}), 1099290912);
}

TEST(SplitPackage, KnowsTheGuidesFilesFromItsList) {
    PackedGame game("", {});
    ASSERT_TRUE(ReadGuideList(GuideSection({"a"}) + GuideSection({}) + GuideSection({"ui/icon/hero"})));
    // The list says "ui/icon/hero". Letter case, backslashes, the leading Assets/GameRes/Res/ and
    // the extension are all ignored in the comparison.
    EXPECT_TRUE(SplitPackage::IsGuideFile("Assets\\GameRes/Res/UI/Icon/Hero.PNG"));
    EXPECT_FALSE(SplitPackage::IsGuideFile("UI/Icon/Villain.png"));

    // Reading stops at the bad second section: "a" from the first is kept, and the intact third is
    // not added, which leaves a count of 1.
    EXPECT_FALSE(ReadGuideList(GuideSection({"a"}) + GuideSection({"b"}, 1) + GuideSection({"ui/icon/hero"})));
    EXPECT_EQ(SplitPackage::GuideAssetData()->Count(), 1u);
    EXPECT_NE(game.said.find("校验拆包'移除特殊文件(夹)'bin文件损坏"), std::string::npos);

    // During the guide phase even an empty path counts as a guide file. Switching the split
    // package off overrides this although the flag is still set.
    SplitPackage::CurrentPhase().IsGuideAsset = true;
    EXPECT_TRUE(SplitPackage::IsGuideFile(""));
    SplitPackage::SetIsSplitPackage(false);
    EXPECT_FALSE(SplitPackage::IsGuideFile(""));
}

TEST(SplitPackage, ReleasesTheKeyOfAGuideFileAlsoAfterTheGuidePhase) {
    PackedGame game("", {{"generate_guide/Lamps/Lamp.prefab", R"({"name": "Lamp"})"}});
    // The flag sends the plain path to the bundle under generate_guide/. It is lowered before the
    // release, which uses the same plain path and must still find the guide's bundle.
    SplitPackage::CurrentPhase().IsGuideAsset = true;
    ASSERT_NE(game.resources().GetRes<engine::GameObject>("Lamps/Lamp", "#lamp"), nullptr) << game.said;
    SplitPackage::CurrentPhase().IsGuideAsset = false;
    game.Collect();
    ASSERT_TRUE(game.IsLoaded("generate_guide/lamps.asset"));
    game.resources().ReleaseGCKey("#lamp", ResType::Prefab, "Lamps/Lamp");
    game.Collect();
    EXPECT_FALSE(game.IsLoaded("generate_guide/lamps.asset"));
}

TEST(SplitPackageFuzz, DamagedFlagsAndListsAreReplacedOrIgnored) {
    PackedGame game("", {});
    SplitPackage::WriteHotfixConfigBinary("IsGuideAsset", true);
    SplitPackage::WriteHotfixConfigBinary("IsDownloading", false);
    EXPECT_TRUE(SplitPackage::ReadHotfixConfigBinary().Get("IsGuideAsset"));
    Damage flags(*FileTool::Read(FlagFile())),
        list(GuideSection({"a", "b"}) + GuideSection({"c"}) + GuideSection({"d"}));
    for (int round = 0; round < 60; ++round) {
        // The result is ignored because a damaged list may be refused; only surviving the read
        // matters here.
        ReadGuideList(list.Next());
        engine::Files::Write(FlagFile(), flags.Next(), engine::Files::Flush::Later);
        // Writing one flag over a damaged file must succeed and leave a file that reads back
        // correctly, whatever the old bytes were.
        ASSERT_TRUE(SplitPackage::WriteHotfixConfigBinary("IsDownloading", true));
        ASSERT_TRUE(SplitPackage::ReadHotfixConfigBinary().Get("IsDownloading"));
    }
}

}  // namespace
}  // namespace rail
