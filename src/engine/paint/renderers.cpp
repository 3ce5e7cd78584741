#include "engine/paint/renderers.h"

#include <algorithm>
#include <utility>

#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

constexpr int transparentQueue = 2500;  // materials from here on blend with what is behind them

Shared<Mesh> MeshOf(const Renderer& renderer) {
    if (const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(&renderer)) return skinned->sharedMesh;
    const auto* filter = renderer.GetComponent<MeshFilter>();
    return filter == nullptr ? nullptr : filter->sharedMesh;
}

Shared<Material> MaterialOf(const Renderer& renderer, std::size_t subMesh) {
    const auto& materials = renderer.sharedMaterials;
    return materials.empty() ? nullptr : materials[std::min(subMesh, materials.size() - 1)];
}

bool IsTransparent(const Renderer& renderer) {
    const Shared<Material> material = MaterialOf(renderer, 0);
    return dynamic_cast<const SpriteRenderer*>(&renderer) != nullptr ||
           (material && material->renderQueue >= transparentQueue);
}

void PaintMesh(Stage& stage, const Renderer& renderer, const Mesh& mesh, const TextureSource& textures) {
    for (std::size_t i = 0; i < mesh.subMeshes.size(); ++i) {
        const Shared<Material> material = MaterialOf(renderer, i);
        const PropertyBlock& block = renderer.GetPropertyBlock();
        const Color color = block.Has("_Color") ? block.GetColor("_Color")
                            : material          ? material->MainColor()
                                                : Color::white;
        const bool blends = material && material->renderQueue >= transparentQueue;
        std::vector<WidgetMesh::Vertex> vertices;
        for (std::size_t v = 0; v < mesh.Vertices().size(); ++v) {
            vertices.push_back({.position = mesh.Vertices()[v],
                                .color = (v < mesh.colors.size() ? mesh.colors[v] : Color::white) * color,
                                .uv = v < mesh.uv.size() ? mesh.uv[v] : Vector2()});
        }
        stage.Draw(vertices, mesh.subMeshes[i], renderer.GetTransform().LocalToWorld(),
                   {.texture = material ? textures(material->MainTexture().Get()) : nullptr,
                    .blends = blends,
                    .depth = blends ? DepthUse::Test : DepthUse::TestAndWrite});
    }
}

void PaintSprite(Stage& stage, const SpriteRenderer& renderer) {
    if (!renderer.sprite || !renderer.sprite->texture) return;
    const Sprite& sprite = *renderer.sprite;
    const Vector2 sheet{static_cast<float>(sprite.texture->Width()), static_cast<float>(sprite.texture->Height())};
    Vector2 low{sprite.rect.Min().x / sheet.x, sprite.rect.Min().y / sheet.y};
    Vector2 high{sprite.rect.Max().x / sheet.x, sprite.rect.Max().y / sheet.y};
    if (renderer.flipX) std::swap(low.x, high.x);
    if (renderer.flipY) std::swap(low.y, high.y);
    const Bounds bounds = sprite.GetBounds();
    WidgetMesh quad;
    quad.AddQuad(Rect::FromCorners(ToVector2(bounds.Min()), ToVector2(bounds.Max())), Rect::FromCorners(low, high),
                 renderer.color);
    stage.Draw(quad.vertices, quad.corners, renderer.GetTransform().LocalToWorld(),
               {.texture = sprite.texture.Get(), .depth = DepthUse::Test});
}

// The outermost enabled group above the renderer decides its place.
const SortingGroup* GroupOf(const Renderer& renderer) {
    const SortingGroup* outermost = nullptr;
    for (const Transform* place = &renderer.GetTransform(); place != nullptr; place = place->Parent()) {
        const auto* group = place->GetComponent<SortingGroup>();
        if (group != nullptr && group->IsActiveAndEnabled()) outermost = group;
    }
    return outermost;
}

}  // namespace

std::vector<SeenRenderer> FindRenderers(const Camera& camera) {
    std::vector<SeenRenderer> found;
    const Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward();
    SceneManager::Get().FindInRoots([&](GameObject& root) -> GameObject* {
        for (const Renderer* renderer : root.GetComponentsInChildren<Renderer>()) {
            const bool isShown = renderer->IsActiveAndEnabled() && !renderer->forceOff &&
                                 renderer->shadowCasting != ShadowCasting::ShadowsOnly &&
                                 (camera.cullingMask >> renderer->Owner().layer & 1) != 0;
            if (!isShown) continue;
            const SortingGroup* group = GroupOf(*renderer);
            const Transform& place = group != nullptr ? group->GetTransform() : renderer->GetTransform();
            const int layer = group != nullptr ? group->sortingLayer : renderer->sortingLayer;
            found.push_back({.order = {.isTransparent = IsTransparent(*renderer),
                                       .layer = SortingLayers::OrderOf(layer),
                                       .order = group != nullptr ? group->sortingOrder : renderer->sortingOrder,
                                       .nearness = -Dot(place.Position() - eye, forward),
                                       .place = found.size()},
                             .renderer = renderer});
        }
        return nullptr;
    });
    return found;
}

void PaintRenderer(Stage& stage, const Renderer& renderer, const TextureSource& textures) {
    if (const auto* sprite = dynamic_cast<const SpriteRenderer*>(&renderer)) return PaintSprite(stage, *sprite);
    if (const Shared<Mesh> mesh = MeshOf(renderer)) PaintMesh(stage, renderer, *mesh, textures);
}

}  // namespace rail::engine
