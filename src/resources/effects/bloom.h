#pragma once

#include "engine/render/camera_effect.h"
#include "resources/effects/bloom_pyramid.h"

namespace rail {

// The uber effect's bloom on its own, for cameras without that effect.
class Bloom final : public engine::CameraEffect, public engine::BloomLook {
public:
    Shared<engine::Shader> _shader_bloom, _shader_cam;
    Shared<engine::Texture> dirtTexture;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    BloomPyramid m_Pyramid{"Simple Bloom"};
    Shared<engine::Material> _mat_bloom, _mat_cam;
};

}  // namespace rail
