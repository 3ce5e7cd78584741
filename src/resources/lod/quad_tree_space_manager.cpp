/*
 * Reads a camera's projection settings and the global LOD bias for the screen size math.
 */
#include "resources/lod/quad_tree_space_manager.h"

#include "engine/render/camera.h"
#include "engine/render/quality_settings.h"

namespace rail::LODGroupIJob {

float QuadTreeSpaceManager::SettingCamera(const engine::Camera& cam) {
    return SettingCamera(cam.orthographic, cam.orthographicSize, cam.fieldOfView,
                         engine::QualitySettings::Get().lodBias);
}

float QuadTreeSpaceManager::SettingReCamera(const engine::Camera& cam) {
    // Since tan(90° - a) is 1 / tan(a), a perspective camera gets SettingCamera's value: at 60°,
    // 0.5 * tan(60°) = 0.5 / tan(30°) = 0.866.
    const float half = cam.orthographic ? cam.orthographicSize
                                        : engine::Tan((cam.fieldOfView * -0.5f + 90.0f) * engine::degreesToRadians);
    return half * 0.5f * engine::QualitySettings::Get().lodBias;
}

}  // namespace rail::LODGroupIJob
