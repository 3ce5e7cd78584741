#include "engine/ui/rect_transform.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/screen_points.h"

namespace rail::engine {
namespace {

std::string Text(const Rect& rect) {
    const auto whole = [](float value) { return std::to_string(std::lround(value)); };
    return whole(rect.x) + " " + whole(rect.y) + " " + whole(rect.width) + " " + whole(rect.height);
}

class Rectangles : public testing::Test {
protected:
    static RectTransform& Make(const char* name, Transform* parent) {
        GameObject& object = parent == nullptr ? GameObject::Create(name) : GameObject::Create(name, *parent);
        return object.AddComponent<RectTransform>();
    }
    Rectangles() { panel.SetSizeDelta({200, 100}); }

    // The child's rectangle in the panel's space, whose origin is its centre.
    std::string Place() const {
        const Rect rect = child.GetRect();
        const Vector3 position = child.LocalPosition();
        return Text({position.x + rect.x, position.y + rect.y, rect.width, rect.height});
    }

    HeadlessApp app;
    RectTransform& panel = Make("panel", nullptr);
    RectTransform& child = Make("child", &panel);
};

TEST_F(Rectangles, FollowTheirAnchors) {
    struct Case {
        const char* name;
        Vector2 anchorMin, anchorMax, pivot, position, sizeDelta;
        const char* place;
        const char* afterGrowth;  // after the panel grows to 300 x 100
    };
    constexpr Case cases[] = {
        {"middle", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {20, 10}, "-10 -5 20 10", "-10 -5 20 10"},
        {"upper right corner", {1, 1}, {1, 1}, {1, 1}, {-5, -5}, {20, 10}, "75 35 20 10", "125 35 20 10"},
        {"left edge from its own corner", {0, 0}, {0, 0}, {0, 0}, {10, 0}, {20, 10}, "-90 -50 20 10", "-140 -50 20 10"},
        {"filling with a margin",
         {0, 0},
         {1, 1},
         {0.5f, 0.5f},
         {0, 0},
         {-20, -20},
         "-90 -40 180 80",
         "-140 -40 280 80"},
        {"right half", {0.5f, 0}, {1, 1}, {0, 0}, {0, 0}, {0, 0}, "0 -50 100 100", "0 -50 150 100"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        panel.SetSizeDelta({200, 100});
        child.SetAnchorMin(c.anchorMin);
        child.SetAnchorMax(c.anchorMax);
        child.SetPivot(c.pivot);
        child.SetAnchoredPosition(c.position);
        child.SetSizeDelta(c.sizeDelta);
        EXPECT_EQ(Place(), c.place);
        panel.SetSizeDelta({300, 100});
        EXPECT_EQ(Place(), c.afterGrowth);
    }
}

TEST_F(Rectangles, PositionSizeAndOffsetsStayConsistent) {
    child.SetAnchorMin({0, 0});
    child.SetAnchorMax({1, 0});
    child.SetSize(RectAxis::Horizontal, 50);
    child.SetSize(RectAxis::Vertical, 30);
    EXPECT_EQ(child.SizeDelta(), (Vector2{-150, 30}));
    child.SetLocalPosition({10, 0, 7});
    EXPECT_EQ(child.AnchoredPosition(), (Vector2{10, 50}));
    child.SetOffsetMin({5, 5});
    child.SetOffsetMax({-5, 25});
    EXPECT_EQ(Place(), "-95 -45 190 20");
    EXPECT_EQ(child.LocalPosition().z, 7);
    panel.SetPosition({1000, 0, 0});
    EXPECT_EQ(child.WorldCorners()[1], (Vector3{905, -25, 7}));
}

TEST_F(Rectangles, ReplaceThePlainTransform) {
    GameObject& object = GameObject::Create("card");
    object.GetTransform().SetParent(&panel);
    object.GetTransform().SetLocalPosition({3, 4, 5});
    GameObject& below = GameObject::Create("below", object.GetTransform());
    const Ref<Transform> plain(object.GetTransform());
    auto& rectangle = object.AddComponent<RectTransform>();
    EXPECT_FALSE(plain);
    EXPECT_EQ(&object.GetTransform(), &rectangle);
    EXPECT_EQ(below.GetTransform().Parent(), &rectangle);
    EXPECT_EQ(rectangle.AnchoredPosition(), (Vector2{3, 4}));
    EXPECT_EQ(panel.Find("card/below"), &below.GetTransform());
    EXPECT_EQ(object.GetComponent<Transform>(), &rectangle);
}

TEST_F(Rectangles, CopiesAndNewParentsKeepTheLayout) {
    ClassRegistry::Get().Include(DescribeEngine);
    child.SetAnchorMin({0, 0});
    child.SetAnchorMax({1, 1});
    child.SetSizeDelta({-20, -20});
    RectTransform& wide = Make("wide", nullptr);
    wide.SetSizeDelta({400, 50});
    const auto& copy = static_cast<RectTransform&>(GameObject::Instantiate(child.Owner(), &wide).GetTransform());
    EXPECT_EQ(Text(copy.GetRect()), "-190 -15 380 30");
    child.SetParent(&wide, Placement::KeepLocal);
    EXPECT_EQ(Place(), "-190 -15 380 30");
}

TEST_F(Rectangles, ContainNoPointOnceScaledToNothing) {
    child.SetSizeDelta({20, 20});
    EXPECT_TRUE(ContainsScreenPoint(child, {5, 5}, nullptr));
    panel.SetLocalScale({0, 0, 1});
    EXPECT_FALSE(ContainsScreenPoint(child, {5, 5}, nullptr));
}

}  // namespace
}  // namespace rail::engine
