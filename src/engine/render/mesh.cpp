/*
 * Keeps the bounds in step with the vertices when these are replaced or cleared.
 */
#include "engine/render/mesh.h"

#include <utility>

namespace rail::engine {

void Mesh::SetVertices(std::vector<Vector3> vertices) {
    _vertices = std::move(vertices);
    RecalculateBounds();
}

void Mesh::RecalculateBounds() {
    _bounds = {};
    if (_vertices.empty()) return;
    // Starts at a vertex so that the origin isn't enclosed by accident.
    _bounds.center = _vertices.front();
    for (const Vector3& vertex : _vertices) _bounds.Enclose(vertex);
}

void Mesh::Clear() {
    _vertices.clear();
    normals.clear();
    uv.clear();
    colors.clear();
    bones.clear();
    // Leaves one empty index list, as in a new mesh.
    subMeshes.assign(1, {});
    _bounds = {};
}

}  // namespace rail::engine
