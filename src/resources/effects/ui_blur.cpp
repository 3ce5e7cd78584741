/*
 * Takes a blurred snapshot of the UI camera on request and puts it on a material for panels.
 * Execute queues the callback and enables the camera's BlurBehaviour, whose next OnRenderImage
 * blurs the frame in two passes into a texture it keeps, passes the frame on unblurred, disables
 * itself and calls back. EnableImgMat then sets that texture on the material before it runs the
 * queued callbacks, so they find the picture in place.
 */
#include "resources/effects/ui_blur.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/painter.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"

namespace rail {

using namespace engine;

namespace {

// Shaders don't run here. A picture with a sixteenth of the width looks as blurred once it is scaled up.
Shared<Texture2D> Softened(const Texture2D& picture) {
    // Each mip level halves the size, so level 4 divides it by 16: a picture 1920 wide becomes 120
    // wide.
    constexpr int sixteenth = 4;
    const TextureLevel& small = picture.Level(sixteenth);
    auto soft = MakeShared<Texture2D>(small.width, small.height);
    std::ranges::copy(small.pixels, soft->Pixels8().begin());
    return soft;
}

}  // namespace

void BlurBehaviour::Awake() {
    if (!_captrueBlurMat) _captrueBlurMat = MakeShared<Material>(Shader::Find(blurRTShaderPath));
    SetEnabled(false);
}

Shared<RenderTexture> BlurBehaviour::TakeTexture(TextureFormat format) const {
    const Camera* camera = GetComponent<Camera>();
    if (camera == nullptr)
        throw NullReferenceException("the BlurBehaviour of " + Owner().name.Str() + " has no camera");
    return RenderTexture::GetTemporary(
        {.width = camera->PixelWidth(), .height = camera->PixelHeight(), .format = format});
}

void BlurBehaviour::OnEnable() {
    // The texture is kept between captures and reused, so panels can go on showing it while this
    // behaviour is disabled.
    if (_blurRenderTex) return;
    _blurRenderTex = TakeTexture(TextureFormat::RGB24);
    _blurRenderTex->name = "RT_Blur";
}

void BlurBehaviour::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& destination) {
    HOT_PATCH(BlurBehaviour, OnRenderImage, source, destination);
    Graphics& graphics = Graphics::Get();
    if (source) Painter::Get().PaintView(*GetComponent<Camera>(), *source);
    const auto softened = TakeTexture(TextureFormat::Default);
    _captrueBlurMat->SetFloat("_Size", 1.5f);  // ignores the requested size
    graphics.Blit(source, softened, _captrueBlurMat, 0);
    graphics.Blit(softened, _blurRenderTex, _captrueBlurMat, 1);
    RenderTexture::ReleaseTemporary(softened);
    if (_blurRenderTex->picture) _blurRenderTex->picture = Softened(*_blurRenderTex->picture);
    graphics.Blit(source, destination);
    SetEnabled(false);  // first, since the callback may request another capture
    // Called through a copy, because a callback that requests another capture replaces
    // RTRenderedCallback while it is still running.
    if (const auto callback = RTRenderedCallback) callback(*this);
}

void BlurBehaviour::OnDestroy() {
    _captrueBlurMat = nullptr;
    RenderTexture::ReleaseTemporary(std::exchange(_blurRenderTex, nullptr));
    RTRenderedCallback = {};
}

BlurCameraController::BlurCameraController(PanelHost& uiManager)
    : _blurMat(MakeShared<Material>(Shader::Find("UI/UIDefault_Blur"))), _uiManager(uiManager) {}

bool BlurCameraController::Execute(float blurSize, BlurCallback blurCallback) {
    HOT_PATCH(BlurCameraController, Execute, blurSize, blurCallback);
    const Camera* camera = _uiManager ? _uiManager->UICamera() : nullptr;
    auto* blur = camera == nullptr ? nullptr : camera->GetComponent<BlurBehaviour>();
    // After Destroy the manager is null, so a request ends here, before the dropped material is
    // used.
    if (blur == nullptr) return false;
    blur->blurSize = blurSize;
    // Takes the previous capture off the material until the new one is ready.
    _blurMat->SetMainTexture(nullptr);
    blur->RTRenderedCallback = [self = Ref(this)](const BlurBehaviour& rendered) {
        if (self) self->EnableImgMat(rendered);
    };
    // Further requests before the capture add to this list, and one rendered frame answers them
    // all.
    _blurCallbacks.push_back(std::move(blurCallback));
    blur->SetEnabled(true);
    return true;
}

void BlurCameraController::EnableImgMat(const BlurBehaviour& blur) {
    _blurMat->SetMainTexture(blur.BlurRenderTexture());
    // The list is emptied before the first call, so a request made by a callback waits for the
    // next capture.
    for (const BlurCallback& callback : std::exchange(_blurCallbacks, {})) Notify(callback);
}

void BlurCameraController::Destroy() {
    HOT_PATCH(BlurCameraController, Destroy);
    _blurMat = nullptr;
    _uiManager = nullptr;
}

}  // namespace rail
