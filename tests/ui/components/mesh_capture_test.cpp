/*
 * Checks that a figure of overlapping parts fades evenly when it is first captured in a texture
 * and then drawn on a half-transparent quad. `AddFigure` builds the skeleton in code; the test
 * captures it, switches the original off, fills the quad from the capture and reads pixels from
 * the painted screen. The order matters, because the quad and its texture come from what `Draw`
 * has captured.
 */
#include "ui/components/mesh_capture.h"

#include <gtest/gtest.h>

#include "engine/render/painter.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/testing/headless_app.h"

namespace rail::ui {
namespace {

using engine::Color;
using engine::GameObject;

// Two white boxes, one half over the other.
engine::MeshRenderer& AddFigure() {
    const auto data = MakeShared<engine::SkeletonData>();
    data->bones = {{.name = "root"}};
    data->slots = {{.name = "coat", .bone = "root", .attachment = "box"},
                   {.name = "hat", .bone = "root", .attachment = "box"}};
    const auto skin = MakeShared<engine::Skin>("default");
    for (const int slot : {0, 1}) {
        const auto box = MakeShared<engine::Attachment>();
        // The boxes are 2 wide and centred on 0 and 1, so they cover -1 to 1 and 0 to 2 and share
        // the stretch from 0 to 1.
        box->position = {static_cast<float>(slot), 0};
        box->size = {2, 2};
        skin->Set(slot, "box", box);
    }
    data->skins = {skin};
    GameObject& figure = GameObject::Create("Figure");
    auto& renderer = figure.AddComponent<engine::MeshRenderer>();
    figure.AddComponent<engine::SkeletonAnimation>().player.data = data;
    figure.GetComponent<engine::SkeletonAnimation>()->player.Initialize(engine::Overwrite::No);
    return renderer;
}

TEST(MeshCapture, OverlappingPartsFadeAsOnePicture) {
    const engine::HeadlessApp app;
    auto& camera = GameObject::Create("Camera").AddComponent<engine::Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    camera.backgroundColor = Color::black;
    engine::MeshRenderer& figure = AddFigure();
    MeshCapture capture("Figure");
    ASSERT_TRUE(capture.Draw(figure, {}, camera, 1024));
    // If the original were still drawn, its full white would spoil the brightness measured below.
    figure.forceOff = true;

    GameObject& quad = GameObject::Create("Quad");
    quad.AddComponent<engine::MeshFilter>().sharedMesh = MakeShared<engine::Mesh>();
    capture.FillQuad(*quad.GetComponent<engine::MeshFilter>()->sharedMesh, quad.GetTransform());
    const auto faded = MakeShared<engine::Material>();
    faded->renderQueue = 3000;
    faded->SetMainTexture(capture.Texture());
    faded->SetMainColor({1, 1, 1, 0.5f});
    quad.AddComponent<engine::MeshRenderer>().SetSharedMaterial(faded);

    const Shared<engine::Texture2D> picture = engine::Painter::Get().PaintScreen();
    // Turns a world x into a screen pixel and reads its red channel, which is enough for a picture
    // of white, black and grey.
    const auto seen = [&](float x) {
        const engine::Vector3 place = camera.WorldToScreenPoint({x, 0, 0});
        return picture->GetPixel(static_cast<int>(place.x), static_cast<int>(place.y)).r;
    };
    // The points lie on the first box, on the overlap and on the second box. White at half alpha
    // over black gives 0.5 at all three, while boxes faded one by one would give 0.75 in the
    // overlap.
    for (const float x : {-0.5f, 0.5f, 1.5f}) EXPECT_NEAR(seen(x), 0.5f, 0.01f) << x;
    EXPECT_EQ(seen(-1.2f), 0);
}

}  // namespace
}  // namespace rail::ui
