#include "resources/lod/lod_group.h"

#include <algorithm>

#include "engine/render/renderer.h"
#include "engine/scene/transform.h"
#include "resources/lod/lod_group_manager.h"
#include "resources/lod/streaming_lod.h"

namespace rail::LODGroupIJob {

void LODGroup::OnEnable() {
    pos = GetTransform().Position();
    LODGroupManager::Instance().SetLODGroup(*this);
}

void LODGroup::OnDisable() {
    if (LODGroupManager* manager = LODGroupManager::Find()) manager->RemoveLODGroup(*this);
}

void LODGroup::SetLODs(std::vector<LOD> lods) {
    LODGroupManager::Instance().Dirty = true;
    if (!lods.empty()) m_LODs = std::move(lods);
}

void LODGroup::RecalculateBounds() {
    LODGroupManager::Instance().Dirty = true;
    std::vector<const engine::Renderer*> renderers;
    for (const LOD& lod : m_LODs) {
        for (const Ref<engine::Renderer>& renderer : lod.m_Renderers) renderers.push_back(renderer.Get());
    }
    if (renderers.empty() || renderers.front() == nullptr) {
        m_Bounds = {engine::Vector3::zero, 1};
        return;
    }
    engine::Bounds box = renderers.front()->GetBounds();
    for (const engine::Renderer* renderer : renderers) {
        if (renderer != nullptr) box.Enclose(renderer->GetBounds());
    }
    const engine::Vector3 size = box.Size();
    m_Bounds = {box.center - GetTransform().Position(), std::max({size.x, size.y, size.z})};
}

void LODGroup::UpdataState(const JobResult& calResult) {
    const std::int32_t level = calResult.lodLevel;
    if (level == m_CurrentLOD && level == m_LoadingLOD) return;
    if (level == -1) {
        SetState(false, std::exchange(m_LoadingLOD, -1), -1);
        SetState(false, std::exchange(m_CurrentLOD, -1), -1);
        return;
    }
    SetState(true, level, level);
    if (m_LoadingLOD != level && m_LoadingLOD != m_CurrentLOD) SetState(false, m_LoadingLOD, -1);
    m_LoadingLOD = level;
}

void LODGroup::OnDisableCurrentLOD(std::int32_t willLOD) {
    if (m_CurrentLOD != willLOD) SetState(false, m_CurrentLOD, -1);
    m_CurrentLOD = willLOD;
}

// A level that it doesn't have, or none, has nothing to load.
void LODGroup::SetState(bool active, std::int32_t level, std::int32_t willLOD) {
    if (level >= 0 && level < std::ssize(m_LODs)) StreamingLOD::SetState(active, m_LODs[level], *this, willLOD);
}

}  // namespace rail::LODGroupIJob
