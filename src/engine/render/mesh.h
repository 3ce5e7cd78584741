#pragma once

#include <vector>

#include "engine/assets/asset.h"
#include "engine/math/bounds.h"
#include "engine/math/color.h"

namespace rail::engine {

// Triangles in space, three corners each.
class Mesh final : public Asset {
public:
    const std::vector<Vector3>& Vertices() const { return _vertices; }
    void SetVertices(std::vector<Vector3> vertices);  // works the bounds out again
    int VertexCount() const { return static_cast<int>(_vertices.size()); }
    const Bounds& GetBounds() const { return _bounds; }
    void SetBounds(Bounds bounds) { _bounds = bounds; }
    void RecalculateBounds();
    void Clear();
    void MarkDynamic() { isDynamic = true; }

    std::vector<Vector3> normals;
    std::vector<Vector2> uv;
    std::vector<Color> colors;
    std::vector<std::vector<int>> subMeshes{{}};  // corners, a list for each material
    bool isDynamic = false;                       // changes often

private:
    std::vector<Vector3> _vertices;
    Bounds _bounds;
};

}  // namespace rail::engine
