/*
 * Checks the arithmetic of a grid without a scene: which items a scroll offset brings into view
 * and where a cell goes. The tests start from a layout measured for a view of 500 by 600, then
 * change its fields and ask again. A cell and its gap take 110, which gives four cells to a row or
 * five to a column.
 */
#include "ui/grids/grid_layout.h"

#include <gtest/gtest.h>

namespace rail::ui {
namespace {

using engine::Vector2;

GridLayout MeasuredLayout(ScrollDirect direction, engine::Margins padding = {}) {
    GridLayout layout;
    layout.ScrollDirect = direction;
    layout.CellSize = {100, 100};
    layout.Spacing = {10, 10};
    layout.Padding = padding;
    layout.DataCount = 100;
    layout.Measure({500, 600});
    return layout;
}

TEST(GridLayout, CountsLinesAndCells) {
    GridLayout rows = MeasuredLayout(ScrollDirect::Vertical, {.top = 5, .bottom = 7});
    // A height of 600 touches six rows of 110, and a partial scroll one more, so the window is 7 *
    // 4 = 28 items from item 8.
    EXPECT_EQ(rows.WindowAt(2), (GridWindow{8, 36}));
    rows.DataCount = 10;
    EXPECT_EQ(rows.WindowAt(2), (GridWindow{8, 10}));
    // Ten items need three rows: 3 * 100 + 2 * 10, plus the margins of 5 and 7.
    EXPECT_EQ(rows.ContentLength(), 332);
    EXPECT_EQ(rows.GetRow(), 2);
    EXPECT_EQ(rows.LineAt({0, 224}), 1);
    EXPECT_EQ(rows.LineAt({0, 225}), 2);
    EXPECT_EQ(rows.LineAt({0, -30}), 0);

    GridLayout columns = MeasuredLayout(ScrollDirect::Horizontal);
    EXPECT_EQ(columns.WindowAt(1), (GridWindow{5, 35}));
    // The content moves left as the list advances, so the offset is negative. Reverting flips the
    // sign.
    EXPECT_EQ(columns.LineAt({-330, 0}), 3);
    columns.IsRevert = true;
    EXPECT_EQ(columns.LineAt({330, 0}), 3);
}

TEST(GridLayout, PlacesCellsFromTheStartCorner) {
    const struct {
        const char* name;
        GridPivot corner;
        ScrollDirect direction;
        int count, index;
        Vector2 position;
        bool isRevert = false;
        int enlarged = -1;
    } cases[] = {
        {"rows", GridPivot::Left, ScrollDirect::Vertical, 100, 9, {111, -223}},
        {"columns", GridPivot::Left, ScrollDirect::Horizontal, 100, 11, {221, -113}},
        {"rows from the right", GridPivot::Right, ScrollDirect::Vertical, 100, 9, {-112, -223}},
        {"columns from the right", GridPivot::Right, ScrollDirect::Horizontal, 100, 10, {218, -3}},
        {"columns leftwards", GridPivot::Right, ScrollDirect::Horizontal, 100, 10, {-222, -3}, true},
        {"three centred", GridPivot::Center, ScrollDirect::Vertical, 3, 0, {190, -3}},
        {"two centred", GridPivot::Center, ScrollDirect::Vertical, 2, 1, {355, -3}},
        {"a full line isn't centred", GridPivot::Center, ScrollDirect::Vertical, 4, 1, {111, -3}},
        {"before the enlarged cell", GridPivot::Left, ScrollDirect::Vertical, 100, 4, {1, -113}, false, 5},
        {"the enlarged cell", GridPivot::Left, ScrollDirect::Vertical, 100, 5, {136, -138}, false, 5},
        {"first in a later line", GridPivot::Left, ScrollDirect::Vertical, 100, 8, {1, -273}, false, 5},
    };
    for (const auto& c : cases) {
        GridLayout layout = MeasuredLayout(c.direction, {.left = 1, .right = 2, .top = 3});
        layout.StartCorner = c.corner;
        layout.DataCount = c.count;
        layout.IsRevert = c.isRevert;
        layout.Enlarge(c.enlarged, 1.5f);
        EXPECT_EQ(layout.CellPosition(c.index, 600), c.position) << c.name;
    }
}

TEST(GridLayout, StaysInRangeForSenselessSizes) {
    GridLayout layout = MeasuredLayout(ScrollDirect::Vertical);
    layout.Measure({-500, 0});
    EXPECT_EQ(layout.PerLine(), 1);
    layout.CellSize = layout.Spacing = {};
    // Zero sizes, the largest count and an offset far beyond the range of int must still give a
    // window with ascending, positive indexes.
    layout.DataCount = std::numeric_limits<int>::max();
    layout.Measure({500, 600});
    const GridWindow window = layout.WindowAt(layout.LineAt({0, 1e30f}));
    EXPECT_GT(window.first, 0);
    EXPECT_GT(window.last, window.first);
}

}  // namespace
}  // namespace rail::ui
