/*
 * Checks two curves, a thrown arc and a quadratic Bezier segment, against values worked out by
 * hand.
 */
#include "core/util/curves.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

TEST(Parabola, FindsWhereItFallsThroughAHeight) {
    const engine::HeadlessApp app;
    auto& arc = engine::GameObject::Create("Ball").AddComponent<Parabola>();
    arc.Init({0, 0, 0}, {10, 0, 0});
    EXPECT_EQ(arc.CalculateParabola(0.5f), (engine::Vector3{5, 7.5f, 0}));
    // The arc rises to 7.5 halfway. It passes height 4 twice, and the later, falling pass counts.
    // Heights above the peak or below the end give 1.
    const std::pair<float, float> cases[] = {{4, 0.8416f},    {7.5f, 0.5f}, {7, 0.6291f},
                                             {0.3f, 0.9899f}, {8, 1},       {-1, 1}};
    for (const auto& [height, t] : cases) EXPECT_NEAR(arc.GetTargetPersent(height), t, 0.001) << height;
}

TEST(BezierSegment, LeavesTowardsItsControlPointAndGoesOnPastItsEnd) {
    const BezierSegment segment{{0, 0, 0}, {0, 4, 0}, {3, 0, 0}};
    EXPECT_EQ(segment.GetDirection(0), (engine::Vector3{0, 1, 0}));
    EXPECT_NEAR(segment.GetDirection(1).x, 0.6, 1e-6);
    // At t = 2 the weights are 1, -4 and 4, so x = 4 * 3 = 12 and y = -4 * 4 = -16.
    EXPECT_EQ(segment.GetPoint(2), (engine::Vector3{12, -16, 0}));
}

}  // namespace
}  // namespace rail
