#pragma once

#include "engine/skeleton/skeleton_player.h"
#include "engine/ui/graphic.h"

namespace rail::engine {

// Adds a skeleton's visible attachments with their pictures.
void AddFigure(WidgetMesh& mesh, const Skeleton& figure, const Color& tint);

// A skeleton drawn on a canvas.
class SkeletonGraphic : public Graphic {
public:
    SkeletonPlayer player;

protected:
    void Awake() override { player.Initialize(Overwrite::No); }
    void FillMesh(WidgetMesh& mesh) override;
    bool IsAnimated() const override { return true; }
};

}  // namespace rail::engine
