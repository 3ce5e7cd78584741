#pragma once

#include "engine/render/camera_effect.h"
#include "resources/effects/grading.h"

namespace rail {

// The uber effect's colour grading on its own, for cameras without that effect.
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
