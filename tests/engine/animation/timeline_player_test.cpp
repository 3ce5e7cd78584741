/*
 * Plays a two-second timeline on a cart and a lamp, first past its end under three wrap modes and
 * then with a pause, a changed speed and a destroyed object. Tracks name their objects, which are
 * children of the player's. App frames drive the player, and the checks read the cart's position
 * and whether the lamp is active.
 */
#include "engine/animation/timeline_player.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// Over two seconds a cart rolls from 0 to 10, and a lamp is on during the second one.
class CartTimeline : public testing::Test {
protected:
    CartTimeline() {
        ClassRegistry::Get().Include(DescribeEngine);
        const auto roll = MakeShared<KeyframeClip>();
        roll->duration = 2;
        roll->clip = MakeShared<AnimationClip>();
        // Tangents of 5 match the slope 10 / 2, so the cart rolls evenly and x is 5 times the
        // time.
        roll->clip->SetCurve("", &cart.GetClass(), "localPosition.x", AnimationCurve({{0, 0, 5, 5}, {2, 10, 5, 5}}));
        const auto shine = MakeShared<ActivationClip>();
        shine->start = shine->duration = 1;
        player.asset = MakeShared<TimelineAsset>();
        // The third track names no existing object and holds a null clip; playing must get past
        // both.
        player.asset->tracks = {{"cart", {roll}}, {"lamp", {shine}}, {"missing", {shine, nullptr}}};
    }

    HeadlessApp app;
    GameObject& root = GameObject::Create("scene");
    Transform& cart = GameObject::Create("cart", root.GetTransform()).GetTransform();
    GameObject& lamp = GameObject::Create("lamp", root.GetTransform());
    TimelinePlayer& player = root.AddComponent<TimelinePlayer>();
};

TEST_F(CartTimeline, EndsAsItsWrapModeSays) {
    // Results after 2.5 s, half a second past the end: Loop is back at 0.5 s, where x is 2.5 and
    // the lamp is off.
    const struct {
        TimelineWrap wrap;
        bool isStarted, isLit;
        float x;
    } cases[] = {{TimelineWrap::Stop, false, false, 10},
                 {TimelineWrap::Hold, true, true, 10},
                 {TimelineWrap::Loop, true, false, 2.5f}};
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.wrap));
        player.Stop();
        player.wrapMode = c.wrap;
        player.Play();
        app.Frames(2, 0.25);
        EXPECT_FALSE(lamp.IsActiveSelf());
        app.Frames(4, 0.25);
        EXPECT_TRUE(lamp.IsActiveSelf());
        app.Frames(4, 0.25);
        EXPECT_EQ(player.IsStarted(), c.isStarted);
        EXPECT_EQ(lamp.IsActiveSelf(), c.isLit);
        EXPECT_FLOAT_EQ(cart.LocalPosition().x, c.x);
    }
}

TEST_F(CartTimeline, PausesChangesSpeedAndOutlivesItsObjects) {
    player.Play();
    player.speed = 2;
    app.Frame(0.25);
    player.Pause();
    app.Frame(0.25);
    EXPECT_FLOAT_EQ(cart.LocalPosition().x, 2.5f);
    // Its clip would begin at 1 s, and the last frames run to 1.5 s, so the player meets a track
    // whose object is gone.
    GameObject::DestroyImmediate(&lamp);
    player.Play();
    app.Frames(2, 0.25);
    EXPECT_FLOAT_EQ(cart.LocalPosition().x, 7.5f);
}

}  // namespace
}  // namespace rail::engine
