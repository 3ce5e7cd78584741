#pragma once

// Camera filters that lay a background's colours over the picture.

#include <array>
#include <vector>

#include "resources/effects/post_process_base.h"

namespace rail {

// One colour, and how it is blended.
struct BlendLayer {
    String type = "normal";  // or "multiply", "overlay"
    String hexadecimalRGB = "#FFFFFF";
    bool isUpdown = false;
    bool gradient = false;
    float range = 1;

    engine::Color GetColor() const;  // with or without its "#"; white if it doesn't parse
};

// Takes its layers from background records. Each record adds to the existing layers.
class ColorBlend final : public PostProcessBase {
public:
    void Init() override;
    bool CheckResources() override { return isSupported = !_materials.empty(); }
    void Destroy() override;
    void SetPropertiesFromCA(const CABase& record) override;  // ignores any other record
    void PaintOver(engine::Texture2D& picture, const engine::Rect& area) const override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    std::array<Ref<engine::Shader>, 3> _shaders;  // by blend type
    std::vector<Shared<engine::Material>> _materials;
};

// The same, with shaders and layers that are set in the scene.
class ColorBlendBG final : public engine::CameraEffect {
public:
    Shared<engine::Shader> normalShader, multiplyShader, overlayShader;
    std::vector<BlendLayer> blendDataList;

    void PaintOver(engine::Texture2D& picture, const engine::Rect& area) const override;

private:
    void OnEnable() override;
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    std::vector<Shared<engine::Material>> _materials;  // one for each layer
};

}  // namespace rail
