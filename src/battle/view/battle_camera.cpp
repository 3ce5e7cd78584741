#include "battle/view/battle_camera.h"

#include <utility>

#include "battle/view/effect_base.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "resources/effects/post_process_lookup.h"

namespace rail::battle {

bool BattleCamera::IsWithinScreenWidth(engine::Vector3 world) const {
    const engine::Camera* camera = mainCamera();
    if (camera == nullptr) return true;
    const float x = camera->WorldToScreenPoint(world).x;
    return x > 0 && x < static_cast<float>(GameSetting::Instance().screenWidthCurrent);
}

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
    const Ref<EffectBase> replaced = std::exchange(_focus, &focus);
    if (replaced && replaced.Get() != &focus) replaced->Recycle();
}

bool BattleCamera::UnRegFocus(const EffectBase& focus) {
    const bool isHeld = _focus.Get() == &focus;
    if (isHeld) _focus = nullptr;
    return isHeld;
}

}  // namespace rail::battle
