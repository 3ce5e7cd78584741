/*
 * Checks two camera helpers in a headless app: a shaker component that shifts the camera's
 * viewport for a few frames, and a plain function that widens the field of view by the screen's
 * aspect.
 */
#include "battle/view/scenery/camera_components.h"

#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::battle {
namespace {

TEST(CameraShaker, JittersTheViewportForAMomentAndPutsItBack) {
    engine::HeadlessApp app;
    auto& camera = engine::GameObject::Create("Camera").AddComponent<engine::Camera>();
    camera.rect = {0.25f, 0.25f, 0.5f, 0.5f};
    auto& shaker = camera.Owner().AddComponent<CameraShaker>();
    EXPECT_EQ(CameraShaker::Inst(), &shaker);
    // The second shake must start from the restored viewport. If the first left an offset behind,
    // the exact comparison at the end would fail.
    for (int hit = 0; hit < 2; ++hit) {
        SCOPED_TRACE(hit);
        shaker.shake();
        app.Frames(1);
        EXPECT_NE(camera.rect.x, 0.25f);
        EXPECT_NEAR(camera.rect.x, 0.25, 0.0075);
        EXPECT_EQ(camera.rect.width, 0.5f);
        app.Frames(10);
        EXPECT_EQ(camera.rect.x, 0.25f);
    }
}

TEST(CameraAdjust, WidensTheViewOnlyOnAScreenThatIsWiderThanUsual) {
    engine::HeadlessApp app;
    const auto& camera = engine::GameObject::Create("Camera").AddComponent<engine::Camera>();
    const float aspect = camera.Aspect();
    // The screen is 1.25 times wider than the usual aspect passed in, so 40 becomes 40 * 1.25 =
    // 50. On a narrower screen the value stays at 40.
    EXPECT_FLOAT_EQ(CameraAdjust::CalcFOV(camera, 40, aspect / 1.25f), 50);
    EXPECT_FLOAT_EQ(CameraAdjust::CalcFOV(camera, 40, aspect * 1.25f), 40);
}

}  // namespace
}  // namespace rail::battle
