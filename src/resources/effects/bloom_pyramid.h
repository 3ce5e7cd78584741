#pragma once

#include <array>
#include <string_view>

#include "engine/render/material.h"
#include "engine/render/post_profile.h"
#include "engine/render/render_texture.h"

namespace rail {

// Blurs what is bright in an image: into ever smaller pictures, and back up through all of them.
class BloomPyramid {
public:
    static constexpr int k_MaxPyramidSize = 16;

    // The bloom shader's passes, each with a faster form after it.
    enum Pass {
        Prefilter13,
        Prefilter4,
        Downsample13,
        Downsample4,
        UpsampleTent,
        UpsampleBox,
    };

    explicit BloomPyramid(std::string_view pictureName);  // in front of "_down_0", "_up_0" and so on

    // From the image to the global texture "_BloomTex", which `final` gets the values for.
    void Draw(engine::BloomLook& look, const Shared<engine::Material>& material,
              const Shared<engine::RenderTexture>& image, engine::Material& final);
    void Clean();  // gives the pictures back, once `final` has drawn

private:
    struct Level {
        Shared<engine::RenderTexture> down, up;
        String downName, upName;
    };

    std::array<Level, k_MaxPyramidSize> _levels;
};

}  // namespace rail
