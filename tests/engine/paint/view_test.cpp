/*
 * Checks what a camera sees by building small scenes, rendering them and reading single pixels.
 * The camera of the fixture stands at the origin with simple proportions, so the column and row of
 * a thing follow from its place. Helpers add squares and sprites, and Seen renders the scene anew
 * for each pixel it reads. So a test can change the scene between two reads and compare. The last
 * test goes through the painter and the screen instead.
 */
#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/line_renderer.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/painter.h"
#include "engine/render/render_settings.h"
#include "engine/render/sorting_group.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/test_canvas.h"
#include "engine/ui/image.h"
#include "tests/memory_limit.h"

namespace rail::engine {
namespace {

// A camera at the origin that looks along z at 40 x 20 pixels, with a view 2 high at the depth 1.
class Views : public testing::Test {
protected:
    // With 90 degrees the view is twice as high as the depth, so at depth 1 a unit takes 10
    // pixels. A point appears at column 20 + 10 x / z and row 10 + 10 y / z, with row 0 at the
    // bottom.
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
        // Two triangles that share the edge between corners 1 and 2.
        mesh->subMeshes = {{0, 1, 2, 2, 1, 3}};
        GameObject& object = GameObject::Create("Square");
        object.GetTransform().SetPosition(place);
        object.AddComponent<MeshFilter>().sharedMesh = mesh;
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetSharedMaterial(MakeShared<Material>());
        renderer.OwnMaterial()->SetMainColor(color);
        return renderer;
    }

    // A picture of one colour that faces the camera at the depth 1.
    static SpriteRenderer& AddPicture(Color color, int order, Transform* parent = nullptr) {
        GameObject& object = parent == nullptr ? GameObject::Create("Picture") : GameObject::Create("Picture", *parent);
        object.GetTransform().SetPosition({0, 0, 1});
        auto& renderer = object.AddComponent<SpriteRenderer>();
        renderer.sprite = PlainSprite(color);
        renderer.sortingOrder = order;
        return renderer;
    }
    // The last number is the pixels per unit: with 1, the single pixel becomes a square of one
    // unit around its middle.
    static Shared<Sprite> PlainSprite(Color color) {
        auto texture = MakeShared<Texture2D>(1, 1);
        texture->SetPixel(0, 0, color);
        return MakeShared<Sprite>(texture, Rect{0, 0, 1, 1}, Vector2{0.5f, 0.5f}, 1.0f);
    }

    Color Seen(int x, int y) {
        // Rendering on each call means that no earlier picture is read by mistake.
        camera.Render();
        const Shared<Texture2D> copy = MakeShared<Texture2D>(1, 1);
        Graphics::Get().ReadPixels(camera.targetTexture, x, y, copy);
        return copy->GetPixel(0, 0);
    }

