#pragma once

#include <vector>

#include "engine/render/renderer.h"

namespace rail::engine {

class Camera;

// Levels of detail: coarser versions of an object for greater camera distances.
class LODGroup final : public Behaviour {
public:
    // The level that a camera shows, or -1 if the object is too small on the screen.
    int VisibleLevel(const Camera& camera) const;
    float RelativeHeight(const Camera& camera) const;  // as a fraction of the screen's
    static float RelativeHeight(const Camera& camera, float distance, float size);
    float WorldSize() const;

    struct Level {
        float height = 0;  // minimum size, as a fraction of the screen height
        std::vector<Ref<Renderer>> renderers;
    };

    std::vector<Level> levels;  // finest first
    Vector3 localReferencePoint;
    float size = 1;
};

}  // namespace rail::engine
