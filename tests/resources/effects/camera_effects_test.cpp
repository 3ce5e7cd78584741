/*
 * Runs camera image effects without a window and compares what they draw with expected results.
 * Most tests add components to a camera object, run a frame through DrawnFrame and check the
 * recorded draws, passes and material values; one paints real pixels instead. The recorded lines
 * form a chain, in which an effect's target normally becomes the next one's source. Tests that
 * load shaders by path pack the files into a PackedGame, while the rest share the CameraEffects
 * fixture. Since drawing runs a whole frame, the order of settings and draws within a test
 * matters.
 */
#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"
#include "engine/render/graphics.h"
#include "engine/render/painter.h"
#include "engine/render/post_layer.h"
#include "records/background_blend_fvo.h"
#include "records/background_ca.h"
#include "records/enum_blend.h"
#include "resources/effects/bloom_effect.h"
#include "resources/effects/camera_depth_script.h"
#include "resources/effects/color_blend.h"
#include "resources/effects/post_process_lookup.h"
#include "resources/effects/scene_filters.h"
#include "resources/effects/shader_filters.h"
#include "resources/effects/ui_blur.h"
#include "resources/effects/vignette.h"
#include "tests/resources/effects/drawn_frame.h"
#include "tests/resources/packed_game.h"
#include "ui/panels/ui_manager.h"

