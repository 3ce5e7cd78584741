/*
 * Turns a material, together with the values a renderer sets over it, into a Look, and draws
 * triangles with one. LookOf picks the brush, colour and tiling; Draw then works colour and tiling
 * into the vertices, so the stage gets just a brush. Surface gathers a renderer's materials and
 * property block as input for LookOf.
 */
#include "engine/paint/looks.h"

#include <algorithm>

#include "engine/render/renderer.h"

namespace rail::engine {

namespace {

constexpr int transparentQueue = 2500;

// The renderer's value if it has one, otherwise the material's.
const ShaderValues* Find(ShaderProperty property, const Material* material, const PropertyBlock& block) {
    if (block.Has(property)) return &block;
    return material != nullptr && material->Has(property) ? material : nullptr;
}

// Judged by the shader's name alone, and case matters: a name with "Additive" in it counts, one
// with "additive" doesn't.
bool AddsLight(const Material& material) {
    const Shader* shader = material.GetShader();
    return shader != nullptr && shader->name.View().find("Add") != std::string_view::npos;
}

}  // namespace

bool IsTransparent(const Material& material) { return material.renderQueue >= transparentQueue; }

Look LookOf(const Material* material, const PropertyBlock& block, const TextureSource& textures) {
    static const ShaderProperty tints[] = {"_Color", "_TintColor"};
    static const ShaderProperty opacity("_Alpha"), mainTexture("_MainTex"), tiling("_MainTex_ST"), flash("_Black");
    Look look;
    for (const ShaderProperty tint : tints) {
        // Tints multiply if both are set: 0.5 in each gives 0.25.
        if (const ShaderValues* values = Find(tint, material, block)) look.color = look.color * values->GetColor(tint);
    }
    if (const ShaderValues* values = Find(opacity, material, block)) look.color.a *= values->GetFloat(opacity);
    if (const ShaderValues* values = Find(flash, material, block)) look.brush.flash = values->GetColor(flash);
    if (const ShaderValues* values = Find(tiling, material, block)) look.tiling = values->GetVector(tiling);
    if (const ShaderValues* values = Find(mainTexture, material, block)) {
        look.brush.texture = textures(values->GetTexture(mainTexture).Get());
    }
    look.brush.blends = material != nullptr && IsTransparent(*material);
    look.brush.adds = material != nullptr && AddsLight(*material);
    // A blending shape leaves the depths as they are, so that it can't hide what is drawn behind
    // it later.
    look.brush.depth = look.brush.blends ? DepthUse::Test : DepthUse::TestAndWrite;
    return look;
}

void Draw(Stage& stage, std::vector<WidgetMesh::Vertex> vertices, std::span<const int> corners,
          const Matrix4x4& toWorld, const Look& look) {
    for (WidgetMesh::Vertex& vertex : vertices) {
        vertex.color = vertex.color * look.color;
        // A place of 0.5 with a factor of 2 and an offset of 0.25 becomes 1.25.
        vertex.uv = {vertex.uv.x * look.tiling.x + look.tiling.z, vertex.uv.y * look.tiling.y + look.tiling.w};
    }
    stage.Draw(vertices, corners, toWorld, look.brush);
}

Surface::Surface(const Renderer& renderer) : materials(renderer.sharedMaterials), block(renderer.GetPropertyBlock()) {}

const Material* Surface::MaterialOf(std::size_t subMesh) const {
    // With two materials, the third sub-mesh and later ones share the second.
    return materials.empty() ? nullptr : materials[std::min(subMesh, materials.size() - 1)].Get();
}

}  // namespace rail::engine
