/*
 * Renders a figure into a temporary texture of about its size on screen and builds a quad that
 * shows this picture in the figure's place. Draw projects the bounds, gets a texture and records
 * and runs the commands. FillQuad then uses the corners and the used texture part that Draw left
 * behind, so it may only follow a Draw that returned true. Release gives the texture back and can
 * be called repeatedly.
 */
#include "ui/components/mesh_capture.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::ui {

using engine::Vector2;
using engine::Vector3;

bool MeshCapture::Draw(const engine::MeshRenderer& figure, const engine::PropertyBlock& block,
                       const engine::Camera& camera, int maxTextureSize) {
    const engine::Rect box = Project(figure, camera);
    const auto limit = static_cast<float>(std::min(maxTextureSize, 1 << 14));
    const Vector2 required{std::min(box.width, limit), std::min(box.height, limit)};
    // Written as a negated test so that NaN sizes are refused too, since every comparison with NaN
    // is false.
    if (!(required.x >= 1 && required.y >= 1)) {
        Release();
        return false;
    }
    Allocate(static_cast<int>(required.x), static_cast<int>(required.y));
    // The texture is usually larger than the picture: 300 by 200 pixels in a 512 by 256 texture
    // use about 0.586 and 0.781 of its sides.
    _usedPart = {required.x / static_cast<float>(_texture->Width()),
                 required.y / static_cast<float>(_texture->Height())};

    _commands.Clear();
    _commands.SetRenderTarget(_texture);
    _commands.ClearRenderTarget(engine::Color::clear);
    _commands.SetViewProjection(camera.WorldToCameraMatrix(), camera.ProjectionMatrix());
    // Keeps the camera's scale but shifts the picture by the box's lower left corner, so that the
    // box starts at the texture's origin.
    _commands.SetViewport({-box.x, -box.y, camera.PixelRect().width, camera.PixelRect().height});
    int subMesh = figure.subMeshStart;
    for (const Shared<engine::Material>& material : figure.sharedMaterials) {
        // An empty slot draws nothing but still counts, or the later materials would land on the
        // wrong submeshes.
        if (material) _commands.DrawRenderer(figure, material, subMesh, block);
        ++subMesh;
    }
    if (figure.sharedMaterials.empty()) _commands.DrawRenderer(figure, nullptr, subMesh, block);
    _commands.Execute();
    return true;
}

void MeshCapture::FillQuad(engine::Mesh& mesh, const engine::Transform& quad) const {
    std::vector<Vector3> vertices;
    mesh.uv.clear();
    for (std::size_t i = 0; i < _worldCorners.size(); ++i) {
        // The corners are in world space, so the result fits only the place the quad has now;
        // after it moves, the mesh must be filled again.
        vertices.push_back(quad.InverseTransformPoint(_worldCorners[i]));
        mesh.uv.push_back(_uvCorners[i] * _usedPart);
    }
    mesh.SetVertices(std::move(vertices));
    mesh.normals.assign(_worldCorners.size(), {0, 0, -1});
    mesh.subMeshes.resize(1);
    // The corners run bottom left, top left, bottom right, top right. Both triangles share the
    // diagonal from 1 to 2 and wind the same way.
    mesh.subMeshes.front() = {0, 1, 2, 2, 1, 3};
}

void MeshCapture::Release() {
    // The recorded commands name the texture as their target, so they are dropped before it is
    // given back.
    _commands.Clear();
    if (_texture) engine::RenderTexture::ReleaseTemporary(std::exchange(_texture, nullptr));
}

engine::Rect MeshCapture::Project(const engine::MeshRenderer& figure, const engine::Camera& camera) {
    const engine::Bounds bounds = figure.LocalBounds();
    const Vector3 low = bounds.Min(), high = bounds.Max();
    std::array<Vector3, 4> points{low, {low.x, high.y, low.z}, {high.x, low.y, high.z}, high};
    float depth = 0;
    for (Vector3& point : points) {
        point = camera.WorldToScreenPoint(figure.GetTransform().TransformPoint(point));
        depth += point.z / 4;
    }
    const auto [left, right] = std::minmax({points[0].x, points[1].x, points[2].x, points[3].x});
    const auto [bottom, top] = std::minmax({points[0].y, points[1].y, points[2].y, points[3].y});
    // Rounding outwards keeps partly covered pixels: 400.3 to 699.2 becomes 400 to 700, a width of
    // 300.
    const auto box =
        engine::Rect::FromCorners({std::floor(left), std::floor(bottom)}, {std::ceil(right), std::ceil(top)});
    for (std::size_t i = 0; i < points.size(); ++i) {
        // One depth for all corners makes the quad face the camera, so that perspective doesn't distort it twice.
        _worldCorners[i] = camera.ScreenToWorldPoint({points[i].x, points[i].y, depth});
        // Relative to the rounded box: x 550 in a box from 400 to 700 gives 0.5. FillQuad scales
        // this to the used part of the texture.
        _uvCorners[i] = {(points[i].x - box.x) / box.width, (points[i].y - box.y) / box.height};
    }
    return box;
}

void MeshCapture::Allocate(int width, int height) {
    const auto roundUp = [](int side) { return static_cast<int>(std::bit_ceil(static_cast<unsigned>(side))); };
    const engine::TargetDescription wanted{.width = roundUp(width), .height = roundUp(height)};
    // Sizes are compared after rounding, so a figure that grows from 300 to 400 pixels keeps its
    // 512 pixel texture. Draw's cap of 16384 is itself a power of two, so rounding can't exceed
    // it.
    if (_texture && _texture->Description() == wanted) return;
    Release();
    _texture = engine::RenderTexture::GetTemporary(wanted);
    _texture->name = _textureName;
    _texture->filterMode = engine::FilterMode::Point;
}

}  // namespace rail::ui
