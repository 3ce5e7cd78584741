/*
 * Changes the scene's global render settings through the helpers and checks which values arrive.
 * Fog and skybox are compared with a snapshot taken first, which is then applied again. The custom
 * reflection is tested with a patch that stops the helper's methods, and the image helper by the
 * pixels it leaves in a texture.
 */
#include "resources/scenes/render_settings_util.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "resources/scenes/image_helper_mo.h"

namespace rail {
namespace {

using engine::Color;
using engine::FogMode;
using engine::RenderSettings;

TEST(RenderSettingsUtil, ASnapshotRestoresChangedSettings) {
    const engine::HeadlessApp app;
    RenderSettings& scene = RenderSettings::Get();
    scene.fog = true;
    scene.fogMode = FogMode::ExponentialSquared;
    scene.skybox = MakeShared<engine::Material>();
    const RenderSettingsData before = RenderSettingsUtil::GetCurrentRenderSettingsData();

    // The colour text wins over the empty colour field: 255 becomes 1, 128 becomes 128/255 and -51
    // becomes -0.2, while alpha ends as 0 whatever the fourth number is. The mode field doesn't
    // decide either, as the lower-case text leads to Linear.
    RenderSettingsUtil::SetRenderSettings({.IsChangeFog = true,
                                           .FogEnable = true,
                                           .StrFogColor = "255, 128,-51,7",
                                           .FogColor = {},
                                           .StrFogMode = "exponential",
                                           .FogMode = FogMode::Exponential,
                                           .Density = 0.5f});
    EXPECT_EQ(scene.skybox, before.SkyboxMaterial) << "there was no other";
    EXPECT_EQ(scene.fogColor, (Color{1, 128 / 255.0f, -0.2f, 0}));
    EXPECT_EQ(scene.fogMode, FogMode::Linear);
    // Switching the fog off ignores the other fog values, so the density stays 0.5 and doesn't
    // become 9.
    RenderSettingsUtil::SetRenderSettings({.IsChangeFog = true, .FogEnable = false, .Density = 9});
    EXPECT_FALSE(scene.fog);
    EXPECT_EQ(scene.fogDensity, 0.5f);
    RenderSettingsUtil::SetSkybox(nullptr);
    // IsChangeFog isn't set, so FogEnable has no effect and the fog stays off.
    RenderSettingsUtil::SetFog({.FogEnable = true});
    EXPECT_FALSE(scene.fog);

    RenderSettingsUtil::SetRenderSettings(before);
    EXPECT_EQ(scene.skybox, before.SkyboxMaterial);
    EXPECT_EQ(scene.fogColor, before.FogColor);
    EXPECT_EQ(scene.fogMode, FogMode::ExponentialSquared);
    // Fewer than three parts, or a part that isn't a number, throw.
    for (const char* text : {"", "1,2", "1,2,x"})
        EXPECT_THROW(RenderSettingsUtil::GetColorFromStr(text), FormatException) << text;
}

// While the patch sets the break flag, the setter stores nothing and the getter returns null. Once
// the patches are cleared, the first texture shows up again, so the second never replaced it.
TEST(RenderSettingsHelper, PatchesMayKeepTheReflection) {
    const engine::HeadlessApp app;
    const Shared<engine::Texture> station = MakeShared<engine::Texture2D>(1, 1),
                                  train = MakeShared<engine::Texture2D>(1, 1);
    RenderSettingsHelper::SetCustomReflectionCubemap(station);
    BDHUManager::InitInstance();
    BDHUManager::Instance()->AddPatch("RenderSettingsHelper", BDHUManager::PATCH_TYPE_FUNC, "keep");
    BDHUManager::Instance()->PushFunc("keep", [](std::string_view, std::string_view, Object*, const Value&) {
        BDHUManager::Instance()->SetBreakFlag();
    });
    RenderSettingsHelper::SetCustomReflectionCubemap(train);
    EXPECT_EQ(RenderSettingsHelper::GetCustomReflectionCubemap(), nullptr);
    BDHUManager::Instance()->Clear();
    EXPECT_EQ(RenderSettingsHelper::GetCustomReflectionCubemap(), station);
}

// Only a fully white pixel becomes transparent; green at 0.9 is enough to keep the other one
// opaque. The helper changes the sprite's own texture, so the test can read the pixels there after
// a frame.
TEST(ImageHelperMO, RemovesWhite) {
    engine::HeadlessApp app;
    const auto texture = MakeShared<engine::Texture2D>(2, 1);
    texture->SetPixel(0, 0, {1, 1, 1, 1});
    texture->SetPixel(1, 0, {1, 0.9f, 1, 1});
    engine::GameObject& object = engine::GameObject::Create("stamp");
    object.AddComponent<engine::Image>().SetSprite(MakeShared<engine::Sprite>(texture, engine::Rect{0, 0, 2, 1}));
    object.AddComponent<ImageHelperMO>();
    app.Frame();
    EXPECT_EQ(texture->GetPixel(0, 0).a, 0);
    EXPECT_EQ(texture->GetPixel(1, 0).a, 1);
}

}  // namespace
}  // namespace rail
