#pragma once

// What flying and hovering bullets' views both hang on their objects. A missing asset is logged and leaves the view
// empty: the battle goes on.

#include <string_view>

#include "data/framework/product.h"

namespace rail::engine {
class GameObject;
class SkeletonPlayer;
}  // namespace rail::engine

namespace rail::battle {

engine::GameObject& CreateBulletObject(std::string_view name);

engine::GameObject* InstantiateBulletTemplate(const String& resUrl, engine::GameObject& parent, Product& view);

void AdvanceBulletAnimation(engine::SkeletonPlayer& player);  // by one battle step, slowly in bullet time

}  // namespace rail::battle
