#pragma once

#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "engine/render/camera_effect.h"
#include "engine/render/material.h"

namespace rail {

class PanelHost;

// Captures what its camera shows in one frame, blurred, for panels that lie over it. Off until then.
class BlurBehaviour final : public engine::CameraEffect {
public:
    const Shared<engine::RenderTexture>& BlurRenderTexture() const { return _blurRenderTex; }

    float blurSize = 1;
    std::function<void(BlurBehaviour& blur)> RTRenderedCallback;
    String blurRTShaderPath = "Custom/Blur/BackBlurRT";

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
    Shared<engine::RenderTexture> TakePicture(engine::TextureFormat format) const;  // of the camera's size

    Shared<engine::Material> _captrueBlurMat;
    Shared<engine::RenderTexture> _blurRenderTex;
};

// Has the user interface captured, and keeps the material by which panels show it.
class BlurCameraController final : public Object {
public:
    using BlurCallback = std::function<void()>;

    explicit BlurCameraController(PanelHost& uiManager);

    // Calls back, once, when the picture is there. False when the UI camera can't capture any.
    bool Execute(float blurSize, BlurCallback blurCallback);
    void Destroy();

    const Shared<engine::Material>& BlurMat() const { return _blurMat; }

private:
    void EnableImgMat(const BlurBehaviour& blur);

    Shared<engine::Material> _blurMat;
    Ref<PanelHost> _uiManager;
    BlurCallback _blurCallback;
};

}  // namespace rail
