#include "engine/ui/skeleton_graphic.h"

namespace rail::engine {

void SkeletonGraphic::FillMesh(WidgetMesh& mesh) {
    const Skeleton* figure = player.Find();
    if (figure == nullptr) return;
    const Bounds bounds = figure->GetBounds();
    mesh.AddQuad(Rect::FromCorners(ToVector2(bounds.Min()), ToVector2(bounds.Max())), {0, 0, 1, 1}, GetColor());
}

}  // namespace rail::engine
