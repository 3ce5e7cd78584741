/*
 * Converts points from one camera's space to another, and gives nothing when a camera it needs is
 * null.
 */
#include "battle/view/screen_points.h"

#include "battle/flow/battle_peers.h"
#include "battle/view/battle_camera.h"
#include "engine/render/camera.h"
#include "engine/scene/transform.h"

namespace rail::battle {

std::optional<engine::Vector3> ScreenToInterface(engine::Vector3 onScreen) {
    const engine::Camera* ui = Peers().camera->uiCamera();
    if (ui == nullptr) return std::nullopt;
    return ui->ScreenToWorldPoint(onScreen);
}

std::optional<engine::Vector3> InterfaceToBattlefield(engine::Vector3 onInterface) {
    const engine::Camera* ui = Peers().camera->uiCamera();
    const engine::Camera* field = Peers().camera->mainCamera();
    if (ui == nullptr || field == nullptr) return std::nullopt;
    engine::Vector3 onScreen = ui->WorldToScreenPoint(onInterface);
    // ScreenToWorldPoint reads z as the distance from the camera. With the field camera at z = -10
    // this is 10, which reaches depth 0.
    onScreen.z = -field->GetTransform().Position().z;
    return field->ScreenToWorldPoint(onScreen);
}

}  // namespace rail::battle
