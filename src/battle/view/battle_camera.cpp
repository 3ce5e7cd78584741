#include "battle/view/battle_camera.h"

#include "core/settings/game_setting.h"
#include "engine/render/camera.h"

namespace rail::battle {

bool BattleCamera::IsWithinScreenWidth(engine::Vector3 world) const {
    const engine::Camera* camera = mainCamera();
    if (camera == nullptr) return true;
    const float x = camera->WorldToScreenPoint(world).x;
    return x > 0 && x < static_cast<float>(GameSetting::Instance().screenWidthCurrent);
}

}  // namespace rail::battle
