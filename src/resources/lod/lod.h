#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/bounds.h"
#include "resources/lod/load_state.h"

namespace rail {

namespace engine {
class Renderer;
}

// The train world's own levels of detail; the engine's take no part in them.
namespace LODGroupIJob {

// A cube. What is measured for a group is one length, not three.
struct Bounds {
    Bounds() = default;
    Bounds(const engine::Vector3& givenCenter, float edge) : center(givenCenter), size(edge) {}
    explicit Bounds(const engine::Bounds& box) : center(box.center), size(box.Size().x) {}
    friend bool operator==(const Bounds&, const Bounds&) = default;

    engine::Vector3 center;
    float size = 0;
};

// One of the forms that a group is shown in.
struct LOD {
    std::int32_t index = 0;                    // from the finest
    float screenRelativeTransitionHeight = 0;  // shown from this part of the screen's height on
    std::vector<Ref<engine::Renderer>> m_Renderers;
    LoadState m_CurrentState = LoadState::None;
    LoadState m_LastState = LoadState::None;
    bool m_Streaming = false;  // its meshes are loaded when they are to be seen
};

}  // namespace LODGroupIJob

}  // namespace rail
