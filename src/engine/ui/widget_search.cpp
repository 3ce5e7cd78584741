#include "engine/ui/widget_search.h"

#include "engine/scene/layers.h"
#include "engine/scene/transform.h"
#include "engine/ui/canvas.h"
#include "engine/ui/mask.h"

namespace rail::engine {

void WidgetSearch::Look(const Canvas& root, const Camera* camera) {
    Surroundings around;
    if (camera != nullptr) {
        const Transform& eye = camera->GetTransform();
        around.order.nearness = -Dot(root.GetTransform().Position() - eye.Position(), eye.Forward());
    }
    around.order.layer = SortingLayers::OrderOf(root.sortingLayer);
    around.order.order = root.sortingOrder;
    Look(root.Owner(), around);
}

void WidgetSearch::Look(GameObject& object, Surroundings around) {
    if (!object.IsActiveSelf()) return;
    if (const auto* own = object.GetComponent<Canvas>(); own != nullptr && own->IsEnabled() && own->overrideSorting) {
        around.order.layer = SortingLayers::OrderOf(own->sortingLayer);
        around.order.order = own->sortingOrder;
    }
    if (const auto* group = object.GetComponent<CanvasGroup>(); group != nullptr && group->IsEnabled()) {
        around.alpha = group->alpha * (group->ignoreParentGroups ? 1 : around.alpha);
        around.blocksRaycasts = group->blocksRaycasts && (group->ignoreParentGroups || around.blocksRaycasts);
    }
    around.order.place = ++_place;
    Visit(object, around);
    const auto* mask = object.GetComponent<Mask>();
    if (mask != nullptr && !mask->IsEnabled()) mask = nullptr;
    if (mask != nullptr && !EnterMask(*mask, around)) return;
    const Transform& transform = object.GetTransform();
    for (int i = 0; i < transform.ChildCount(); ++i) Look(transform.GetChild(i).Owner(), around);
    if (mask != nullptr) LeaveMask();
}

}  // namespace rail::engine
