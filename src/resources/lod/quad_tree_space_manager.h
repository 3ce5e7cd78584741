#pragma once

#include "engine/math/vector.h"
#include "resources/lod/lod.h"

namespace rail {

namespace engine {
class Camera;
}

namespace LODGroupIJob {

// The selection result for one group. The distance is to its centre.
struct JobResult {
    float distance = 0;
    float relative = 0;         // the fraction of the screen height that the group covers
    std::int32_t lodLevel = 0;  // -1 if culled
};

// Screen size math. `preRelative` is the fraction of the screen height that a length of 1 covers at distance 1.
class QuadTreeSpaceManager {
public:
    static float SettingCamera(bool orthographic, float orthographicSize, float fieldOfView, float lodBias) {
        const float half = orthographic ? orthographicSize : engine::Tan(fieldOfView * engine::degreesToRadians * 0.5f);
        return 0.5f / half * lodBias;
    }
    static float SettingCamera(const engine::Camera& cam);
    // Uses the angle outside the view rather than half the field of view.
    static float SettingReCamera(const engine::Camera& cam);

    static JobResult SettingCameraJob(const Bounds& bounds, const engine::Vector3& camPosition, float preRelative) {
        const float distance = GetDistance(bounds.center, camPosition);
        return {.distance = distance, .relative = bounds.size * preRelative / distance};
    }
    static float GetDistance(const engine::Vector3& boundsPos, const engine::Vector3& camPos) {
        return Distance(boundsPos, camPos);
    }
    static float GetRelativeHeight(const Bounds& bounds, const engine::Vector3& lodGroupPos, float preRelative,
                                   const engine::Vector3& camPosition) {
        return SettingCameraJob({lodGroupPos + bounds.center, bounds.size}, camPosition, preRelative).relative;
    }
    // The distance at which a group covers `relativeHeight`.
    static float GetReDistance(const Bounds& bounds, float preRelative, float relativeHeight) {
        return bounds.size * preRelative / relativeHeight;
    }
};

}  // namespace LODGroupIJob

}  // namespace rail
