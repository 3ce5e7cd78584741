/*
 * Finds the widgets under a screen point and returns them front to back. RaycastWidgets runs one
 * PointerSearch over every active root canvas; the base class walks the widgets and calls back
 * into EnterMask and Visit, which collect hits. The hits of all canvases are sorted together at
 * the end, so Hits comes after the last Look.
 */
#include "engine/ui/raycast.h"

#include <algorithm>
#include <functional>
#include <tuple>

#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"
#include "engine/ui/widget_search.h"

namespace rail::engine {

namespace {

// Keeps the sort keys beside the hit, as RaycastHit doesn't carry them.
struct Found {
    std::size_t camera;  // the place in the drawing order; overlays come last
    DrawOrder order;
    RaycastHit hit;
};

// Takes the first match, so an object yields at most one hit however many graphics it has.
const Graphic* TargetOn(const GameObject& object) {
    for (const auto& component : object.Components()) {
        const auto* graphic = ComponentCast<Graphic>(component.get());
        if (graphic != nullptr && graphic->raycastTarget && graphic->IsEnabled()) return graphic;
    }
    return nullptr;
}

class PointerSearch final : public WidgetSearch {
public:
    explicit PointerSearch(Vector2 screen) : _screen(screen), _cameras(Camera::All()) {}

    void Look(const Canvas& root) {
        // Must be set before the walk, since the callbacks below read it.
        _camera = root.EventCamera();
        // A world canvas without an event camera is skipped. In the other modes a null camera
        // means an overlay.
        if (_camera != nullptr || root.mode != CanvasMode::World) WidgetSearch::Look(root, _camera);
    }

    // Moves the hits out, so call it once.
    std::vector<RaycastHit> Hits() {
        std::ranges::sort(_found, std::greater(),
                          [](const Found& found) { return std::tuple(found.camera, found.order); });
        std::vector<RaycastHit> hits;
        for (Found& found : _found) hits.push_back(std::move(found.hit));
        return hits;
    }

private:
    bool EnterMask(const Mask& mask, const Surroundings&) override {
        const auto* rectangle = mask.GetComponent<RectTransform>();
        // A normal mask lets the search in when the point is inside, an inverted one when it is
        // outside. A mask without a rectangle hides nothing.
        return rectangle == nullptr || ContainsScreenPoint(*rectangle, _screen, _camera) != mask.isInverted;
    }

    void Visit(GameObject& object, const Surroundings& around) override {
        const Graphic* graphic = around.blocksRaycasts ? TargetOn(object) : nullptr;
        const auto* rectangle = dynamic_cast<const RectTransform*>(&object.GetTransform());
        if (graphic == nullptr || rectangle == nullptr) return;
        if (!ContainsScreenPoint(*rectangle, _screen, _camera) || !graphic->IsHitValid(_screen, _camera)) return;

        // The containment test above already needed this point, so the fallback isn't reached.
        const Vector3 point = ScreenToWorld(*rectangle, _screen, _camera).value_or(Vector3());
        const float distance = _camera == nullptr ? 0 : _camera->WorldToScreenPoint(point).z;
        // A null camera isn't found, so its index is the number of cameras. With two cameras an
        // overlay gets 2, and the descending sort puts it first.
        _found.push_back({.camera = static_cast<std::size_t>(std::ranges::find(_cameras, _camera) - _cameras.begin()),
                          .order = around.order,
                          .hit = {.object = object, .camera = _camera, .point = point, .distance = distance}});
    }

    const Vector2 _screen;
    const std::vector<Camera*> _cameras;
    Camera* _camera = nullptr;  // of the current canvas
    std::vector<Found> _found;
};

}  // namespace

std::vector<RaycastHit> RaycastWidgets(Vector2 screen) {
    PointerSearch search(screen);
    for (const Canvas* canvas : Canvases::Get().active) {
        // Only a canvas that is its own root starts a search.
        if (&canvas->Root() == canvas) search.Look(*canvas);
    }
    return search.Hits();
}

}  // namespace rail::engine
