/*
 * Tests three simpler list components on the shared panel, each added to the list before the panel
 * opens and then driven from C++ or Lua.
 */
#include "ui/grids/plain_lists.h"

#include <gtest/gtest.h>

#include "tests/ui/grids/list_panel.h"

namespace rail::ui {
namespace {

class PlainLists : public ListPanel, public testing::Test {};

TEST_F(PlainLists, AStaticGridFillsTheCellsItShows) {
    // The static grid takes the list's direct children as cells, so the viewport has to go first.
    // The content goes with it and must not be used afterwards.
    engine::GameObject::DestroyImmediate(&list->GetChild(0).Owner());
    AddCells(*list, 3);
    auto& grid = list->Owner().AddComponent<UIStaticGrid>();
    Open();
    grid.RefreshAllElement();
    EXPECT_EQ(TakeLog(), "1 2 3");
    // There are three cells, so a count of 4 is refused and the earlier 2 stays in force.
    for (const auto& [count, filled] : {std::pair{2, "1 2"}, {4, "1 2"}, {0, ""}}) {
        grid.SetDataCount(count);
        grid.RefreshAllElement();
        EXPECT_EQ(TakeLog(), filled);
        EXPECT_EQ(grid.GetChildByIndex(1)->IsActiveSelf(), count != 0);
        EXPECT_FALSE(grid.GetChildByIndex(2)->IsActiveSelf());
    }
    grid.SetParentParam("shop");
    EXPECT_EQ(Lua("return View.List.grid[3].ParentParam"), "shop");
}

TEST_F(PlainLists, ACustomGridTellsItsScriptOfEveryScroll) {
    AddCells(*content, 2);
    list->Owner().AddComponent<UICustomScrollGrid>();
    // The handler replaces the log instead of adding to it, so the log holds the latest scroll.
    Lua(R"(function Handlers.Bag_List_SetGrid()
        local grid = View.List.self
        Log = {grid.viewportCount, math.floor(grid.currentPosXOrY), #grid.elements}
    end)");
    Open();
    Lua("View.List.self:UpdateGridWidthOrHeight(5000)");
    scroll->horizontal = false;
    ScrollTo(123);
    EXPECT_EQ(TakeLog(), "8 123 2");
}

TEST_F(PlainLists, AScrollViewKeepsItsLimitsBesideAListener) {
    auto& view = list->Owner().AddComponent<UIScrollView>();
    view.yLimitMax = 0.8f;
    Open();
    float reported = 0;
    view.SetContentAncoredPosValueChanged([&](engine::Vector2 position) { reported = position.y; });
    view.SetContentHeight(1600);
    // The limit cuts 0.9 to 0.8. Since 1 is the top, the content stops at (1 - 0.8) * (1600 - 600)
    // = 200.
    view.SetVerticalNormalizedPosition(0.9f);
    app.Frame();
    EXPECT_NEAR(reported, 200, 0.01);
}

}  // namespace
}  // namespace rail::ui
