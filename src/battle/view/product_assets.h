#pragma once

// Loads the assets of views and effects. The product is the key that keeps them loaded. A missing asset is logged, and
// the product works without it. Nothing is logged without a resource manager, as in a verification run.

#include <string>
#include <string_view>

#include "base/registry/class_slot.h"
#include "data/framework/product.h"

namespace rail::engine {
class GameObject;
class SkeletonData;
class SkeletonPlayer;
class Transform;
}  // namespace rail::engine

namespace rail::battle {

void LogViewMistake(std::string message);  // in a battle, each message only once
void LogMissingAsset(const Product& user, std::string_view column, std::string_view name);

// Remembers the assets that the running battle didn't find, so that it doesn't try again: the loader logs every failed
// attempt.
bool IsKnownMissing(std::string_view path, const Class& type);
void RememberMissing(std::string_view path, const Class& type);

// All return null when the asset is missing.
Object* LoadAsset(Product& user, std::string_view column, std::string_view path, const Class& type);
template <class T>
T* LoadAsset(Product& user, std::string_view column, std::string_view path) {
    return static_cast<T*>(LoadAsset(user, column, path, ClassIn(slotOf<T>)));
}
engine::SkeletonData* LoadSkeleton(Product& user, std::string_view path, std::string_view column = "resUrl");
engine::GameObject* InstantiateTemplate(Product& user, std::string_view column, std::string_view path,
                                        engine::Transform* parent);

// Without its skeleton the player stays invalid, and playing does nothing. Animations change without a crossfade.
void BindSkeleton(Product& user, engine::SkeletonPlayer& player, std::string_view path);
void PlaySkeleton(const Product& user, engine::SkeletonPlayer& player, const String& aniName, bool isLoop);

}  // namespace rail::battle
