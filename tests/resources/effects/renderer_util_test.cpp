/*
 * Checks geometry helpers for renderers: convex hulls and polygon areas on plain points, then the
 * screen area of a box and the detail level of a group as a camera sees them. The fixture fixes
 * the screen and camera sizes, so the expected numbers can be worked out by hand.
 */
#include "resources/effects/renderer_util.h"

#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using engine::GameObject;
using engine::Vector2;
using Points = RendererUtil::Points;

TEST(RendererUtil, HullsHaveOnlyTheirCorners) {
    struct Case {
        const char* name;
        Points points;
        Points hull;
    };
    // Hulls run clockwise with y pointing up, and points on a side are dropped. Fewer than three
    // points come back untouched and in their order, while three equal ones shrink to two.
    const Case cases[] = {
        {"a square with points inside and on its sides",
         {{0, 0}, {2, 2}, {1, 1}, {0, 2}, {1, 0}, {2, 0}},
         {{0, 2}, {2, 2}, {2, 0}, {0, 0}}},
        {"a line", {{0, 0}, {2, 2}, {1, 1}}, {{2, 2}, {0, 0}}},
        {"two points as they are", {{3, 3}, {1, 1}}, {{3, 3}, {1, 1}}},
        {"all at one place", {{1, 1}, {1, 1}, {1, 1}}, {{1, 1}, {1, 1}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(RendererUtil::CalculateConvexHull(c.points), c.hull);
    }
    EXPECT_EQ(RendererUtil::CalculatePolygonArea(cases[0].hull), 4);
    // This is the same square in the opposite direction. The area must not turn negative.
    EXPECT_EQ(RendererUtil::CalculatePolygonArea({{0, 0}, {2, 0}, {2, 2}, {0, 2}}), 4);
    EXPECT_EQ(RendererUtil::CalculatePolygonArea({}), 0);
}

class RendererUtilTest : public testing::Test {
protected:
    RendererUtilTest() {
        // An orthographic size of 5 shows 10 units over 100 pixels, so a unit is 10 pixels and x
        // is visible from -10 to 10.
        engine::Screen::Get().resolution = {.width = 200, .height = 100};
        camera.orthographic = true;
        camera.orthographicSize = 5;
    }

    engine::HeadlessApp app;
    engine::Camera& camera = GameObject::Create("camera").AddComponent<engine::Camera>();
    GameObject& object = GameObject::Create("box");
};

TEST_F(RendererUtilTest, MeasuresABoxOnTheScreen) {
    auto& box = object.AddComponent<engine::SkinnedMeshRenderer>();
    box.sharedMesh = MakeShared<engine::Mesh>();
    box.sharedMesh->SetBounds({.center = {}, .extents = {1, 2, 1}});
    object.GetTransform().SetPosition({0, 0, 10});
    // Extents of 1 and 2 make a box of 2 by 4 units, or 20 by 40 pixels. The scaled area of 0.08
    // is 800 / 10000, twice the box's share of the 20000 pixels on the screen.
    EXPECT_NEAR(RendererUtil::CalculateScreenArea(box, camera), 20 * 40, 0.1f);
    EXPECT_FLOAT_EQ(RendererUtil::CalculateScaledArea(box, camera), 0.08f);
    object.GetTransform().SetPosition({9, 0, 10});
    EXPECT_NEAR(RendererUtil::CalculateScreenArea(box, camera), 10 * 40 + 10 * 40, 0.1f)
        << "from 180 to its edge at 200";
    object.GetTransform().SetPosition({10, 0, 10});
    // The box reaches from 190 to 210 and is cut off at 200.
    EXPECT_NEAR(RendererUtil::CalculateScreenArea(box, camera), 10 * 40, 0.1f) << "half of it is outside";
}

TEST_F(RendererUtilTest, TheVisibleLevelDependsOnDistance) {
    auto& group = object.AddComponent<engine::LODGroup>();
    group.levels = {{.height = 0.5f}, {.height = 0.1f}};
    group.size = 2;
    // The sign of the scale must not matter: size 2 times 2 is 4 units, or 0.4 of the 10 units in
    // view. That is below 0.5, so level 1 shows.
    object.GetTransform().SetLocalScale({1, -2, 1});
    EXPECT_EQ(RendererUtil::GetMaxLOD(group), 1);
    EXPECT_FLOAT_EQ(RendererUtil::GetRelativeHeight(group, camera), 0.4f);
    EXPECT_EQ(RendererUtil::GetVisibleLOD(group, &camera), 1);
    camera.orthographic = false;
    // At 90 degrees the view is twice as high as the distance, so the relative height is 2 /
    // distance. It falls to 0.5 at 4 and to 0.1 at 20, beyond which no level is left and the
    // result is -1.
    camera.fieldOfView = 90;
    const auto levelAt = [&](float distance) {
        object.GetTransform().SetPosition({0, 0, distance});
        return RendererUtil::GetVisibleLOD(group, &camera);
    };
    EXPECT_EQ(levelAt(3.9f), 0);
    EXPECT_EQ(levelAt(4.1f), 1);
    EXPECT_EQ(levelAt(21), -1);
    EXPECT_EQ(RendererUtil::GetVisibleLOD(group), -1) << "nothing draws just now";
}

}  // namespace
}  // namespace rail