namespace rail {
namespace {

using namespace engine;
using Lines = std::vector<std::string>;

TEST(ShaderFilters, RenderThroughTheirLoadedShader) {
    const std::string noise = Files::Read("content/GameRes/Res/Shader/Noise/Noise1.png");
    PackedGame game("", {{"Shader/PostProcessing/Blur/RadialBlur.shader", "{}"},
                         {"Shader/PostProcessing/Distortion.shader", "{}"},
                         {"Shader/Noise/Noise1.png", noise}});
    GameObject& camera = GameObject::Create("camera");
    camera.AddComponent<Camera>();
    // InvertColor has no shader file in the pack, so it shows what an enabled effect does without
    // one: it passes the picture on as a plain copy.
    for (const char* name : {"RadialBlur", "Distortion", "InvertColor"}) {
        PostProcessBase& effect = *GetPostProcess(camera, name);
        EXPECT_EQ(GetPostProcess(camera, name), &effect) << "added once";
        effect.Init();
        // Init leaves the effect off. The properties below are set before Enable and must still
        // reach the material that is drawn.
        EXPECT_FALSE(effect.IsEnabled());
        effect.SetPropertyFloat("_Strength", 0.5f);
        effect.SetPropertyColor("_Color", Color::red);
        effect.Enable(true);
    }
    const DrawnFrame frame(game.app);
    EXPECT_EQ(frame.Lines(),
              (Lines{"RadialBlur -1: image > image", "Distortion -1: image > image", "copy: image > screen"}))
        << "the third has no shader";
    EXPECT_EQ(frame.By("RadialBlur", -1).GetFloat("_Strength"), 0.5f);
    EXPECT_FALSE(frame.By("RadialBlur", -1).Has("_Color"));
    EXPECT_NE(frame.By("Distortion", -1).GetTexture("_NoiseTex"), nullptr);

    // The Ref does not keep the shader loaded. It turns false once the effect has let go of the
    // shader and Collect has run, although it is still in scope here.
    const Ref<Shader> shader = frame.By("RadialBlur", -1).GetShader();
    game.Collect();
    EXPECT_TRUE(shader);
    GetPostProcess(camera, Enum_PostProcess::EffectType::RadialBlur)->Destroy();
    game.Collect();
    EXPECT_FALSE(shader);
    // The chain still begins with a step from image to image, but it is now a plain copy.
    EXPECT_EQ(DrawnFrame(game.app).Lines().front(), "copy: image > image");

    // A type or name that gives no post-process component yields null, even for "Camera", which
    // does name a component on this object.
    EXPECT_EQ(GetPostProcess(camera, Enum_PostProcess::EffectType::Blend), nullptr);
    EXPECT_EQ(GetPostProcess(camera, "Camera"), nullptr);
}

TEST(ColorBlends, LayEachColourOverTheResultOfTheOneBefore) {
    PackedGame game("", {{"Shader/PostProcessing/Blend/Normal.shader", "{}"},
                         {"Shader/PostProcessing/Blend/Multiply.shader", "{}"},
                         {"Shader/PostProcessing/Blend/Overlay.shader", "{}"}});
    GameObject& camera = GameObject::Create("camera");
    camera.AddComponent<Camera>();
    auto& blend = camera.AddComponent<ColorBlend>();
    blend.Init();
    blend.Enable(true);
    // Enabled but without colours, the effect hands the picture on unchanged.
    EXPECT_EQ(DrawnFrame(game.app).Lines(), Lines{"copy: image > screen"});

    const auto items = MakeShared<RecordArray>(BackgroundBlendFVO::recordClass, 2);
    // Both references point into the array, so the fields set through them are in the list that is
    // made from it below.
    auto &red = static_cast<BackgroundBlendFVO&>(*items->Item(0)),
         &blue = static_cast<BackgroundBlendFVO&>(*items->Item(1));
    red.type = Enum_Blend::Enum_BlendType::overlay;
    red.hexadecimalRGB = "#FF0000";
    blue.type = Enum_Blend::Enum_BlendType::multiply;
    // The leading # is optional, and eight digits include alpha: 00, 00, FF, 00 becomes Color(0,
    // 0, 1, 0).
    blue.hexadecimalRGB = "0000FF00";
    BackgroundCA background;
    background.blendList = RecordList<BackgroundBlendFVO>(items);
    blend.SetPropertiesFromCA(background);
    const DrawnFrame frame(game.app);
    // The second blend reads what the first wrote, and the two temporary textures swap roles
    // between the steps. A last copy brings the result to the screen.
    EXPECT_EQ(frame.Lines(), (Lines{"Overlay -1: image > Simple ColorBlend currentSource",
                                    "Multiply -1: Simple ColorBlend currentSource > Simple ColorBlend prevSource",
                                    "copy: Simple ColorBlend prevSource > screen"}));
    EXPECT_EQ(frame.By("Overlay", -1).GetColor("_BaseColor"), Color::red);
    EXPECT_EQ(frame.By("Multiply", -1).GetColor("_BaseColor"), Color(0, 0, 1, 0));
}

class CameraEffects : public testing::Test {
protected:
    Lines Draw() { return DrawnFrame(app).Lines(); }
    // DrawnFrame prints the material's name, so the name given here is how a draw is recognised in
    // the expected lines.
    static Shared<Material> Named(std::string_view name) {
        auto material = MakeShared<Material>();
        material->name = name;
        return material;
    }

