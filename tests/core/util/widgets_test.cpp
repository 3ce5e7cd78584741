/*
 * Places boxes on a screen of 100 by 100 and checks where the alignment helpers put a tip of 20 by
 * 10, using a gap of 2 across and 1 up or down. The same tip is moved from case to case, while
 * each case makes a new target. Two further tests cover taps on a polygon area and moving between
 * input fields by key, the latter with real frames of the app. Positions are centres, whereas the
 * tables give targets as rectangles from their lower left corner.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/util/math_util.h"
#include "core/util/polygon_extention.h"
#include "core/util/tabcoll.h"
#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/event_system.h"
#include "engine/ui/input_field.h"
#include "engine/ui/rect_transform.h"

namespace rail {
namespace {

using engine::GameObject;
using engine::Rect;
using engine::RectTransform;
using engine::Vector2;
using engine::Vector3;

class Boxes : public testing::Test {
protected:
    // Places the box by its centre, so {40, 40, 10, 10} is put at (45, 45).
    static RectTransform& Box(const Rect& place) {
        auto& box = GameObject::Create("box").AddComponent<RectTransform>();
        box.SetSizeDelta(place.Size());
        box.SetPosition(engine::ToVector3(place.Center()));
        return box;
    }

    // Has to come before the boxes, which are created in its scene.
    engine::HeadlessApp app;
    RectTransform& screen = Box({0, 0, 100, 100});
    RectTransform& tip = Box({0, 0, 20, 10});
};

TEST_F(Boxes, TipFindsACornerWithRoom) {
    struct Case {
        const char* name;
        Rect target, tip;
    };
    // The tip tries the upper left first: x is 40 - 2 - 20 = 18 and y is 50 + 1 = 51. Near the
    // left edge it moves to the right side, and at the top right only the lower left has room, at
    // 80 - 2 - 20 = 58 and 92 - 1 - 10 = 81. If nothing fits, it returns to the upper left even
    // though that lies outside the screen.
    constexpr Case cases[] = {
        {.name = "upper left first", .target = {40, 40, 10, 10}, .tip = {18, 51, 20, 10}},
        {.name = "no room at the left", .target = {5, 5, 10, 10}, .tip = {17, 16, 20, 10}},
        {.name = "at the top right only below", .target = {80, 92, 5, 5}, .tip = {58, 81, 20, 10}},
        {.name = "no room at all", .target = {1, 1, 98, 98}, .tip = {-21, 100, 20, 10}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        MathUtil::CalcAlignPos(screen, Box(c.target), tip, {2, 1});
        EXPECT_EQ(MathUtil::GetRectInWorldSpace(tip), c.tip);
    }
}

TEST_F(Boxes, ArrowStandsAwayFromTheNearestEdge) {
    struct Case {
        const char* name;
        Rect target;
        Vector2 position;
        float angle;
    };
    // The arrow's centre stands half its size plus the gap away from the target. At the bottom y
    // is 10 + 1 + 5 = 16, and at the right x is 85 - 2 - 10 = 73. The unturned size counts, even
    // when the arrow is rotated. In the last case left and top are both 5 away, and left wins.
    constexpr Case cases[] = {
        {.name = "bottom", .target = {45, 0, 10, 10}, .position = {50, 16}, .angle = 180},
        {.name = "top", .target = {45, 85, 10, 10}, .position = {50, 79}, .angle = 0},
        {.name = "right", .target = {85, 45, 10, 10}, .position = {73, 50}, .angle = 270},
        {.name = "left wins a tie", .target = {5, 85, 10, 10}, .position = {27, 90}, .angle = 90},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Clears the turn left by the case before, so the angle checked below comes from this
        // call.
        tip.SetLocalEulerAngles({});
        MathUtil::AlignCtrl(screen, Box(c.target), tip, {2, 1}, true);
        EXPECT_EQ(engine::ToVector2(tip.Position()), c.position);
        EXPECT_NEAR(tip.LocalEulerAngles().z, c.angle, 1e-3f);
    }
}

TEST_F(Boxes, PointerStandsAwayFromTheNearestCorner) {
    using Corner = MathUtil::CornerType;
    struct Case {
        Rect target;
        Corner corner;
        Vector2 position;
    };
    // The tip's centre goes to the corner plus the gap, without half its size: 80 - 2 = 78 and 15
    // + 1 = 16. At leftBottom and rightTop the two gaps change places. The target of 10 by 20 is
    // treated as a square of side 10 around its centre, so its lower edge is at 85 and y becomes
    // 85 - 2 = 83.
    constexpr Case cases[] = {
        {.target = {80, 5, 10, 10}, .corner = Corner::leftTop, .position = {78, 16}},
        {.target = {80, 80, 10, 20}, .corner = Corner::leftBottom, .position = {79, 83}},
        {.target = {5, 80, 10, 10}, .corner = Corner::rightBottom, .position = {17, 79}},
        {.target = {5, 5, 10, 10}, .corner = Corner::rightTop, .position = {16, 17}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.corner));
        EXPECT_EQ(MathUtil::AlignCtrlToCornerOfSquare(screen, Box(c.target), tip, {2, 1}, false), c.corner);
        EXPECT_EQ(engine::ToVector2(tip.Position()), c.position);
    }
    tip.SetLocalScale({2, 2, 1});
    // The offset grows with the tip's scale of 2: 50 + 3 * 2 = 56 and 50 - 4 * 2 = 42.
    MathUtil::CenterCtrl(screen, tip, {3, -4});
    EXPECT_EQ(tip.Position(), (Vector3{56, 42, 0}));
}

TEST_F(Boxes, PolygonTakesTapsWithinIt) {
    auto& area = screen.Owner().AddComponent<PolygonExtention>();
    // The hit test needs a collider on the same object and throws while there is none.
    EXPECT_THROW(area.IsHitValid({50, 50}, nullptr), NullReferenceException);
    // The path is relative to the centre of the screen box, (50, 50). The tap at (20, 20) becomes
    // (-30, -30), within the triangle, while (80, 80) becomes (30, 30), beyond its slanted side.
    screen.Owner().AddComponent<engine::PolygonCollider>().paths = {{{-50, -50}, {50, -50}, {-50, 50}}};
    EXPECT_TRUE(area.IsHitValid({20, 20}, nullptr));
    EXPECT_FALSE(area.IsHitValid({80, 80}, nullptr)) << "within the rectangle only";
    // The area takes taps but draws nothing.
    EXPECT_TRUE(area.Mesh().vertices.empty());
}

TEST(Tabcoll, CyclesThroughItsFields) {
    engine::HeadlessApp app;
    auto& events = GameObject::Create("events").AddComponent<engine::EventSystem>();
    GameObject& form = GameObject::Create("form");
    GameObject* fields[3];
    for (GameObject*& field : fields) {
        field = &GameObject::Create("field", form.GetTransform());
        field->AddComponent<engine::InputField>();
    }
    auto& tabs = form.AddComponent<Tabcoll>();
    // Runs one frame before the first key press, so that the new components have been through an
    // update.
    app.Frame();

    // Holds the key for one frame and releases it for another, so the next press of the same key
    // counts as new.
    const auto press = [&](engine::Key key) {
        engine::Input::Get().SetKey(key, true);
        app.Frame();
        engine::Input::Get().SetKey(key, false);
        app.Frame();
        return events.Selected();
    };
    EXPECT_EQ(press(engine::Key::Tab), nullptr) << "none was selected";
    events.SetSelected(fields[1]);
    EXPECT_EQ(press(engine::Key::Tab), fields[2]);
    // Return moves on just as Tab does, and after the last field it starts again at the first.
    EXPECT_EQ(press(engine::Key::Return), fields[0]);
    // Without the array order, Tab leads from the first field to the last one and not to
    // fields[1].
    tabs.isArrayType = false;
    EXPECT_EQ(press(engine::Key::Tab), fields[2]);
}

}  // namespace
}  // namespace rail
