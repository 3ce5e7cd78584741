/*
 * Drives paged lists with a scripted finger and checks where the content rests, which pages are
 * reported and whether input works again. Releasing a drag starts a snap to a page, and the canvas
 * group blocks raycasts until that ends. The tests disturb this sequence by hiding the view,
 * moving elsewhere, removing pages or adding a second finger. Pages count from zero, and page n
 * rests at n times the page size plus spacing.
 */
#include "ui/grids/page_controller.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/input/input.h"
#include "engine/testing/pointer_script.h"
#include "tests/ui/grids/list_panel.h"
#include "ui/grids/ui_page.h"

namespace rail::ui {
namespace {

class Pages : public ListPanel, public testing::Test {
protected:
    // Five pages as large as the viewport.
    template <class Front, class Controller>
    Controller& OpenPages(ScrollDirect direction, float spacing = 0) {
        // Three cells serve five pages, since no more than two are in view at once.
        auto& pages = AddGrid<Front, Controller>(3);
        pages.ScrollDirect = direction;
        pages.CellSize = {500, 600};
        pages.Spacing = {spacing, spacing};
        pages.isSnap = true;
        pages.CanvasGroup = &group;
        scroll->horizontal = !(scroll->vertical = pages.IsVertical());
        for (int i = 0; i < 3; ++i) AddCells(AddBox("Body", content->GetChild(i), {}), 3);
        // Page numbers are appended, so "12" means that page 1 was reported and then page 2.
        Lua("Handlers.Bag_List_PageDragComplete = function(page) Reached = (Reached or '') .. page end");
        Open();
        pages.SetDataCount(5);
        pages.CellPositionMove();
        app.Frame();
        return pages;
    }

