#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "engine/math/vector.h"
#include "resources/lod/quad_tree_space_manager.h"

namespace rail::LODGroupIJob {

// The transition heights of the first eight levels; 0 for unused ones.
using Float8 = std::array<float, 8>;

// The input and output of LOD selection, as parallel arrays with one slot per group.
struct JobValueMode {
    std::vector<Bounds> bounds;  // centres in world space
    std::vector<Float8> lodRelative;
    std::vector<JobResult> result;  // from the last selection, which the next one starts from
};

// The camera parameters that selection depends on.
struct CameraView {
    float preRelative = 0;  // see QuadTreeSpaceManager
    engine::Vector3 camPosition;
    friend bool operator==(const CameraView&, const CameraView&) = default;
};

// Selects a level for each slot. Slots are independent, so ranges can run in parallel.
struct LODCalculateJob {
    void Execute(std::size_t first, std::size_t end) const;

    CameraView camera;
    JobValueMode& values;
};

}  // namespace rail::LODGroupIJob
