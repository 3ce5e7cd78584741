/*
 * Draws cameras, widgets and the immediate-mode interface into textures on the CPU. `PaintScreen`
 * and `PaintView` both lead to `PaintCamera`, which clears its area, gathers renderers and
 * widgets, paints them in their common order and then applies the camera's effects. Whenever a
 * surface needs the pixels of a render texture, `PixelsOf` first paints that texture, so painting
 * can nest. `_painted` holds the targets already begun for the current picture, and `Nesting`
 * empties it when the outermost one ends.
 */
#include "engine/paint/cpu_painter.h"

#include <algorithm>
#include <utility>

#include "engine/paint/gui_elements.h"
#include "engine/paint/renderers.h"
#include "engine/paint/widgets.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/render/command_buffer.h"
#include "engine/render/render_settings.h"
#include "engine/render/render_texture.h"
#include "engine/scene/game_object.h"
#include "engine/time/callback.h"

namespace rail::engine {

namespace {

// One thing to paint and its place in the order. `paint` refers to local variables of the function
// that made it, so it must run before that function returns.
struct Item {
    DrawOrder order;
    std::function<void()> paint;
};

// Rounds the corners and not the size, so that neighbouring areas share an edge. On a picture 101
// pixels wide, halves that meet at 50.5 both end up at 51, without a gap or an overlap. Clamping
// keeps the area inside the picture.
Rect WholePixels(const Rect& area, const Texture2D& picture) {
    const auto inside = [&](Vector2 point) {
        return Vector2{Clamp(std::round(point.x), 0.0f, static_cast<float>(picture.Width())),
                       Clamp(std::round(point.y), 0.0f, static_cast<float>(picture.Height()))};
    };
    return Rect::FromCorners(inside(area.Min()), inside(area.Max()));
}

void PaintInOrder(std::vector<Item>& items) {
    // The sort is stable: items of equal order keep the order in which they were gathered, which
    // puts a camera's renderers before its widgets.
    std::ranges::stable_sort(items, {}, &Item::order);
    for (const Item& item : items) Callback::Run(item.paint);
}

// With other flags the earlier colours stay, so whoever paints such a camera has to provide what
// lies beneath it.
bool ClearsColors(const Camera& camera) {
    return camera.clearFlags == ClearFlags::Skybox || camera.clearFlags == ClearFlags::SolidColor;
}

// Fills the view with the sky's colour and picture, or with the camera's own colour.
void ClearColors(const Camera& camera, Raster& raster, const Rect& area, const TextureSource& textures) {
    // Without a skybox material the camera's background colour is used, even if its flags ask for
    // the sky.
    const Shared<Material> sky = camera.clearFlags == ClearFlags::Skybox ? RenderSettings::Get().skybox : nullptr;
    const Color color = sky ? sky->MainColor() : camera.backgroundColor;
    const Texture2D* picture = sky ? textures(sky->MainTexture().Get()) : nullptr;
    // Only a camera with a target texture keeps the colour's transparency; the screen is always
    // cleared to opaque.
    raster.Clear(area, {color.r, color.g, color.b, camera.targetTexture ? color.a : 1});
    if (picture == nullptr) return;
    WidgetMesh quad;
    quad.AddQuad(area, {0, 0, 1, 1}, color);
    raster.clip = {.inside = area, .holes = {}};
    Stage(raster, area).Draw(quad.vertices, quad.corners, Matrix4x4::identity, {.texture = picture});
}

void PaintEffects(const Camera& camera, Raster& raster, const Rect& area) {
    for (const auto& component : camera.Owner().Components()) {
        const auto* effect = ComponentCast<CameraEffect>(component.get());
        if (effect == nullptr || !effect->IsActiveAndEnabled()) continue;
        // An effect works on the picture itself, so the raster is finished before each one,
        // including whatever an earlier effect has led to.
        raster.Finish();
        Callback::Run([&] { effect->PaintOver(raster.Picture(), area); });
    }
}

}  // namespace

// Forgets what was painted when the outermost picture ends, even by an exception.
struct CpuPainter::Nesting {
    explicit Nesting(CpuPainter& of) : painter(of) { ++painter._nesting; }
    Nesting(const Nesting&) = delete;
    ~Nesting() {
        if (--painter._nesting == 0) painter._painted.clear();
    }

