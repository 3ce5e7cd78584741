/*
 * Draws four full-screen camera effects. On each render, an effect copies its current fields into
 * its material and draws the source image to the destination through it, so changed fields show up
 * in the next frame. The materials come from different places: two effects are handed theirs, the
 * subclasses of `CustomImageEffectBase` get one in `Awake`, and the density view makes its own at
 * the first render.
 */
#include "resources/effects/scene_filters.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/platform/system_info.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/scene/game_object.h"
#include "resources/effects/chromatic_aberration.h"
#include "resources/effects/effect_material.h"

namespace rail {

using engine::Graphics;
using engine::RenderTexture;

namespace {

using engine::ShaderProperty;

// Created once here, so that rendering doesn't look up names every frame.
const ShaderProperty mainTex("_MainTex");
const ShaderProperty aberrationKeyword("CHROMATIC_ABERRATION"), aberrationLowKeyword("CHROMATIC_ABERRATION_LOW");
const ShaderProperty fogColorTex("_FogColorTex"), fogNearId("_FogNear"), fogFarId("_FogFar");
const ShaderProperty scanPower("_ScanPower"), densityColorId("_DensityColor");

}  // namespace

void CustomPostProcessing::OnRenderImage(const Shared<RenderTexture>& source,
                                         const Shared<RenderTexture>& destination) {
    HOT_PATCH(CustomPostProcessing, OnRenderImage, source, destination);
    // Without a material the image is copied unchanged, so the camera still shows its picture.
    if (!material) return Graphics::Get().Blit(source, destination);
    // Devices on OpenGL ES 2 get the low-cost variant even when `fastMode` is off.
    const bool isSlowDevice = engine::SystemInfo::Get().graphicsDevice == engine::GraphicsDevice::OpenGLES2;
    material->EnableKeyword(fastMode || isSlowDevice ? aberrationLowKeyword : aberrationKeyword);
    SetChromaticAberration(*material, intensity, spectralLut);
    material->SetTexture(mainTex, source);
    Graphics::Get().Blit(source, destination, material);
}

// The fog depends on distance, so the camera has to produce a depth texture as well.
void SandPostEffect::Awake() {
    if (auto* camera = GetComponent<engine::Camera>()) camera->depthTextureMode = engine::DepthTextureMode::Depth;
}

void SandPostEffect::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(SandPostEffect, OnRenderImage, source, destination);
    if (!mat) return;
    mat->SetTexture(fogColorTex, fogColorTexture);
    mat->SetFloat(fogNearId, fogNear);
    mat->SetFloat(fogFarId, fogFar);
    Graphics::Get().Blit(source, destination, mat);
}

// `ShaderName` is virtual and has to reach the subclass, which works here but wouldn't in the base
// constructor.
void CustomImageEffectBase::Awake() { m_Material = MakeShared<engine::Material>(engine::Shader::Find(ShaderName())); }

void CustomImageEffectBase::OnRenderImage(const Shared<RenderTexture>& source,
                                          const Shared<RenderTexture>& destination) {
    HOT_PATCH(CustomImageEffectBase, OnRenderImage, source, destination);
    // Has to come before the blit, which draws with whatever values the material holds at that
    // moment.
    UpdateMaterial();
    Graphics::Get().Blit(source, destination, m_Material);
}

void VHSEffect::UpdateMaterial() { Material()->SetFloat(scanPower, ScanPower); }

void VertexDensityPostProcessEffect::Render(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) {
    HOT_PATCH(VertexDensityPostProcessEffect, Render, source, target);
    // Made on first use and kept, so a view that is never rendered costs no material.
    if (!_material) _material = MakeEffectMaterial(nullptr, "Hidden/VertexDensityPostProcess");
    _material->SetColor(densityColorId, densityColor);
    Graphics::Get().DrawFullScreen(source, target, _material, 0);
}

}  // namespace rail
