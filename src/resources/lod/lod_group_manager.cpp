/*
 * Selects levels for all enabled groups just before the main camera culls. Each group owns one
 * slot, at the same index in every parallel array, and the group stores that index. OnPreCull
 * checks whether a selection is due, runs LODCalculateJob over the arrays, then notifies groups
 * whose result differs from the last level sent. Registration, removal and Refresh keep the arrays
 * in step and set ForceDirty when data changes.
 */
#include "resources/lod/lod_group_manager.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/camera.h"
#include "engine/render/cameras.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "engine/time/jobs.h"
#include "resources/lod/lod_group.h"

namespace rail::LODGroupIJob {

namespace {

constexpr std::size_t batch = 1000;       // groups per job; smaller batches cost more than they save
// -1 won't do as the marker, because selection returns it when no level fits.
constexpr std::int32_t notNotified = -2;  // not a valid level

}  // namespace

void LODGroupManager::StartCull() {
    HOT_PATCH(LODGroupManager, StartCull);
    auto& preCull = engine::Cameras::Get().preCull;
    // Keeps a repeated StartCull from subscribing twice.
    preCull.Remove(*this);
    preCull.Add(*this, [this](engine::Camera& camera) { OnPreCull(camera); });
    _cameras = CBus::Instance().Find<TrainCameras>();
    ForceDirty = true;
}

// Uses the registered world camera. The train map's camera can also be found by its path.
engine::Camera* LODGroupManager::MainCamera() {
    engine::Camera* world = _cameras ? _cameras->WorldCamera() : nullptr;
    if (world != nullptr) m_MainCamera = world;
    if (!m_MainCamera) {
        const engine::GameObject* object = engine::GameObject::Find("BigMap/FreeCamera/Main_Camera");
        if (object != nullptr) m_MainCamera = object->GetComponent<engine::Camera>();
    }
    return m_MainCamera.Get();
}

void LODGroupManager::SetLODGroup(LODGroup& lodGroup) {
    HOT_PATCH(LODGroupManager, SetLODGroup, lodGroup);
    lodGroup._slot = m_AllLODGroup.size();
    m_AllLODGroup.push_back(&lodGroup);
    m_JobValueMode.bounds.emplace_back();
    m_JobValueMode.lodRelative.emplace_back();
    m_JobValueMode.result.emplace_back();
    _notifiedLevels.emplace_back();
    Refresh(lodGroup);
}

void LODGroupManager::RemoveLODGroup(LODGroup& lodGroup) {
    HOT_PATCH(LODGroupManager, RemoveLODGroup, lodGroup);
    if (!IsListed(lodGroup)) return;
    const std::size_t slot = lodGroup._slot;
    // The last group takes over the freed slot, so removal never shifts the others: removing slot
    // 1 of 4 moves slot 3 to 1. Its index must be updated before the lists change.
    m_AllLODGroup.back()->_slot = slot;
    const auto moveLastInto = [slot](auto& list) {
        list[slot] = list.back();
        list.pop_back();
    };
    moveLastInto(m_AllLODGroup);
    moveLastInto(m_JobValueMode.bounds);
    moveLastInto(m_JobValueMode.lodRelative);
    moveLastInto(m_JobValueMode.result);
    moveLastInto(_notifiedLevels);
}

void LODGroupManager::Refresh(const LODGroup& lodGroup) {
    HOT_PATCH(LODGroupManager, Refresh, lodGroup);
    if (!IsListed(lodGroup)) return;
    const std::size_t slot = lodGroup._slot;
    m_JobValueMode.bounds[slot] = {lodGroup.pos + lodGroup.m_Bounds.center, lodGroup.m_Bounds.size};
    // Clearing first leaves zeros after the last level, which is where ChooseLevel stops. Levels
    // beyond the eighth take no part in selection.
    Float8& heights = m_JobValueMode.lodRelative[slot] = {};
    const std::size_t levels = std::min(lodGroup.m_LODs.size(), heights.size());
    for (std::size_t i = 0; i < levels; ++i) heights[i] = lodGroup.m_LODs[i].screenRelativeTransitionHeight;
    // Forces a notification even if the selected level stays the same, as SetLODs has hidden
    // everything and needs it shown again.
    _notifiedLevels[slot] = notNotified;
    ForceDirty = true;
}

// A removed group's slot may have been reused.
bool LODGroupManager::IsListed(const LODGroup& lodGroup) const {
    return lodGroup._slot < m_AllLODGroup.size() && m_AllLODGroup[lodGroup._slot] == &lodGroup;
}

void LODGroupManager::OnPreCull(engine::Camera& camera) {
    HOT_PATCH(LODGroupManager, OnPreCull, camera);
    if (cullLock || m_AllLODGroup.empty() || &camera != MainCamera() || !IsSelectionDue(camera)) return;
    // Keeps a camera callback raised during selection or notification from starting another pass
    // over the same arrays.
    cullLock = true;
    SelectLevels();
    NotifyGroups();
    cullLock = false;
}

bool LODGroupManager::IsSelectionDue(engine::Camera& camera) {
    const double now = engine::Clock::Get().RealtimeSinceStartup();
    const bool isKnown = m_CullData.camera == &camera;
    // Returns before ForceDirty is cleared, so a change made between two checks waits for the next
    // one and isn't lost. A different camera skips the wait.
    if (isKnown && now < m_CullData.m_lastCullTime + cullInterval) return false;
    const CameraView view{.preRelative = QuadTreeSpaceManager::SettingCamera(camera),
                          .camPosition = camera.GetTransform().Position()};
    const bool isDue = !isKnown || ForceDirty || view != m_CullData.view;
    m_CullData = {.camera = camera, .view = view, .m_lastCullTime = now};
    ForceDirty = false;
    return isDue;
}

void LODGroupManager::SelectLevels() {
    const LODCalculateJob job{.camera = m_CullData.view, .values = m_JobValueMode};
    // The ranges must be finished when this returns: the lambda refers to the local job, and
    // NotifyGroups reads the results next.
    engine::Jobs::Get().ParallelFor(m_AllLODGroup.size(), batch,
                                    [&](std::size_t first, std::size_t end) { job.Execute(first, end); });
}

// Notify only the groups whose level changed, to avoid touching the rest. Collect them first, since they may modify the
// lists.
void LODGroupManager::NotifyGroups() {
    _changed.clear();
    for (std::size_t i = 0; i < m_AllLODGroup.size(); ++i) {
        if (m_JobValueMode.result[i].lodLevel != _notifiedLevels[i]) _changed.emplace_back(m_AllLODGroup[i]);
    }
    for (const Ref<LODGroup>& group : _changed) {
        // An earlier callback may have destroyed or disabled this group. The slot is read afresh
        // below, since a removal can also have moved it.
        if (!group || !IsListed(*group)) continue;
        const JobResult found = m_JobValueMode.result[group->_slot];
        // Recorded before the callback, so that a Refresh made inside it can still reset the entry
        // to notNotified.
        _notifiedLevels[group->_slot] = found.lodLevel;
        engine::Callback::Run([&] { group->UpdataState(found); });
    }
}

}  // namespace rail::LODGroupIJob
