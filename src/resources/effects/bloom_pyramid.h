#pragma once

#include <array>
#include <string_view>

#include "engine/render/material.h"
#include "engine/render/post_profile.h"
#include "engine/render/render_texture.h"

namespace rail {

// Blurs the bright parts of an image by downsampling and upsampling through a pyramid of textures.
class BloomPyramid {
public:
    static constexpr int k_MaxPyramidSize = 16;

    // The bloom shader's passes. Each is followed by its faster variant.
    enum Pass {
        Prefilter13,
        Prefilter4,
        Downsample13,
        Downsample4,
        UpsampleTent,
        UpsampleBox,
    };

    explicit BloomPyramid(std::string_view textureName);  // the prefix of "_down_0", "_up_0" and so on

    // Renders the bloom into the global texture "_BloomTex" and sets its parameters on `final`.
    void Draw(engine::BloomLook& look, const Shared<engine::Material>& material,
              const Shared<engine::RenderTexture>& image, engine::Material& final);
    void Clean();  // releases the textures; call after `final` has rendered

private:
    struct Level {
        Shared<engine::RenderTexture> down, up;
        String downName, upName;
    };

    std::array<Level, k_MaxPyramidSize> _levels;
};

}  // namespace rail
