/*
 * Draws the active cameras by ascending depth in the Cameras phase of the loop. For each one, Draw
 * runs the pre-cull callbacks, records the camera, executes its command buffers and then passes
 * the picture from image effect to image effect until the last writes to the target. The default
 * callbacks clear a flag that NextEffect checks, so effects that don't override them are skipped
 * from then on.
 */
#include "engine/render/cameras.h"

#include <algorithm>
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
    // The effect already has its place in the chain for this frame, so it must still hand the
    // picture on.
    Graphics::Get().Blit(source, target);
}

namespace {

// Returns the next effect from index `place` on that has this flag set, and advances `place`.
CameraEffect* NextEffect(const GameObject& owner, std::size_t& place, bool CameraEffect::*takesPart) {
    const auto& components = owner.Components();
    while (place < components.size()) {
        // Advances before the checks, so the next call continues behind the returned effect. An
        // index also stays usable if a callback adds components.
        auto* effect = ComponentCast<CameraEffect>(components[place++].get());
        if (effect != nullptr && effect->IsActiveAndEnabled() && effect->*takesPart) return effect;
    }
    return nullptr;
}

}  // namespace

Cameras::Cameras() {
    Loop::Get().Join(Phase::Cameras, [this] { DrawAll(); });
}

void Cameras::SortByDepth(std::vector<Camera*>& cameras) {
    for (auto next = cameras.begin(); next != cameras.end(); ++next) {
        // An insertion sort. The upper bound puts a camera behind those of equal depth, so ties
        // keep their order: depths 2, 0, 2 become 0, 2, 2 with the first 2 still ahead.
        std::rotate(std::ranges::upper_bound(cameras.begin(), next, (*next)->depth, {}, &Camera::depth), next,
                    next + 1);
    }
}

void Cameras::DrawAll() {
    // Loops over a copy, since callbacks may enable or disable cameras and so change the active
    // list.
    _drawing = _active;
    SortByDepth(_drawing);
    for (Camera* camera : _drawing) {
        if (camera->IsActiveAndEnabled()) Draw(*camera);  // an earlier camera's effect may have disabled it
    }
}

void Cameras::Draw(Camera& camera) {
    Callback::Run([&] {
        // An effect may render another camera from inside this call, so the outer one is
        // remembered and put back at the end.
        Camera* const before = std::exchange(_current, &camera);
        preCull.Notify(camera);
        std::size_t place = 0;
        while (CameraEffect* effect = NextEffect(camera.Owner(), place, &CameraEffect::_usesPreCull)) {
            Callback::Run([&] { effect->OnPreCull(); });
        }
        const Shared<RenderTexture>& target = camera.buffers.color ? camera.buffers.color : camera.targetTexture;
        Recorder::Get().Add({.kind = DrawKind::Camera, .target = target, .name = camera.Owner().name});
        for (const Shared<CommandBuffer>& buffer : camera.CommandBuffers()) buffer->Execute();
        DrawEffects(camera);
        _current = before;
    });
}

void Cameras::DrawEffects(const Camera& camera) {
    std::size_t place = 0;
    CameraEffect* effect = NextEffect(camera.Owner(), place, &CameraEffect::_usesImage);
    if (effect == nullptr) return;
    // A viewport less than a pixel wide or high is cut to 0, but the textures get at least 1.
    const TargetDescription picture{.width = std::max(camera.PixelWidth(), 1),
                                    .height = std::max(camera.PixelHeight(), 1)};
    const Shared<RenderTexture> buffer = camera.buffers.color;
    Shared<RenderTexture> source = buffer ? buffer : RenderTexture::GetTemporary(picture);
    while (effect != nullptr) {
        // Looked up before the current effect runs, because only the last one writes to the
        // camera's target.
        CameraEffect* const next = NextEffect(camera.Owner(), place, &CameraEffect::_usesImage);
        const Shared<RenderTexture> target =
            next == nullptr ? camera.targetTexture : RenderTexture::GetTemporary(picture);
        Recorder::Get().Add({.kind = DrawKind::ImagePass, .source = source, .target = target});
        Callback::Run([&] { effect->OnRenderImage(source, target); });
        // The camera's own buffer isn't a temporary texture, so it is not released. The final
        // target isn't either, as the loop ends once it becomes the source.
        if (source != buffer) RenderTexture::ReleaseTemporary(source);
        source = target;
        effect = next;
    }
}

}  // namespace rail::engine
