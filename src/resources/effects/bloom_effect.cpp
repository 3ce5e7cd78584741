/*
 * Renders bloom by shrinking the filtered image through a chain of textures, blending it back up
 * and combining the result with the source. The material is created on first use and kept, while
 * its values are set again for each image. The textures are temporary: each level is released as
 * soon as it has been read for the last time.
 */
#include "resources/effects/bloom_effect.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"

namespace rail {

using namespace engine;

namespace {

const ShaderProperty filter("_Filter"), intensityId("_Intensity"), sourceTex("_SourceTex");

}  // namespace

BloomEffect::BloomEffect() {
    constexpr std::string_view name = "Simple Bloom currentDestination";
    levels[0].name = name;
    for (std::size_t i = 1; i < levels.size(); ++i) levels[i].name = Format("{0}_{1}", name, i);
}

void BloomEffect::SetValues() {
    if (!bloom) bloom = CreateMaterial(bloomShader.Get(), nullptr);
    const float knee = threshold * softThreshold;
    // Precomputes the soft threshold curve for the shader. A threshold of 1 and a softThreshold of
    // 0.5 give a knee of 0.5 and the vector (1, 0.5, 1, about 0.5). The small constant avoids a
    // division by zero when the knee is 0.
    bloom->SetVector(filter, {threshold, threshold - knee, 2 * knee, 0.25f / (knee + 0.00001f)});
    bloom->SetFloat(intensityId, GammaToLinear(intensity));
}

void BloomEffect::Draw(const Shared<RenderTexture>& from, Level& to, const TargetDescription& size, int pass) const {
    to.texture = RenderTexture::GetTemporary(size);
    to.texture->name = to.name;
    Graphics::Get().Blit(from, to.texture, bloom, pass);
}

void BloomEffect::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(BloomEffect, OnRenderImage, source, destination);
    Graphics& graphics = Graphics::Get();
    // Without a shader the image still has to reach the destination, so it is copied.
    if (!bloomShader) return graphics.Blit(source, destination);
    SetValues();

    TargetDescription size{.width = std::max(source->Width() / 2, 1),
                           .height = std::max(source->Height() / 2, 1),
                           .format = source->Format()};
    Draw(source, levels[0], size, BoxDownPrefilterPass);
    std::size_t last = 0;
    // `iterations` counts the first level too, which is drawn even for 0 or less. A 1920x1080
    // source with 4 iterations gives 960x540, 480x270, 240x135 and 120x67. The height test ends
    // the chain early, so a halved height is never below 2.
    while (std::cmp_less(last + 1, std::min(iterations, k_MaxLevels)) && size.height > 3) {
        size.width = std::max(size.width / 2, 1);
        size.height /= 2;
        Draw(levels[last].texture, levels[last + 1], size, BoxDownPass);
        ++last;
    }
    for (; last > 0; --last) {
        // The target still holds its own image from the way down when the smaller level is drawn
        // onto it.
        graphics.Blit(levels[last].texture, levels[last - 1].texture, bloom, BoxUpPass);
        RenderTexture::ReleaseTemporary(std::exchange(levels[last].texture, nullptr));
    }

    if (!debug) bloom->SetTexture(sourceTex, source);
    graphics.Blit(levels[0].texture, destination, bloom, debug ? DebugBloomPass : ApplyBloomPass);
    RenderTexture::ReleaseTemporary(std::exchange(levels[0].texture, nullptr));
}

}  // namespace rail
