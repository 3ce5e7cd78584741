/*
 * Applies the bloom pyramid as a camera effect of its own. Enabling it creates two materials:
 * `_mat_bloom` blurs the image inside the pyramid, and `_mat_cam` draws the final picture.
 */
#include "resources/effects/bloom.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "resources/effects/effect_material.h"
#include "resources/effects/local_shader_ids.h"

namespace rail {

namespace {

const engine::ShaderProperty bloomKeyword("BLOOM"), bloomLowKeyword("BLOOM_LOW");

}  // namespace

void Bloom::OnEnable() {
    _mat_bloom = MakeEffectMaterial(_shader_bloom, "Hidden/Vj/Bloom");
    _mat_cam = MakeEffectMaterial(_shader_cam, "Hidden/Vj/BloomCam");
}

void Bloom::OnDisable() { _mat_bloom = nullptr; }

void Bloom::OnRenderImage(const Shared<engine::RenderTexture>& source,
                          const Shared<engine::RenderTexture>& destination) {
    HOT_PATCH(Bloom, OnRenderImage, source, destination);
    _mat_bloom->SetTexture(LocalShaderIDs::AutoExposureTex, source);
    _mat_cam->EnableKeyword(fastMode ? bloomLowKeyword : bloomKeyword);
    // Has to come before the blit, as it sets the parameters on `_mat_cam` and the global bloom
    // texture.
    m_Pyramid.Draw(*this, _mat_bloom, source, *_mat_cam);
    engine::Graphics::Get().Blit(source, destination, _mat_cam, 0);
    // Comes last because the blit above still needs the pyramid's textures.
    m_Pyramid.Clean();
}

}  // namespace rail
