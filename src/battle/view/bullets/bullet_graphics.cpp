/*
 * Builds the scene objects of bullet views and advances their skeleton animations. A view makes
 * its object on the unit layer, hangs the template's instance under it, and then has its player
 * advanced by a chosen time span per call.
 */
#include "battle/view/bullets/bullet_graphics.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/product_assets.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_player.h"
#include "records/enum_system.h"

namespace rail::battle {

engine::GameObject& CreateBulletObject(std::string_view name) {
    engine::GameObject& object = engine::GameObject::Create(name);
    object.layer = static_cast<int>(Enum_System::Layer::Unit);
    return object;
}

engine::GameObject* InstantiateBulletTemplate(const String& resUrl, engine::GameObject& parent, Product& view) {
    engine::GameObject* instance = InstantiateTemplate(view, "resUrl", resUrl, &parent.GetTransform());
    if (instance == nullptr) return nullptr;
    // Clears the template's own offset and turn, so that the instance follows the parent's pose
    // exactly.
    instance->GetTransform().SetLocalPosition({});
    instance->GetTransform().SetLocalRotation({});
    return instance;
}

void AdvanceBulletAnimation(engine::SkeletonPlayer& player) {
    const BattleControlManager& control = *Peers().control;
    if (player.IsValid())
        player.Update(control.isBulletTime() ? control.bulletTimeTweenTime : Peers().setting->frameTime);
}

}  // namespace rail::battle
