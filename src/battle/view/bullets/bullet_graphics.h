#pragma once

// What flying and hovering bullets' views both hang on their objects. A missing asset is logged and leaves the view
// empty: the battle goes on.

#include <string_view>

#include "battle/view/product_assets.h"
#include "battle/view/sort_layer.h"
#include "data/framework/product.h"
#include "engine/scene/game_object.h"

namespace rail::engine {
class SkeletonPlayer;
}  // namespace rail::engine

namespace rail::battle {

engine::GameObject& CreateBulletObject(std::string_view name);

engine::GameObject* InstantiateBulletTemplate(const String& resUrl, engine::GameObject& parent, Product& view);

void AdvanceBulletAnimation(engine::SkeletonPlayer& player);  // by one battle step, slowly in bullet time

}  // namespace rail::battle
