#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "base/object/ref.h"
#include "engine/render/camera_effect.h"
#include "resources/effects/antialiasing_base.h"
#include "resources/effects/bloom_pyramid.h"
#include "resources/effects/grading.h"

namespace rail {

class DepthTexureManager;

namespace engine {
class Camera;
}

// The uber effect of the train world's cameras: antialiasing, then bloom, colour grading, vignette, chromatic
// aberration and lens distortion in one final pass. Its values come from the profile and may be overwritten.
class VJUBer final : public engine::CameraEffect, public engine::BloomLook, public Grading {
public:
    VJUBer();
    ~VJUBer() override;

    const Shared<engine::PostProfile>& profile() const { return _profile; }
    void SetProfile(const Shared<engine::PostProfile>& profile);
    // Load the values from the profile, and save them to it.
    void Refresh();
    void Save();

    bool isEnableBLOOM = true;
    float vig_intensity = 0.5f, smoothness = 0.5f, roundness = 0.5f;
    bool rounded = false;
    float ca_intensity = 0;
    Shared<engine::Texture> spectralLut;
    bool isEnableLD = true;
    float ld_intensity = 0, intensityX = 1, intensityY = 1, centerX = 0, centerY = 0, scale = 1;
    std::int32_t indexAntialiasing = 0;  // 1 SMAA, 2 TAA
    Shared<engine::Shader> _shader_bloom, _shader_lutBaker, _shader_cam;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void OnPreCull() override;
    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    template <class Copy>
    void EachValue(const Copy& copy);
    std::unique_ptr<AntialiasingBase>* AntialiasingSlot();  // null if none is selected
    AntialiasingBase* SetupAntialiasing();                  // the selected one, created if needed
    void SetBloom(const Shared<engine::RenderTexture>& image);
    void SetGrading();
    void SetLensDistortion();

    Shared<engine::PostProfile> _profile;
    Ref<DepthTexureManager> _depthTexManager;
    Ref<engine::Camera> _contextCamera;
    std::array<std::unique_ptr<AntialiasingBase>, 3> _antialiasingList;  // by index, created on first use
    BloomPyramid m_Pyramid{"Bloom"};
    Shared<engine::RenderTexture> m_InternalLdrLut;
    Shared<engine::Material> _mat_bloom, _mat_lutBaker, _mat_uber;
};

}  // namespace rail
