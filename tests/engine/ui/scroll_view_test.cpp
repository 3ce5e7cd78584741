#include "engine/ui/scroll_view.h"

#include "engine/testing/pointer_script.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/raycast.h"
#include "tests/engine/ui/widget_scene.h"

namespace rail::engine {
namespace {

// A vertical list 2000 high, seen through a viewport 400 high at the top of the screen.
class Scrolling : public WidgetScene {
protected:
    Scrolling() {
        frame.Owner().AddComponent<Mask>();
        content.Owner().AddComponent<Image>();
        view.content = content;
        view.horizontal = false;
        app.Frame();
        view.valueChanged.Add([this](Vector2 position) { reports.push_back(position.y); });
    }
    float Offset() const { return content.AnchoredPosition().y; }
    // The first move starts the drag; the content follows from there.
    PointerScript& DragBy(float distance) { return finger.Press({50, 380}).Move({50, 400}).Move({90, 400 + distance}); }

    RectTransform& frame = AddBox(*canvas, {200, 400});
    RectTransform& content = AddBox(frame, {200, 2000});
    ScrollView& view = frame.Owner().AddComponent<ScrollView>();
    PointerScript finger;
    std::vector<float> reports;
};

TEST_F(Scrolling, ReportsOnlyFramesInWhichSomethingChanged) {
    EXPECT_EQ(view.NormalizedPosition(), (Vector2{0, 1}));
    view.SetNormalizedPositionAlong(RectAxis::Vertical, 0.75f);
    EXPECT_EQ(Offset(), 400);
    app.Frames(3);
    content.SetSizeDelta({200, 1200});
    app.Frames(3);
    EXPECT_EQ(reports, (std::vector{0.75f, 0.5f}));
}

TEST_F(Scrolling, FollowsTheFingerAndCoastsUntilTouched) {
    DragBy(100);
    EXPECT_EQ(content.AnchoredPosition(), (Vector2{0, 100}));
    finger.Release();
    const float speed = view.velocity.y;
    EXPECT_GT(speed, 500);
    app.Frames(60);
    EXPECT_NEAR(view.velocity.y, speed * 0.135f, 0.1);
    EXPECT_GT(Offset(), 400);
    const float reached = Offset();
    finger.Click({50, 400});
    app.Frames(5);
    EXPECT_EQ(Offset(), reached);
}

TEST_F(Scrolling, AnElasticEndGivesAndSpringsBack) {
    DragBy(-150);
    EXPECT_GT(Offset(), -75);
    EXPECT_LT(Offset(), -40);
    finger.Release();
    app.Frames(90);
    EXPECT_NEAR(Offset(), 0, 0.001);
    EXPECT_EQ(view.velocity, Vector2::zero);
}

TEST_F(Scrolling, AClampedEndStopsDragsAndCoasting) {
    view.movement = ScrollMovement::Clamped;
    DragBy(-150);
    EXPECT_EQ(Offset(), 0);
    finger.Release();
    view.velocity = {0, 1e5f};
    app.Frames(2);
    EXPECT_NEAR(Offset(), 1600, 0.01);
    EXPECT_EQ(view.velocity, Vector2::zero);
    content.SetSizeDelta({200, 100});
    app.Frame();
    EXPECT_NEAR(Offset(), 0, 0.01);
}

TEST_F(Scrolling, ADisabledViewLeavesTheDragToTheOneAroundIt) {
    auto& inner = content.Owner().AddComponent<ScrollView>();
    inner.SetEnabled(false);
    DragBy(100);
    EXPECT_EQ(Offset(), 100);
}

TEST_F(Scrolling, TheMaskHidesContentFromThePointer) {
    EXPECT_EQ(RaycastWidgets({50, 201}).size(), 1u);
    EXPECT_TRUE(RaycastWidgets({50, 199}).empty());
}

}  // namespace
}  // namespace rail::engine
