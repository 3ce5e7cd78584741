/*
 * Draws the image through the vignette shader, with the look packed into one vector. VJUBer packs
 * its own values with the same function.
 */
#include "resources/effects/vignette.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "resources/effects/effect_material.h"
#include "resources/effects/local_shader_ids.h"

namespace rail {

// Roundness is inverted: 1 stays 1 and 0 becomes 6, so 0.5 gives 0.5 + 0.5 * 6 = 3.5.
engine::Vector4 VignetteSettingsOf(const engine::VignetteLook& look) {
    return {look.intensity * 3, look.smoothness * 5, look.roundness + (1 - look.roundness) * 6,
            look.rounded ? 1.0f : 0.0f};
}

void Vignette::OnEnable() {
    if (!_material) _material = MakeEffectMaterial(_shader, "Hidden/Vj/Vignette");
}

void Vignette::OnRenderImage(const Shared<engine::RenderTexture>& source,
                             const Shared<engine::RenderTexture>& destination) {
    HOT_PATCH(Vignette, OnRenderImage, source, destination);
    _material->SetVector(LocalShaderIDs::Vignette_Settings, VignetteSettingsOf(*this));
    engine::Graphics::Get().Blit(source, destination, _material, 0);
}

}  // namespace rail
