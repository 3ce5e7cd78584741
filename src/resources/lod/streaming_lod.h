#pragma once

#include <cstdint>

#include "resources/lod/lod.h"

namespace rail::LODGroupIJob {

class LODGroup;

// Has the meshes of a level loaded or unloaded by the mesh loader on the group's object.
class StreamingLOD {
public:
    // True when a level that is to be shown has just arrived.
    static bool SetState(bool active, LOD& lod, LODGroup& lodGroup, std::int32_t willLOD);

private:
    static void LoadAsset(LODGroup& lodGroup, std::int32_t willLOD);
    static void UnLoaded(const LODGroup& lodGroup, std::int32_t level);
};

// Shows or hides a level whose meshes are part of the scene.
class NormalLOD {
public:
    static void SetState(bool active, LOD& lod, LODGroup& lodGroup, std::int32_t willLOD);
    static void ChangeRendererState(bool state, LOD& lod);
};

}  // namespace rail::LODGroupIJob
