#pragma once

#include "engine/render/camera_effect.h"
#include "resources/effects/grading.h"

namespace rail {

// Only the colour grading of the über effect, for cameras without that.
class ColorGradingEffect final : public engine::CameraEffect, public Grading {
public:
    ColorGradingEffect() : Grading("Internal Curves Texture") {}

    float postExposure = 0;
    Shared<engine::Shader> _shader, _shader_lutBaker;

protected:
    void OnEnable() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    Shared<engine::RenderTexture> m_InternalLdrLut;
    Shared<engine::Material> _material, _mat_lutBaker;
};

}  // namespace rail