    CpuPainter& painter;
};

void CpuPainter::PaintView(const Camera& camera, RenderTexture& target) {
    Paint(target, [&](Raster& raster) {
        // A camera of the screen that keeps the colours draws over the cameras before it.
        for (const Camera* before : Camera::All()) {
            // The first two conditions don't depend on `before`: a camera that has a target or
            // clears the colours ends the loop at once. Otherwise the loop paints the screen's
            // cameras up to this one.
            if (camera.targetTexture || ClearsColors(camera) || before == &camera) break;
            if (!before->targetTexture) PaintCamera(*before, raster);
        }
        PaintCamera(camera, raster);
    });
}

void CpuPainter::Paint(RenderTexture& target, const std::function<void(Raster& raster)>& work) {
    const Nesting nesting(*this);
    // Registered before the work starts, so that a texture that shows itself, directly or through
    // another one, is used as it is at that moment. Otherwise `PixelsOf` would recurse without
    // end.
    _painted.push_back(&target);
    // The picture stays with the target between calls, so only a new one is cleared. Later work
    // draws over what is there unless it clears the picture itself.
    const bool isNew = !target.picture;
    if (isNew) target.picture = MakeShared<Texture2D>(target.Width(), target.Height());
    // Taking the depths out of the member leaves it empty for nested pictures, which then get
    // memory of their own and can't overwrite the depths in use here.
    Raster raster(*target.picture, std::exchange(_spareDepths, {}));
    if (isNew) raster.Clear(raster.clip.inside, Color::clear);
    work(raster);
    raster.Finish();
    target.picture->Apply();
    _spareDepths = raster.TakeDepths();
}

Shared<Texture2D> CpuPainter::PaintScreen() {
    const Resolution& screen = Screen::Get().resolution;
    auto picture = MakeShared<Texture2D>(screen.width, screen.height, TextureFormat::ARGB32);
    Raster raster(*picture, std::exchange(_spareDepths, {}));
    std::vector<Camera*> cameras = Camera::All();
    std::erase_if(cameras, [](const Camera* camera) { return static_cast<bool>(camera->targetTexture); });
    // The first camera hides the previous contents only if it clears the colours and covers the
    // whole screen. In all other cases some pixels might never be painted, so they start out
    // black.
    if (cameras.empty() || !ClearsColors(*cameras.front()) || cameras.front()->rect != Rect{0, 0, 1, 1}) {
        raster.Clear(raster.clip.inside, Color::black);
    }
    // Spans all cameras and overlays, so a render texture that several of them show is painted
    // once for the whole screen.
    const Nesting nesting(*this);
    for (const Camera* camera : cameras) PaintCamera(*camera, raster);
    PaintOverlays(raster, screen.width, screen.height);
    Callback::Run([&] {
        PaintGui(raster, {0, 0, static_cast<float>(screen.width), static_cast<float>(screen.height)});
    });
    raster.Finish();
    _spareDepths = raster.TakeDepths();
    return picture;
}

void CpuPainter::PaintCamera(const Camera& camera, Raster& raster) {
    const Rect area = WholePixels(camera.PixelRect(), raster.Picture());
    const TextureSource textures = [this](const Texture* texture) { return PixelsOf(texture); };
    if (ClearsColors(camera)) ClearColors(camera, raster, area, textures);
    // Depths are cleared even for a camera that keeps the colours, so its objects aren't hidden by
    // those of earlier cameras.
    if (camera.clearFlags != ClearFlags::Nothing) raster.ClearDepths(area);
    Stage stage(raster, camera);
    std::vector<Item> items;
    for (const SeenRenderer& seen : FindRenderers(camera, stage)) {
        // The renderer's pointer is copied because `seen` changes with each turn of the loop. The
        // stage, the area and the textures are captured by reference and outlive `PaintInOrder`.
        items.push_back({seen.order, [&, renderer = seen.renderer] {
                             // The items share one raster, so each renderer sets the clip anew and
                             // doesn't depend on what was painted before it.
                             raster.clip = {.inside = area, .holes = {}};
                             PaintRenderer(stage, *renderer, Surface(*renderer), camera.GetTransform(), textures);
                         }});
    }
    for (const SeenWidget& seen : FindWidgets(stage, &camera)) {
        items.push_back({seen.order, [&, seen] { PaintWidget(stage, seen, textures); }});
    }
    PaintInOrder(items);
    PaintEffects(camera, raster, area);
}

void CpuPainter::PaintOverlays(Raster& raster, int width, int height) {
    Stage stage(raster, {0, 0, static_cast<float>(width), static_cast<float>(height)});
    const TextureSource textures = [this](const Texture* texture) { return PixelsOf(texture); };
    std::vector<Item> items;
    // Passing no camera selects the widgets that belong to the screen itself.
    for (const SeenWidget& seen : FindWidgets(stage, nullptr)) {
        items.push_back({seen.order, [&, seen] { PaintWidget(stage, seen, textures); }});
    }
    PaintInOrder(items);
}

// Runs the commands that draw into the target.
void CpuPainter::PaintCommands(const CommandBuffer& commands, const RenderTexture& target) {
    // The view and the area carry over from one command to the next and affect only the meshes
    // that follow. They start as the identity and the whole target.
    Matrix4x4 view = Matrix4x4::identity;
    Rect area{0, 0, static_cast<float>(target.Width()), static_cast<float>(target.Height())};
    const TextureSource textures = [this](const Texture* texture) { return PixelsOf(texture); };
    for (const CommandBuffer::Command& command : commands.Commands()) {
        auto* drawn = dynamic_cast<RenderTexture*>(command.draw.target.Get());
        // Commands for other targets are skipped entirely, so their views and viewports don't
        // affect this one.
        if (drawn != &target) continue;
        // Null if the command holds another kind of value; a viewport or clear command without a
        // vector is then ignored.
        const Vector4* values = std::get_if<Vector4>(&command.draw.value);
        if (command.draw.kind == DrawKind::SetView) {
            view = std::get<Matrix4x4>(command.draw.value);
        } else if (command.draw.kind == DrawKind::SetViewport && values != nullptr) {
            area = {values->x, values->y, values->z, values->w};
        } else if (command.draw.kind == DrawKind::Clear && values != nullptr) {
            // Each clear or mesh is a `Paint` of its own. The results add up because the target
            // keeps its picture, and a clear covers the raster's initial clip, whatever the
            // viewport.
            Paint(*drawn, [&](Raster& raster) {
                raster.Clear(raster.clip.inside, {values->x, values->y, values->z, values->w});
            });
        } else if (command.draw.kind == DrawKind::Mesh && command.renderer) {
            Paint(*drawn, [&](Raster& raster) {
                Stage stage(raster, view, area);
                const Renderer& renderer = *command.renderer;
                PaintRenderer(stage, renderer, Surface(command.draw.material, command.block, command.draw.pass),
                              renderer.GetTransform(), textures);
            });
        }
    }
}

// Returns the pixels to sample, bringing a render texture up to date first. The result is null for
// a null texture, for an unsupported kind and for a render texture into which nothing has been
// drawn yet.
const Texture2D* CpuPainter::PixelsOf(const Texture* texture) {
    const auto* target = dynamic_cast<const RenderTexture*>(texture);
    if (target == nullptr) return dynamic_cast<const Texture2D*>(texture);
    if (std::ranges::find(_painted, texture) == _painted.end()) {
        // Commands come first and cameras second, so a camera that doesn't clear draws over the
        // commands' result.
        if (target->drawnBy) PaintCommands(*target->drawnBy, *target);
        for (const Camera* camera : Camera::All()) {
            if (camera->targetTexture.Get() == target) PaintView(*camera, *camera->targetTexture);
        }
    }
    return target->picture.Get();
}

}  // namespace rail::engine
