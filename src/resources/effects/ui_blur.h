#pragma once

#include <functional>
#include <vector>

#include "base/object/ref.h"
#include "engine/render/camera_effect.h"
#include "engine/render/material.h"

namespace rail {

class PanelHost;

// Captures one blurred frame of its camera, as a backdrop for panels. Disabled until requested.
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
    Shared<engine::RenderTexture> TakeTexture(engine::TextureFormat format) const;  // at the camera's size

    Shared<engine::Material> _captrueBlurMat;
    Shared<engine::RenderTexture> _blurRenderTex;
};

// Requests a blurred capture of the UI and holds the material that panels show it with.
class BlurCameraController final : public Object {
public:
    using BlurCallback = std::function<void()>;

    explicit BlurCameraController(PanelHost& uiManager);

    // Calls back once, when the capture is ready; requests of one frame share it. Returns false if the UI camera can't
    // capture.
    bool Execute(float blurSize, BlurCallback blurCallback);
    void Destroy();

    const Shared<engine::Material>& BlurMat() const { return _blurMat; }

private:
    void EnableImgMat(const BlurBehaviour& blur);

    Shared<engine::Material> _blurMat;
    Ref<PanelHost> _uiManager;
    std::vector<BlurCallback> _blurCallbacks;
};

}  // namespace rail
