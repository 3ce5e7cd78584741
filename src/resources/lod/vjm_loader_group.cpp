/*
 * Connects a LOD group to the meshes of its levels. Build creates the levels from the scene data;
 * LoadLod then starts the meshes of one level and counts their callbacks in OnResLoaded, where the
 * last one hands the renderers to the group. Build must come first, because the level slots exist
 * only from then on. Meshes may finish during LoadLod or later, and both cases take the same path.
 */
#include "resources/lod/vjm_loader_group.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/vjm_mesh_loader.h"
#include "resources/lod/vjm_simple_mesh.h"

namespace rail {

using LODGroupIJob::LOD;
using LODGroupIJob::LODGroup;

void VJMLoaderGroup::Execute(bool isRecusive) {
    HOT_PATCH(VJMLoaderGroup, Execute, isRecusive);
    Build();
    if (!isRecusive) return;
    for (VJMLoaderGroup* group : Owner().GetComponentsInChildren<VJMLoaderGroup>()) {
        if (group == this) continue;
        if (group->gcKey.IsNullOrEmpty()) group->gcKey = gcKey;
        group->Build();
    }
}

void VJMLoaderGroup::Build() {
    // Must come before the slots are reset below, which drops the lists by which the old meshes
    // are found.
    UnloadAll(false);
    isActived = true;
    auto* group = GetComponent<LODGroup>();
    if (group == nullptr) group = &Owner().AddComponent<LODGroup>();
    lodGroup = group;

    std::vector<LOD> lods;
    for (const VJMeshLodData& level : data) {
        lods.push_back({.screenRelativeTransitionHeight = level.screenRelativeTransitionHeight, .m_Streaming = true});
    }
    // LevelAt throws for an index without a slot, so the slots must be there before the group gets
    // levels it can ask for.
    _levels.assign(data.size(), {});
    group->SetBounds(bounds);
    group->SetLODs(std::move(lods));
}

const VJMLoaderGroup::Level& VJMLoaderGroup::LevelAt(std::int32_t lodIndex) const {
    const auto at = static_cast<std::size_t>(lodIndex);
    if (at < _levels.size()) return _levels[at];
    throw OutOfRangeException(Format("{0} has {1} levels, so no level {2}", Owner().name, _levels.size(), lodIndex));
}

void VJMLoaderGroup::LoadLod(std::int32_t lodIndex) {
    HOT_PATCH(VJMLoaderGroup, LoadLod, lodIndex);
    Level& level = LevelAt(lodIndex);
    if (level.state == LoadState::Loading || level.state == LoadState::Loaded) return;

    level.meshes.clear();
    for (const Ref<VJMeshLoader>& loader : data.at(static_cast<std::size_t>(lodIndex)).loaders) {
        if (!loader) continue;
        auto* mesh = loader->GetComponent<VJMSimpleMesh>();
        if (mesh == nullptr) mesh = &loader->Owner().AddComponent<VJMSimpleMesh>();
        mesh->data = loader;
        mesh->gcKey = gcKey;
        mesh->isInited = true;
        mesh->callback = [group = Ref<VJMLoaderGroup>(*this)](std::int32_t index) {
            if (group) group->OnResLoaded(index);
        };
        // Two entries may name the same loader. Counted twice, its mesh would report only once
        // from a queued load, and the level would never complete.
        if (std::ranges::find(level.meshes, mesh) == level.meshes.end()) level.meshes.emplace_back(mesh);
    }

    level.state = LoadState::Loading;
    level.missing = level.meshes.size() + 1;  // one extra for this call, so the level isn't reported early
    // A copy, because code run as a mesh loads may unload or rebuild the levels and change the
    // original list.
    const std::vector<Ref<VJMSimpleMesh>> meshes = level.meshes;
    for (const Ref<VJMSimpleMesh>& mesh : meshes) {
        if (StateOf(lodIndex) != LoadState::Loading) return;  // a callback unloaded the level
        // Execute returns without a callback for a loaded mesh, so it is counted here, as is one
        // that no longer exists.
        if (!mesh || mesh->state == LoadState::Loaded) {
            OnResLoaded(lodIndex);
        } else {
            mesh->Execute(lodIndex);
        }
    }
    OnResLoaded(lodIndex);
}

void VJMLoaderGroup::OnResLoaded(std::int32_t lodIndex) {
    Level& level = LevelAt(lodIndex);
    // The state is tested first, so a late result for an unloaded level leaves the count alone.
    // With two meshes, the count goes 3, 2, 1, 0 and the last step completes the level.
    if (level.state != LoadState::Loading || --level.missing > 0) return;
    level.state = LoadState::Loaded;
    std::vector<Ref<engine::Renderer>>& renderers = lodGroup->m_LODs.at(static_cast<std::size_t>(lodIndex)).m_Renderers;
    renderers.clear();
    for (const Ref<VJMSimpleMesh>& mesh : level.meshes) {
        if (mesh && mesh->mr) renderers.emplace_back(mesh->mr);
    }
    if (callback) callback();
}

void VJMLoaderGroup::Unload(std::int32_t lodIndex) {
    HOT_PATCH(VJMLoaderGroup, Unload, lodIndex);
    if (isActived) UnloadMeshes(LevelAt(lodIndex), false);
}

void VJMLoaderGroup::UnloadAll(bool andRelease) {
    HOT_PATCH(VJMLoaderGroup, UnloadAll, andRelease);
    for (Level& level : _levels) UnloadMeshes(level, andRelease);
}

void VJMLoaderGroup::UnloadMeshes(Level& level, bool andRelease) {
    for (const Ref<VJMSimpleMesh>& mesh : level.meshes) {
        if (mesh) mesh->Unload(andRelease);
    }
    level.state = LoadState::UnLoaded;
}

}  // namespace rail