    // Members are initialised in this order: the application, then the object, then the camera
    // that is added to it.
    HeadlessApp app;
    GameObject& object = GameObject::Create("UICamera");
    Camera& camera = object.AddComponent<Camera>();
};

TEST_F(CameraEffects, ColorBlendsShowInPaintedPictures) {
    const auto shader = [](std::string_view name) {
        auto made = MakeShared<Shader>();
        made->name = name;
        return made;
    };
    // One column of four rows is enough to see the gradient change with height.
    Screen::Get().resolution = {.width = 1, .height = 4};
    camera.clearFlags = ClearFlags::SolidColor;
    camera.backgroundColor = {0.8f, 0.8f, 0.2f, 1};
    // The object stays inactive while the component gets its shaders and layers, so they are in
    // place when it is activated.
    object.SetActive(false);
    auto& blend = object.AddComponent<ColorBlendBG>();
    blend.normalShader = shader("Normal");
    blend.multiplyShader = shader("Multiply");
    blend.overlayShader = shader("Overlay");
    blend.blendDataList = {{.type = "multiply", .hexadecimalRGB = "#FF0000", .gradient = true, .range = 0.5f},
                           {.type = "overlay", .hexadecimalRGB = "#FF00FF80"}};
    object.SetActive(true);
    const Shared<Texture2D> picture = Painter::Get().PaintScreen();
    const auto bytes = picture->Pixels8();
    // Rows run from the bottom up. In the upper two, with centres at 0.625 and 0.875, the multiply
    // has a strength of 0.25 and 0.75 and takes green from 0.8 to 0.6 and 0.2. The
    // half-transparent overlay then gives 0.4 and 0.1, or 102 and 25. In the lower rows green goes
    // straight from 0.8 to 0.7, or 178.
    EXPECT_EQ(std::vector(bytes.begin(), bytes.end()),
              (std::vector<PixelBytes>{{230, 178, 77}, {230, 178, 77}, {230, 102, 57}, {230, 25, 20}}))
        << "the gradient covers the upper half";
}

TEST_F(CameraEffects, TheSimpleBloomDownsamplesUpToItsLimit) {
    auto& bloom = object.AddComponent<BloomEffect>();
    bloom.bloomShader = MakeShared<Shader>();
    bloom.bloomShader->name = "Bloom";
    bloom.iterations = 100;
    Screen::Get().resolution = {.width = 20, .height = 8, .refreshRate = 60};
    // The screen is the limit here, not the 100 iterations: a height of 8 halves to 4, 2 and 1,
    // and just two levels are drawn. Pass 0 fills the first, pass 1 goes down, pass 2 comes back
    // up and pass 3 finishes.
    EXPECT_EQ(Draw(), (Lines{"Bloom 0: image > Simple Bloom currentDestination",
                             "Bloom 1: Simple Bloom currentDestination > Simple Bloom currentDestination_1",
                             "Bloom 2: Simple Bloom currentDestination_1 > Simple Bloom currentDestination",
                             "Bloom 3: Simple Bloom currentDestination > screen"}));
    bloom.iterations = 1;
    bloom.debug = true;
    // One iteration leaves no steps down or up, and debug replaces the final pass 3 with pass 4.
    EXPECT_EQ(Draw(), (Lines{"Bloom 0: image > Simple Bloom currentDestination",
                             "Bloom 4: Simple Bloom currentDestination > screen"}));
    EXPECT_EQ(Graphics::Get().TemporariesInUse(), 0);
}

TEST_F(CameraEffects, SceneFiltersNeedTheirMaterials) {
    auto& sand = object.AddComponent<SandPostEffect>();
    EXPECT_EQ(camera.depthTextureMode, DepthTextureMode::Depth);
    // Without its material this effect draws nothing at all, not even a copy. CustomPostProcessing
    // below does copy the picture in that case.
    EXPECT_EQ(Draw(), Lines{});
    sand.mat = Named("sand");
    sand.fogFar = 90;
    const DrawnFrame frame(app);
    EXPECT_EQ(frame.Lines(), Lines{"sand -1: image > screen"});
    EXPECT_EQ(frame.By("sand", -1).GetFloat("_FogFar"), 90);

    sand.SetEnabled(false);
    auto& aberration = object.AddComponent<CustomPostProcessing>();
    EXPECT_EQ(Draw(), Lines{"copy: image > screen"});
    aberration.material = Named("colours");
    aberration.intensity = 2;
    // This graphics device selects the LOW variant of the keyword. The amount is a twentieth of
    // the intensity, so 2 gives 0.1.
    SystemInfo::Get().graphicsDevice = GraphicsDevice::OpenGLES2;
    const DrawnFrame coloured(app);
    EXPECT_TRUE(coloured.By("colours", -1).IsKeywordEnabled("CHROMATIC_ABERRATION_LOW"));
    EXPECT_FLOAT_EQ(coloured.By("colours", -1).GetFloat("_ChromaticAberration_Amount"), 0.1f);
}

TEST_F(CameraEffects, SomeUseBuiltInShaders) {
    object.AddComponent<VHSEffect>().ScanPower = 0.5f;
    object.AddComponent<Vignette>().intensity = 1;
    const DrawnFrame frame(app);
    // Neither component was given a shader, and they draw in the order in which they were added.
    // The first uses pass -1, so By needs the pass for it, while the vignette matches the default
    // pass 0.
    EXPECT_EQ(frame.Lines(), (Lines{"CustomFilter/VHS -1: image > image", "Hidden/Vj/Vignette 0: image > screen"}));
    EXPECT_EQ(frame.By("CustomFilter/VHS", -1).GetFloat("_ScanPower"), 0.5f);
    // The first value is three times the intensity of 1. The others follow from settings that the
    // test leaves alone.
    EXPECT_EQ(frame.By("Hidden/Vj/Vignette").GetVector("_Vignette_Settings"), (Vector4{3, 2.5f, 3.5f, 0}));
}

TEST_F(CameraEffects, ProfilesMayHaveCustomEffects) {
    auto& layer = object.AddComponent<PostLayer>();
    EXPECT_EQ(Draw(), Lines{"copy: image > screen"});
    layer.profile = MakeShared<PostProfile>();
    const auto density = MakeShared<VertexDensityPostProcessEffect>();
    // The same effect object is listed twice and must run twice, with a temporary picture in
    // between that is given back afterwards.
    layer.profile->effects = {density, density};
    const DrawnFrame frame(app);
    EXPECT_EQ(frame.Lines(), (Lines{"Hidden/VertexDensityPostProcess 0: image > image",
                                    "Hidden/VertexDensityPostProcess 0: image > screen"}));
    EXPECT_EQ(frame.By("Hidden/VertexDensityPostProcess").GetColor("_DensityColor"), Color::red);
    EXPECT_EQ(Graphics::Get().TemporariesInUse(), 0);
}

TEST_F(CameraEffects, TheDepthScriptEnablesDepthOnItsCamera) {
    auto& script = object.AddComponent<CameraDepthScript>();
    EXPECT_EQ(camera.depthTextureMode, DepthTextureMode::Depth);
    // A frame without a camera must not stop the script. When a new camera appears, the next frame
    // adds Depth to its mode and keeps the MotionVectors flag that was already set.
    GameObject::DestroyImmediate(&camera);
    app.Frame();
    auto& next = object.AddComponent<Camera>();
    next.depthTextureMode = DepthTextureMode::MotionVectors;
    app.Frame();
    EXPECT_EQ(next.depthTextureMode, DepthTextureMode::Depth | DepthTextureMode::MotionVectors);
    EXPECT_TRUE(script.IsEnabled());
}

TEST_F(CameraEffects, TheInterfaceIsBlurredForOneFrame) {
    ui::UIManager panels;
    BlurCameraController controller(panels);
    // Without a BlurBehaviour the request is refused, and its callback must not run.
    EXPECT_FALSE(controller.Execute(2, [] { ADD_FAILURE() << "there is nothing to capture with"; }));
    object.AddComponent<BlurBehaviour>();
    EXPECT_EQ(Draw(), Lines{});

    std::string called;
    EXPECT_TRUE(controller.Execute(2, [&] { called += "first "; }));
    // Two requests made before the same frame share one blur, and their callbacks run in order.
    // The third is made from inside a callback, so it has to wait for the next frame instead of
    // joining the list being worked through.
    EXPECT_TRUE(controller.Execute(2, [&] {
        called += "second ";
        controller.Execute(2, [&] { called += "third "; });
    }));
    EXPECT_EQ(Draw(), (Lines{"Custom/Blur/BackBlurRT 0: image > image", "Custom/Blur/BackBlurRT 1: image > RT_Blur",
                             "copy: image > screen"}));
    EXPECT_EQ(called, "first second ");
    app.Frame();
    EXPECT_EQ(called, "first second third ");
    EXPECT_EQ(controller.BlurMat()->MainTexture()->name, "RT_Blur");
    // With no request left, the blur goes idle again and draws nothing.
    EXPECT_EQ(Draw(), Lines{});
}

}  // namespace
}  // namespace rail
