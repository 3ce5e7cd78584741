#pragma once

#include "engine/render/camera_effect.h"

namespace rail {

// Renders its camera into separate textures, so that shaders can read the depth.
class DepthTexureManager : public engine::CameraEffect {
public:
    static DepthTexureManager* Instance() { return nullptr; }
    void Refresh(int, int) {}

    Shared<engine::RenderTexture> m_CameraRenderTex;  // the camera's colour output; null until set up
    bool useVJUber = false;                           // the uber effect writes the final image
};

}  // namespace rail
