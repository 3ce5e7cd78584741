/*
 * Checks the data that rendering works from, without looking at a drawn image. Renderer bounds are
 * compared with values worked out by hand, and materials and property blocks are changed after
 * being handed over to see who notices. Textures are written and read back in two formats,
 * temporary render textures are taken and released, and colour grading is evaluated at its neutral
 * settings.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/render/graphics.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/post_profile.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(Renderers, BoundsFollowTheShapeAndTransform) {
    const HeadlessApp app;
    GameObject& object = GameObject::Create("crate");
    auto& renderer = object.AddComponent<MeshRenderer>();
    // Without a mesh the bounds are empty rather than an error.
    EXPECT_EQ(renderer.GetBounds(), Bounds());
    auto mesh = MakeShared<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {2, 0, 0}, {2, 4, 6}});
    object.AddComponent<MeshFilter>().sharedMesh = mesh;
    object.GetTransform().SetPosition({10, 0, 0});
    object.GetTransform().SetEulerAngles({0, 90, 0});
    object.GetTransform().SetLocalScale({1, 2, 1});
    // The mesh box has centre (1, 2, 3) and equal extents. Scaling doubles y to 4, the quarter
    // turn takes z to x and x to -z, giving (3, 4, -1), and the position adds 10 to x. Extents
    // swap x and z but stay positive.
    const Bounds bounds = renderer.GetBounds();
    EXPECT_LT(Distance(bounds.center, {13, 4, -1}), 1e-4f);
    EXPECT_LT(Distance(bounds.extents, {3, 4, 1}), 1e-4f);

    auto& picture = GameObject::Create("picture").AddComponent<SpriteRenderer>();
    // 200 x 100 pixels become 2 x 1 units. The pivot is the middle of the left edge, so the centre
    // lies one unit to its right.
    picture.sprite = MakeShared<Sprite>(Texture2D::White(), Rect{0, 0, 200, 100}, Vector2{0, 0.5f});
    EXPECT_EQ(picture.GetBounds(), (Bounds{{1, 0, 0}, {1, 0.5f, 0}}));
}

TEST(Materials, AreSharedUntilARendererRequestsItsOwn) {
    const HeadlessApp app;
    GameObject& object = GameObject::Create("crate");
    auto& first = object.AddComponent<MeshRenderer>();
    auto& second = object.AddComponent<MeshRenderer>();
    const auto material = MakeShared<Material>();
    material->SetColor("_Color", Color::red);
    first.SetSharedMaterial(material);
    second.SetSharedMaterial(material);
    // The first request copies the material and puts the copy in this renderer's shared slot;
    // later requests return that same copy. The second renderer keeps the original, which stays
    // red.
    first.OwnMaterial()->SetColor("_Color", Color::blue);
    EXPECT_EQ(first.OwnMaterial(), first.SharedMaterial()) << "copied once";
    EXPECT_EQ(second.SharedMaterial()->GetColor("_Color"), Color::red);
    EXPECT_EQ(material->GetVector(Shader::PropertyToID("_Color")), (Vector4{1, 0, 0, 1}));
    EXPECT_EQ(material->GetFloat("_Unset"), 0);

    PropertyBlock block;
    block.SetFloat("_White_Intensity", 2);
    first.SetPropertyBlock(block);
    block.Clear();
    EXPECT_EQ(first.GetPropertyBlock().GetFloat("_White_Intensity"), 2) << "a renderer keeps what it was given";
}

TEST(Textures, KeepPixelsAsTheirFormatAllows) {
    const HeadlessApp app;
    Texture2D bytes(2, 2);
    bytes.wrapMode = WrapMode::Clamp;
    // The default format stores values between 0 and 1, so 2 is kept as 1 and -1 as 0.
    bytes.SetPixel(0, 0, {0.5f, 2, -1, 0});
    EXPECT_NEAR(bytes.GetPixel(0, 0).r, 0.5f, 1.0f / 255);
    // Clamp turns x = -5 into 0, the pixel just written.
    EXPECT_EQ(bytes.GetPixel(-5, 0).g, 1);
    EXPECT_EQ(bytes.GetPixel(1, 1), Color::white);
    // At u = 0.5 the sample lies halfway between the two pixels of the bottom row, and v = 0.25 is
    // that row's centre: alpha is the mean of 0 and 1.
    EXPECT_NEAR(bytes.GetPixelBilinear(0.5f, 0.25f).a, 0.5f, 1e-4f);

    Texture2D floats(2, 1, TextureFormat::RGBAHalf);
    // Half floats keep 3 unclamped, and 3 and 0.25 are exact in them, so equality holds.
    const Color bright{3, 0.25f, 0, 1};
    floats.SetPixels(std::vector<Color>{bright, Color::red});
    EXPECT_EQ(floats.GetPixels(), (std::vector<Color>{bright, Color::red}));
    EXPECT_THROW(floats.SetPixels(std::vector<Color>(3)), ArgumentException);
    EXPECT_THROW(Texture2D(0, 5), ArgumentException);
}

TEST(RenderTextures, TemporariesAreReused) {
    const HeadlessApp app;
    const TargetDescription small{.width = 64, .height = 64};
    const auto first = RenderTexture::GetTemporary(small);
    EXPECT_NE(RenderTexture::GetTemporary(small), first);
    RenderTexture::ReleaseTemporary(first);
    // If the second release put the texture into the pool again, the two requests below would both
    // receive it and two users would draw over each other.
    RenderTexture::ReleaseTemporary(first);
    EXPECT_EQ(RenderTexture::GetTemporary(small), first);
    EXPECT_NE(RenderTexture::GetTemporary(small), first) << "released twice, it still is one";
}

TEST(PostProfiles, NeutralGradingChangesNothing) {
    EXPECT_EQ(WhiteBalance(0, 0), Vector3::one);
    EXPECT_EQ(GradingLift({}), Vector3::zero);
    EXPECT_EQ(GradingInverseGamma({}), Vector3::one);
    EXPECT_EQ(GradingGain({}), Vector3::one);
    const Vector3 warm = WhiteBalance(50, 0);
    EXPECT_GT(warm.x, warm.z);

    GradingCurve curve = GradingCurve::Identity();
    // The argument identifies the frame. The cache has 128 entries, so entry 64 of the identity
    // curve is 64/127.
    curve.Cache(1);
    EXPECT_FLOAT_EQ(curve.CachedValue(64), 64.0f / 127);
    // The emptied curve goes unnoticed while the frame number stays 1; frame 2 samples it again
    // and gets 0.
    curve.curve = {};
    curve.Cache(1);
    EXPECT_EQ(curve.CachedValue(127), 1) << "read once a frame";
    curve.Cache(2);
    EXPECT_EQ(curve.CachedValue(127), 0);
}

}  // namespace
}  // namespace rail::engine
