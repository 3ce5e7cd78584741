#include "resources/effects/scene_filters.h"

#include "engine/platform/system_info.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/scene/game_object.h"
#include "resources/effects/chromatic_aberration.h"

namespace rail {

using engine::Graphics;
using engine::RenderTexture;

void CustomPostProcessing::OnRenderImage(const Shared<RenderTexture>& source,
                                         const Shared<RenderTexture>& destination) {
    if (!material) return Graphics::Get().Blit(source, destination);
    const bool isSlowDevice = engine::SystemInfo::Get().graphicsDevice == engine::GraphicsDevice::OpenGLES2;
    material->EnableKeyword(fastMode || isSlowDevice ? "CHROMATIC_ABERRATION_LOW" : "CHROMATIC_ABERRATION");
    SetChromaticAberration(*material, intensity, spectralLut);
    material->SetTexture("_MainTex", source);
    Graphics::Get().Blit(source, destination, material);
}

void SandPostEffect::Awake() {
    if (auto* camera = GetComponent<engine::Camera>()) camera->depthTextureMode = engine::DepthTextureMode::Depth;
}

void SandPostEffect::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    if (!mat) return;
    mat->SetTexture("_FogColorTex", fogColorTexture);
    mat->SetFloat("_FogNear", fogNear);
    mat->SetFloat("_FogFar", fogFar);
    Graphics::Get().Blit(source, destination, mat);
}

void CustomImageEffectBase::Awake() { m_Material = MakeShared<engine::Material>(engine::Shader::Find(ShaderName())); }

void CustomImageEffectBase::OnRenderImage(const Shared<RenderTexture>& source,
                                          const Shared<RenderTexture>& destination) {
    UpdateMaterial();
    Graphics::Get().Blit(source, destination, m_Material);
}

void VertexDensityPostProcessEffect::Render(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target,
                                            const SheetOf& sheetOf) {
    const Shared<engine::Material>& sheet = sheetOf("Hidden/VertexDensityPostProcess");
    sheet->SetColor("_DensityColor", densityColor);
    Graphics::Get().DrawFullScreen(source, target, sheet, 0);
}

}  // namespace rail
