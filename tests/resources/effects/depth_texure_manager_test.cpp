/*
 * Checks a camera component that copies the depth buffer into a texture, publishes it to shaders
 * as _DepthTex and then draws the camera's own render texture to the screen. The newest instance
 * is the current one, and the published texture and temporaries must go when the last is
 * destroyed.
 */
#include "resources/effects/depth_texure_manager.h"

#include <gtest/gtest.h>

#include "engine/render/graphics.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "tests/resources/effects/drawn_frame.h"

namespace rail {
namespace {

using engine::GameObject;

DepthTexureManager& AddDepthCamera() {
    return GameObject::Create("Camera").AddComponent<engine::Camera>().Owner().AddComponent<DepthTexureManager>();
}

Shared<engine::Texture> PublishedDepth() { return engine::Graphics::Get().Globals().GetTexture("_DepthTex"); }

TEST(DepthTexture, IsCopiedEachFrameAndFollowsTheResolution) {
    engine::HeadlessApp app;
    DepthTexureManager& textures = AddDepthCamera();
    const std::vector<std::string> lines = DrawnFrame(app).Lines();
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_TRUE(lines[0].ends_with("DepthBuffer > DepthTex")) << lines[0];
    EXPECT_TRUE(lines[1].ends_with("m_CameraRenderTex > screen")) << lines[1];

    textures.Refresh(640, 360);
    // Refresh replaces the published texture at once, before another frame is drawn.
    EXPECT_EQ(PublishedDepth()->Width(), 640);
    EXPECT_EQ(DrawnFrame(app).Lines().size(), 2u);
    EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 3);
}

TEST(DepthTexture, BelongsToTheNewestCamera) {
    engine::HeadlessApp app;
    DepthTexureManager& old = AddDepthCamera();
    DepthTexureManager& next = AddDepthCamera();
    app.Step();
    // Destroying the older one must not withdraw the texture that the newer one has published.
    GameObject::DestroyImmediate(&old.Owner());
    EXPECT_EQ(DepthTexureManager::Instance(), &next);
    EXPECT_NE(PublishedDepth(), nullptr);
    GameObject::DestroyImmediate(&next.Owner());
    EXPECT_EQ(PublishedDepth(), nullptr);
    EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 0);
}

}  // namespace
}  // namespace rail
