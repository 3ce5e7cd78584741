#include "resources/lod/lod_group_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "engine/render/camera.h"
#include "engine/render/cameras.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "engine/time/jobs.h"
#include "resources/lod/lod_group.h"
#include "train/world/train_camera_manager.h"

namespace rail::LODGroupIJob {

namespace {

constexpr std::size_t batch = 1000;   // groups that a core takes at a time; sharing out fewer costs more than it saves
constexpr std::int32_t notTold = -2;  // no level

}  // namespace

void LODGroupManager::StartCull() {
    auto& preCull = engine::Cameras::Get().preCull;
    preCull.Remove(*this);
    preCull.Add(*this, [this](engine::Camera& camera) { OnPreCull(camera); });
    ForceDirty = true;
}

// Most scenes' world camera is registered; the train map's can also be found by its place.
engine::Camera* LODGroupManager::MainCamera() {
    const CBus& bus = CBus::Instance();
    if (auto* cameras = bus.Find<TrainCameraManager>("TrainCameraManager")) {
        if (engine::Camera* world = cameras->GetCamera(enCameraType::World)) m_MainCamera = world;
    }
    if (!m_MainCamera) {
        const engine::GameObject* object = engine::GameObject::Find("BigMap/FreeCamera/Main_Camera");
        if (object != nullptr) m_MainCamera = object->GetComponent<engine::Camera>();
    }
    return m_MainCamera.Get();
}

void LODGroupManager::SetLODGroup(LODGroup& lodGroup) {
    if (!m_AllLODGroup.Add(lodGroup)) return;
    ForceDirty = true;
    if (!IsListed(lodGroup)) Dirty = true;
}

bool LODGroupManager::RemoveLODGroup(LODGroup& lodGroup) {
    if (!m_AllLODGroup.Erase(lodGroup)) return false;
    ForceDirty = true;
    if (m_AllLODGroup.IsEmpty() && !cullLock) ReleaseLists();
    return true;
}

void LODGroupManager::OnPreCull(engine::Camera& camera) {
    if (cullLock || m_AllLODGroup.IsEmpty() || &camera != MainCamera() || !IsChoiceDue(camera)) return;
    if (std::exchange(Dirty, false)) AfreshCalculate();
    cullLock = true;
    ChooseLevels();
    TellGroups();
    cullLock = false;
    if (m_AllLODGroup.IsEmpty()) ReleaseLists();
}

bool LODGroupManager::IsChoiceDue(engine::Camera& camera) {
    const double now = engine::Clock::Get().RealtimeSinceStartup();
    const bool isKnown = m_CullData.camera == &camera;
    if (isKnown && now < m_CullData.m_lastCullTime + cullInterval) return false;
    const CameraView view{.preRelative = QuadTreeSpaceManager::SettingCamera(camera),
                          .camPosition = camera.GetTransform().Position()};
    const bool isDue = !isKnown || Dirty || ForceDirty || view != m_CullData.view;
    m_CullData = {.camera = camera, .view = view, .m_lastCullTime = now};
    ForceDirty = false;
    return isDue;
}

bool LODGroupManager::IsListed(const LODGroup& lodGroup) const {
    const std::size_t slot = lodGroup._slot;
    return slot < m_AllLODGroupBuffer.size() && m_AllLODGroupBuffer[slot] == &lodGroup &&
           m_JobValueMode.bounds[slot].center == lodGroup.pos + lodGroup.m_Bounds.center;
}

void LODGroupManager::AfreshCalculate() {
    JobValueMode& values = m_JobValueMode;
    m_AllLODGroupBuffer.clear();
    values.bounds.clear();
    values.lodRelative.clear();
    _toldLevels.clear();
    for (const Ref<LODGroup>& link : m_AllLODGroup) {
        LODGroup& group = *link;
        group._slot = m_AllLODGroupBuffer.size();
        m_AllLODGroupBuffer.push_back(link);
        values.bounds.emplace_back(group.pos + group.m_Bounds.center, group.m_Bounds.size);
        Float8& heights = values.lodRelative.emplace_back();
        const std::size_t levels = std::min(group.m_LODs.size(), heights.size());
        for (std::size_t i = 0; i < levels; ++i) heights[i] = group.m_LODs[i].screenRelativeTransitionHeight;
        _toldLevels.push_back(group.m_CurrentLOD == group.m_LoadingLOD ? group.m_CurrentLOD : notTold);
    }
    const std::size_t count = m_AllLODGroupBuffer.size();
    values.openBuffer.assign(count, 1);
    values.result.assign(count, {});
}

void LODGroupManager::ReleaseLists() {
    m_AllLODGroupBuffer = {};
    m_JobValueMode = {};
    _toldLevels = {};
}

void LODGroupManager::ChooseLevels() {
    const LODCalculateJob job{.camera = m_CullData.view, .values = m_JobValueMode};
    engine::Jobs::Get().ParallelFor(m_AllLODGroupBuffer.size(), batch,
                                    [&](std::size_t first, std::size_t end) { job.Execute(first, end); });
}

// Only of changes: most groups stay as they are, and each costs a walk through memory.
void LODGroupManager::TellGroups() {
    for (std::size_t i = 0; i < m_AllLODGroupBuffer.size(); ++i) {
        const JobResult& found = m_JobValueMode.result[i];
        if (found.lodLevel == _toldLevels[i]) continue;
        _toldLevels[i] = found.lodLevel;
        if (LODGroup* group = m_AllLODGroupBuffer[i].Get()) engine::Callback::Run([&] { group->UpdataState(found); });
    }
}

}  // namespace rail::LODGroupIJob
