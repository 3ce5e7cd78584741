/*
 * Shows one level of a piece of scenery at a time. Enabling a group lists it with LODGroupManager,
 * which later calls UpdataState with the selected level; the group then hides the old level and
 * shows the new one, by toggling renderers or, for streaming levels, through VJMLoaderGroup.
 * Changes to levels or bounds are reported back through Changed, because the manager selects from
 * copies.
 */
#include "resources/lod/lod_group.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/lod/lod_group_manager.h"
#include "resources/lod/vjm_loader_group.h"

namespace rail::LODGroupIJob {

namespace {

void ShowRenderers(const LOD& lod, bool isShown) {
    for (const Ref<engine::Renderer>& renderer : lod.m_Renderers) {
        if (renderer) renderer->SetEnabled(isShown);
    }
}

}  // namespace

void LODGroup::Awake() { HideRenderers(); }

void LODGroup::OnEnable() {
    // Set before registering, since SetLODGroup calls Refresh, which adds `pos` to the local
    // centre.
    pos = GetTransform().Position();
    LODGroupManager::Instance().SetLODGroup(*this);
}

void LODGroup::OnDisable() {
    if (LODGroupManager* manager = LODGroupManager::Find()) manager->RemoveLODGroup(*this);
}

void LODGroup::HideRenderers() const {
    for (const LOD& lod : m_LODs) {
        if (!lod.m_Streaming) ShowRenderers(lod, false);
    }
}

void LODGroup::Changed() const {
    if (LODGroupManager* manager = LODGroupManager::Find()) manager->Refresh(*this);
}

void LODGroup::SetLODs(std::vector<LOD> lods) {
    HOT_PATCH(LODGroup, SetLODs, lods);
    if (lods.empty()) return;
    HideRenderers();
    m_LODs = std::move(lods);
    // The first call hid the outgoing list, this one hides the incoming; with m_CurrentLOD at -1,
    // the next notification shows its level from a clean start.
    HideRenderers();
    m_CurrentLOD = -1;
    Changed();
}

void LODGroup::SetBounds(const Bounds& bounds) {
    HOT_PATCH(LODGroup, SetBounds, bounds);
    m_Bounds = bounds;
    Changed();
}

void LODGroup::RecalculateBounds() {
    HOT_PATCH(LODGroup, RecalculateBounds);
    std::vector<const engine::Renderer*> renderers;
    for (const LOD& lod : m_LODs) {
        for (const Ref<engine::Renderer>& renderer : lod.m_Renderers) renderers.push_back(renderer.Get());
    }
    if (renderers.empty() || renderers.front() == nullptr) {
        m_Bounds = {engine::Vector3::zero, 1};
    } else {
        engine::Bounds box = renderers.front()->GetBounds();
        for (const engine::Renderer* renderer : renderers) {
            if (renderer != nullptr) box.Enclose(renderer->GetBounds());
        }
        const engine::Vector3 size = box.Size();
        // The longest side becomes the cube's size: a box of 4 x 10 x 6 gives 10. Only the
        // position is subtracted, matching Refresh, which adds only the position.
        m_Bounds = {box.center - GetTransform().Position(), std::max({size.x, size.y, size.z})};
    }
    Changed();
}

void LODGroup::UpdataState(const JobResult& calResult) {
    if (calResult.lodLevel == m_CurrentLOD) return;
    // The exchange stores the new level and returns the old one to hide. Going from -1 to 2 hides
    // nothing, as Show ignores levels out of range.
    Show(std::exchange(m_CurrentLOD, calResult.lodLevel), false);
    Show(m_CurrentLOD, true);
}

void LODGroup::Show(std::int32_t level, bool isShown) {
    if (level < 0 || level >= std::ssize(m_LODs)) return;
    const LOD& lod = m_LODs[static_cast<std::size_t>(level)];
    if (!lod.m_Streaming) return ShowRenderers(lod, isShown);
    auto* loader = GetComponent<VJMLoaderGroup>();
    if (loader == nullptr) {
        throw InvalidOperationException(Format("{0} has levels to load, but no VJMLoaderGroup", Owner().name));
    }
    if (isShown) {
        loader->LoadLod(level);
    } else {
        loader->Unload(level);
    }
}

}  // namespace rail::LODGroupIJob
