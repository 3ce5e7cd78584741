/*
 * Moves an object one unit a frame and checks which points its trail still holds.
 */
#include "engine/render/trail_renderer.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(TrailRenderer, KeepsThePathOfTheLastMoments) {
    HeadlessApp app;
    auto& trail = GameObject::Create("Comet").AddComponent<TrailRenderer>();
    trail.time = 0.25f;
    for (int x = 0; x < 6; ++x) {
        trail.GetTransform().SetPosition({static_cast<float>(x), 0, 0});
        app.Frame(0.1);
    }
    // The points at x = 5, 4 and 3 are about 0, 0.1 and 0.2 seconds old; x = 2, at 0.3, is past
    // the limit.
    EXPECT_EQ(trail.PositionCount(), 3);
    EXPECT_FLOAT_EQ(trail.GetBounds().Min().x, 3);
    trail.Clear();
    app.Frames(2, 0.1);
    EXPECT_EQ(trail.PositionCount(), 1);
}

}  // namespace
}  // namespace rail::engine
