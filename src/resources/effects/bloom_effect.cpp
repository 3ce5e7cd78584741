#include "resources/effects/bloom_effect.h"

#include <algorithm>
#include <vector>

#include "base/text/format.h"
#include "engine/render/graphics.h"

namespace rail {

using namespace engine;

void BloomEffect::SetValues() {
    if (!bloom) bloom = CreateMaterial(bloomShader.Get(), nullptr);
    const float knee = threshold * softThreshold;
    bloom->SetVector("_Filter", {threshold, threshold - knee, 2 * knee, 0.25f / (knee + 0.00001f)});
    bloom->SetFloat("_Intensity", GammaToLinear(intensity));
}

void BloomEffect::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    Graphics& graphics = Graphics::Get();
    if (!bloomShader) return graphics.Blit(source, destination);
    SetValues();

    TargetDescription size{.width = std::max(source->Width() / 2, 1),
                           .height = std::max(source->Height() / 2, 1),
                           .format = source->Format()};
    std::vector<Shared<RenderTexture>> textures{RenderTexture::GetTemporary(size)};
    textures[0]->name = "Simple Bloom currentDestination";
    graphics.Blit(source, textures[0], bloom, BoxDownPrefilterPass);
    for (std::int32_t n = 1; n < iterations && size.height > 3; ++n) {
        size.width = std::max(size.width / 2, 1);
        size.height /= 2;
        const auto smaller = RenderTexture::GetTemporary(size);
        smaller->name = Format("Simple Bloom currentDestination_{0}", n);
        graphics.Blit(textures.back(), smaller, bloom, BoxDownPass);
        textures.push_back(smaller);
    }
    while (textures.size() > 1) {
        const Shared<RenderTexture> smaller = textures.back();
        textures.pop_back();
        graphics.Blit(smaller, textures.back(), bloom, BoxUpPass);
        RenderTexture::ReleaseTemporary(smaller);
    }

    if (!debug) bloom->SetTexture("_SourceTex", source);
    graphics.Blit(textures[0], destination, bloom, debug ? DebugBloomPass : ApplyBloomPass);
    RenderTexture::ReleaseTemporary(textures[0]);
}

}  // namespace rail
