#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/math/vector.h"
#include "resources/lod/quad_tree_space_manager.h"

namespace rail::LODGroupIJob {

// The heights from which on the first eight levels are shown; 0 for those that there aren't.
using Float8 = std::array<float, 8>;

// What the choice of levels reads and writes: a slot in each list for every group.
struct JobValueMode {
    std::vector<Bounds> bounds;  // with the centre in the world
    std::vector<Float8> lodRelative;
    std::vector<JobResult> result;  // of the last choice, where the next one starts from
};

// All of a camera that the choice depends on.
struct CameraView {
    float preRelative = 0;  // see QuadTreeSpaceManager
    engine::Vector3 camPosition;
    friend bool operator==(const CameraView&, const CameraView&) = default;
};

// Chooses a level for each slot. Slots don't touch each other, so pieces may run on any thread.
struct LODCalculateJob {
    void Execute(std::size_t first, std::size_t end) const;

    CameraView camera;
    JobValueMode& values;
};

}  // namespace rail::LODGroupIJob
