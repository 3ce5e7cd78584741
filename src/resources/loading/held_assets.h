#pragma once

#include <string_view>

#include "base/object/shared.h"
#include "resources/loading/res_manager.h"

// Loading and releasing through the bus's resource manager, for callers that don't keep it. An empty path counts as not
// found.

namespace rail {

namespace engine {
class GameObject;
class Transform;
}  // namespace engine

ResManager& BusResources();

template <class T>
Shared<T> LoadAsset(std::string_view path, const ResKey& key) {  // null if not found
    return path.empty() ? nullptr : Shared<T>(BusResources().GetRes<T>(path, key));
}

// Instantiates a template. If it is not found, the first returns null and the second throws.
engine::GameObject* TrySpawn(std::string_view path, const ResKey& key, engine::Transform* parent = nullptr);
engine::GameObject& Spawn(std::string_view path, const ResKey& key, engine::Transform* parent = nullptr);

// Safe while the bus shuts down.
void ReleaseAsset(std::string_view path, const ResKey& key);
void ReleaseTemplate(std::string_view path, const ResKey& key);
void ReleaseAllAssets(const ResKey& key);

}  // namespace rail
