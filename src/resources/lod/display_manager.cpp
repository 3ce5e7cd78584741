#include "resources/lod/display_manager.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/render/camera.h"

namespace rail {

void DisplayManager::Clear() {
    watchers.Clear();
    ManagerBase::Clear();
}

GOCullingWatcher& DisplayManager::AddWatcher(engine::Camera& camera, std::string_view watcherName) {
    HOT_PATCH(DisplayManager, AddWatcher, camera, watcherName);
    return *watchers.Set(watcherName, MakeShared<GOCullingWatcher>(watcherName, camera));
}

void DisplayManager::RemoveWatcher(std::string_view watcherName) {
    HOT_PATCH(DisplayManager, RemoveWatcher, watcherName);
    const Shared<GOCullingWatcher>* watcher = watchers.Find(watcherName);
    if (watcher == nullptr) return;
    (*watcher)->Destory();
    watchers.Erase(watcherName);
}

GOCullingWatcher* DisplayManager::GetWatcher(std::string_view watcherName) const {
    const Shared<GOCullingWatcher>* watcher = watchers.Find(watcherName);
    return watcher == nullptr ? nullptr : watcher->Get();
}

void DisplayManager::SetActive(engine::GameObject& go, bool isActive) const {
    HOT_PATCH(DisplayManager, SetActive, go, isActive);
    go.SetActive(isActive);
    for (const auto& [watcherName, watcher] : watchers) watcher->LeaveHidden(go);
}

void DisplayManager::FixedUpdate() {
    HOT_PATCH(DisplayManager, FixedUpdate);
    for (const auto& [watcherName, watcher] : watchers) {
        const Shared<GOCullingWatcher> stepping = watcher;  // keep alive: activating objects may remove it
        stepping->FixedUpdate();
    }
}

}  // namespace rail
