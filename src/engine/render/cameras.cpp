#include "engine/render/cameras.h"

#include <utility>

#include "engine/render/camera.h"
#include "engine/render/camera_effect.h"
#include "engine/render/graphics.h"
#include "engine/render/recorder.h"
#include "engine/scene/game_object.h"
#include "engine/time/loop.h"

namespace rail::engine {

void CameraEffect::OnPreCull() { _usesPreCull = false; }

void CameraEffect::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) {
    _usesImage = false;
    Graphics::Get().Blit(source, target);
}

Cameras::Cameras() {
    Loop::Get().Join(Phase::Cameras, [this] { DrawAll(); });
}

void Cameras::DrawAll() {
    for (Camera* camera : Camera::All()) {
        if (camera->IsActiveAndEnabled()) Draw(*camera);  // an earlier one's effect may have ended it
    }
}

void Cameras::Draw(Camera& camera) {
    Callback::Run([&] {
        Camera* const before = std::exchange(_current, &camera);
        preCull.Tell(camera);
        std::vector<CameraEffect*> effects;
        for (const auto& component : camera.Owner().Components()) {
            auto* effect = ComponentCast<CameraEffect>(component.get());
            if (effect != nullptr && effect->IsActiveAndEnabled()) effects.push_back(effect);
        }
        for (CameraEffect* effect : effects) {
            if (effect->_usesPreCull) Callback::Run([&] { effect->OnPreCull(); });
        }
        Recorder::Get().Add({.kind = DrawKind::Camera, .target = camera.targetTexture, .name = camera.Owner().name});
        std::erase_if(effects,
                      [](const CameraEffect* effect) { return !effect->_usesImage || !effect->IsActiveAndEnabled(); });
        DrawEffects(camera, effects);
        _current = before;
    });
}

void Cameras::DrawEffects(const Camera& camera, const std::vector<CameraEffect*>& effects) {
    if (effects.empty()) return;
    const TargetDescription picture{.width = std::max(camera.PixelWidth(), 1),
                                    .height = std::max(camera.PixelHeight(), 1)};
    Shared<RenderTexture> source = RenderTexture::GetTemporary(picture);
    for (CameraEffect* effect : effects) {
        const bool isLast = effect == effects.back();
        const Shared<RenderTexture> target = isLast ? camera.targetTexture : RenderTexture::GetTemporary(picture);
        Recorder::Get().Add({.kind = DrawKind::ImagePass, .source = source, .target = target});
        Callback::Run([&] { effect->OnRenderImage(source, target); });
        RenderTexture::ReleaseTemporary(source);
        source = target;
    }
}

}  // namespace rail::engine
