/*
 * Turns an image and the bloom settings into a blurred texture for a final material. Draw picks
 * the size and number of levels, filters the image down through the `down` textures, then comes
 * back up through the `up` textures. It leaves the result in a global texture and the matching
 * parameters on the final material. The textures stay in `_levels` until Clean, which must wait
 * until that material has rendered.
 */
#include "resources/effects/bloom_pyramid.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "engine/platform/screen.h"
#include "engine/render/graphics.h"
#include "resources/effects/local_shader_ids.h"

namespace rail {

using namespace engine;

namespace {

Shared<RenderTexture> TakeTexture(int width, int height, const String& name) {
    auto texture = RenderTexture::GetTemporary({.width = width, .height = height, .format = TextureFormat::DefaultHDR});
    texture->name = name;
    return texture;
}

// Alpha is not gamma encoded, so it passes through unchanged.
Color ToLinear(const Color& color) {
    return {GammaToLinear(color.r), GammaToLinear(color.g), GammaToLinear(color.b), color.a};
}

int Divided(int size, float divisor) { return std::max(static_cast<int>(static_cast<float>(size) / divisor), 1); }

}  // namespace

BloomPyramid::BloomPyramid(std::string_view textureName) {
    for (std::size_t i = 0; i < _levels.size(); ++i) {
        _levels[i].downName = Format("{0}_down_{1}", textureName, i);
        _levels[i].upName = Format("{0}_up_{1}", textureName, i);
    }
}

void BloomPyramid::Draw(BloomLook& look, const Shared<Material>& material, const Shared<RenderTexture>& image,
                        Material& final) {
    Graphics& graphics = Graphics::Get();
    // Writes to the caller's settings, so a negative threshold stays corrected there.
    look.threshold = std::max(0.0f, look.threshold);

    // A negative ratio stretches the blur horizontally, a positive one vertically.
    const float ratio = Clamp(look.anamorphicRatio, -1.0f, 1.0f);
    const Resolution& screen = Screen::Get().resolution;
    // The base is the screen size, not the size of the image. For 1920x1080, a ratio of 0 gives
    // 960x540, -1 gives 1920x540 and 0.5 gives 960x720.
    int width = Divided(screen.width, 2 - std::max(-ratio, 0.0f));
    int height = Divided(screen.height, 2 - std::max(ratio, 0.0f));

    const float size = static_cast<float>(std::log2(static_cast<double>(std::max(width, height))));
    // Each doubling of the longer side adds a level, and each point of diffusion below 10 removes
    // one. With 960 pixels and a diffusion of 7 this is about 9.91 + 7 - 10 = 6.91, so there are 6
    // levels.
    const float levels = size + std::min(look.diffusion, 10.0f) - 10;
    const float wholeLevels = std::floor(levels);
    // Unlike `Clamp`, this turns a NaN into one level.
    const int iterations = static_cast<int>(std::fmin(std::fmax(wholeLevels, 1.0f), float{k_MaxPyramidSize}));
    // The fraction lost by rounding down widens the sampling instead, so the blur grows smoothly
    // between level counts: 6.91 gives a scale of about 1.41.
    const float sampleScale = 0.5f + levels - wholeLevels;
    material->SetFloat(LocalShaderIDs::SampleScale, sampleScale);

    const float threshold = GammaToLinear(look.threshold);
    // The added constant keeps the knee above zero for the division below when softKnee is 0.
    const float knee = threshold * look.softKnee + 1e-5f;
    material->SetVector(LocalShaderIDs::Threshold, {threshold, threshold - knee, knee * 2, 0.25f / knee});
    material->SetVector(LocalShaderIDs::Params, {GammaToLinear(look.clamp), 0, 0, 0});

    const int fast = look.fastMode ? 1 : 0;
    const auto last = static_cast<std::size_t>(iterations) - 1;
    Shared<RenderTexture> drawn = image;
    for (std::size_t i = 0; i <= last; ++i) {
        Level& level = _levels[i];
        level.down = TakeTexture(width, height, level.downName);
        level.up = TakeTexture(width, height, level.upName);
        // Only the first level applies the threshold. Adding `fast` selects the quicker variant,
        // which relies on each pass in the enum being followed directly by its variant.
        graphics.Blit(drawn, level.down, material, (i == 0 ? Prefilter13 : Downsample13) + fast);
        drawn = level.down;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    // Starts one level above the smallest, whose `down` texture is the first input. With 6 levels
    // it runs from index 4 to 0; with one level it does not run, and the prefiltered image is the
    // result.
    for (std::size_t i = last; i-- > 0;) {
        const Level& level = _levels[i];
        // The upsampling pass has two inputs: the smaller blurred image as its source and this
        // level's own `down` image through the global.
        graphics.SetGlobal(LocalShaderIDs::BloomTex, level.down);
        graphics.Blit(drawn, level.up, material, UpsampleTent + fast);
        drawn = level.up;
    }

    // The intensity is exponential: 0 gives 0, 10 gives 1 and 20 gives 3.
    final.SetVector(LocalShaderIDs::Bloom_Settings,
                    {sampleScale, Pow(2, look.intensity / 10) - 1, look.dirtIntensity, static_cast<float>(iterations)});
    final.SetColor(LocalShaderIDs::Bloom_Color, ToLinear(look.color));
    // Replaces the `down` texture that the loop left in this global with the finished bloom.
    graphics.SetGlobal(LocalShaderIDs::BloomTex, drawn);
}

void BloomPyramid::Clean() {
    // Goes through all levels because the number used by the last Draw is not stored. The exchange
    // empties each slot, so a second call cannot release a texture twice.
    for (Level& level : _levels) {
        RenderTexture::ReleaseTemporary(std::exchange(level.down, nullptr));
        RenderTexture::ReleaseTemporary(std::exchange(level.up, nullptr));
    }
}

}  // namespace rail
