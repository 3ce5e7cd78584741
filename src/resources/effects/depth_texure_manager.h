#pragma once

#include "base/object/ref.h"
#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/render/command_buffer.h"

namespace rail {

// Renders its camera into separate colour and depth textures, and publishes the depth to all shaders as "_DepthTex".
// Only the one that started last has textures.
class DepthTexureManager : public engine::CameraEffect {
public:
    static DepthTexureManager* Instance() { return _instance.Get(); }

    void Init();  // rebuilds the textures at the screen's size
    void SetTextureTemporary(int width, int height);
    void Refresh(int w, int h);  // after a change of resolution

    Shared<engine::RenderTexture> m_CameraRenderTex;  // the camera's colour output; null until set up
    bool useVJUber = false;                           // the uber effect writes the final image

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void OnPreCull() override;
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& target) override;
    bool HasSize(int width, int height) const;
    void Release();

    static inline Ref<DepthTexureManager> _instance;

    Ref<engine::Camera> m_Camera;
    Shared<engine::RenderTexture> m_depthBufferTex, m_DepthTex;
    Shared<engine::CommandBuffer> m_DepthBuffer;  // copies the first into the second
};

}  // namespace rail
