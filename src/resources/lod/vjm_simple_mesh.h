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

// For components beside a mesh loader that wait for its mesh.
class IVJMMeshLoaderBehavior {
public:
    virtual bool isVJMLoaded() const = 0;
    virtual void OnVJMLoaded() = 0;  // unless it says that it is

protected:
    ~IVJMMeshLoaderBehavior() = default;
};

// Loads the mesh and the materials that its loader names, and shows them until it is told to unload.
class VJMSimpleMesh : public engine::Behaviour {
public:
    using LoadState = LODGroupIJob::LoadState;

    static inline std::int32_t WIP_USE_ASYNC = 0;  // else by the preload queue, while the game goes on
    static inline bool WIP_USE_SHARED_MESH = true;
    static inline bool WIP_ALLOW_SUSPEND = true;  // the first unloading only hides

    // The level comes back by `callback`, also when there was no such asset.
    void Execute(std::int32_t lodIndex);
    void Unload(bool andRelease);

    Ref<VJMeshLoader> data;
    String gcKey;           // holds the assets
    bool isInited = false;  // somebody else decides when it is loaded, so distance culling doesn't
    bool artState = false;  // distance culling watches the object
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
    std::uint32_t _lastLoad = 0;  // what earlier ones bring is not wanted any more
    bool errorLogged = false;
};

}  // namespace rail
