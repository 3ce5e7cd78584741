#pragma once

// What flying and hovering bullets' views both hang on their objects. A missing asset is logged and leaves the view
// empty: the battle goes on.

#include <optional>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/product.h"
#include "engine/scene/game_object.h"
#include "records/enum_effect.h"

namespace rail {
class ISetSortOrder;
class LayerManager;
}  // namespace rail

namespace rail::engine {
class SkeletonPlayer;
}  // namespace rail::engine

namespace rail::battle {

engine::GameObject& CreateBulletObject(std::string_view name);

// The assets are held under the view's key until `UnloadBulletAsset`.
void LoadBulletSkeleton(engine::SkeletonPlayer& player, const String& resUrl, Product& view);
engine::GameObject* InstantiateBulletTemplate(const String& resUrl, engine::GameObject& parent, Product& view);
void UnloadBulletAsset(const String& resUrl, bool isPrefab, Product& view);

void PlayBulletAnimation(engine::SkeletonPlayer& player, const String& aniName, bool isLoop, const Product& view);
void AdvanceBulletAnimation(engine::SkeletonPlayer& player);  // by one battle step, slowly in bullet time

// A view's membership in one of the layer manager's lists.
class BulletLayer {
public:
    void Join(ISetSortOrder& view, std::optional<Enum_Effect::Enum_EffectOrder> sortOrder);
    void Leave(ISetSortOrder& view);

    Enum_Effect::Enum_OrderType orderType = Enum_Effect::Enum_OrderType::Battle;
    float offsetZ = 0;  // added to the view's depth for sorting

private:
    Ref<LayerManager> _layers;
};

}  // namespace rail::battle
