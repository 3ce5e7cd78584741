#pragma once

#include <vector>

#include "engine/render/renderer.h"

namespace rail::engine {

// Levels of detail: coarser versions of an object for greater camera distances.
class LODGroup final : public Behaviour {
public:
    struct Level {
        float height = 0;  // minimum size, as a fraction of the screen height
        std::vector<Ref<Renderer>> renderers;
    };

    std::vector<Level> levels;  // finest first
    Vector3 localReferencePoint;
    float size = 1;
};

}  // namespace rail::engine
