#pragma once

#include <cstdint>
#include <vector>

#include "base/text/string.h"
#include "engine/render/renderer.h"

namespace rail {

enum class MeshType : std::int32_t {
    FBX,   // a model file with several meshes, looked up by name
    Mesh,  // a single mesh file
};

// The paths of a scenery object's mesh and materials, which are loaded on demand.
class VJMeshLoader : public engine::Component {
public:
    MeshType meshType = MeshType::FBX;
    String objName;               // the mesh's name within the model
    String meshPath;              // for a model, without ".fbx"
    std::vector<String> matPath;  // one per sub-mesh
    engine::ShadowCasting mode = engine::ShadowCasting::On;
    bool reveiveShadow = true;
};

}  // namespace rail
