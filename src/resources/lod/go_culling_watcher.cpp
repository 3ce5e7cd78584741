/*
 * Hides watched objects that are too far from the camera, and shows them again when they come back
 * into range. `FixedUpdate` takes the viewer's position once and passes it to `UpdateWatchee`, for
 * the whole list if it is short or else for the next few entries. An entry's `isCulled` mark means
 * that this watcher may show the object; without it, an inactive object stays inactive. Showing an
 * object also starts loading for it. `Destory` unloads the meshes and drops the camera, after
 * which `FixedUpdate` does nothing.
 */
#include "resources/lod/go_culling_watcher.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/transform.h"
#include "resources/lod/vjm_loader_group.h"
#include "resources/lod/vjm_simple_mesh.h"

namespace rail {

using engine::GameObject;

namespace {

constexpr std::int32_t updatePeriodMaxTimer = 2;  // fixed steps between updates

void Execute(VJMLoaderGroup& group, const String& gcKey) {
    group.gcKey = gcKey;
    group.Execute(true);
}

}  // namespace

// The viewer's position and view distance.
struct GOCullingWatcher::Sight {
    float x, z;
    float far;

    // Negative if the object is in range, positive if it is too far away.
    float Excess(const GameObject& go, float enableDis) const {
        // Compares squares to avoid a root, and ignores height. With an own distance of 10 and a
        // view distance of 100, an object 120 away gives 14400 - 12100 = 2300, so it is too far.
        // Exactly at 110 the result is 0 and nothing changes.
        const engine::Vector3 place = go.GetTransform().Position();
        const float dx = place.x - x, dz = place.z - z, limit = enableDis + far;
        return dx * dx + dz * dz - limit * limit;
    }
};

GOCullingWatcher::GOCullingWatcher(std::string_view givenName, engine::Camera& givenCamera)
    : name(givenName), gcKey("#", givenName), camera(givenCamera) {}

void GOCullingWatcher::AddGO(GameObject& go, const Watching& watching) {
    HOT_PATCH(GOCullingWatcher, AddGO, go, watching);
    // The search is linear, so it is optional. An object listed twice would need two calls of
    // `RemoveGO`, which takes out one entry.
    if (watching.checkDuplicateFirst &&
        std::ranges::find(watchees, &go, &DisplayManagerWatchee::go) != watchees.end()) {
        throw Exception(
            Format("GOActiveWatcher::重复添加监听对象{0}，这通常是调用代码逻辑错误导致，勿对此行容错", go.name));
    }
    float offset = watching.enableDisOffset;
    // A negative offset asks for one from the object's size: horizontal extents of 3 and 4 give 5.
    if (offset < 0) {
        const auto* renderer = go.GetComponent<engine::MeshRenderer>();
        const engine::Vector3 extents = renderer == nullptr ? engine::Vector3() : renderer->GetBounds().extents;
        offset = renderer == nullptr ? defaultEnableDistance : Length(engine::Vector2{extents.x, extents.z});
    }
    // An object that is inactive now counts as culled, so it appears when it comes into range
    // unless `LeaveHidden` clears the mark.
    watchees.push_back({.go = go, .enableDis = offset, .isCulled = !go.IsActiveSelf()});
    if (watching.updateNow) UpdateWatchee(watchees.back(), Look());
}

void GOCullingWatcher::AddGORecursive(GameObject& root, const Filter& filter, bool recursive,
                                      const Watching& watching) {
    HOT_PATCH(GOCullingWatcher, AddGORecursive, root, filter, recursive, watching);
    // A match ends the descent, since children are switched with their parent.
    if (filter(root)) {
        AddGO(root, watching);
        return;
    }
    if (!recursive) return;
    const engine::Transform& place = root.GetTransform();
    for (int i = 0; i < place.ChildCount(); ++i) AddGORecursive(place.GetChild(i).Owner(), filter, true, watching);
}

void GOCullingWatcher::RemoveGO(const GameObject& go) {
    HOT_PATCH(GOCullingWatcher, RemoveGO, go);
    const auto found =
        std::ranges::find_if(watchees, [&](const DisplayManagerWatchee& watchee) { return watchee.go == &go; });
    if (found != watchees.end()) watchees.erase(found);
}

// `Cull` doesn't set the mark again while the object is inactive, so it stays hidden until someone
// else activates it.
void GOCullingWatcher::LeaveHidden(const GameObject& go) {
    for (DisplayManagerWatchee& watchee : watchees) {
        if (watchee.go == &go) watchee.isCulled = false;
    }
}

void GOCullingWatcher::Destory() {
    HOT_PATCH(GOCullingWatcher, Destory);
    for (const DisplayManagerWatchee& watchee : watchees) {
        if (!watchee.go) continue;
        // Includes inactive children, as those of culled objects would be missed otherwise.
        for (VJMSimpleMesh* mesh : watchee.go->GetComponentsInChildren<VJMSimpleMesh>(engine::Inactive::Include))
            mesh->Unload(true);
    }
    watchees.clear();
    camera = nullptr;
}

GOCullingWatcher::Sight GOCullingWatcher::Look() const {
    const engine::Vector3 place = camera->GetTransform().Position();
    return {.x = place.x, .z = place.z, .far = static_cast<float>(GameSetting::Instance().currentVisualFarNum)};
}

// Activating an object may add or remove watched ones, so no reference into the list is held.
void GOCullingWatcher::FixedUpdate() {
    HOT_PATCH(GOCullingWatcher, FixedUpdate);
    if (!camera || --updatePeriodTimer > 0) return;
    updatePeriodTimer = updatePeriodMaxTimer;
    const Sight sight = Look();
    // Uses the start speed until the cursor first wraps round. With 100 objects and a speed of 30,
    // a full pass takes 4 updates, and updates come every second fixed step.
    const std::int32_t speed = fullCollected ? iterationSpeed : startIterationSpeed;
    if (speed >= std::ssize(watchees)) {
        for (std::size_t i = 0; i < watchees.size(); ++i) UpdateWatchee(watchees[i], sight);
        return;
    }
    // An activation can empty the list halfway, so this is checked on each turn.
    for (std::int32_t i = 0; i < speed && !watchees.empty(); ++i) {
        if (++itPtr >= std::ssize(watchees)) {
            itPtr = 0;
            fullCollected = true;
        }
        UpdateWatchee(watchees[static_cast<std::size_t>(itPtr)], sight);
    }
}

void GOCullingWatcher::Cull(DisplayManagerWatchee& watchee) {
    // An object that is already inactive gets no mark here, so hiding by its owner isn't mistaken
    // for culling.
    if (!watchee.go->IsActiveSelf()) return;
    watchee.isCulled = true;
    watchee.go->SetActive(false);
}

void GOCullingWatcher::UpdateWatchee(DisplayManagerWatchee& watchee, const Sight& sight) const {
    GameObject* go = watchee.go.Get();
    if (go == nullptr) return;
    const float excess = sight.Excess(*go, watchee.enableDis);
    if (excess > 0) Cull(watchee);
    // Clears the mark before activating, because that may change the list and invalidate
    // `watchee`. An object someone else has activated loses the mark too, but isn't loaded here.
    if (excess < 0 && std::exchange(watchee.isCulled, false) && !go->IsActiveSelf()) ActivateGOShell(*go);
}

void GOCullingWatcher::ActivateGOShell(GameObject& go) const {
    go.SetActive(true);
    auto* group = go.GetComponent<VJMLoaderGroup>();
    if (group != nullptr && !group->isActived) {
        Execute(*group, gcKey);
    } else if (go.GetComponent<engine::LODGroup>() != nullptr) {
        ActivateChildGOShell(go.GetTransform());
    }
    for (VJMSimpleMesh* mesh : go.GetComponentsInChildren<VJMSimpleMesh>()) {
        // Meshes set up at an earlier activation are left alone.
        if (mesh->isInited) continue;
        mesh->gcKey = gcKey;
        mesh->Execute(0);
    }
}

void GOCullingWatcher::ActivateChildGOShell(const engine::Transform& tran) const {
    for (int i = 0; i < tran.ChildCount(); ++i) {
        const engine::Transform& child = tran.GetChild(i);
        auto* group = child.GetComponent<VJMLoaderGroup>();
        // Goes on below groups that are already active, to reach others nested in them.
        if (group != nullptr && !group->isActived) {
            Execute(*group, gcKey);
        } else {
            ActivateChildGOShell(child);
        }
    }
}

// Meshes are loaded only if `printLog` is set.
std::int32_t GOCullingWatcher::Debug_FullUpdate(bool printLog) {
    HOT_PATCH(GOCullingWatcher, Debug_FullUpdate, printLog);
    const Sight sight = Look();
    std::int32_t active = 0;
    for (std::size_t i = 0; i < watchees.size(); ++i) {
        GameObject* go = watchees[i].go.Get();
        if (go == nullptr) continue;
        const float excess = sight.Excess(*go, watchees[i].enableDis);
        if (excess > 0) Cull(watchees[i]);
        // Unlike in `UpdateWatchee`, an object in range that is already active counts too. The
        // exchange comes first so that the mark is cleared in both cases.
        const bool isShown = excess < 0 && (std::exchange(watchees[i].isCulled, false) || go->IsActiveSelf());
        if (isShown && printLog) ActivateGOShell(*go);
        if (isShown && !printLog) go->SetActive(true);
        active += go->IsActiveSelf() ? 1 : 0;
    }
    if (printLog) {
        // Entries whose object is gone count as inactive.
        engine::Log::Info(
            Format("激活{0}，非激活{1}，总计{2}", active, std::ssize(watchees) - active, watchees.size()));
    }
    return active;
}

}  // namespace rail
