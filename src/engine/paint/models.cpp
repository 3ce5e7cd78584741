/*
 * Draws a mesh by copying its vertices, placing them and working tint, light and fog into their
 * colours before the stage gets them. PaintModel does the copying, lets FollowBones move skinned
 * vertices, and then handles the sub-meshes one by one, with Shade for those that don't blend. The
 * mesh itself stays unchanged, as each sub-mesh works on its own copy.
 */
#include "engine/paint/models.h"

#include <array>
#include <cmath>
#include <numeric>
#include <utility>

#include "engine/paint/looks.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/render_settings.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

using Vertex = WidgetMesh::Vertex;

// A skinned renderer carries its mesh itself; others need a MeshFilter, and without one there is
// nothing to draw.
const Mesh* MeshOf(const Renderer& renderer) {
    if (const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(&renderer)) return skinned->sharedMesh.Get();
    const auto* filter = renderer.GetComponent<MeshFilter>();
    return filter == nullptr ? nullptr : filter->sharedMesh.Get();
}

// Moves each vertex with its bone, into the world.
void FollowBones(const SkinnedMeshRenderer& renderer, std::vector<Vertex>& vertices) {
    const std::vector<int>& bones = renderer.sharedMesh->bones;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        // A vertex that has no bone number gets one just past the last bone, and a negative number
        // turns into a huge one. Both then fail the next check and fall back to the renderer's own
        // transform.
        const auto number = i < bones.size() ? static_cast<std::size_t>(bones[i]) : renderer.bones.size();
        const Transform* bone = number < renderer.bones.size() ? renderer.bones[number].Get() : nullptr;
        if (bone == nullptr) bone = &renderer.GetTransform();
        vertices[i].position = bone->TransformPoint(vertices[i].position);
    }
}

// The fog's share of the colour at a distance, from 0 to 1.
float FogAt(const RenderSettings& settings, float distance) {
    if (!settings.fog) return 0;
    const float thickness = settings.fogDensity * distance;
    switch (settings.fogMode) {
        case FogMode::Linear: break;
        case FogMode::Exponential: return 1 - std::exp(-thickness);
        case FogMode::ExponentialSquared: return 1 - std::exp(-thickness * thickness);
    }
    const float length = settings.fogEndDistance - settings.fogStartDistance;
    // Starting at 10 and ending at 30, a distance of 15 gives 0.25. If the end isn't beyond the
    // start, the fog is full everywhere.
    return length > 0 ? Clamp((distance - settings.fogStartDistance) / length, 0.0f, 1.0f) : 1;
}

// Splits the mesh into triangles that share no corners, to colour each one: darker the more it is turned away from the
// light, and mixed with the fog's colour. Textures are multiplied with that, so they still show in thick fog.
void Shade(std::vector<Vertex>& vertices, std::vector<int>& corners, const Matrix4x4& toWorld, Vector3 light,
           const Transform& viewer) {
    const RenderSettings& settings = RenderSettings::Get();
    const Vector3 eye = viewer.Position(), forward = viewer.Forward();
    std::vector<Vertex> shaded;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<Vertex, 3> triangle;
        std::array<Vector3, 3> places;
        for (std::size_t k = 0; k < 3; ++k) {
            const auto index = static_cast<std::size_t>(corners[i + k]);
            // Leaves vertices and corners as they came, since both are replaced only after the
            // loop.
            if (index >= vertices.size()) return;  // a damaged mesh
            triangle[k] = vertices[index];
            places[k] = toWorld.MultiplyPoint(triangle[k].position);
        }
        Vector3 normal = Normalize(Cross(places[1] - places[0], places[2] - places[0]));
        if (Dot(normal, places[0] - eye) > 0) normal *= -1;  // the side that is seen
        // The light is the direction in which it shines, so with a length of 1 this runs from 0.5,
        // turned away, to 1, facing it.
        const float brightness = 0.75f - Dot(normal, light) / 4;
        for (std::size_t k = 0; k < 3; ++k) {
            Color& color = triangle[k].color;
            // Distance is measured along the view, not straight to the corner, so fog lies in
            // planes parallel to the picture.
            color = Lerp(color * Color(brightness, brightness, brightness), settings.fogColor,
                         FogAt(settings, Dot(places[k] - eye, forward)));
        }
        shaded.insert(shaded.end(), triangle.begin(), triangle.end());
    }
    vertices = std::move(shaded);
    std::iota(corners.begin(), corners.end(), 0);
}

}  // namespace

void PaintModel(Stage& stage, const Renderer& renderer, const Surface& surface, const Transform& viewer,
                const TextureSource& textures) {
    const Mesh* mesh = MeshOf(renderer);
    if (mesh == nullptr) return;
    std::vector<Vertex> vertices;
    for (std::size_t i = 0; i < mesh->Vertices().size(); ++i) {
        vertices.push_back({.position = mesh->Vertices()[i],
                            .color = i < mesh->colors.size() ? mesh->colors[i] : Color::white,
                            .uv = i < mesh->uv.size() ? mesh->uv[i] : Vector2()});
    }
    const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(&renderer);
    const bool followsBones = skinned != nullptr && !mesh->bones.empty();
    if (followsBones) FollowBones(*skinned, vertices);
    // FollowBones has already brought the vertices into the world, so moving them again would
    // misplace them.
    const Matrix4x4& toWorld = followsBones ? Matrix4x4::identity : renderer.GetTransform().LocalToWorld();
    for (std::size_t i = 0; i < mesh->subMeshes.size(); ++i) {
        if (surface.onlySubMesh >= 0 && i != static_cast<std::size_t>(surface.onlySubMesh)) continue;
        Look look = LookOf(surface.MaterialOf(i), surface.block, textures);
        std::vector<Vertex> own = vertices;
        // The tint goes in before Shade, so that it doesn't colour the fog too. The look keeps
        // white, or Draw would tint a second time.
        const Color tint = std::exchange(look.color, Color::white);
        for (Vertex& vertex : own) vertex.color = vertex.color * tint;
        std::vector<int> corners = mesh->subMeshes[i];
        // Without a sun, the camera is a lamp, so that shapes can be seen.
        const Vector3 light = stage.sunlight.value_or(viewer.Forward());
        if (!look.brush.blends) Shade(own, corners, toWorld, light, viewer);
        Draw(stage, std::move(own), corners, toWorld, look);
    }
}

}  // namespace rail::engine
