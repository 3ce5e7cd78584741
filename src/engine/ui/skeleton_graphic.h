#pragma once

#include "engine/skeleton/skeleton_player.h"
#include "engine/ui/graphic.h"

namespace rail::engine {

// A skeleton drawn on a canvas.
class SkeletonGraphic : public Graphic {
public:
    SkeletonPlayer player;

protected:
    void Awake() override { player.Initialize(Overwrite::No); }
    void FillMesh(WidgetMesh& mesh) override;  // one quad around the visible attachments
};

}  // namespace rail::engine
