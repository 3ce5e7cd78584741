/*
 * Grades a camera's picture through a lookup strip that is baked again for each rendered image and
 * then applied in one blit.
 */
#include "resources/effects/color_grading_effect.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/render/graphics.h"
#include "resources/effects/effect_material.h"

namespace rail {

void ColorGradingEffect::OnEnable() {
    _material = MakeEffectMaterial(_shader, "Hidden/Vj/ColorGrading");
    _mat_lutBaker = MakeEffectMaterial(_shader_lutBaker, "Hidden/Vj/Lut2DBaker");
    isCatch = false;
}

void ColorGradingEffect::OnRenderImage(const Shared<engine::RenderTexture>& source,
                                       const Shared<engine::RenderTexture>& destination) {
    HOT_PATCH(ColorGradingEffect, OnRenderImage, source, destination);
    // The strip is kept between images and made again only if it is null or no longer created.
    if (!m_InternalLdrLut || !m_InternalLdrLut->IsCreated()) {  // the device may lose it
        m_InternalLdrLut = MakeShared<engine::RenderTexture>(StripDescription());
        SetUpStrip(*m_InternalLdrLut);
        m_InternalLdrLut->Create();
    }
    // Baking comes before the blit, so that the strip already holds the current settings when the
    // material reads it.
    Bake(_mat_lutBaker, m_InternalLdrLut);
    UseStrip(*_material, m_InternalLdrLut);
    engine::Graphics::Get().Blit(source, destination, _material, 0);
}

}  // namespace rail
