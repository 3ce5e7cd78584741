#pragma once

#include <array>
#include <cstdint>

#include "resources/effects/post_process_base.h"

namespace rail {

// A simple bloom configured in scenes. Each level is half the size of the previous one.
class BloomEffect final : public PostProcessBase {
public:
    BloomEffect();

    Shared<engine::Shader> bloomShader;
    float intensity = 1;
    std::int32_t iterations = 4;
    float threshold = 1;
    float softThreshold = 0.5f;
    bool debug = false;  // shows only the bloom's contribution

private:
    enum Pass { BoxDownPrefilterPass, BoxDownPass, BoxUpPass, ApplyBloomPass, DebugBloomPass };

    void OnRenderImage(const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

    static constexpr std::int32_t k_MaxLevels = 16;
    struct Level {
        Shared<engine::RenderTexture> texture;  // set only while rendering
        String name;
    };

    void SetValues();
    void Draw(const Shared<engine::RenderTexture>& from, Level& to, const engine::TargetDescription& size,
              int pass) const;

    Shared<engine::Material> bloom;
    std::array<Level, k_MaxLevels> levels;
};

}  // namespace rail
