#include "engine/ui/layout/layout.h"

#include "engine/ui/layout/fitters.h"
#include "engine/ui/layout/layout_groups.h"
#include "engine/ui/text/label.h"
#include "tests/engine/ui/widget_scene.h"

namespace rail::engine {
namespace {

class Layout : public WidgetScene {
protected:
    // The children's rectangles after the next frame, with y measured down from the parent's top.
    std::vector<Rect> Places(const RectTransform& parent) {
        app.Frame();
        std::vector<Rect> places;
        for (int i = 0; i < parent.ChildCount(); ++i) {
            const auto& child = static_cast<const RectTransform&>(parent.GetChild(i));
            places.push_back(
                {child.OffsetMin().x, -child.OffsetMax().y, child.GetRect().width, child.GetRect().height});
        }
        return places;
    }
    static void FitToContent(RectTransform& box) {
        auto& fitter = box.Owner().AddComponent<ContentSizeFitter>();
        fitter.SetHorizontalFit(FitMode::Preferred);
        fitter.SetVerticalFit(FitMode::Preferred);
    }
};

TEST_F(Layout, ARowFollowsItsChildren) {
    RectTransform& row = AddBox(*canvas, {200, 50});
    auto& group = row.Owner().AddComponent<HorizontalLayoutGroup>();
    group.SetSpacing(5);
    group.SetPadding({.left = 1, .right = 10, .top = 0, .bottom = 10});
    group.SetChildAlignment(Alignment::MiddleRight);
    RectTransform &a = AddBox(row, {20, 20}), &b = AddBox(row, {30, 10});
    b.SetPivot({0.5f, 0.5f});
    EXPECT_EQ(Places(row), (std::vector<Rect>{{135, 10, 20, 20}, {160, 15, 30, 10}}));
    a.SetAsLastSibling();
    EXPECT_EQ(Places(row), (std::vector<Rect>{{135, 15, 30, 10}, {170, 10, 20, 20}}));
    a.SetSizeDelta({40, 20});
    EXPECT_EQ(Places(row)[0].x, 115);
    a.Owner().SetActive(false);
    EXPECT_EQ(Places(row)[0].x, 160);
    a.Owner().SetActive(true);
    EXPECT_EQ(Places(row)[0].x, 115);
    AddBox(row, {5, 5}).Owner().AddComponent<LayoutElement>().SetIgnoresLayout(true);
    GameObject::Destroy(&a.Owner());
    EXPECT_EQ(Places(row), (std::vector<Rect>{{160, 15, 30, 10}, {0, 0, 5, 5}}));
}

TEST_F(Layout, RoomGoesToMinimumThenPreferredThenFlexibleSizes) {
    RectTransform& row = AddBox(*canvas, {0, 10});
    row.Owner().AddComponent<HorizontalLayoutGroup>().SetControlsWidth(true);
    for (const float flexible : {0.0f, 1.0f}) {
        auto& element = AddBox(row, {1, 10}).Owner().AddComponent<LayoutElement>();
        element.SetMinimum({10, -1});
        element.SetPreferred({30 + 40 * flexible, -1});
        element.SetFlexible({flexible, -1});
    }
    const struct {
        float room, first, second;
    } cases[] = {{5, 10, 10}, {60, 20, 40}, {100, 30, 70}, {150, 30, 120}};
    for (const auto& c : cases) {
        row.SetSizeDelta({c.room, 10});
        EXPECT_EQ(Places(row), (std::vector<Rect>{{0, 0, c.first, 10}, {c.first, 0, c.second, 10}})) << c.room;
    }
}

TEST_F(Layout, NestedFittersSettleInOneRebuildAndThenRest) {
    RectTransform& column = AddBox(*canvas, {1, 1});
    column.Owner().AddComponent<VerticalLayoutGroup>();
    RectTransform& row = AddBox(column, {1, 1});
    row.Owner().AddComponent<HorizontalLayoutGroup>();
    RectTransform& box = AddBox(row, {1, 1});
    auto& label = box.Owner().AddComponent<Label>();
    const RectTransform& icon = AddBox(row, {50, 50});
    for (RectTransform* fitted : {&column, &row, &box}) FitToContent(*fitted);
    app.Frame();

    const std::int64_t before = Layouts::Get().RebuildCount();
    label.SetFontSize(20);
    label.SetText("一二三");
    app.Frame();
    EXPECT_EQ(column.GetRect().Size(), (Vector2{110, 50}));
    EXPECT_EQ(icon.AnchoredPosition().x, 60);
    column.SetAnchoredPosition({5, 5});
    app.Frames(3);
    EXPECT_EQ(Layouts::Get().RebuildCount(), before + 1);

    label.SetText("一");
    RebuildLayout(box);
    EXPECT_EQ(box.GetRect().width, 20);
    app.Frame();
    EXPECT_EQ(column.GetRect().width, 70);
}

TEST_F(Layout, AGridWrapsAtItsWidthAndCatchesUpWhenShown) {
    RectTransform& grid = AddBox(*canvas, {210, 0});
    auto& group = grid.Owner().AddComponent<GridLayoutGroup>();
    group.SetSpacing({10, 20});
    grid.Owner().AddComponent<ContentSizeFitter>().SetVerticalFit(FitMode::Preferred);
    for (int i = 0; i < 3; ++i) AddBox(grid, {1, 1});
    EXPECT_EQ(Places(grid), (std::vector<Rect>{{0, 0, 100, 100}, {110, 0, 100, 100}, {0, 120, 100, 100}}));
    EXPECT_EQ(grid.GetRect().height, 220);

    grid.Owner().SetActive(false);
    grid.SetSizeDelta({50, 0});
    app.Frame();
    grid.Owner().SetActive(true);
    EXPECT_EQ(Places(grid)[2], (Rect{0, 240, 100, 100}));
    group.SetColumnCount(3);
    EXPECT_EQ(Places(grid)[2], (Rect{220, 0, 100, 100}));
}

}  // namespace
}  // namespace rail::engine
