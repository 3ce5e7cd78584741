/*
 * Smooths jagged edges in three passes of one material: pass 0 writes the edges to a two-channel
 * target, pass 1 turns them into blend weights, and pass 2 mixes the source by those weights into
 * the destination. OnRenderImage calls Init itself, which does nothing once the material exists.
 */
#include "resources/effects/smaa.h"

#include "engine/render/graphics.h"
#include "engine/render/hide_flags.h"

namespace rail {

using namespace engine;

namespace {

const ShaderProperty sourceTex("_MainTex"), blendTex("_BlendTex");

}  // namespace

void SMAA::Init() {
    if (material) return;
    material = MakeShared<Material>(Shader::Find("Hidden/Custom/PostProcessing/SMAA"));
    material->hideFlags = hideAndDontSave;
}

void SMAA::OnRenderImage(Camera&, const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    Init();
    Graphics& graphics = Graphics::Get();
    TargetDescription size{.width = source->Width(), .height = source->Height(), .format = TextureFormat::RG16};
    const auto edges = RenderTexture::GetTemporary(size);
    size.format = TextureFormat::ARGBHalf;
    const auto blendWeights = RenderTexture::GetTemporary(size);

    material->SetTexture(sourceTex, source);
    graphics.Blit(source, edges, material, 0);
    graphics.Blit(edges, blendWeights, material, 1);
    // Bound after pass 1 has filled it, because pass 2 reads the weights beside the source.
    material->SetTexture(blendTex, blendWeights);
    graphics.Blit(source, destination, material, 2);

    RenderTexture::ReleaseTemporary(edges);
    RenderTexture::ReleaseTemporary(blendWeights);
}

}  // namespace rail
