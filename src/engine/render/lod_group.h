#pragma once

#include <vector>

#include "engine/render/renderer.h"

namespace rail::engine {

// The same thing in coarser and coarser forms for farther and farther cameras.
class LODGroup final : public Behaviour {
public:
    struct Level {
        float height = 0;  // shown from this part of the screen's height on
        std::vector<Ref<Renderer>> renderers;
    };

    std::vector<Level> levels;  // the finest first
    Vector3 localReferencePoint;
    float size = 1;
};

}  // namespace rail::engine
