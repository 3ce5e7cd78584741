/*
 * Computes the size on screen for each slot, then the level that fits it, writing only inside the
 * given range.
 */
#include "resources/lod/lod_calculate_job.h"

namespace rail::LODGroupIJob {

namespace {

// Hysteresis, so that a group doesn't flicker at a level boundary.
constexpr float hysteresisFactor = 0.9f;

// Returns the first level whose height is below `relative`, or -1. With heights 0.5 and 0.2 and a
// size of 0.47, level 0 stays if kept (0.45 < 0.47); otherwise level 1 is chosen.
std::int32_t ChooseLevel(const Float8& heights, float relative, std::int32_t kept) {
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(heights.size()); ++i) {
        const float height = heights[i];
        if (i > 0 && height == 0) break;
        if ((i == kept ? height * hysteresisFactor : height) < relative) return i;
    }
    return -1;
}

}  // namespace

void LODCalculateJob::Execute(std::size_t first, std::size_t end) const {
    const Bounds* const bounds = values.bounds.data();
    const Float8* const heights = values.lodRelative.data();
    JobResult* const results = values.result.data();
    for (std::size_t i = first; i < end; ++i) {
        // Read first, since the next line overwrites the whole slot.
        const std::int32_t kept = results[i].lodLevel;
        results[i] = QuadTreeSpaceManager::SettingCameraJob(bounds[i], camera.camPosition, camera.preRelative);
        results[i].lodLevel = ChooseLevel(heights[i], results[i].relative, kept);
    }
}

}  // namespace rail::LODGroupIJob
