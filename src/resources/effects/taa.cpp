/*
 * Smooths edges over time by shifting the projection a fraction of a pixel each frame and blending
 * the result with the previous output. OnPreCull picks the shift and must run before the camera
 * renders; OnRenderImage then blends the image with one history texture, writes the other and
 * copies that to the destination. The frame counter selects both the shift and the roles of the
 * two textures, so they swap each frame.
 */
#include "resources/effects/taa.h"

#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/hide_flags.h"

namespace rail {

using namespace engine;

namespace {

// Covers a pixel evenly from any starting frame.
constexpr Vector2 HaltonSequence[] = {
    {0.5f, 1.0f / 3},   {0.25f, 2.0f / 3},  {0.75f, 1.0f / 9},  {0.125f, 4.0f / 9},
    {0.625f, 7.0f / 9}, {0.375f, 2.0f / 9}, {0.875f, 5.0f / 9}, {0.0625f, 8.0f / 9},
};

const ShaderProperty nonJitteredVP("_NonJitteredVP"), previousVP("_PreviousVP"), invVP("_InvVP");
const ShaderProperty jitter("_Jitter"), historyTex("_HistoryTex"), ignoreHistory("_IgnoreHistory");

}  // namespace

void TAA::Init() {
    material = MakeShared<Material>(Shader::Find("Hidden/Custom/PostProcessing/TAA"));
    material->hideFlags = hideAndDontSave;
    _jitter = {};
}

void TAA::Destroy() {
    // Leaves both slots null, so the next frame allocates new textures and is treated as a history
    // reset.
    for (auto& history : _historyTextures) RenderTexture::ReleaseTemporary(std::exchange(history, nullptr));
    AntialiasingBase::Destroy();
}

void TAA::OnPreCull(Camera& contextCamera) {
    Matrix4x4 projection = contextCamera.ProjectionMatrix();
    // Stored before the shift is added, since OnRenderImage needs the unshifted matrix too.
    contextCamera.SetNonJitteredProjectionMatrix(projection);
    ++_frameCount;
    const Vector2 point = HaltonSequence[static_cast<std::size_t>(_frameCount) % std::size(HaltonSequence)];
    // An offset in fractions of the image. The point (0.25, 2/3) at 1920 pixels wide gives x =
    // -0.25 / 1920, a quarter pixel to one side.
    _jitter = {(point.x - 0.5f) / static_cast<float>(contextCamera.PixelWidth()),
               (point.y - 0.5f) / static_cast<float>(contextCamera.PixelHeight())};
    // Doubled because clip space spans 2 units, from -1 to 1, across the image.
    projection.m[0][2] += 2 * _jitter.x;
    projection.m[1][2] += 2 * _jitter.y;
    contextCamera.SetProjectionMatrix(projection);
}

Shared<RenderTexture>& TAA::HistoryOfScreenSize(std::size_t slot) {
    const Resolution& screen = Screen::Get().resolution;
    Shared<RenderTexture>& history = _historyTextures[slot];
    if (!history || history->Width() != screen.width || history->Height() != screen.height) {
        RenderTexture::ReleaseTemporary(history);
        history = RenderTexture::GetTemporary(
            {.width = screen.width, .height = screen.height, .format = TextureFormat::ARGBHalf});
    }
    return history;
}

void TAA::OnRenderImage(Camera& contextCamera, const Shared<RenderTexture>& source,
                        const Shared<RenderTexture>& destination) {
    const Matrix4x4 view = contextCamera.WorldToCameraMatrix();
    material->SetMatrix(nonJitteredVP, _nonJitteredViewProjectionMatrix);
    _nonJitteredViewProjectionMatrix =
        Graphics::RenderTextureProjection(contextCamera.NonJitteredProjectionMatrix()) * view;
    material->SetMatrix(previousVP, _nonJitteredViewProjectionMatrix);
    material->SetMatrix(invVP, Inverse(Graphics::RenderTextureProjection(contextCamera.ProjectionMatrix()) * view));

    const auto slot = static_cast<std::size_t>(_frameCount);
    // Kept to compare with below, as HistoryOfScreenSize may replace the texture in the slot.
    // Frame 5 reads slot 1 and writes slot 0, and frame 6 reads slot 0.
    const Shared<RenderTexture> before = _historyTextures[slot % 2];
    const Shared<RenderTexture> read = HistoryOfScreenSize(slot % 2);
    const Shared<RenderTexture> write = HistoryOfScreenSize((slot + 1) % 2);
    // A new texture holds no earlier frame, so the shader is told to ignore it.
    if (read != before) _isHistoryReset = true;

    material->SetVector(jitter, {_jitter.x, _jitter.y, 0, 0});
    material->SetTexture(historyTex, read);
    material->SetInt(ignoreHistory, _isHistoryReset ? 1 : 0);
    Graphics::Get().Blit(source, write, material, 0);
    Graphics::Get().Blit(write, destination);
    _isHistoryReset = false;
    // OnPreCull adds its shift to the current projection, so without this reset the shifts would
    // pile up from frame to frame.
    contextCamera.ResetProjectionMatrix();
}

}  // namespace rail