    engine::CanvasGroup& group = list->Owner().AddComponent<engine::CanvasGroup>();
    engine::PointerScript finger;
};

TEST_F(Pages, AReleasedDragSnapsToTheNearestPageAndReportsIt) {
    OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    scroll->inertia = false;
    // The first move only starts the drag, so the distance counts from 470: 251 is just over half
    // of 500 and leads to page 1. The second drag covers 250, and from the middle between pages 1
    // and 2 the view returns to page 1.
    finger.Press({490, 300}).Move({470, 300}).Move({219, 300}).Release();
    EXPECT_FALSE(group.blocksRaycasts);
    app.Frames(40);
    EXPECT_EQ(content->AnchoredPosition().x, -500);
    EXPECT_TRUE(group.blocksRaycasts);
    finger.Press({490, 300}).Move({470, 300}).Move({220, 300}).Release();  // exactly half-way
    app.Frames(40);
    EXPECT_EQ(Lua("return Reached"), "11");
}

TEST_F(Pages, AFlickCoastsFirstAndTheLastPageIsReached) {
    OpenPages<UIPage, PageController>(ScrollDirect::Vertical, 40);
    finger.Press({50, 10}).Move({50, 30}).Move({50, 300}).Move({50, 590}).Release();
    app.Frames(180);
    EXPECT_EQ(Lua("return Reached or 'none'"), "4");
    EXPECT_NEAR(content->AnchoredPosition().y, 2560, 0.01);
}

TEST_F(Pages, AViewHiddenBetweenPagesSnapsWhenItReturns) {
    OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    // In the first round the finger lifts while the panel is hidden, in the second just before,
    // with the snap under way. A drag of 320 passes the middle, so the rounds end on pages 1 and
    // 2.
    for (const bool isReleased : {false, true}) {
        finger.Press({490, 300}).Move({470, 300}).Move({150, 300});
        if (isReleased) finger.Release();
        panel->Owner().SetActive(false);
        app.Frames(5);
        finger.Release();
        panel->Owner().SetActive(true);
        app.Frames(60);
    }
    EXPECT_EQ(content->AnchoredPosition().x, -1000);
    EXPECT_EQ(Lua("return Reached"), "12");
}

TEST_F(Pages, AMoveToAPageReplacesTheSnapInProgress) {
    auto& pages = OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    for (const auto move : {&PageController::LocatElement, &PageController::LocatElementImmediate}) {
        pages.LocatElementImmediate(0);
        // After 170 of 500 the snap would lead back to page 0, so reaching page 3 shows that the
        // move took over.
        finger.Press({490, 300}).Move({470, 300}).Move({300, 300}).Release();
        (pages.*move)(3);
        app.Frames(60);
        EXPECT_NEAR(content->AnchoredPosition().x, -1500, 20);
        EXPECT_TRUE(group.blocksRaycasts);
    }
}

TEST_F(Pages, ASnapToAPageThatIsRemovedEndsAtTheLastOne) {
    auto& pages = OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    pages.LocatElementImmediate(4);
    finger.Press({300, 300}).Move({320, 300}).Move({400, 300}).Release();
    app.Frames(20);
    // The 4 in the result is the report of the jump above. The snap was heading for page 4 as
    // well, but reports page 1, the last one left.
    pages.SetDataCount(2);
    app.Frames(120);
    EXPECT_EQ(Lua("return Reached"), "41");
    EXPECT_EQ(content->AnchoredPosition().x, -500);
}

TEST_F(Pages, InputIsNeverLeftBlocked) {
    auto& pages = OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    finger.Press({490, 300}).Move({470, 300}).Move({300, 300}).Release();
    list->Owner().SetActive(false);
    list->Owner().SetActive(true);
    // No frame has passed since the list was hidden, so hiding or showing it must itself unblock
    // the input.
    EXPECT_TRUE(group.blocksRaycasts);
    pages.isSnap = false;
    finger.Press({490, 300}).Move({470, 300}).Release();
    EXPECT_TRUE(group.blocksRaycasts);
}

TEST_F(Pages, TwoFingersLeaveTheViewUsable) {
    OpenPages<UIPage, PageController>(ScrollDirect::Horizontal);
    engine::Input& input = engine::Input::Get();
    const auto drag = [&](int number, float from, float to) {
        input.MoveFinger(number, {from, 300});
        app.Frame();
        input.MoveFinger(number, {to, 300});
        app.Frame();
    };
    // The second finger lifts either one frame after the first or 61 frames after it, when a snap
    // has had time to end.
    for (const int restingFrames : {0, 60}) {
        drag(0, 490, 300);
        drag(1, 480, 450);
        input.LiftFinger(0);
        app.Frames(1 + restingFrames);
        input.LiftFinger(1);
        app.Frames(60);
        EXPECT_TRUE(group.blocksRaycasts) << restingFrames;
        EXPECT_EQ(std::fmod(content->AnchoredPosition().x, 500), 0);
    }
}

TEST_F(Pages, GlidesToAPageOnTheVerticalAxis) {
    auto& pages = OpenPages<UIPage, PageController>(ScrollDirect::Vertical);
    pages.LocatElement(1);
    app.Frames(10);
    EXPECT_NEAR(content->AnchoredPosition().y, 600, 24);
    EXPECT_THROW(pages.LocatElement(5), OutOfRangeException);
}

TEST_F(Pages, NeighboursShrinkFadeAndMoveTheirLayers) {
    auto& pages = OpenPages<UIPageNew, PageControllerNew>(ScrollDirect::Horizontal);
    // A listener set on the list takes the place of the panel's handler, so the result is its text
    // and not an appended page number.
    Lua("View.List.self:SetPageDragCompleteEvent(function(page) Reached = 'own ' .. page end)");
    pages.LocatElementImmediate(1);
    EXPECT_EQ(Lua("return Reached"), "own 1");
    // Items are logged from one, so this is the page with index 3, which the step from page 0 to
    // page 1 brings in.
    EXPECT_EQ(TakeLog(), "4");
    const engine::Transform &front = pages.GetChildByIndex(1)->GetChild(0),
                            &next = pages.GetChildByIndex(2)->GetChild(0);
    EXPECT_EQ(front.LocalScale().x, 1);
    // The fixture gives the bodies no canvas group, so the one read here comes from the code under
    // test.
    EXPECT_EQ(front.GetComponent<engine::CanvasGroup>()->alpha, 1);
    EXPECT_FLOAT_EQ(next.LocalScale().x, 0.8f);
    EXPECT_EQ(next.GetComponent<engine::CanvasGroup>()->alpha, 0);
    EXPECT_FLOAT_EQ(next.GetChild(1).LocalPosition().x, 37.5f);
    EXPECT_FLOAT_EQ(next.GetChild(2).LocalPosition().x, 200);
}

}  // namespace
}  // namespace rail::ui
