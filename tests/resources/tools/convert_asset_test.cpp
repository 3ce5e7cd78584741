/*
 * Checks that ConvertAsset copies the values of a post-processing profile into the effect
 * components of the same camera object, and that these effects then draw with them. The converter
 * is given just the profile, so it has to find Bloom and ColorGradingEffect itself; both are added
 * before SetProfile is called.
 */
#include "resources/tools/convert_asset.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "resources/effects/bloom.h"
#include "resources/effects/color_grading_effect.h"
#include "tests/resources/effects/drawn_frame.h"

namespace rail {
namespace {

TEST(ConvertAsset, GivesTheEffectsOfACameraTheirValues) {
    engine::HeadlessApp app;
    engine::GameObject& object = engine::GameObject::Create("camera");
    object.AddComponent<engine::Camera>();
    auto& bloom = object.AddComponent<Bloom>();
    auto& grading = object.AddComponent<ColorGradingEffect>();
    auto& converter = object.AddComponent<ConvertAsset>();

    const auto profile = MakeShared<engine::PostProfile>();
    profile->bloom = MakeShared<engine::BloomSettings>();
    profile->bloom->diffusion = 3;
    profile->bloom->dirtTexture = engine::Texture2D::White();
    profile->colorGrading = MakeShared<engine::ColorGradingSettings>();
    profile->colorGrading->postExposure = 2;
    // The camera has no vignette component, so this part of the profile must be passed over
    // without an error and adds no pass to the frame.
    profile->vignette = MakeShared<engine::VignetteSettings>();
    converter.SetProfile(profile);
    EXPECT_EQ(bloom.dirtTexture, engine::Texture2D::White());
    EXPECT_EQ(grading.postExposure, 2);
    EXPECT_EQ(grading.masterCurve, profile->colorGrading->masterCurve);

    const DrawnFrame frame(app);
    // The diffusion of 3 shows here as two steps down and one step up. Bloom then goes from image
    // to image, the lookup strip is baked, and grading writes to the screen last.
    EXPECT_EQ(frame.Lines(), (std::vector<std::string>{
                                 "Hidden/Vj/Bloom 0: image > Simple Bloom_down_0",
                                 "Hidden/Vj/Bloom 2: Simple Bloom_down_0 > Simple Bloom_down_1",
                                 "Hidden/Vj/Bloom 4: Simple Bloom_down_1 > Simple Bloom_up_0",
                                 "Hidden/Vj/BloomCam 0: image > image",
                                 "Hidden/Vj/Lut2DBaker 0: nothing > Color Grading Strip Lut",
                                 "Hidden/Vj/ColorGrading 0: image > screen",
                             }));
    EXPECT_TRUE(frame.By("Hidden/Vj/BloomCam").IsKeywordEnabled("BLOOM"));
}

}  // namespace
}  // namespace rail
