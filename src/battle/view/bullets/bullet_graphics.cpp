#include "battle/view/bullets/bullet_graphics.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_player.h"
#include "records/enum_system.h"
#include "resources/scenes/layer_manager.h"

namespace rail::battle {

engine::GameObject& CreateBulletObject(std::string_view name) {
    engine::GameObject& object = engine::GameObject::Create(name);
    object.layer = static_cast<int>(Enum_System::Layer::Unit);
    return object;
}

void LoadBulletSkeleton(engine::SkeletonPlayer& player, const String& resUrl, Product& view) {
    engine::SkeletonData* data = LoadSkeleton(view, resUrl);
    if (data == nullptr) return;
    player.data = Shared<engine::SkeletonData>(data);
    player.Initialize(engine::Overwrite::Yes);
    player.Tracks().defaultMix = 0;
}

engine::GameObject* InstantiateBulletTemplate(const String& resUrl, engine::GameObject& parent, Product& view) {
    engine::GameObject* instance = InstantiateTemplate(view, "resUrl", resUrl, &parent.GetTransform());
    if (instance == nullptr) return nullptr;
    instance->GetTransform().SetLocalPosition({});
    instance->GetTransform().SetLocalRotation({});
    return instance;
}

void UnloadBulletAsset(const String& resUrl, bool isPrefab, Product& view) {
    isPrefab ? UnloadTemplate(view, resUrl) : UnloadAsset(view, resUrl);
}

void PlayBulletAnimation(engine::SkeletonPlayer& player, const String& aniName, bool isLoop, const Product& view) {
    if (!player.IsValid()) return;
    if (player.data->FindMotion(aniName) == nullptr) return LogMissingAsset(view, "aniName", aniName);
    player.Tracks().Set(0, aniName, isLoop);
}

void AdvanceBulletAnimation(engine::SkeletonPlayer& player) {
    const BattleControlManager& control = *Peers().control;
    if (player.IsValid())
        player.Update(control.isBulletTime() ? control.bulletTimeTweenTime : Peers().setting->frameTime);
}

void BulletLayer::Join(ISetSortOrder& view, std::optional<Enum_Effect::Enum_EffectOrder> sortOrder) {
    using Order = Enum_Effect::Enum_EffectOrder;
    using Type = Enum_Effect::Enum_OrderType;
    constexpr std::pair<Order, Type> ownLayers[] = {
        {Order::Ground, Type::Ground},
        {Order::Top, Type::Top},
        {Order::HitEffectLayer, Type::HitEffectLayer},
        {Order::EffectShineBehind, Type::EffectShineBehind},
        {Order::EffectShineTop, Type::EffectShineTop},
        {Order::AboveEffectShine, Type::AboveEffectShine},
    };
    orderType = Type::Battle;
    for (const auto& [order, type] : ownLayers) {
        if (order == sortOrder) orderType = type;
    }
    offsetZ = sortOrder == Order::Front ? -0.5f : sortOrder == Order::Behind ? 0.5f : 0;
    _layers = CBus::Instance().Find<LayerManager>("LayerManager");
    if (_layers) _layers->Add(view, orderType);
}

void BulletLayer::Leave(ISetSortOrder& view) {
    if (_layers) _layers->Remove(view, orderType);
    _layers = nullptr;
}

}  // namespace rail::battle
