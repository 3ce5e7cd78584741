#pragma once

#include <cstdint>
#include <vector>

#include "base/text/string.h"
#include "engine/math/vector.h"
#include "resources/lod/vjm_mesh_loader.h"

// The serialized form of scenery chunks.
namespace rail::LODGroupIJob {

struct MeshData {
    engine::Vector3 position;
    engine::Vector3 eugler;  // in degrees
    engine::Vector3 scale;
    MeshType meshType = MeshType::FBX;
    String objName;
    String meshPath;
    std::vector<String> matPath;
};

struct LodData {
    std::int32_t Index = 0;
    float screenRelativeTransitionHeight = 0;
    std::vector<String> meshGroupsName;
    std::vector<MeshData> meshGroups;
};

struct LodGroupData {
    engine::Vector3 position;
    engine::Vector3 eugler;
    engine::Vector3 scale;
    std::vector<LodData> lod;
};

}  // namespace rail::LODGroupIJob
