#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/scene/component.h"
#include "resources/lod/load_state.h"
#include "resources/lod/lod.h"

namespace rail {

class VJMeshLoader;
class VJMSimpleMesh;

namespace LODGroupIJob {
class LODGroup;
}

// One level of detail of a scenery group.
struct VJMeshLodData {
    std::int32_t Index = 0;
    float screenRelativeTransitionHeight = 0;
    std::vector<Ref<VJMeshLoader>> loaders;
};

// Builds a LOD group from its scene data, and loads and unloads the levels' meshes on that group's request.
class VJMLoaderGroup : public engine::Component {
public:
    using LoadState = LODGroupIJob::LoadState;

    // Builds or rebuilds the group, and optionally those of all descendants.
    void Execute(bool isRecusive);
    void LoadLod(std::int32_t lodIndex);
    void LoadMaxLod() { LoadLod(static_cast<std::int32_t>(data.size()) - 1); }  // the coarsest
    void Unload(std::int32_t lodIndex);
    void UnloadAll(bool andRelease);

    LoadState StateOf(std::int32_t lodIndex) const { return LevelAt(lodIndex).state; }

    std::vector<VJMeshLodData> data;  // finest first
    LODGroupIJob::Bounds bounds;
    String gcKey;                    // the GC key for its assets
    bool isActived = false;          // the group is built
    bool artState = false;           // registered for distance culling
    std::function<void()> callback;  // called when a level has loaded
    Ref<LODGroupIJob::LODGroup> lodGroup;

private:
    struct Level {
        LoadState state = LoadState::None;
        std::size_t missing = 0;  // meshes still loading
        std::vector<Ref<VJMSimpleMesh>> meshes;
    };

    const Level& LevelAt(std::int32_t lodIndex) const;  // throws if the built group has no such level
    Level& LevelAt(std::int32_t lodIndex) { return const_cast<Level&>(std::as_const(*this).LevelAt(lodIndex)); }
    void Build();
    void OnResLoaded(std::int32_t lodIndex);
    static void UnloadMeshes(Level& level, bool andRelease);

    std::vector<Level> _levels;
};

}  // namespace rail
