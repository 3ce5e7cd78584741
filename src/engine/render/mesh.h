#pragma once

#include <vector>

#include "engine/assets/asset.h"
#include "engine/math/bounds.h"
#include "engine/math/color.h"

namespace rail::engine {

// A triangle mesh.
class Mesh final : public Asset {
public:
    const std::vector<Vector3>& Vertices() const { return _vertices; }
    void SetVertices(std::vector<Vector3> vertices);  // recomputes the bounds
    int VertexCount() const { return static_cast<int>(_vertices.size()); }
    const Bounds& GetBounds() const { return _bounds; }
    void SetBounds(Bounds bounds) { _bounds = bounds; }
    void RecalculateBounds();
    void Clear();
    void MarkDynamic() { isDynamic = true; }

    std::vector<Vector3> normals;
    std::vector<Vector2> uv;
    std::vector<Color> colors;
    std::vector<int> bones;  // for a skinned mesh: each vertex's bone, in whose space the vertex lies
    std::vector<std::vector<int>> subMeshes{{}};  // one index list per material
    bool isDynamic = false;                       // changes often

private:
    std::vector<Vector3> _vertices;
    Bounds _bounds;
};

}  // namespace rail::engine
