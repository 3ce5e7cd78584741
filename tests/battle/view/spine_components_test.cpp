/*
 * Checks that SpineAni reports the end of an animation once, even if a looping one replaces it.
 * The skeleton is built in code from two motions of half a second, and a headless app moves it
 * frame by frame.
 */
#include "battle/view/units/spine_components.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/testing/headless_app.h"

namespace rail::battle {
namespace {

TEST(SpineAni, CallsBackOnceThoughTheNextAnimationLoops) {
    engine::HeadlessApp app;
    const auto data = MakeShared<engine::SkeletonData>();
    for (const char* name : {"wave", "idle"}) {
        const auto motion = MakeShared<engine::SkeletonMotion>();
        motion->name = name;
        motion->length = 0.5f;
        data->motions.push_back(motion);
    }
    engine::GameObject& cat = engine::GameObject::Create("Cat");
    auto& skeleton = cat.AddComponent<engine::SkeletonAnimation>();
    skeleton.player.data = data;
    cat.AddComponent<SpineGraphicUpdate>();
    auto& figure = cat.AddComponent<SpineAni>();
    figure.skeletonAnimation = skeleton;

    int calls = 0;
    figure.SetAction("wave", false, true, [&] {
        ++calls;
        figure.SetAction("idle", true, true, {});
    });
    // At 60 frames a second this is 2.5 seconds, so idle reaches its end several times and must
    // not call again.
    app.Frames(150);
    EXPECT_EQ(calls, 1);
    // Replaced before a frame has passed, so its callback can't come from wave's own end.
    figure.SetAction("wave", false, true, [&] { ++calls; });
    figure.SetAction("idle", true, true, {});  // takes over the callback that is still due
    app.Frames(150);
    EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace rail::battle
