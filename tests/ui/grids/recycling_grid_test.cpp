/*
 * Tests the grids that reuse a few cells for a long list, by scrolling, jumping and refreshing and
 * then asking which items the cells show. A cell's script table remembers the item it was last
 * filled with, and its position must match that item, which exposes stale, doubled and misplaced
 * cells. The log adds which items were filled again. Unless a test changes the layout, a line has
 * four cells and repeats after 110, and 28 cells cover the view.
 */
#include "ui/grids/recycling_grid.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/testing/pointer_script.h"
#include "tests/damage.h"
#include "tests/ui/grids/list_panel.h"
#include "ui/components/button_extension.h"
#include "ui/grids/grid_controller_to_fitter.h"
#include "ui/grids/ui_scroll_list.h"

namespace rail::ui {
namespace {

class Grids : public ListPanel, public testing::Test {
protected:
    // The zero-based items that the shown cells were last filled with. Each must be where its item belongs.
    std::vector<int> ShownItems() const {
        std::vector<int> items;
        for (const UIGridItemIndex* cell : content->Owner().GetComponentsInChildren<UIGridItemIndex>()) {
            if (!cell->IsShown()) continue;
            // A cell that was never filled gives -1, and its position then fails the check below.
            const int item = items.emplace_back(cell->element->GetOr("item", 0) - 1);
            EXPECT_EQ(cell->GetTransform().LocalPosition(),
                      (engine::Vector3{item % 4 * 110.0f, item / 4 * -110.0f, 0}));
        }
        std::ranges::sort(items);
        return items;
    }
    static std::vector<int> Items(int first, int last) {
        std::vector<int> items;
        for (int item = first; item < last; ++item) items.push_back(item);
        return items;
    }
    void Show(int count) {
        // This goes through the script's view of the list, so the panel must be open.
        Lua(Format("local grid = View.List.grid.self; grid:SetDataCount({0}); grid:RefreshAllElement()", count));
        app.Frames(2);
    }
    // Every third round returns to the top and sets a new count from 0 to 89, and every round then
    // scrolls to a random place. The expected items are worked out from where the content really
    // is after the frame: at y = 270 the first line is 2, so they run from item 8 up to 35 or the
    // end of the list. The caller must set clamped movement, or the content could lie beyond its
    // ends.
    void ExpectRandomUseToShowEachItemOnce() {
        Open();
        std::mt19937 random(Damage::Seed(0));
        int count = 0;
        for (int round = 0; round < 300; ++round) {
            if (round % 3 == 0) {
                ScrollTo(0);
                Show(count = static_cast<int>(random() % 90));
            }
            ScrollTo(static_cast<float>(random() % 2000));  // clamped to the content
            const int first = static_cast<int>(content->AnchoredPosition().y / 110) * 4;
            ASSERT_EQ(ShownItems(), Items(first, std::min(count, first + 28))) << "round " << round;
        }
    }
    // As on a "+", whose every tap changes the item and refreshes the list.
    void ExpectEachQuickTapToBeHeard() {
        int taps = 0;
        // The panel is still closed, so a search without the inactive objects would find no cells.
        for (UIGroup* cell : content->Owner().GetComponentsInChildren<UIGroup>(engine::Inactive::Include)) {
            cell->Owner().AddComponent<engine::Image>();
            cell->Owner().AddComponent<engine::Button>().onClick.Add([&] {
                ++taps;
                Lua("View.List.grid.self:RefreshAllElement()");
            });
        }
        Open();
        Show(1000);
        for (const float y : {2030.0f, 1500.0f}) {
            ScrollTo(y);
            app.Frames(30);
            // From the second click on, the finger meets a list that has just been refreshed, and
            // the cell under it must still take the tap.
            for (int i = 0; i < 10; ++i) engine::PointerScript().Click({50, 290});
            EXPECT_EQ(std::exchange(taps, 0), 10) << y;
        }
    }
};

TEST_F(Grids, ScrollingFillsOnlyTheLinesThatEnter) {
    auto& grid = AddGrid<UIScrollGrid, GridController>();
    Open();
    Show(1000);
    EXPECT_EQ(content->GetRect().height, 27490);
    EXPECT_EQ(ShownItems(), Items(0, 28));
    TakeLog();
    scroll->inertia = false;
    engine::PointerScript finger;
    // The drag counts from 100, so at 209 the content has moved 109, one short of the step at
    // which the first line leaves. At 215 that line's cells move to the other end and are filled
    // with items 29 to 32.
    finger.Press({50, 80}).Move({50, 100}).Move({50, 209});
    EXPECT_EQ(TakeLog(), "");
    finger.Move({50, 215}).Release();
    EXPECT_EQ(TakeLog(), "29 30 31 32");
    EXPECT_EQ(ShownItems(), Items(4, 32));
    EXPECT_EQ(grid.GetElementByIndex(30)->Get<int>("item"), 31);
    EXPECT_FALSE(grid.GetElementByIndex(0));

    list->GetComponent<UIScrollGrid>()->Clear();
    ScrollTo(1000);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Grids, TheListFollowsTheFingerAlsoWhenTheCellUnderItIsReused) {
    AddGrid<UIScrollGrid, GridController>(32);
    for (UIGroup* cell : content->Owner().GetComponentsInChildren<UIGroup>(engine::Inactive::Include)) {
        cell->Owner().AddComponent<engine::Image>();
        cell->Owner().AddComponent<ButtonMultipleInOneExtension>().AutoFindParent = true;
    }
    Open();
    Show(1000);
    ScrollTo(2000);
    engine::PointerScript finger;
    // The finger travels 650, more than the height of the view, so the cell it pressed leaves the
    // view and is reused while the finger is still down.
    finger.Press({50, 50});
    for (float y = 0; y >= -600; y -= 50) finger.Move({50, y});
    EXPECT_NEAR(content->AnchoredPosition().y, 1400, 50);
    finger.Release();
    const float released = content->AnchoredPosition().y;
    app.Frames(10);
    EXPECT_LT(content->AnchoredPosition().y, released - 50) << "it coasts on";
}

TEST_F(Grids, TheOrdinaryGridHearsEachQuickTapOnAnItem) {
    AddGrid<UIScrollGrid, GridController>(32);
    ExpectEachQuickTapToBeHeard();
}

TEST_F(Grids, TheSecondGridHearsEachQuickTapOnAnItem) {
    AddGrid<UIScrollGridNew, GridControllerNew>(32);
    ExpectEachQuickTapToBeHeard();
}

TEST_F(Grids, ACellThatARefreshShowsIsNotTakenForASecondItem) {
    AddGrid<UIScrollGrid, GridController>();
    Open();
    Show(40);
    ScrollTo(110);
    // A count of 27 hides cells that 30 shows again, and these must not appear beside another cell
    // with the same item. Eight lines are 870 high, so 270 is the end of the list.
    Show(27);
    Show(30);
    ScrollTo(270);
    EXPECT_EQ(ShownItems(), Items(8, 30));
}

using GridFuzz = Grids;

// The alias gives the random tests a suite name of their own, so a filter can pick or skip them.
TEST_F(GridFuzz, TheOrdinaryGridShowsEachItemOnce) {
    scroll->movement = engine::ScrollMovement::Clamped;
    AddGrid<UIScrollGrid, GridController>();
    ExpectRandomUseToShowEachItemOnce();
}

TEST_F(GridFuzz, TheSecondGridShowsEachItemOnce) {
    scroll->movement = engine::ScrollMovement::Clamped;
    AddGrid<UIScrollGridNew, GridControllerNew>();
    ExpectRandomUseToShowEachItemOnce();
}

TEST_F(GridFuzz, TheFitterGridShowsEachItemOnce) {
    scroll->movement = engine::ScrollMovement::Clamped;
    AddGrid<UIScrollGrid, GridControllerToFitter>(31);
    ExpectRandomUseToShowEachItemOnce();
}

TEST_F(Grids, TooFewCellsShowTheFirstItems) {
    AddGrid<UIScrollGrid, GridController>(10);
    Open();
    Show(100);
    EXPECT_EQ(ShownItems(), Items(0, 10));
    // Ten cells cover less than half of the view, but they still move with it by whole lines: 220
    // is two lines, or eight items.
    ScrollTo(220);
    EXPECT_EQ(ShownItems(), Items(8, 18));
}

TEST_F(Grids, ASortedRefreshRevealsCellsUntilItIsHidden) {
    AddGrid<UIScrollGrid, GridController>().IsSort = true;
    Open();
    Show(10);
    EXPECT_EQ(ShownItems(), Items(0, 1));
    // The refresh shows one cell at first and the others over time. Hiding the list after the
    // third ends this, and showing it again neither resumes it nor brings back the cells.
    app.Frames(26);
    EXPECT_EQ(ShownItems(), Items(0, 3));
    list->Owner().SetActive(false);
    list->Owner().SetActive(true);
    app.Frames(30);
    EXPECT_EQ(ShownItems(), Items(0, 0));
}

TEST_F(Grids, JumpsAndGlidesToAnItem) {
    auto& grid = AddGrid<UIScrollGrid, GridController>();
    grid.Padding.bottom = 10;
    Open();
    Show(40);
    // MoveToPos counts items from one, so 4 is in the first line and 5 and 8 are in the second. 0
    // is no item and leaves the list where it is. 40 would need 990, but the content of 1100 ends
    // at 500.
    for (const auto& [index, y] : {std::pair{4, 0}, {5, 110}, {8, 110}, {0, 110}, {40, 500}}) {
        grid.MoveToPos(index);
        EXPECT_FLOAT_EQ(content->AnchoredPosition().y, static_cast<float>(y)) << index;
    }
    EXPECT_EQ(ShownItems(), Items(16, 40));

    // The list is at its end, so this glide covers the whole range. What is left after ten frames
    // is 1/128, the range halved seven times.
    grid.LocateElement(0);
    grid.LocateElement(40);  // ignored in the same step
    app.Frames(10);
    EXPECT_FLOAT_EQ(scroll->NormalizedPosition().y, 0.9921875f);
    grid.LocateElement(40);
    app.Frames(2);
    // A glide aims at the index's share of the count, here 1 - 20 / 40, and not at the item's line
    // as MoveToPos does.
    grid.LocateElement(20);  // takes over
    app.Frames(10);
    EXPECT_NEAR(scroll->NormalizedPosition().y, 0.5, 0.01);
}

TEST_F(Grids, AHorizontalListJumpsAndGlidesFromItsOwnStart) {
    // Six rows of cells fit.
    auto& grid = AddGrid<UIScrollGrid, GridController>(48);
    grid.ScrollDirect = ScrollDirect::Horizontal;
    for (const bool isReverse : {false, true}) {
        SCOPED_TRACE(isReverse ? "from the right" : "from the left");
        grid.IsRevert = isReverse;
        // The second round turns the open list around. Anchors and pivot move to the right edge,
        // so offsets become positive and the list starts at a normalized position of 1.
        if (isReverse) {
            grid.StartCorner = GridPivot::Right;
            content->SetAnchorMin(engine::Vector2::one);
            content->SetAnchorMax(engine::Vector2::one);
            content->SetPivot(engine::Vector2::one);
        } else {
            Open();
        }
        grid.SetDataCount(240);
        app.Frames(2);
        const float away = isReverse ? 1 : -1;
        grid.MoveToPos(13);
        EXPECT_NEAR(content->AnchoredPosition().x, away * 220, 1);
        grid.LocateElement(240);
        app.Frames(10);
        EXPECT_NEAR(scroll->NormalizedPosition().x, isReverse ? 0 : 1, 0.01f);
        grid.LocateElement(0);
        app.Frames(10);
        EXPECT_NEAR(scroll->NormalizedPosition().x, isReverse ? 1 : 0, 0.01f);

        grid.SetDataCount(6);  // one column
        app.Frames(2);
        grid.MoveToPos(1);
        EXPECT_EQ(content->AnchoredPosition().x, 0);
        EXPECT_TRUE(grid.GetElementByIndex(0));
    }
}

TEST_F(Grids, AListThatIsPutBackToItsPlaceShowsItsItems) {
    auto& grid = AddGrid<UIScrollGrid, GridController>();
    Open();
    Show(200);
    ScrollTo(2200);
    // 2200 is 20 lines, so item 80 must come first again, whether the place is restored by the
    // grid's progress or by the scroll view's own position.
    const float place = grid.GetSyncProgress();
    grid.MoveToTop();
    grid.SetSyncProgress(place, 0);
    app.Frames(2);
    EXPECT_EQ(ShownItems(), Items(80, 108));

    const engine::Vector2 position = scroll->NormalizedPosition();
    grid.MoveToTop();
    scroll->SetNormalizedPosition(position);
    app.Frames(2);
    EXPECT_EQ(ShownItems(), Items(80, 108));
}

TEST_F(Grids, AListThatIsPutBeyondItsEndShowsWhereItComesToRest) {
    auto& grid = AddGrid<UIScrollGrid, GridController>();
    scroll->movement = engine::ScrollMovement::Clamped;
    scroll->viewport->SetPivot(engine::Vector2::up);
    scroll->viewport->SetAnchoredPosition({});
    Open();
    Show(200);
    ScrollTo(2200);
    Show(12);
    // Twelve items need 320 of the 600, so there is nowhere to scroll and the list must come to
    // rest at the top.
    grid.SetSyncProgress(0.8f, 0);
    app.Frames(2);
    EXPECT_EQ(ShownItems(), Items(0, 12));
    Show(40);
    for (int i = 0; i < 2; ++i) {
        grid.MoveToPos(40);
        app.Frames(2);
        EXPECT_EQ(ShownItems(), Items(16, 40));
    }
}

TEST_F(Grids, ACentredLineStaysInTheMiddleWhileItGrows) {
    auto& grid = AddGrid<UIScrollGridNew, GridControllerNew>();
    grid.StartCorner = GridPivot::Center;
    Open();
    // These are the middles of the cells, 110 apart around the centre of the 500 wide content.
    const std::vector<float> places[] = {{250}, {195, 305}, {140, 250, 360}};
    for (const std::vector<float>& expected : places) {
        grid.SetDataCount(static_cast<int>(expected.size()), false);
        app.Frames(2);
        for (std::size_t i = 0; i < expected.size(); ++i)
            EXPECT_EQ(grid.GetChildByIndex(static_cast<int>(i))->LocalPosition().x, expected[i]);
    }
}

TEST_F(Grids, EveryLineInViewHasItsItemsBehindAMarginToo) {
    auto& grid = AddGrid<UIScrollGrid, GridController>(28);
    grid.Padding = {.top = 150, .bottom = 50};
    Open();
    Show(100);
    for (const float y : {0.0f, 140.0f, 249.0f, 700.0f, 1000.0f}) {
        ScrollTo(y);
        // Lines start below the margin of 150, and adding 109 rounds the end up. At y = 700 the
        // lines run from 550 / 110 = 5 up to, but not including, 1259 / 110 = 11.
        const int first = std::max(0, static_cast<int>((y - 150) / 110)),
                  last = static_cast<int>((y + 450 + 109) / 110);
        for (int line = first; line < last; ++line) EXPECT_TRUE(grid.GetElementByIndex(line * 4)) << y << " " << line;
    }
}

TEST_F(Grids, DuringATutorialOnlyTheAwaitedListScrolls) {
    AddGrid<UIScrollGrid, GridController>();
    Open();
    auto& behaviour = *panel->GetComponent<LuaBehaviour>();
    // While the guide waits for a button, the list is locked. Naming the list's own handler
    // unlocks it.
    behaviour.SetAllGuideFunction("Bag_Btn_Click", {});
    EXPECT_FALSE(scroll->IsEnabled());
    behaviour.SetAllGuideFunction("Bag_List_SetGrid", {});
    EXPECT_TRUE(scroll->IsEnabled());
}

TEST_F(Grids, TheSecondGridTakesOneCountPerStepEvenBeforeItsFirstFrame) {
    auto& grid = AddGrid<UIScrollGridNew, GridControllerNew>();
    Open();
    grid.SetDataCount(6, false);
    // The second count in the same step is ignored, so six items are filled and the height is that
    // of two lines, 2 * 110 - 10.
    grid.SetDataCount(50, true);
    grid.RefreshAllElement();
    EXPECT_EQ(TakeLog(), "1 2 3 4 5 6");
    EXPECT_EQ(content->GetRect().height, 210);
    app.Frames(2);
    grid.SetSacleIndex(0, 2);  // items keep the position they first had
    grid.SetDataCount(5, false);
    EXPECT_EQ(ShownItems(), Items(0, 5));
}

TEST_F(Grids, TheFitterGridBuildsItsCellsOnce) {
    auto& grid = AddGrid<UIScrollGrid, GridControllerToFitter>(0);
    engine::GameObject& original = AddBox("Item", *panel, {100, 100}).Owner();
    original.SetActive(false);
    grid.Cell = original.AddComponent<UIGroup>();
    grid.sizeFitter = true;
    Open();
    grid.SetDataCount(5);
    EXPECT_EQ(ShownItems(), Items(0, 0));
    Show(100);
    // The count was set twice by now, yet there is just one set of cells, seven lines of four.
    ASSERT_EQ(content->ChildCount(), 28);
    EXPECT_EQ(content->GetChild(27).Owner().name, "Item_027");
    TakeLog();
    ScrollTo(110);
    EXPECT_EQ(TakeLog(), "29 30 31 32");
    ScrollTo(0);
    EXPECT_EQ(TakeLog(), "1 2 3 4 5");
}

TEST_F(Grids, FitterCellsAppearOneAfterAnotherOncePerOpening) {
    auto& grid = AddGrid<UIScrollGrid, GridControllerToFitter>(3);
    for (int i = 0; i < 3; ++i) content->GetChild(i).Owner().AddComponent<UIGridItemIndex>();
    grid.itemAniName = "Appear";
    grid.singlePlay = true;
    grid.aniTimeCurve.SetKeys({{.time = 0, .value = 0}, {.time = 1, .value = 1}});
    Open();
    Show(3);
    EXPECT_EQ(ShownItems(), Items(0, 1));
    app.Frames(35);
    EXPECT_EQ(ShownItems(), Items(0, 2));

    // Showing the list again inside the open panel does not repeat the appearance, so its three
    // cells are there at once. Reopening the panel starts it anew with one cell.
    for (engine::RectTransform* reopened : {list, panel}) {
        reopened->Owner().SetActive(false);
        reopened->Owner().SetActive(true);
        Show(3);
        EXPECT_EQ(ShownItems(), Items(0, reopened == list ? 3 : 1));
    }
}

}  // namespace
}  // namespace rail::ui
