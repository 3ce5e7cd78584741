#pragma once

#include <cstdint>
#include <functional>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/scene/behaviour.h"
#include "resources/lod/load_state.h"

namespace rail {

class VJMeshLoader;

namespace engine {
class Mesh;
class MeshFilter;
class MeshRenderer;
}  // namespace engine

// For components that wait for the mesh of a loader on the same object.
class IVJMMeshLoaderBehavior {
public:
    virtual bool isVJMLoaded() const = 0;
    virtual void OnVJMLoaded() = 0;  // called unless it reports being loaded already

protected:
    ~IVJMMeshLoaderBehavior() = default;
};

// Loads and shows the mesh and materials that its loader names, until `Unload`.
class VJMSimpleMesh : public engine::Behaviour {
public:
    using LoadState = LODGroupIJob::LoadState;

    static inline std::int32_t WIP_USE_ASYNC = 0;  // non-zero loads through the preload queue
    static inline bool WIP_USE_SHARED_MESH = true;
    static inline bool WIP_ALLOW_SUSPEND = true;  // the first unload only hides the mesh

    // Calls `callback` with the level when done, even if the asset is missing.
    void Execute(std::int32_t lodIndex);
    void Unload(bool andRelease);

    Ref<VJMeshLoader> data;
    String gcKey;           // the GC key for its assets
    bool isInited = false;  // loading is controlled elsewhere, not by distance culling
    bool artState = false;  // registered for distance culling
    std::function<void(std::int32_t lodIndex)> callback;
    Ref<engine::MeshRenderer> mr;
    Ref<engine::MeshFilter> mf;
    LoadState state = LoadState::None;

protected:
    void OnDestroy() override { Unload(true); }

private:
    void LoadSync();
    void LoadAsync();
    void LoadAsynCallback(std::uint32_t load, Object* asset);
    void Show(Object* asset);
    Shared<engine::Mesh> MeshIn(Object& asset) const;
    void SetMaterials() const;
    void Finish(LoadState result);

    std::int32_t _lodIndex = 0;
    std::uint32_t _lastLoad = 0;  // identifies the latest load; older results are discarded
    bool errorLogged = false;
};

}  // namespace rail
