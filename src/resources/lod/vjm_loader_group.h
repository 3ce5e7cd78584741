#pragma once

#include <cstdint>
#include <functional>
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

// One of the forms in which a group of the scenery can be seen.
struct VJMeshLodData {
    std::int32_t Index = 0;
    float screenRelativeTransitionHeight = 0;
    std::vector<Ref<VJMeshLoader>> loaders;
};

// Makes a level-of-detail group of what the scene says of its object, and loads and unloads the meshes of the
// levels when that group asks.
class VJMLoaderGroup : public engine::Component {
public:
    using LoadState = LODGroupIJob::LoadState;

    // Makes the group, anew if need be, and those of all objects below if so asked.
    void Execute(bool isRecusive);
    void LoadLod(std::int32_t lodIndex);
    void LoadMaxLod() { LoadLod(static_cast<std::int32_t>(data.size()) - 1); }  // the coarsest
    void Unload(std::int32_t lodIndex);
    void UnloadAll(bool andRelease);

    LoadState StateOf(std::int32_t lodIndex) const { return _levels.at(static_cast<std::size_t>(lodIndex)).state; }

    std::vector<VJMeshLodData> data;  // the finest first
    LODGroupIJob::Bounds bounds;
    String gcKey;                    // holds the assets
    bool isActived = false;          // the group is made
    bool artState = false;           // distance culling watches the object
    std::function<void()> callback;  // a level has been loaded
    Ref<LODGroupIJob::LODGroup> lodGroup;

private:
    struct Level {
        LoadState state = LoadState::None;
        std::size_t missing = 0;  // meshes that haven't reported yet
        std::vector<Ref<VJMSimpleMesh>> meshes;
    };

    void Build();
    void OnResLoaded(std::int32_t lodIndex);
    void Unload(Level& level, bool andRelease);

    std::vector<Level> _levels;
};

}  // namespace rail