    // Declared before the camera, because the camera's object is created while the app exists.
    HeadlessApp app;
    Camera& camera;
};

TEST_F(Views, NearThingsHideFarOnesWhateverTheirOrder) {
    // Added first, so the blue square would paint over it if the order decided. Red covers columns
    // 15 to 24. Blue is 8 wide at depth 4 and covers 10 to 29.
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
    // The mask has one bit per layer, so layer 3 is the bit 1 << 3. The complement below shows all
    // the others.
    camera.cullingMask = 1 << 3;
    EXPECT_EQ(Seen(20, 10), Color::red);
    camera.cullingMask = ~(1 << 3);
    EXPECT_EQ(Seen(20, 10), Color::black);
}

TEST_F(Views, AFloorReachesUnderTheCamera) {
    // The floor is 100 long and also lies behind the camera. Its triangles have to be cut there:
    // dropping them would leave a hole at the lower edge.
    MeshRenderer& floor = AddSquare(50, {0, -1, 0}, Color::green);
    floor.GetTransform().SetEulerAngles({90, 0, 0});
    EXPECT_GT(Seen(20, 0).g, 0.3f);
    // Row 8 looks down by 0.15 per unit of depth and meets the floor at a depth of about 6.7.
    EXPECT_GT(Seen(0, 8).g, 0.3f);
    EXPECT_EQ(Seen(20, 12), Color::black) << "above the horizon";
}

TEST_F(Views, SpritesBlendWithWhatIsBehindThem) {
    AddSquare(4, {0, 0, 4}, Color::blue);
    auto texture = MakeShared<Texture2D>(2, 1);
    // Together with clamping this keeps the two halves sharp, so the pixels read below have one
    // plain colour.
    texture->filterMode = FilterMode::Point;
    texture->wrapMode = WrapMode::Clamp;
    texture->SetPixel(0, 0, {1, 0, 0, 0.5f});
    texture->SetPixel(1, 0, Color::clear);
    auto& picture = GameObject::Create("Picture").AddComponent<SpriteRenderer>();
    picture.sprite = MakeShared<Sprite>(texture, Rect{0, 0, 2, 1}, Vector2{0.5f, 0.5f}, 1.0f);
    picture.GetTransform().SetPosition({0, 0, 1});
    // The sprite is 2 units wide and covers columns 10 to 29. Column 11 lies in its red half,
    // which mixes evenly with the blue behind it.
    const Color left = Seen(11, 10);
    EXPECT_NEAR(left.r, 0.5f, 0.01f);
    EXPECT_NEAR(left.b, 0.5f, 0.01f);
    EXPECT_EQ(Seen(28, 10), Color::blue);
    picture.flipX = true;
    // Flipped, the clear half is on the left and lets the blue through.
    EXPECT_EQ(Seen(11, 10), Color::blue);
}

TEST_F(Views, ASortingGroupIsDrawnAsOne) {
    auto& group = GameObject::Create("Group").AddComponent<SortingGroup>();
    AddPicture(Color::red, 6, &group.GetTransform());
    AddPicture(Color::green, 5, &group.GetTransform());
    AddPicture(Color::blue, 1);
    // The group counts with its own order, which isn't set yet, against the 1 of the blue picture.
    // Red's 6 matters within the group alone.
    EXPECT_EQ(Seen(20, 10), Color::blue) << "whatever the orders in the group are";
    group.sortingOrder = 2;
    // With 2 the whole group comes to the front, and inside it red, with 6, covers green, with 5.
    EXPECT_EQ(Seen(20, 10), Color::red);
}

TEST_F(Views, AFigureShowsItsAttachmentsWhereItsBonesAre) {
    const auto data = MakeShared<SkeletonData>();
    // The hand is one unit to the right of the root, which is 10 pixels: column 30 instead of 20.
    data->bones = {{.name = "root"}, {.name = "hand", .parent = "root", .position = {1, 0}}};
    data->slots = {{.name = "body", .bone = "root", .attachment = "body"},
                   {.name = "glove", .bone = "hand", .attachment = "glove", .color = Color::green}};
    const auto skin = MakeShared<Skin>("default");
    for (const int slot : {0, 1}) {
        const auto attachment = MakeShared<Attachment>();
        // The glove is white, so that the green seen later must come from its slot's colour.
        attachment->sprite = PlainSprite(slot == 0 ? Color::red : Color::white);
        // The slot finds its attachment by this name, which works because both slots are named
        // like their attachments.
        skin->Set(slot, data->slots[static_cast<std::size_t>(slot)].name, attachment);
    }
    data->skins = {skin};
    GameObject& figure = GameObject::Create("Figure");
    figure.GetTransform().SetPosition({0, 0, 1});
    figure.AddComponent<MeshRenderer>();
    SkeletonPlayer& player = figure.AddComponent<SkeletonAnimation>().player;
    player.data = data;
    EXPECT_EQ(Seen(20, 10), Color::black) << "not yet";
    // The first call builds the skeleton from the data. Before it the figure has nothing to show.
    player.GetSkeleton();
    EXPECT_EQ(Seen(20, 10), Color::red);
    EXPECT_EQ(Seen(30, 10), Color::green);
    // Mirrors the figure around its root: the hand moves from column 30 to column 10.
    player.GetSkeleton().scale.x = -1;
    EXPECT_EQ(Seen(30, 10), Color::black);
    EXPECT_EQ(Seen(10, 10), Color::green);
    // The figure's colour multiplies those of its parts, so red becomes black.
    player.GetSkeleton().color = Color::black;
    EXPECT_EQ(Seen(20, 10), Color::black);
}

TEST_F(Views, ASkinnedMeshFollowsItsBones) {
    GameObject& bone = GameObject::Create("Bone");
    auto& skinned = GameObject::Create("Flag").AddComponent<SkinnedMeshRenderer>();
    skinned.sharedMesh = MakeShared<Mesh>();
    skinned.sharedMesh->SetVertices({{0, -0.5f, 1}, {0, 0.5f, 1}, {0, 0, 0}});
    skinned.sharedMesh->subMeshes = {{0, 1, 2}};
    // The first two corners have no bone and stay with the mesh. The third follows bone 0 and lies
    // right at it, since its own place is zero.
    skinned.sharedMesh->bones = {-1, -1, 0};
    skinned.bones = {bone.GetTransform()};
    bone.GetTransform().SetPosition({1, 0, 1});
    // The tip is at column 30 and the base at column 20, so column 24 is inside.
    EXPECT_EQ(Seen(24, 10), Color::white);
    bone.GetTransform().SetPosition({-1, 0, 1});
    EXPECT_EQ(Seen(24, 10), Color::black);
    // Now the tip is at column 10 and the triangle shows its other side, which has to be visible
    // too.
    EXPECT_EQ(Seen(16, 10), Color::white);
}

TEST_F(Views, OneLevelOfDetailShows) {
    MeshRenderer& fine = AddSquare(0.5f, {0, 0, 1}, Color::red);
    MeshRenderer& coarse = AddSquare(0.5f, {0, 0, 1}, Color::blue);
    auto& group = GameObject::Create("Levels").AddComponent<LODGroup>();
    // Each height is the least share of the view at which its level shows. A square 1 high fills
    // 0.5 at depth 1, 0.25 at depth 2 and about 0.06 at depth 9, which gives fine, coarse and
    // nothing.
    group.levels = {{.height = 0.4f, .renderers = {fine}}, {.height = 0.1f, .renderers = {coarse}}};
    group.GetTransform().SetPosition({0, 0, 1});
    // The squares become children, so moving the group moves them as well.
    for (MeshRenderer* level : {&fine, &coarse}) level->GetTransform().SetParent(&group.GetTransform());
    EXPECT_EQ(Seen(20, 10), Color::red);
    group.GetTransform().SetPosition({0, 0, 2});
    EXPECT_EQ(Seen(20, 10), Color::blue);
    group.GetTransform().SetPosition({0, 0, 9});
    EXPECT_EQ(Seen(20, 10), Color::black);
}

TEST_F(Views, ALineIsAsWideAsItSaysAndChangesItsColour) {
    auto& line = GameObject::Create("Line").AddComponent<LineRenderer>();
    line.positions = {{-1, 0, 1}, {1, 0, 1}};
    // The line reaches 0.2 to each side of its middle, which is 2 pixels: rows 8 to 11. Row 12 is
    // outside.
    line.widthMultiplier = 0.4f;
    line.startColor = Color::red;
    line.endColor = Color::blue;
    // Column 11 is about 7 percent along the line, which leaves more than 0.9 of the red. Column
    // 28 mirrors it for the blue.
    EXPECT_GT(Seen(11, 11).r, 0.9f);
    EXPECT_GT(Seen(28, 8).b, 0.9f);
    EXPECT_EQ(Seen(11, 12), Color::black);
}

TEST_F(Views, EachSceneHasItsOwnSky) {
    SceneManager& scenes = SceneManager::Get();
    scenes.AddScene("Battle", [](Scene&) {});
    Scene& journey = scenes.ActiveScene();
    const auto dusk = MakeShared<Material>();
    dusk->SetMainColor(Color::red);
    // The settings belong to the scene that is active at this moment.
    RenderSettings::Get().skybox = dusk;
    EXPECT_EQ(Seen(0, 0), Color::red);
    // Additive keeps the first scene loaded, so the test can return to it below.
    const Ref<Scene> battle = scenes.LoadScene("Battle", LoadMode::Additive);
    scenes.SetActiveScene(*battle);
    // The new scene has no sky, which leaves the camera's black background.
    EXPECT_EQ(Seen(0, 0), Color::black);
    scenes.SetActiveScene(journey);
    EXPECT_EQ(Seen(0, 0), Color::red);
}

TEST_F(Views, FogHidesWhatIsFar) {
    AddSquare(1, {0, 0, 5}, Color::red);
    RenderSettings& air = RenderSettings::Get();
    air.fog = true;
    air.fogMode = FogMode::Linear;
    air.fogColor = Color::blue;
    air.fogEndDistance = 10;
    // At depth 5 of 10 the fog takes half: red and blue are equal.
    EXPECT_NEAR(Seen(20, 10).r, 0.5f, 0.01f);
    EXPECT_NEAR(Seen(20, 10).b, 0.5f, 0.01f);
    // The square now stands where the fog is complete, so nothing of its red is left.
    air.fogEndDistance = 5;
    EXPECT_EQ(Seen(20, 10), Color::blue);
}

TEST_F(Views, TheScreenShowsWhatAnotherCameraSeesNow) {
    // Not even a picture that ended early leaves later ones out of date.
    const auto huge = MakeShared<RenderTexture>(TargetDescription{.width = 4000, .height = 4000});
    try {
        const MemoryLimit limit(1 << 20);
        // So large a picture may fail under the limit. The test goes on either way, as what counts
        // is the painting after it.
        Painter::Get().PaintView(camera, *huge);
    } catch (const std::exception&) {
    }
    const TestCanvas canvas;
    canvas.Add("Screen", {0, 0, 100, 100}).AddComponent<RawImage>().SetTexture(camera.targetTexture);
    SpriteRenderer& picture = AddPicture(Color::red, 0);
    // The camera isn't rendered by hand here: painting the screen has to bring its texture up to
    // date first.
    EXPECT_EQ(Painter::Get().PaintScreen()->GetPixel(50, 50), Color::red);
    picture.color = Color::black;
    // The sprite changed after the last picture, so an old copy of the texture would still be red.
    EXPECT_EQ(Painter::Get().PaintScreen()->GetPixel(50, 50), Color::black);
}

}  // namespace
}  // namespace rail::engine
