#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/bounds.h"
#include "engine/scene/behaviour.h"
#include "resources/lod/chunk_records.h"

// Informational data that tools write into scenes.
namespace rail {

// A part of the scenery stored as a separate scene.
struct SceneChunk {
    engine::Bounds bounds;
    std::vector<String> lodGroupsName;
    std::vector<LODGroupIJob::LodGroupData> lodGroups;
    std::vector<String> meshGroupsName;
    std::vector<LODGroupIJob::MeshData> meshGroups;
};

class SceneData final : public engine::Component {
public:
    struct Cell {
        std::int32_t x = 0, y = 0;
    };

    float rowSize = 0;
    float colSize = 0;
    std::int32_t rowCount = 0;
    std::int32_t colCount = 0;
    std::vector<Cell> grids;
    std::vector<SceneChunk> crunkData;
};

class SceneGizmosHandler final : public engine::Component {};

}  // namespace rail
