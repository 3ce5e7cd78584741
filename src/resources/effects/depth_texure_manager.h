#pragma once

#include "engine/render/camera_effect.h"

namespace rail {

// Lets its camera draw into pictures of its own, so that shaders can read the depth.
class DepthTexureManager : public engine::CameraEffect {
public:
    static DepthTexureManager* Instance() { return nullptr; }
    void Refresh(int, int) {}

    Shared<engine::RenderTexture> m_CameraRenderTex;  // what the camera saw; none until it is set up
    bool useVJUber = false;                           // that effect writes the final image
};

}  // namespace rail
