// Pictures of 1920 x 1080. Wanted: a panel or a simple world in less than 15 ms, its PNG file in less than 25.

#include <benchmark/benchmark.h>

#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/painter.h"
#include "engine/render/picture_file.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {
namespace {

// A disc with smooth edges.
Shared<Sprite> Disc(int size) {
    auto texture = MakeShared<Texture2D>(size, size);
    const float middle = static_cast<float>(size) / 2;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Measured from the centre of the pixel, hence the added half, to the centre of the
            // disc.
            const Vector2 place{static_cast<float>(x) + 0.5f - middle, static_cast<float>(y) + 0.5f - middle};
            // The alpha is the distance to the rim, which gives an edge about one pixel wide. For
            // size 64, pixel (0, 32) lies 31.5 from the middle and gets about 0.5; the corner lies
            // 44.5 away and gets about -12.5, and the middle gets about 31. SetPixel receives
            // these values as they are.
            texture->SetPixel(x, y, {0.9f, 0.5f, 0.2f, middle - Length(place)});
        }
    }
    return MakeShared<Sprite>(texture, Rect{0, 0, static_cast<float>(size), static_cast<float>(size)});
}

// Measures a picture of the screen, and its file.
void Measure(benchmark::State& state) {
    for (auto _ : state) {
        // The argument named file chooses what is timed: 0 the painting, anything else the PNG
        // encoding alone.
        if (state.range(0) == 0) {
            benchmark::DoNotOptimize(Painter::Get().PaintScreen());
        } else {
            // The picture is painted anew for each pass but off the clock, so the encoding time
            // contains no painting.
            state.PauseTiming();
            const Shared<Texture2D> picture = Painter::Get().PaintScreen();
            state.ResumeTiming();
            benchmark::DoNotOptimize(EncodePng(*picture));
        }
    }
}

// A whole background, four panes over it, and two hundred icons.
void PaintPanel(benchmark::State& state) {
    const HeadlessApp app;
    GameObject& root = GameObject::Create("canvas");
    root.AddComponent<RectTransform>();
    root.AddComponent<Canvas>();
    // Places an image by its rectangle, as a size and a centre. Images become children of the
    // canvas in the order of the calls: background, panes, icons.
    const auto add = [&](const Rect& place, const Shared<Sprite>& sprite, const Color& color) {
        GameObject& object = GameObject::Create("image", root.GetTransform());
        auto& rectangle = object.AddComponent<RectTransform>();
        rectangle.SetSizeDelta(place.Size());
        rectangle.SetPosition(ToVector3(place.Center()));
        auto& image = object.AddComponent<Image>();
        image.SetSprite(sprite);
        image.SetColor(color);
    };
    // Made once and shared by the 200 icons, while the background gets a larger disc of its own,
    // stretched to the whole screen.
    const Shared<Sprite> disc = Disc(64);
    add({0, 0, 1920, 1080}, Disc(1024), Color::white);
    for (int i = 0; i < 4; ++i) {
        // The panes start at x = 100, 500, 900 and 1300 and are 380 wide, which leaves gaps of 20.
        // They have no sprite, and an alpha of 0.7 lets the background show through.
        add({100.0f + 400.0f * static_cast<float>(i), 100, 380, 800}, nullptr, {0.1f, 0.1f, 0.2f, 0.7f});
    }
    for (int i = 0; i < 200; ++i) {
        // Fills ten rows of twenty: i = 45 falls in column 5 of row 2, at x = 500 and y = 260. The
        // division must stay an integer one, or the rows would slant.
        add({static_cast<float>(100 + i % 20 * 80), static_cast<float>(100 + i / 20 * 80), 70, 70}, disc, Color::white);
    }
    Measure(state);
}
BENCHMARK(PaintPanel)->Unit(benchmark::kMillisecond)->ArgName("file")->Arg(0)->Arg(1);

// Boxes on a plain before a camera, and as many sprites.
void PaintWorld(benchmark::State& state) {
    const HeadlessApp app;
    GameObject::Create("camera").AddComponent<Camera>().GetTransform().SetPosition({0, 3, -12});
    auto box = MakeShared<Mesh>();
    // The box is 2 wide and reaches from y = 0 to y = 2, so an object's position is the middle of
    // the box's bottom.
    box->SetVertices({{-1, 0, -1}, {1, 0, -1}, {-1, 2, -1}, {1, 2, -1}, {-1, 0, 1}, {1, 0, 1}, {-1, 2, 1}, {1, 2, 1}});
    // Twelve triangles, two for each side, in the order front, back, top, bottom, left, right.
    box->subMeshes = {
        {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 2, 6, 3, 3, 6, 7, 0, 1, 4, 1, 5, 4, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5}};
    // All boxes share one mesh, but each gets a material of its own, so that setting a colour
    // doesn't change the others.
    const auto add = [&](Vector3 place, Vector3 scale, const Color& color) {
        GameObject& object = GameObject::Create("box");
        object.GetTransform().SetPosition(place);
        object.GetTransform().SetLocalScale(scale);
        object.AddComponent<MeshFilter>().sharedMesh = box;
        object.AddComponent<MeshRenderer>().SetSharedMaterial(MakeShared<Material>());
        object.GetComponent<MeshRenderer>()->SharedMaterial()->SetMainColor(color);
    };
    // The ground is the same box, flattened: its height of 2 shrinks to 1 and it is moved down by
    // 1, so its top lies at y = 0, where the other boxes stand.
    add({0, -1, 0}, {300, 0.5f, 300}, {0.3f, 0.6f, 0.3f});
    const Shared<Sprite> disc = Disc(256);
    for (int i = 0; i < 100; ++i) {
        // Ten rows of ten, 4 apart: i = 37 gives x = 7 * 4 - 18 = 10 and z = 3 * 4 = 12.
        const Vector3 place{static_cast<float>(i % 10 * 4 - 18), 0, static_cast<float>(i / 10 * 4)};
        add(place, Vector3::one, {0.02f * static_cast<float>(i % 50), 0.4f, 0.6f});
        GameObject& tree = GameObject::Create("tree");
        // Half a step to the side and half a step nearer the camera, so the sprite stands in the
        // gaps between boxes.
        tree.GetTransform().SetPosition(place + Vector3{2, 1, -2});
        tree.AddComponent<SpriteRenderer>().sprite = disc;
    }
    Measure(state);
}
BENCHMARK(PaintWorld)->Unit(benchmark::kMillisecond)->ArgName("file")->Arg(0)->Arg(1);

}  // namespace
}  // namespace rail::engine
