/*
 * Turns the wish to show or hide a level into actions, by a small state machine kept in each LOD.
 * StreamingLOD asks the group's mesh loader for meshes and later recognises their arrival, while
 * NormalLOD just switches renderers that already exist. Both do nothing when the level is already
 * in the wanted state, so they can be called repeatedly.
 */
#include "resources/lod/streaming_lod.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/vjm_loader_group.h"

namespace rail::LODGroupIJob {

namespace {

VJMLoaderGroup& LoaderOf(const LODGroup& lodGroup) {
    auto* loader = lodGroup.GetComponent<VJMLoaderGroup>();
    if (loader == nullptr) {
        throw InvalidOperationException(Format("{0} has levels to load, but no VJMLoaderGroup", lodGroup.Owner().name));
    }
    return *loader;
}

}  // namespace

bool StreamingLOD::SetState(bool active, LOD& lod, LODGroup& lodGroup, std::int32_t willLOD) {
    const LoadState state = lod.m_CurrentState;
    // The first call after the state turns from Loading to Loaded sees the old value in
    // m_LastState and reports the arrival; the update below then makes both Loaded, so the next
    // call returns false.
    const bool hasArrived = active && state == LoadState::Loaded && lod.m_LastState == LoadState::Loading;
    const bool isWanted = active && (state == LoadState::None || state == LoadState::UnLoaded);
    const bool isUnwanted = !active && (state == LoadState::Loading || state == LoadState::Loaded);
    if (isWanted) lod.m_CurrentState = LoadState::Loading;
    if (isUnwanted) lod.m_CurrentState = LoadState::UnLoaded;
    lod.m_LastState = lod.m_CurrentState;

    // Last, since whoever is told of loaded meshes may give the group other levels.
    if (isUnwanted) UnLoaded(lodGroup, lod.index);
    if (isWanted) LoadAsset(lodGroup, willLOD);
    return hasArrived;
}

void StreamingLOD::LoadAsset(LODGroup& lodGroup, std::int32_t willLOD) {
    VJMLoaderGroup& loader = LoaderOf(lodGroup);
    // Set before LoadLod, which can finish within the call and then writes the renderers into this
    // group's levels.
    loader.lodGroup = lodGroup;
    lodGroup.OnDisableCurrentLOD(willLOD);
    loader.LoadLod(willLOD);
}

void StreamingLOD::UnLoaded(const LODGroup& lodGroup, std::int32_t level) { LoaderOf(lodGroup).Unload(level); }

void NormalLOD::SetState(bool active, LOD& lod, LODGroup& lodGroup, std::int32_t willLOD) {
    switch (lod.m_CurrentState) {
        case LoadState::None:
        case LoadState::UnLoading:
        case LoadState::UnLoaded:
            if (!active) return;
            ChangeRendererState(true, lod);
            lodGroup.OnDisableCurrentLOD(willLOD);
            return;
        case LoadState::Loaded:
            if (!active) ChangeRendererState(false, lod);
            return;
        default: return;
    }
}

void NormalLOD::ChangeRendererState(bool state, LOD& lod) {
    for (const Ref<engine::Renderer>& renderer : lod.m_Renderers) {
        if (renderer) renderer->SetEnabled(state);
    }
    // Loaded and UnLoaded stand for shown and hidden here; no mesh is loaded or released.
    lod.m_CurrentState = state ? LoadState::Loaded : LoadState::UnLoaded;
}

}  // namespace rail::LODGroupIJob
