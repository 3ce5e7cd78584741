#pragma once

#include <cstdint>
#include <vector>

#include "base/text/string.h"
#include "engine/render/renderer.h"

namespace rail {

enum class MeshType : std::int32_t {
    FBX,   // a model file with several meshes, found by name
    Mesh,  // a file of its own
};

// Which mesh and materials an object of the scenery shows. They are loaded when it is to be seen, so scenes
// hold only their addresses.
class VJMeshLoader : public engine::Component {
public:
    MeshType meshType = MeshType::FBX;
    String objName;               // of the mesh in the model
    String meshPath;              // of a model without ".fbx"
    std::vector<String> matPath;  // one for each part of the mesh
    engine::ShadowCasting mode = engine::ShadowCasting::On;
    bool reveiveShadow = true;
};

}  // namespace rail
