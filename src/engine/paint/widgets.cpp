#include "engine/paint/widgets.h"

#include <algorithm>
#include <utility>

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

namespace {

Rect Common(const Rect& a, const Rect& b) {
    const Vector2 low{std::max(a.x, b.x), std::max(a.y, b.y)};
    return Rect::FromCorners(
        low, {std::max(low.x, std::min(a.Max().x, b.Max().x)), std::max(low.y, std::min(a.Max().y, b.Max().y))});
}

class WidgetSearch {
public:
    WidgetSearch(const Stage& stage, int layers) : _stage(stage), _layers(layers) {}

    void Look(GameObject& object, const Canvas* canvas, float alpha, Clip clip) {
        if (!object.IsActiveInHierarchy()) return;
        if (const auto* own = object.GetComponent<Canvas>(); own != nullptr && own->IsEnabled()) canvas = own;
        if (const auto* group = object.GetComponent<CanvasGroup>(); group != nullptr && group->IsEnabled()) {
            alpha = group->alpha * (group->ignoreParentGroups ? 1 : alpha);
        }
        const auto* rectangle = object.GetComponent<RectTransform>();
        if (const auto* mask = object.GetComponent<Mask>(); mask != nullptr && mask->IsEnabled() && rectangle) {
            clip.inside = Common(clip.inside, _stage.PixelsOf(rectangle->GetRect(), rectangle->LocalToWorld()));
        }
        ++_place;
        if (canvas != nullptr && (_layers >> object.layer & 1) != 0) AddGraphics(object, canvas->Sorter(), alpha, clip);
        const Transform& transform = object.GetTransform();
        for (int i = 0; i < transform.ChildCount(); ++i) Look(transform.GetChild(i).Owner(), canvas, alpha, clip);
    }

    std::vector<SeenWidget> Found() { return std::move(_found); }

private:
    void AddGraphics(const GameObject& object, const Canvas& sorter, float alpha, const Clip& clip) {
        for (const auto& component : object.Components()) {
            auto* graphic = ComponentCast<Graphic>(component.get());
            if (graphic == nullptr || !graphic->IsEnabled()) continue;
            _found.push_back({.order = {.isTransparent = true,
                                        .layer = SortingLayers::OrderOf(sorter.sortingLayer),
                                        .order = sorter.sortingOrder,
                                        .nearness = 0,
                                        .place = _place},
                              .graphic = graphic,
                              .alpha = alpha,
                              .clip = clip});
        }
    }

    const Stage& _stage;
    const int _layers;
    std::size_t _place = 0;
    std::vector<SeenWidget> _found;
};

}  // namespace

std::vector<SeenWidget> FindWidgets(const Canvas& root, const Stage& stage, int layers) {
    WidgetSearch search(stage, layers);
    search.Look(root.Owner(), &root, 1, {.inside = stage.Area(), .holes = {}});
    return search.Found();
}

void PaintWidget(Stage& stage, const SeenWidget& widget, const TextureSource& textures) {
    WidgetMesh mesh = widget.graphic->Mesh();
    for (WidgetMesh::Vertex& vertex : mesh.vertices) vertex.color.a *= widget.alpha;
    stage.GetRaster().clip = widget.clip;
    const Shared<Texture> texture = widget.graphic->MainTexture();
    stage.Draw(mesh.vertices, mesh.corners, widget.graphic->GetTransform().LocalToWorld(),
               {.texture = textures(texture.Get())});
}

}  // namespace rail::engine
