/*
 * Implements the camera moves and focus bookkeeping on top of the virtual calls that a derived
 * camera overrides; without a camera, the lens and post-process calls do nothing or give null.
 */
#include "battle/view/battle_camera.h"

#include <utility>

#include "battle/view/effect_base.h"
#include "engine/render/camera.h"
#include "resources/effects/post_process_lookup.h"

namespace rail::battle {

void BattleCamera::MoveOn(float x, float tweenTime) {
    // Only x changes; the resting height and depth are kept for later moves.
    mainCameraOriginPosition.x = x;
    SetPosition(mainCameraOriginPosition, tweenTime);
}

void BattleCamera::WidenFieldOfView(float degrees) {
    if (engine::Camera* camera = mainCamera()) camera->fieldOfView += degrees;
}

PostProcessBase* BattleCamera::GetPostProcessEffect(Enum_PostProcess::EffectType type) {
    engine::Camera* camera = mainCamera();
    return camera == nullptr ? nullptr : GetPostProcess(camera->Owner(), type);
}

void BattleCamera::RegFocus(EffectBase& focus) {
    // The new focus is stored before the old one is recycled, so an `UnRegFocus` for the old one
    // returns false and can't clear its successor. Registering the same effect again recycles
    // nothing.
    const Ref<EffectBase> replaced = std::exchange(_focus, &focus);
    if (replaced && replaced.Get() != &focus) replaced->Recycle();
}

bool BattleCamera::UnRegFocus(const EffectBase& focus) {
    const bool isHeld = _focus.Get() == &focus;
    if (isHeld) _focus = nullptr;
    return isHeld;
}

}  // namespace rail::battle
