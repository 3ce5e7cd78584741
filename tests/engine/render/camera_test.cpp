/*
 * Checks how cameras map points, pass their image through effects and are ordered. The fixture
 * fixes the screen at 800 by 600, which puts the middle at 400, 300 for the expected pixels. The
 * rendering test attaches small effects to the camera, records the draw commands of one frame and
 * follows the image from the first effect to the screen.
 */
#include "engine/render/camera.h"

#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/render/camera_effect.h"
#include "engine/render/cameras.h"
#include "engine/render/graphics.h"
#include "engine/render/recorder.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

void ExpectNear(const Vector3& a, const Vector3& b, float tolerance) {
    EXPECT_LT(Distance(a, b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                         << b.z;
}

class CameraTest : public testing::Test {
protected:
    // Runs after the app and the camera were made, so the camera has to follow a later change of
    // the resolution.
    CameraTest() { Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60}; }

    Camera& Make(const char* name) { return GameObject::Create(name).AddComponent<Camera>(); }

    HeadlessApp app;
    Camera& camera = Make("camera");
};

TEST_F(CameraTest, ProjectsWorldPointsToTheScreen) {
    struct Case {
        const char* name;
        bool orthographic;
        Vector3 world, screen;
    };
    // At 90 degrees, half the view height equals the distance: y = 10 at z = 10 is 300 pixels.
    constexpr Case cases[] = {
        {"middle", false, {0, 0, 10}, {400, 300, 10}},       {"upper edge", false, {0, 10, 10}, {400, 600, 10}},
        {"to the right", false, {5, 0, 10}, {550, 300, 10}}, {"behind", false, {0, 0, -4}, {400, 300, -4}},
        {"flat", true, {5, -5, 100}, {700, 0, 100}},
    };
    camera.fieldOfView = 90;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        camera.orthographic = c.orthographic;
        ExpectNear(camera.WorldToScreenPoint(c.world), c.screen, 1e-2f);
    }
}

TEST_F(CameraTest, ScreenAndWorldAreExactInverses) {
    camera.GetTransform().SetPosition({100, 20, -30});
    camera.GetTransform().SetEulerAngles({20, 130, 5});
    camera.GetTransform().SetLocalScale({2, 3, 4});
    for (const bool orthographic : {false, true}) {
        camera.orthographic = orthographic;
        camera.rect = {0.25f, 0.1f, 0.5f, 0.8f};
        const Vector3 screen{333, 222, 50};
        ExpectNear(camera.WorldToScreenPoint(camera.ScreenToWorldPoint(screen)), screen, 1e-2f);
        const Ray ray = camera.ScreenPointToRay(screen);
        // The expected depth is taken from the result itself, so only x and y are compared: any
        // point of the ray must fall on the same pixel.
        ExpectNear(camera.WorldToScreenPoint(ray.PointAt(20)), {333, 222, camera.WorldToScreenPoint(ray.PointAt(20)).z},
                   1e-2f);
    }
}

TEST_F(CameraTest, AnExplicitProjectionStaysUntilReset) {
    Matrix4x4 jittered = camera.ProjectionMatrix();
    const Matrix4x4 plain = jittered;
    jittered.m[0][2] += 0.1f;
    camera.SetNonJitteredProjectionMatrix(plain);
    camera.SetProjectionMatrix(jittered);
    // Has no effect while a matrix is set. After the reset the projection follows this angle, so
    // it differs from the plain one.
    camera.fieldOfView = 20;
    EXPECT_EQ(camera.ProjectionMatrix(), jittered);
    EXPECT_EQ(camera.NonJitteredProjectionMatrix(), plain);
    camera.ResetProjectionMatrix();
    EXPECT_NE(camera.ProjectionMatrix(), plain);
}

// Renders through a material with its own value.
class Tint : public CameraEffect {
public:
    int culls = 0;
    float strength = 0;

private:
    void OnPreCull() override { ++culls; }
    void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) override {
        // The camera that is rendering must be known during the effect.
        EXPECT_NE(Camera::Current(), nullptr);
        _material->SetFloat("_Strength", strength);
        Graphics::Get().Blit(source, target, _material, 0);
    }

    // One for each effect. The recorded commands refer to the material, so with a shared one both
    // would show the strength set last.
    Shared<Material> _material = MakeShared<Material>();
};

// Overrides nothing, so it must not get a place in the chain of images.
class Bystander : public CameraEffect {};

TEST_F(CameraTest, EffectsPassTheImageOnInComponentOrder) {
    GameObject& object = camera.Owner();
    auto& first = object.AddComponent<Tint>();
    auto& second = object.AddComponent<Tint>();
    object.AddComponent<Bystander>();
    first.strength = 1;
    second.strength = 2;
    int preCulls = 0;
    // Adds 100 for any other camera, so a wrong one can't pass for a right count.
    Cameras::Get().preCull.Add([&](Camera& culled) { preCulls += &culled == &camera ? 1 : 100; });
    app.Frame();  // shows that the other component isn't called to render
    // Starts after the first frame, so only the commands of the second are taken.
    Recorder::Get().Start();
    app.Frame();
    const std::vector<DrawCommand> drawn = Recorder::Get().Take();
    // The camera comes first, and the effects' blits are at 2 and 4. The idle component adds none.
    ASSERT_EQ(drawn.size(), 5u);
    EXPECT_EQ(drawn[0].kind, DrawKind::Camera);
    EXPECT_EQ(drawn[2].kind, DrawKind::Blit);
    EXPECT_EQ(drawn[2].material->GetFloat("_Strength"), 1);
    EXPECT_EQ(drawn[4].material->GetFloat("_Strength"), 2);
    // The second effect reads what the first one wrote.
    EXPECT_EQ(drawn[4].source, drawn[2].target);
    EXPECT_EQ(drawn[4].target, nullptr) << "the last one draws on the screen";
    // The images between the effects are only borrowed and must be given back by the end of the
    // frame.
    EXPECT_EQ(Graphics::Get().TemporariesInUse(), 0);
    // Both frames count, the unrecorded one too.
    EXPECT_EQ(first.culls, 2);
    EXPECT_EQ(preCulls, 2);
}

TEST_F(CameraTest, CamerasRenderByDepthAndMainIsFoundByTag) {
    Camera& back = Make("back");
    back.depth = -1;
    back.Owner().tag = "MainCamera";
    // Made later but listed first, because its depth is lower.
    EXPECT_EQ(Camera::All(), (std::vector<Camera*>{&back, &camera}));
    EXPECT_EQ(Camera::Main(), &back);
    back.Owner().SetActive(false);
    // The remaining camera lacks the tag and doesn't step in.
    EXPECT_EQ(Camera::Main(), nullptr);
}

}  // namespace
}  // namespace rail::engine
