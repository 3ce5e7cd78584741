/*
 * Builds a chain of objects for each path and checks the handler name derived from its deepest
 * node.
 */
#include "ui/support/string_utility.h"

#include <gtest/gtest.h>

#include "base/text/split.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::ui {
namespace {

TEST(HandlerNames, FollowThePathButLeaveOutTheInsidesOfLists) {
    const engine::HeadlessApp app;
    // Canvas segments and whatever lies above them add nothing, so Bag/MyCanvas leaves just the
    // action. Inside a ScrollGrid the panel name goes too, while a StaticGrid with a Grid child
    // keeps it: Bag_Item_Btn_Use_Click. The two-digit Item_12 stays whole.
    constexpr std::pair<std::string_view, std::string_view> cases[] = {
        {"UICanvas/Shop(Clone)/Group_Top/Btn_Close", "Shop_Group_Top_Btn_Close_Click"},
        {"UICanvas/Bag/ScrollGrid_Items/Viewport/Item_003/Btn_Use", "Item_Btn_Use_Click"},
        {"UICanvas/Bag/StaticGrid_A/Grid/Item_002/Btn_Use", "Bag_Item_Btn_Use_Click"},
        {"Bag/StaticGrid_A/Item_12/Btn_Use", "Bag_StaticGrid_A_Item_12_Btn_Use_Click"},
        {"Bag/StaticGrid_A/Item_123_格/Btn_Use", "Bag_StaticGrid_A_Item_1_Btn_Use_Click"},
        {"Bag/Viewport/Content/Btn_Use", "Bag_Viewport_Content_Btn_Use_Click"},
        {"Viewport/Item_001/Btn_Use", "Item_Btn_Use_Click"},
        {"Bag/MyCanvas", "Click"},
    };
    for (const auto& [path, expected] : cases) {
        // Each segment becomes a child of the one before, so node ends at the last segment, where
        // the name lookup starts.
        engine::Transform* node = nullptr;
        for (const std::string_view name : Split(path, "/"))
            node = &(node == nullptr ? engine::GameObject::Create(name) : engine::GameObject::Create(name, *node))
                        .GetTransform();
        EXPECT_EQ(StringUtility::GetCurrTransformCallBackName(node, "Click"), expected);
    }
}

}  // namespace
}  // namespace rail::ui
