/*
 * Checks a packaging tool that lists bundles with their sizes, compares two lists, and finds and
 * copies the bundles that listed ones depend on. The tool works through static members and text
 * files, so the fixture points it at a temporary folder for each test and gathers its log lines in
 * one string. Order matters in the last test: GetDependenceAsset writes the dependency list that
 * GetOriginPackAsset then reads for its extra copies.
 */
#include "resources/tools/origin_pack_asset_tool.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/assets/bundle_file.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using engine::Files;
using Tool = OriginPackAssetTool;

class OriginPack : public testing::Test {
protected:
    OriginPack() {
        Tool::Init();
        Tool::originFolder = folder / "";
        Tool::listFolder = folder / "lists/";
    }
    void Write(const std::string& path, std::string_view text) { Files::Write(folder / path, text); }
    std::string Read(const std::string& path) { return Files::Read(folder / path); }
    bool Has(const std::string& path) { return std::filesystem::exists(folder / path); }

    engine::HeadlessApp app;
    engine::TempFolder folder;
    std::string said;
    engine::LogSubscription heard =
        engine::Log::Subscribe([this](const engine::LogLine& line) { said += line.text + '\n'; });
};

TEST_F(OriginPack, ListsBundlesWithTheirSizes) {
    Tool::Add("ui/shop.asset", 12'582'912);
    Tool::Add("ui/shop.asset", 1);
    Tool::Add("ui/bag.asset", 1'300'000);
    Tool::AddAssetPath("UI/Bag", "ui/bag.asset");
    Tool::AddAssetPath("UI/Bag", "ui/bag.asset");
    Tool::AddAssetPath("RPOC1", "ui/bag.asset");
    Tool::Print();
    // Repeated bundles and asset paths count once. Sizes are cut, not rounded, to two decimals:
    // 1,300,000 / 1,048,576 = 1.2398 gives 1.23, and the sum of 13,882,912 bytes gives 13.23.
    EXPECT_EQ(said, "引用了RPOC1\n保存完成！\n共2个，大小13.23MB\n");
    const auto file = std::filesystem::directory_iterator(folder / "lists")->path();
    EXPECT_EQ(file.filename().string().size(), std::string_view("HHmmssfff.txt").size());
    EXPECT_EQ(Files::Read(file.string()),
              "*****ui/shop.asset:: 12MB\nui/bag.asset:: 1.23MB\n\n\nui/bag.asset:\n\tUI/Bag\n\tRPOC1\n");
}

TEST_F(OriginPack, ComparesTwoLists) {
    Write("list1.txt", "*****a.asset:: 12MB\nb.asset:: 1MB\n");
    Write("list2.txt", "b.asset:: 2MB\r\nc.asset");
    Tool::ResListDiff();
    // Names alone are compared: the leading stars, the size after the colons and a carriage return
    // are dropped, so b.asset is in both lists despite 1MB and 2MB.
    EXPECT_EQ(Read("AssetDiff.txt"), "1有2没有：\na.asset\n\n2有1没有：\nc.asset\n");
    std::filesystem::remove(folder / "list2.txt");
    EXPECT_ANY_THROW(Tool::ResListDiff());
}

TEST_F(OriginPack, FindsAndCopiesDependencies) {
    Tool::GetDependenceAsset();
    EXPECT_NE(said.find("ResLoader::加载失败，请检查以下路径：\n"), std::string::npos);
    Tool::GetOriginPackAsset();
    EXPECT_TRUE(said.ends_with("没有对应的列表文本。\n"));

    engine::WriteBundle(
        folder / "ResTemp/Asset/Asset",
        {.name = "Asset", .files = {{.path = "Asset.asset", .classNames = {"Engine.BundleManifest"}, .bytes = R"(
        {"class": "Engine.BundleManifest", "bundles": {"ui/shop": ["ui/icons", "ui/bag"], "ui/bag": ["ui/icons"],
                                                       "ui/icons": ["shader"], "shader": [], "home": ["shader"]}})"}}});
    Write("list.txt", "ui/shop\nui/bag:: 1MB\n");
    Write("ResTemp/Asset/ui/shop", "shop");
    Write("ResTemp/Asset/ui/icons", std::string(2'000'000, 'i'));
    said.clear();
    Tool::GetDependenceAsset();
    EXPECT_EQ(said, "依赖统计完成\n合计：2个，1MB\n\n");
    // ui/shop needs ui/bag, but that one is listed itself and so is not counted. The total is cut
    // to whole megabytes, 1.9 to 1, and the absent shader file counts as 0MB.
    EXPECT_EQ(Read("AssetDependence.txt"), "合计：2个，1MB\nui/icons:: 1.9MB\nshader:: 0MB\n");
    // Above the marker stand the listed bundles that need this one, even indirectly, as ui/shop
    // needs shader through ui/icons. Below it stand the bundles of the whole manifest that name it
    // directly.
    EXPECT_EQ(Read("AssetDependenceDetail.txt"),
              "合计：2个，1MB\n"
              "ui/icons:: 1.9MB\n\tui/shop\n\tui/bag\n\t###FullDepends###\n\tui/bag\n\tui/shop\n"
              "shader:: 0MB\n\tui/shop\n\tui/bag\n\t###FullDepends###\n\thome\n\tui/icons\n");

    said.clear();
    Tool::GetOriginPackAsset();
    EXPECT_EQ(Read("ResTempOut/Asset/ui/shop"), "shop");
    EXPECT_TRUE(Has("ResTempOut/Asset/ui/icons"));
    EXPECT_TRUE(Has("ResTempOut/Asset/Asset"));
    EXPECT_NE(said.find("\\ResTemp\\Asset\\ui\\bag\nOrigin拷贝完成！\n"), std::string::npos) << said;
    EXPECT_EQ(said.find("合计"), std::string::npos) << "the list's first line names no bundle";
    EXPECT_TRUE(said.ends_with("Extra拷贝完成！\n"));
}

}  // namespace
}  // namespace rail
