/*
 * Checks which points a polygon collider contains, given two outlines, a position and a scale. A
 * point within both outlines counts as outside, which makes the inner one a hole.
 */
#include "engine/physics/polygon_collider.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(PolygonColliders, ContainWhatLiesWithinTheirOutlines) {
    const HeadlessApp app;
    auto& area = GameObject::Create("pond").AddComponent<PolygonCollider>();
    // An arrow that points to the right, with a hole.
    area.paths = {{{0, 0}, {4, 2}, {0, 4}, {1, 2}}, {{2, 1.8f}, {2.5f, 1.8f}, {2.5f, 2.2f}, {2, 2.2f}}};
    area.GetTransform().SetPosition({10, 0, 5});
    area.GetTransform().SetLocalScale({2, 1, 1});
    struct Case {
        Vector2 point;
        bool isInside;
    };
    // World x is 10 + 2 * local x: 13 is 1.5 in the arrow, 11 is 0.5 in its notch and 14.5 is 2.25
    // in the hole. The last point would be inside if the position were ignored.
    constexpr Case cases[] = {
        {{13, 2}, true},    {{11, 2}, false},    {{14.5f, 2}, false},
        {{17.5f, 2}, true}, {{17.5f, 3}, false}, {{3, 2}, false},
    };
    for (const Case& c : cases) EXPECT_EQ(area.Contains(c.point), c.isInside) << c.point.x << ' ' << c.point.y;
    area.SetEnabled(false);
    EXPECT_FALSE(area.Contains({13, 2}));
}

}  // namespace
}  // namespace rail::engine
