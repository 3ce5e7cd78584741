/*
 * Checks the combined camera effect, which can smooth edges, build a bloom pyramid, bake a colour
 * grading table and then merge them in one final pass to the screen. Tests set public fields on
 * the component, run a frame and read the values that reached each shader. Further tests cover
 * copying settings from and to a profile, working with DepthTexureManager and temporal
 * antialiasing, whose result depends on earlier frames. Antialiasing needs both the game setting
 * and an index on the component.
 */
#include "resources/effects/vj_uber.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/settings/game_setting.h"
#include "engine/platform/screen.h"
#include "engine/render/graphics.h"
#include "resources/effects/depth_texure_manager.h"
#include "tests/resources/effects/drawn_frame.h"

namespace rail {
namespace {

using namespace engine;
using Lines = std::vector<std::string>;

// Compares by the distance between the vectors, so small errors in several components add up.
void ExpectNear(const Vector4& a, const Vector4& b) {
    EXPECT_LT(Distance(a, b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z << ' ' << a.w;
}

class UberEffect : public testing::Test {
protected:
    // The setting lives in a singleton and would otherwise carry over into the next test.
    ~UberEffect() override { GameSetting::Instance().isAntialiasingOn = false; }

    // Draws a new frame on each call, so fields changed just before are already in the result.
    Vector4 Final(std::string_view property) {
        return DrawnFrame(app).By("Hidden/Vj/UBer").GetVector(Shader::PropertyToID(property));
    }

    HeadlessApp app;
    GameObject& object = GameObject::Create("camera");
    Camera& camera = object.AddComponent<Camera>();
    VJUBer& uber = object.AddComponent<VJUBer>();
};

TEST_F(UberEffect, DrawsTheWholeChainInItsOrder) {
    GameSetting::Instance().isAntialiasingOn = true;
    uber.indexAntialiasing = 1;
    uber.diffusion = 4;
    // Three bloom levels need two steps back up, and the first of these reads the smallest level
    // directly. The table is baked from no source before the final pass reads it.
    EXPECT_EQ(DrawnFrame(app).Lines(), (Lines{
                                           "Hidden/Custom/PostProcessing/SMAA 0: image > image",
                                           "Hidden/Custom/PostProcessing/SMAA 1: image > image",
                                           "Hidden/Custom/PostProcessing/SMAA 2: image > image",
                                           "Hidden/Vj/Bloom 0: image > Bloom_down_0",
                                           "Hidden/Vj/Bloom 2: Bloom_down_0 > Bloom_down_1",
                                           "Hidden/Vj/Bloom 2: Bloom_down_1 > Bloom_down_2",
                                           "Hidden/Vj/Bloom 4: Bloom_down_2 > Bloom_up_1",
                                           "Hidden/Vj/Bloom 4: Bloom_up_1 > Bloom_up_0",
                                           "Hidden/Vj/Lut2DBaker 0: nothing > Color Grading Strip Lut",
                                           "Hidden/Vj/UBer 0: image > screen",
                                       }));
    uber.isEnableBLOOM = false;
    // An index without a mode draws no antialiasing, even while the game setting is on.
    uber.indexAntialiasing = 7;
    const DrawnFrame plain(app);
    EXPECT_EQ(plain.Lines(),
              (Lines{"Hidden/Vj/Lut2DBaker 0: nothing > Color Grading Strip Lut", "Hidden/Vj/UBer 0: image > screen"}));
    EXPECT_FALSE(plain.By("Hidden/Vj/UBer").IsKeywordEnabled("BLOOM"));
    uber.SetEnabled(false);
    EXPECT_EQ(Graphics::Get().TemporariesInUse(), 0);
}

TEST_F(UberEffect, BloomDownsamplesFromTheScreenSize) {
    struct Case {
        const char* name;
        int width, height;
        float ratio, diffusion;
        int firstWidth, firstHeight, levels;
        float sampleScale;
    };
    // The first level is half the screen, at least 1 pixel, and a ratio of -1 or of 1 and more
    // keeps the full width or height. Levels are the whole part of log2(larger side) + diffusion -
    // 10, at least 1, and the sample scale is 0.5 plus the fraction. For 960 and 7 that is 6.9069,
    // giving 6 levels and 1.4069. For 320 and 1 it is -0.6781, giving 1 level and 0.8219.
    constexpr Case cases[] = {
        {"as it comes", 1920, 1080, 0, 7, 960, 540, 6, 1.4069f}, {"wide", 1920, 1080, -1, 7, 1920, 540, 7, 1.4069f},
        {"high", 1920, 1080, 3, 7, 960, 1080, 7, 0.5768f},       {"tiny", 3, 1, 0, 10, 1, 1, 1, 0.5f},
        {"hardly spread", 640, 480, 0, 1, 320, 240, 1, 0.8219f},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Screen::Get().resolution = {.width = c.width, .height = c.height, .refreshRate = 60};
        uber.anamorphicRatio = c.ratio;
        uber.diffusion = c.diffusion;
        const DrawnFrame frame(app);
        const auto first = std::ranges::find_if(frame.commands, [](const auto& command) {
            return command.target && command.target->name == "Bloom_down_0";
        });
        EXPECT_EQ(first->target->Width(), c.firstWidth);
        EXPECT_EQ(first->target->Height(), c.firstHeight);
        EXPECT_NEAR(first->material->GetFloat("_SampleScale"), c.sampleScale, 1e-3f);
        EXPECT_EQ(frame.By("Hidden/Vj/UBer").GetVector("_Bloom_Settings").w, static_cast<float>(c.levels));
    }
}

TEST_F(UberEffect, BloomSurvivesANanDiffusion) {
    // NaN fails ordinary comparisons and has no integer value, so the level count must still end
    // up at its minimum of 1.
    uber.diffusion = std::nanf("");
    EXPECT_EQ(Final("_Bloom_Settings").w, 1);
}

TEST_F(UberEffect, GivesTheShadersTheirValues) {
    uber.threshold = -2;
    uber.intensity = 10;
    uber.dirtIntensity = 0.5f;
    uber.color = {1, 0.5f, 0, 0.25f};
    uber.hueShift = 90;
    uber.saturation = -50;
    uber.contrast = 20;
    uber.mixerRedOutBlueIn = 30;
    uber.brightness = 10;
    uber.ca_intensity = 1;
    uber.rounded = true;
    const DrawnFrame frame(app);
    // The negative threshold is corrected in the component itself, not just in the value sent to
    // the shader.
    EXPECT_EQ(uber.threshold, 0);
    const Material& bloom = frame.By("Hidden/Vj/Bloom");
    EXPECT_EQ(bloom.GetTexture("_AutoExposureTex"), Texture2D::White());
    // This is 0.25 / 0.00001: a small constant keeps the division finite when the threshold is 0.
    EXPECT_NEAR(bloom.GetVector("_Threshold").w, 25'000, 1);
    const Material& baker = frame.By("Hidden/Vj/Lut2DBaker");
    // For a table of 32 steps these are 32, 0.5 / 1024, 0.5 / 32 and 32 / 31.
    ExpectNear(baker.GetVector("_Lut2D_Params"), {32, 0.00048828125f, 0.015625f, 1.032258f});
    // A hue shift of 90 out of 360 degrees is 0.25. Saturation and contrast are percentages around
    // 1, so -50 gives 0.5 and 20 gives 1.2.
    ExpectNear(baker.GetVector("_HueSatCon"), {0.25f, 0.5f, 1.2f, 0});
    ExpectNear(baker.GetVector("_ChannelMixerRed"), {1, 0, 0.3f, 0});
    EXPECT_FLOAT_EQ(baker.GetFloat("_Brightness"), 1.1f);
    const Material& last = frame.By("Hidden/Vj/UBer");
    // The intensity of 10 becomes 2^(10 / 10) - 1 = 1. The last value is the number of levels.
    ExpectNear(last.GetVector("_Bloom_Settings"), {1.4069f, 1, 0.5f, 6});
    // The colour is converted from sRGB to linear, which takes 0.5 to 0.2140. Alpha stays as it
    // is.
    ExpectNear(last.GetVector("_Bloom_Color"), {1, 0.2140f, 0, 0.25f});
    ExpectNear(last.GetVector("_Lut2D_Params"), {1.0f / 1024, 1.0f / 32, 31, 0});
    ExpectNear(last.GetVector("_Vignette_Settings"), {1.5f, 2.5f, 3.5f, 1});
    EXPECT_FLOAT_EQ(last.GetFloat("_ChromaticAberration_Amount"), 0.05f);
    EXPECT_EQ(uber.spectralLut->Width(), 3);
    EXPECT_TRUE(last.IsKeywordEnabled("DISTORT"));
    EXPECT_EQ(Graphics::Get().Globals().GetFloat("_RenderViewportScaleFactor"), 1);

    // At least 1.6 degrees. For outward distortion the shader takes the reciprocal.
    ExpectNear(Final("_Distortion_Amount"), {0.027925f, 0.027927f, 1, 0.01f});
    uber.ld_intensity = -50;
    uber.scale = 2;
    uber.intensityY = 0;
    // 50 times 1.6 is 80 degrees, or 1.3963 radians. Its reciprocal is 0.7162, twice the tangent
    // of half the angle is 1.6782, and the third value is 1 / scale.
    ExpectNear(Final("_Distortion_Amount"), {0.716197f, 1.678199f, 0.5f, -50});
    // An intensity of 0 is raised to 0.0001 and does not reach the shader as zero.
    ExpectNear(Final("_Distortion_CenterScale"), {0, 0, 1, 0.0001f});
}

TEST_F(UberEffect, LoadsAndSavesAProfile) {
    const auto profile = MakeShared<PostProfile>();
    profile->bloom = MakeShared<BloomSettings>();
    profile->bloom->intensity = 3;
    profile->colorGrading = MakeShared<ColorGradingSettings>();
    profile->colorGrading->redCurve->curve = AnimationCurve({{.time = 0, .value = 0.5f}});
    profile->lensDistortion = MakeShared<LensDistortionSettings>();
    profile->lensDistortion->intensity = 20;
    uber.vig_intensity = 0.9f;
    uber.SetProfile(profile);
    // Removing the profile keeps the values that were loaded from it.
    uber.SetProfile(nullptr);
    EXPECT_EQ(uber.intensity, 3);
    EXPECT_EQ(uber.redCurve, profile->colorGrading->redCurve);
    EXPECT_EQ(uber.ld_intensity, 20);
    EXPECT_EQ(uber.vig_intensity, 0.9f) << "the profile has no vignette";
    const Shared<Texture> curves = DrawnFrame(app).By("Hidden/Vj/Lut2DBaker").GetTexture("_Curves");
    // The red curve is a constant 0.5, while the other channels keep the straight line, which is
    // 64 / 127 at pixel 64. Row 0 stays neutral.
    EXPECT_EQ(static_cast<const Texture2D&>(*curves).GetPixel(64, 1),
              (Color{0.5f, 64.0f / 127, 64.0f / 127, 64.0f / 127}));
    EXPECT_EQ(static_cast<const Texture2D&>(*curves).GetPixel(64, 0), (Color{0.5f, 0.5f, 0.5f, 0.5f}));

    uber.SetProfile(profile);
    uber.color = Color::red;
    uber.ld_intensity = 7;
    // Save writes into the profile set just before. Sections that the profile lacks, such as the
    // vignette, are not created.
    uber.Save();
    EXPECT_EQ(profile->bloom->color, Color::red);
    EXPECT_EQ(profile->lensDistortion->intensity, 7);
    EXPECT_EQ(profile->vignette, nullptr);
}

TEST_F(UberEffect, ReadsWhereTheDepthManagerLetsTheCameraDraw) {
    // The fixture's effect goes first, so that the new one is added when the manager is already
    // there. The uber reference must not be used after this.
    GameObject::DestroyImmediate(&uber);
    auto& manager = object.AddComponent<DepthTexureManager>();
    auto& reader = object.AddComponent<VJUBer>();
    EXPECT_TRUE(manager.useVJUber);
    EXPECT_EQ(DrawnFrame(app).Lines().back(), "Hidden/Vj/UBer 0: m_CameraRenderTex > screen");
    reader.SetEnabled(false);
    EXPECT_FALSE(manager.useVJUber);
}

TEST_F(UberEffect, TemporalAntialiasingJittersAndBlendsFrames) {
    GameSetting::Instance().isAntialiasingOn = true;
    uber.indexAntialiasing = 2;
    uber.isEnableBLOOM = false;
    // The lambda returns the material by value, so the copy outlives the temporary frame it was
    // read from.
    const auto smooth = [&] { return DrawnFrame(app).By("Hidden/Custom/PostProcessing/TAA"); };
    std::vector<int> ignored;
    std::vector<float> shifts;
    std::vector<Shared<Texture>> histories;
    for (int frame = 0; frame < 9; ++frame) {
        if (frame == 4) Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60};
        const Material drawn = smooth();
        ignored.push_back(drawn.GetInt("_IgnoreHistory"));
        // Multiplied by the width, the jitter is in pixels, here in ten-thousandths. It follows
        // the base 2 Halton sequence minus 0.5: 1/2, 1/4, 3/4 and 1/8 give 0, -0.25, 0.25 and
        // -0.375. After eight frames it starts again.
        shifts.push_back(std::round(drawn.GetVector("_Jitter").x * static_cast<float>(camera.PixelWidth()) * 10'000));
        histories.push_back(drawn.GetTexture("_HistoryTex"));
    }
    // History is ignored in the first frame, when there is none, and in frame 4, when the size has
    // changed. The jitter sequence runs on through the change.
    EXPECT_EQ(ignored, (std::vector<int>{1, 0, 0, 0, 1, 0, 0, 0, 0}));
    EXPECT_EQ(shifts, (std::vector<float>{0, -2500, 2500, -3750, 1250, -1250, 3750, -4375, 0}));
    // Two history textures take turns, so every second frame reads the same one.
    EXPECT_NE(histories[1], histories[2]);
    EXPECT_EQ(histories[1], histories[3]);

    // Switching to another mode removes the jitter.
    uber.indexAntialiasing = 1;
    // A new field of view shows that the projection follows the camera again: 1 / tan(15 degrees)
    // is 3.7321.
    camera.fieldOfView = 30;
    app.Frame();
    EXPECT_EQ(camera.ProjectionMatrix().m[0][2], 0);
    EXPECT_NEAR(camera.ProjectionMatrix().m[1][1], 3.7321f, 1e-3f);
}

}  // namespace
}  // namespace rail
