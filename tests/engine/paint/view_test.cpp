#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// A camera at the origin that looks along z at 40 x 20 pixels, with a view 2 high at the depth 1.
class Views : public testing::Test {
protected:
    Views() : camera(GameObject::Create("Camera").AddComponent<Camera>()) {
        camera.targetTexture = MakeShared<RenderTexture>(TargetDescription{.width = 40, .height = 20});
        camera.fieldOfView = 90;
        camera.backgroundColor = Color::black;
    }

    // A square that faces the camera.
    static MeshRenderer& AddSquare(float halfSize, Vector3 place, Color color) {
        auto mesh = MakeShared<Mesh>();
        const float s = halfSize;
        mesh->SetVertices({{-s, -s, 0}, {s, -s, 0}, {-s, s, 0}, {s, s, 0}});
        mesh->subMeshes = {{0, 1, 2, 2, 1, 3}};
        GameObject& object = GameObject::Create("Square");
        object.GetTransform().SetPosition(place);
        object.AddComponent<MeshFilter>().sharedMesh = mesh;
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMaterial(MakeShared<Material>());
        renderer.OwnMaterial()->SetMainColor(color);
        return renderer;
    }

    Color Seen(int x, int y) {
        camera.Render();
        const Shared<Texture2D> copy = MakeShared<Texture2D>(1, 1);
        Graphics::Get().ReadPixels(camera.targetTexture, x, y, copy);
        return copy->GetPixel(0, 0);
    }

    HeadlessApp app;
    Camera& camera;
};

TEST_F(Views, NearThingsHideFarOnesWhateverTheirOrder) {
    AddSquare(0.5f, {0, 0, 1}, Color::red);
    AddSquare(4, {0, 0, 4}, Color::blue);
    EXPECT_EQ(Seen(20, 10), Color::red);
    EXPECT_EQ(Seen(16, 6), Color::red);
    EXPECT_EQ(Seen(14, 10), Color::blue);
    EXPECT_EQ(Seen(9, 10), Color::black) << "the background";
}

TEST_F(Views, OnlyTheCamerasLayersShow) {
    MeshRenderer& square = AddSquare(1, {0, 0, 1}, Color::red);
    square.Owner().layer = 3;
    camera.cullingMask = 1 << 3;
    EXPECT_EQ(Seen(20, 10), Color::red);
    camera.cullingMask = ~(1 << 3);
    EXPECT_EQ(Seen(20, 10), Color::black);
}

TEST_F(Views, AFloorReachesUnderTheCamera) {
    MeshRenderer& floor = AddSquare(50, {0, -1, 0}, Color::green);
    floor.GetTransform().SetEulerAngles({90, 0, 0});
    EXPECT_GT(Seen(20, 0).g, 0.3f);
    EXPECT_GT(Seen(0, 8).g, 0.3f);
    EXPECT_EQ(Seen(20, 12), Color::black) << "above the horizon";
}

TEST_F(Views, SpritesBlendWithWhatIsBehindThem) {
    AddSquare(4, {0, 0, 4}, Color::blue);
    auto texture = MakeShared<Texture2D>(2, 1);
    texture->filterMode = FilterMode::Point;
    texture->wrapMode = WrapMode::Clamp;
    texture->SetPixel(0, 0, {1, 0, 0, 0.5f});
    texture->SetPixel(1, 0, Color::clear);
    auto& picture = GameObject::Create("Picture").AddComponent<SpriteRenderer>();
    picture.sprite = MakeShared<Sprite>(texture, Rect{0, 0, 2, 1}, Vector2{0.5f, 0.5f}, 1.0f);
    picture.GetTransform().SetPosition({0, 0, 1});
    const Color left = Seen(11, 10);
    EXPECT_NEAR(left.r, 0.5f, 0.01f);
    EXPECT_NEAR(left.b, 0.5f, 0.01f);
    EXPECT_EQ(Seen(28, 10), Color::blue);
    picture.flipX = true;
    EXPECT_EQ(Seen(11, 10), Color::blue);
}

}  // namespace
}  // namespace rail::engine
