/*
 * Redirects a camera into pooled textures and copies its depth into one that shaders can sample.
 * Start makes the newest component the current instance, and SetTextureTemporary takes the
 * textures and attaches the copying command buffer. Before each cull the camera is pointed at
 * them, and Release undoes all of this. Init, a change of size and destruction all go through
 * Release, so it has to cope with a partly set up object.
 */
#include "resources/effects/depth_texure_manager.h"

#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "core/settings/screen_metrics.h"
#include "core/util/util.h"
#include "engine/platform/screen.h"
#include "engine/render/graphics.h"
#include "resources/effects/env_camera.h"

namespace rail {

using engine::RenderTexture;
using engine::TextureFormat;

namespace {

constexpr std::string_view globalDepthTexture = "_DepthTex";

}  // namespace

void DepthTexureManager::Start() {
    // The older manager lets go of its textures first, so two never hold a set at once.
    if (_instance) _instance->Release();
    _instance = *this;
    m_Camera = GetComponent<engine::Camera>();
    Init();
}

void DepthTexureManager::OnDestroy() {
    Release();
    // An older manager destroyed after a newer one has started must not clear the newer one's
    // registration.
    if (_instance == this) _instance = nullptr;
}

void DepthTexureManager::Init() {
    HOT_PATCH(DepthTexureManager, Init);
    // Makes HasSize fail, so the textures are rebuilt even if the size is unchanged.
    Release();
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    SetTextureTemporary(screen.width, screen.height);
}

void DepthTexureManager::SetTextureTemporary(int width, int height) {
    HOT_PATCH(DepthTexureManager, SetTextureTemporary, width, height);
    if (HasSize(width, height)) return;
    Release();
    const auto take = [&](const char* name, int depthBits, TextureFormat format) {
        auto texture = RenderTexture::GetTemporary({width, height, depthBits, format});
        texture->name = name;
        return texture;
    };
    // Has no depth bits of its own, because depth goes into the separate 24-bit texture below.
    m_CameraRenderTex = take("m_CameraRenderTex", 0, TextureFormat::DefaultHDR);
    m_depthBufferTex = take("DepthBuffer", 24, TextureFormat::Depth);
    m_DepthTex = take("DepthTex", 0, TextureFormat::RFloat);

    m_DepthBuffer = MakeShared<engine::CommandBuffer>();
    m_DepthBuffer->name = "CommandBuffer_DepthBuffer";
    m_DepthBuffer->Blit(m_depthBufferTex, m_DepthTex);
    if (m_Camera) m_Camera->AddCommandBuffer(m_DepthBuffer);
    engine::Graphics::Get().SetGlobal(globalDepthTexture, Shared<engine::Texture>(m_DepthTex));
}

void DepthTexureManager::Refresh(int w, int h) {
    HOT_PATCH(DepthTexureManager, Refresh, w, h);
    // An unchanged size also skips the screen metrics and the environment camera.
    if (HasSize(w, h)) return;
    UpdateScreenMetrics();
    FitEnvCameraToScreen();
    SetTextureTemporary(w, h);
}

void DepthTexureManager::OnPreCull() {
    if (!m_Camera) {
        engine::Log::Warning(Util::GetFullPath(Owner()) + "没有Camera组件");
    } else if (!m_CameraRenderTex) {
        engine::Log::Warning(Util::GetFullPath(Owner()) + "没有初始化m_CameraRenderTex，m_depthBufferTex组件");
    } else {
        // Set before every cull, so the camera picks up textures that were rebuilt since the last
        // one.
        m_Camera->buffers = {.color = m_CameraRenderTex, .depth = m_depthBufferTex};
    }
}

void DepthTexureManager::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) {
    if (!useVJUber && source) engine::Graphics::Get().Blit(source, target);
}

bool DepthTexureManager::HasSize(int width, int height) const {
    // One texture can stand for all three, as they are taken and released together.
    return m_DepthTex && m_DepthTex->Width() == width && m_DepthTex->Height() == height;
}

void DepthTexureManager::Release() {
    engine::Graphics& graphics = engine::Graphics::Get();
    // The global texture may already be a newer manager's.
    if (m_DepthTex && graphics.Globals().GetTexture(globalDepthTexture).Get() == m_DepthTex.Get()) {
        graphics.SetGlobal(globalDepthTexture, Shared<engine::Texture>());
    }
    for (auto* texture : {&m_CameraRenderTex, &m_depthBufferTex, &m_DepthTex}) {
        RenderTexture::ReleaseTemporary(std::exchange(*texture, nullptr));
    }
    if (!m_Camera) return;
    m_Camera->RemoveCommandBuffer(std::exchange(m_DepthBuffer, nullptr));
    // Otherwise the camera would still point at textures that have gone back to the pool.
    m_Camera->buffers = {};
}

}  // namespace rail
