#include "engine/ui/raycast.h"

#include <algorithm>

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/scene/transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"

namespace rail::engine {

namespace {

struct Found {
    RaycastHit hit;
    // The sort key, compared in order. The greatest is in front.
    bool isOverlay;
    int layer, order;
    float nearness;     // for world-space canvases
    std::size_t place;  // hierarchy order
};

const Graphic* TargetOn(const GameObject& object) {
    for (const auto& component : object.Components()) {
        const auto* graphic = ComponentCast<Graphic>(component.get());
        if (graphic != nullptr && graphic->raycastTarget && graphic->IsEnabled()) return graphic;
    }
    return nullptr;
}

class Search {
public:
    explicit Search(Vector2 screen) : _screen(screen) {}

    void Look(GameObject& object, const Canvas* canvas, bool isOpen) {
        if (!object.IsActiveInHierarchy()) return;
        if (const auto* own = object.GetComponent<Canvas>(); own != nullptr && own->IsEnabled()) canvas = own;
        if (const auto* group = object.GetComponent<CanvasGroup>(); group != nullptr && group->IsEnabled()) {
            isOpen = group->blocksRaycasts && (isOpen || group->ignoreParentGroups);
        }
        if (canvas != nullptr && IsMaskedOut(object, *canvas)) return;
        ++_place;
        if (canvas != nullptr && isOpen) Test(object, *canvas);
        const Transform& transform = object.GetTransform();
        for (int i = 0; i < transform.ChildCount(); ++i) Look(transform.GetChild(i).Owner(), canvas, isOpen);
    }

    std::vector<RaycastHit> Hits() {
        const auto order = [](const Found& found) {
            return std::tuple(found.isOverlay, found.layer, found.order, found.nearness, found.place);
        };
        std::ranges::sort(_found, std::greater(), order);
        std::vector<RaycastHit> hits;
        for (Found& found : _found) hits.push_back(std::move(found.hit));
        return hits;
    }

private:
    bool IsMaskedOut(const GameObject& object, const Canvas& canvas) const {
        const auto* mask = object.GetComponent<Mask>();
        if (mask == nullptr || !mask->IsEnabled()) return false;
        const auto* rectangle = object.GetComponent<RectTransform>();
        return rectangle != nullptr && !ContainsScreenPoint(*rectangle, _screen, canvas.EventCamera());
    }

    void Test(GameObject& object, const Canvas& canvas) {
        const Graphic* graphic = TargetOn(object);
        const auto* rectangle = dynamic_cast<const RectTransform*>(&object.GetTransform());
        if (graphic == nullptr || rectangle == nullptr) return;
        Camera* camera = canvas.EventCamera();
        if (!ContainsScreenPoint(*rectangle, _screen, camera) || !graphic->IsHitValid(_screen, camera)) return;

        const Vector3 point = ScreenToWorld(*rectangle, _screen, camera).value_or(Vector3());
        const float distance = camera == nullptr ? 0 : camera->WorldToScreenPoint(point).z;
        const Canvas& sorter = canvas.Sorter();
        _found.push_back({.hit = {.object = object, .camera = camera, .point = point, .distance = distance},
                          .isOverlay = camera == nullptr && canvas.Root().mode == CanvasMode::Overlay,
                          .layer = SortingLayers::OrderOf(sorter.sortingLayer),
                          .order = sorter.sortingOrder,
                          .nearness = sorter.Root().mode == CanvasMode::World ? -distance : 0,
                          .place = _place});
    }

    const Vector2 _screen;
    std::size_t _place = 0;
    std::vector<Found> _found;
};

}  // namespace

std::vector<RaycastHit> RaycastWidgets(Vector2 screen) {
    Search search(screen);
    for (const Canvas* canvas : Canvases::Get().active) {
        if (&canvas->Root() == canvas) search.Look(canvas->Owner(), canvas, true);
    }
    return search.Hits();
}

}  // namespace rail::engine
