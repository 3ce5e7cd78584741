#include "engine/paint/cpu_painter.h"

#include <algorithm>
#include <functional>

#include "engine/paint/renderers.h"
#include "engine/paint/widgets.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/render_texture.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

struct Item {
    DrawOrder order;
    std::function<void()> paint;
};

Rect WholePixels(const Rect& area, const Texture2D& picture) {
    const auto inside = [&](Vector2 point) {
        return Vector2{Clamp(std::round(point.x), 0.0f, static_cast<float>(picture.Width())),
                       Clamp(std::round(point.y), 0.0f, static_cast<float>(picture.Height()))};
    };
    return Rect::FromCorners(inside(area.Min()), inside(area.Max()));
}

void PaintInOrder(std::vector<Item>& items) {
    std::ranges::stable_sort(items, {}, &Item::order);
    for (const Item& item : items) item.paint();
}

}  // namespace

void CpuPainter::PaintView(const Camera& camera, RenderTexture& target) {
    if (!target.picture) target.picture = MakeShared<Texture2D>(target.Width(), target.Height());
    _beingPainted.push_back(&target);
    Raster raster(*target.picture);
    PaintCamera(camera, raster);
    _beingPainted.pop_back();
}

Shared<Texture2D> CpuPainter::PaintScreen() {
    const Resolution& screen = Screen::Get().resolution;
    auto picture = MakeShared<Texture2D>(screen.width, screen.height, TextureFormat::ARGB32, MipMaps::No);
    Raster raster(*picture);
    raster.Clear(raster.clip.inside, Color::black);
    for (const Camera* camera : Camera::All()) {
        if (!camera->targetTexture) PaintCamera(*camera, raster);
    }
    PaintOverlays(raster, screen.width, screen.height);
    return picture;
}

void CpuPainter::PaintCamera(const Camera& camera, Raster& raster) {
    const Rect area = WholePixels(camera.PixelRect(), raster.Picture());
    if (camera.clearFlags == ClearFlags::Skybox || camera.clearFlags == ClearFlags::SolidColor) {
        Color sky = camera.backgroundColor;
        if (!camera.targetTexture) sky.a = 1;  // the screen is opaque
        raster.Clear(area, sky);
    }
    if (camera.clearFlags != ClearFlags::Nothing) raster.ClearDepths(area);
    Stage stage(raster, camera);
    const TextureSource textures = [this](const Texture* texture) { return PixelsOf(texture); };
    std::vector<Item> items;
    for (const SeenRenderer& seen : FindRenderers(camera)) {
        items.push_back({seen.order, [&, renderer = seen.renderer] {
                             raster.clip = {.inside = area, .holes = {}};
                             PaintRenderer(stage, *renderer, textures);
                         }});
    }
    for (const SeenWidget& seen : FindWidgets(stage, &camera)) {
        items.push_back({seen.order, [&, seen] { PaintWidget(stage, seen, textures); }});
    }
    PaintInOrder(items);
}

void CpuPainter::PaintOverlays(Raster& raster, int width, int height) {
    Stage stage(raster, {0, 0, static_cast<float>(width), static_cast<float>(height)});
    const TextureSource textures = [this](const Texture* texture) { return PixelsOf(texture); };
    std::vector<Item> items;
    for (const SeenWidget& seen : FindWidgets(stage, nullptr)) {
        items.push_back({seen.order, [&, seen] { PaintWidget(stage, seen, textures); }});
    }
    PaintInOrder(items);
}

const Texture2D* CpuPainter::PixelsOf(const Texture* texture) {
    if (const auto* target = dynamic_cast<const RenderTexture*>(texture)) {
        if (std::ranges::find(_beingPainted, texture) == _beingPainted.end()) {
            for (const Camera* camera : Camera::All()) {
                if (camera->targetTexture.Get() == target) PaintView(*camera, *camera->targetTexture);
            }
        }
        return target->picture.Get();
    }
    return dynamic_cast<const Texture2D*>(texture);
}

}  // namespace rail::engine
