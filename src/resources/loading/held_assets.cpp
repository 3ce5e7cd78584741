/*
 * Loads, instantiates and releases assets through the bus's ResManager. Loading and spawning go
 * through BusResources and expect the manager to be there. The releases go through
 * RunningResources instead and do nothing once the manager can't be reached.
 */
#include "resources/loading/held_assets.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "engine/scene/game_object.h"

namespace rail {

namespace {

// Null if there is no bus, no manager on it, or a manager that has no loader.
ResManager* RunningResources() {
    auto* resources = CBus::HasInstance() ? CBus::Instance().Find<ResManager>() : nullptr;
    return resources != nullptr && resources->resloader() != nullptr ? resources : nullptr;
}

void ReleaseHold(std::string_view path, bool isTemplate, const ResKey& key) {
    if (ResManager* resources = path.empty() ? nullptr : RunningResources())
        resources->UnloadRes(path, isTemplate, key);
}

}  // namespace

ResManager& BusResources() { return CBus::Instance().Get<ResManager>(); }

// An empty path returns before the bus is touched. The template is loaded under `key`, but the
// copy itself isn't tied to it: destroying the copy doesn't release the key here.
engine::GameObject* TrySpawn(std::string_view path, const ResKey& key, engine::Transform* parent) {
    const auto* original = path.empty() ? nullptr : BusResources().GetRes<engine::GameObject>(path, key);
    return original == nullptr ? nullptr : &engine::GameObject::Instantiate(*original, parent);
}

engine::GameObject& Spawn(std::string_view path, const ResKey& key, engine::Transform* parent) {
    engine::GameObject* spawned = TrySpawn(path, key, parent);
    if (spawned == nullptr) throw ArgumentException(Format("there is no template \"{0}\"", path));
    return *spawned;
}

void ReleaseAsset(std::string_view path, const ResKey& key) { ReleaseHold(path, false, key); }

void ReleaseTemplate(std::string_view path, const ResKey& key) { ReleaseHold(path, true, key); }

void ReleaseAllAssets(const ResKey& key) {
    if (ResManager* resources = RunningResources()) resources->ReleaseGCKey(key, ResType::Other);
}

}  // namespace rail
