#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/math/vector.h"

namespace rail {

namespace engine {
class Renderer;
}

// The train world's own levels of detail; the engine's take no part in them.
namespace LODGroupIJob {

// A cube. What is measured for a group is one length, not three.
struct Bounds {
    engine::Vector3 center;
    float size = 0;
};

// One of the forms that a group is shown in.
struct LOD {
    float screenRelativeTransitionHeight = 0;  // shown from this part of the screen's height on
    std::vector<Ref<engine::Renderer>> m_Renderers;
    bool m_Streaming = false;  // its meshes are loaded when they are to be seen; else they are part of the scene
};

}  // namespace LODGroupIJob

}  // namespace rail
