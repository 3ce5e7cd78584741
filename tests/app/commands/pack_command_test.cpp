#include "app/commands/pack_command.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <future>

#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {
namespace {

using engine::Files;

// This happens when builds of several presets finish together.
TEST(PackCommand, ConcurrentRunsOnOneFolderSucceed) {
    const engine::TempFolder folder;
    for (int i = 0; i < 200; ++i)
        Files::Write(folder / "from/" + std::to_string(i) + "/a.txt", "a", Files::Flush::Later);
    Files::Write(folder / "to/Config/PackingStrategy.data", "");
    const std::string command =
        "'" + Files::ApplicationFolder() + "/rail' pack " + (folder / "from") + " " + (folder / "to") + " > /dev/null";
    std::vector<std::future<int>> packing;
    for (int i = 0; i < 6; ++i) {
        packing.push_back(std::async(std::launch::async, [&] { return std::system(command.c_str()); }));
    }
    for (std::future<int>& end : packing) EXPECT_EQ(end.get(), 0);
    EXPECT_TRUE(std::filesystem::exists(folder / "to/Asset/199.asset"));
    EXPECT_FALSE(std::filesystem::exists(folder / "to/Asset.new"));
}

TEST(PackCommand, AFileWithBrokenJsonDoesNotHideOtherMistakes) {
    const engine::HeadlessApp app;
    const engine::TempFolder folder;
    Files::Write(folder / "from/UI/Broken.anim", "{");
    Files::Write(folder / "from/UI/Shop.prefab", R"({"name": "Shop", "components": [{"class": "LuaBehaviour"},
        {"class": "Engine.Animation", "clips": [{"asset": "Broken.anim"}]}], "children": [
        {"name": "Btn_Buy", "components": [{"class": "UIBtn"}]}]})");
    Files::Write(folder / "to/Script/UIShop/UIShopViewFunction.lua", "Shop_Btn_Bye_Click = function()");
    Files::Write(folder / "to/Script/UIShop/UIShopLuaBehaviour.lua", "Shop.deserialise = function(goods)");
    Files::Write(folder / "to/Config/PackingStrategy.data", "");
    const auto faults = PackAndCheckAssets(folder / "from", folder / "to", folder / "to/Script");
    ASSERT_EQ(faults.size(), 3u) << "the animation that lacks its clip is none of its own";
    EXPECT_TRUE(faults[0].ends_with("has a function deserialise, expected deserialize"));
    EXPECT_TRUE(faults[1].ends_with("has no function Shop_Btn_Buy_Click; did you mean \"Shop_Btn_Bye_Click\"?"));
    EXPECT_TRUE(faults[2].starts_with("UI/Broken.anim: parse error"));
}

}  // namespace
}  // namespace rail
