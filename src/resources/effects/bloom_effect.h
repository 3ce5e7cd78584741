#pragma once

#include <cstdint>

#include "resources/effects/post_process_base.h"

namespace rail {

// A simple bloom that scenes place and set up: each level has half the size of the one before.
class BloomEffect final : public PostProcessBase {
public:
    Shared<engine::Shader> bloomShader;
    float intensity = 1;
    std::int32_t iterations = 4;
    float threshold = 1;
    float softThreshold = 0.5f;
    bool debug = false;  // shows only what is added to the image

private:
    enum Pass { BoxDownPrefilterPass, BoxDownPass, BoxUpPass, ApplyBloomPass, DebugBloomPass };

    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
    void SetValues();

    Shared<engine::Material> bloom;
};

}  // namespace rail
