#pragma once

#include "engine/render/camera_effect.h"
#include "engine/render/material.h"
#include "engine/render/post_profile.h"

namespace rail {

// Packs a vignette's parameters for the shader.
engine::Vector4 VignetteSettingsOf(const engine::VignetteLook& look);

// Darkens the image towards its edges.
class Vignette final : public engine::CameraEffect, public engine::VignetteLook {
public:
    Shared<engine::Shader> _shader;

protected:
    void OnEnable() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    Shared<engine::Material> _material;
};

}  // namespace rail
