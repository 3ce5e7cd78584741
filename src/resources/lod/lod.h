#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/math/vector.h"

namespace rail {

namespace engine {
class Renderer;
}

// The train world's own LOD system, independent of the engine's.
namespace LODGroupIJob {

// A cube: a group's size is a single length.
struct Bounds {
    engine::Vector3 center;
    float size = 0;
};

// One level of a LOD group.
struct LOD {
    float screenRelativeTransitionHeight = 0;  // minimum size, as a fraction of the screen height
    std::vector<Ref<engine::Renderer>> m_Renderers;
    bool m_Streaming = false;  // meshes are loaded on demand rather than with the scene
};

}  // namespace LODGroupIJob

}  // namespace rail
