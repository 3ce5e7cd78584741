#include "battle/view/battle_camera.h"

#include "battle/view/effect_base.h"
#include "engine/render/camera.h"
#include "resources/effects/post_process_lookup.h"

namespace rail::battle {

void BattleCamera::MoveOn(float x, float tweenTime) {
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
    if (_focus && _focus.Get() != &focus) _focus->Recycle();
    _focus = &focus;
}

void BattleCamera::UnRegFocus(const EffectBase& focus) {
    if (_focus.Get() == &focus) _focus = nullptr;
}

}  // namespace rail::battle
