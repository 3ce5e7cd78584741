/*
 * Turns the kinds of renderer into triangles and passes them on to be drawn on the stage.
 * `PaintRenderer` picks the painter by the renderer's type. Sprites, figures and texts are built
 * in their own space and placed by their transform, while particles and ribbons are built directly
 * in world space because they must face the viewer. These painters all start from `BlendedLook`;
 * whatever remains goes to `PaintModel`. `IsTransparent` has to agree with that choice, as it
 * tells the search which renderers blend.
 */
#include "engine/paint/shapes.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/paint/letters.h"
#include "engine/paint/looks.h"
#include "engine/paint/models.h"
#include "engine/particles/particle_system.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/ribbon_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "engine/render/text_mesh.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/ui/image.h"
#include "engine/ui/skeleton_graphic.h"
#include "engine/ui/text/label.h"

namespace rail::engine {

namespace {

using Vertex = WidgetMesh::Vertex;

// How a shape is drawn that always blends, whatever its material's queue is.
Look BlendedLook(const Surface& surface, const TextureSource& textures) {
    Look look = LookOf(surface.MaterialOf(0), surface.block, textures);
    look.brush.blends = true;
    // Tests against depths but doesn't write them, so models in front hide the shape, while
    // blended shapes don't cut holes into each other.
    look.brush.depth = DepthUse::Test;
    return look;
}

// The two triangles of a quad whose corners go around its edge; they share the diagonal from 0 to
// 2.
constexpr std::array quadTriangles{0, 1, 2, 2, 3, 0};

void PaintSprite(Stage& stage, const SpriteRenderer& renderer, const Surface& surface, const TextureSource& textures) {
    if (!renderer.sprite || !renderer.sprite->texture) return;
    const Bounds bounds = renderer.sprite->GetBounds();
    WidgetMesh quad;
    quad.AddQuad(Rect::FromCorners(ToVector2(bounds.Min()), ToVector2(bounds.Max())),
                 TexturePartOf(renderer.sprite.Get()), renderer.color);
    // Flipping mirrors about the sprite's own origin, not its middle: a quad from x = -1 to 3 then
    // reaches from -3 to 1. The texture coordinates stay with their vertices, which is what
    // mirrors the image.
    for (Vertex& vertex : quad.vertices) {
        if (renderer.flipX) vertex.position.x *= -1;
        if (renderer.flipY) vertex.position.y *= -1;
    }
    Look look = BlendedLook(surface, textures);
    // The sprite's texture replaces the material's; the rest of the look still comes from the
    // material.
    look.brush.texture = renderer.sprite->texture.Get();
    Draw(stage, quad.vertices, quad.corners, renderer.GetTransform().LocalToWorld(), look);
}

void PaintSkeleton(Stage& stage, const Renderer& renderer, const Skeleton& figure, const Surface& surface,
                   const TextureSource& textures) {
    Look look = BlendedLook(surface, textures);
    look.brush.texture = nullptr;  // each attachment has its own
    WidgetMesh mesh;
    // The look's colour goes into the mesh here, because `PaintMesh` below receives only the
    // brush.
    AddFigure(mesh, figure, look.color);
    PaintMesh(stage, mesh, renderer.GetTransform().LocalToWorld(), look.brush);
}

void PaintText(Stage& stage, const TextMesh& renderer, const Surface& surface, const TextureSource& textures) {
    const Look look = BlendedLook(surface, textures);
    // The material's colour is multiplied into the letters' colour, as only the brush is passed on
    // below.
    const TextSettings settings{.style = {.size = renderer.characterSize, .color = renderer.color * look.color},
                                .alignment = Alignment::MiddleCenter,
                                .wraps = false};
    WidgetMesh mesh;
    for (const TextLayout::Glyph& glyph : LayOutText(renderer.text, settings, {}).glyphs) {
        // Glyphs without a width, as a space may be, add no quad.
        if (glyph.place.width > 0) AddLetter(mesh, glyph);
    }
    PaintMesh(stage, mesh, renderer.GetTransform().LocalToWorld(), look.brush);
}

// What particles without a texture look like.
const Texture2D& SoftDot() {
    // Made at the first call and kept until the program ends, so brushes may point to it.
    static const Shared<Texture2D> dot = [] {
        constexpr int size = 32;
        constexpr float radius = size / 2.0f;
        auto drawn = MakeShared<Texture2D>(size, size);
        for (int y = 0; y < size; ++y) {
            for (int x = 0; x < size; ++x) {
                // The middle of the pixel, so that the dot is symmetric about the picture's centre
                // at 16, 16.
                const Vector2 place{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
                const float inwards = 1 - Distance(place, Vector2::one * radius) / radius;
                // The doubled value makes the inner half of the radius fully opaque and lets the
                // outer half fade: 8 pixels from the centre gives (1 - 8 / 16) * 2 = 1, and 12
                // pixels gives 0.5.
                drawn->SetPixel(x, y, {1, 1, 1, inwards * 2});
            }
        }
        return drawn;
    }();
    return *dot;
}

void PaintParticles(Stage& stage, const ParticleSystemRenderer& renderer, const Surface& surface,
                    const Transform& viewer, const TextureSource& textures) {
    const auto* system = renderer.GetComponent<ParticleSystem>();
    if (system == nullptr) return;
    // All particles take the camera's rotation, so their quads are parallel to the picture.
    const Quaternion turn = viewer.Rotation();
    // The vertical scale serves for both directions, so uneven scaling doesn't distort the
    // particles.
    const float scale = renderer.GetTransform().LossyScale().y;
    std::vector<Vertex> vertices;
    std::vector<int> corners;
    for (const PosedParticle& particle : system->VisibleParticles()) {
        const Vector3 middle = renderer.GetTransform().TransformPoint(particle.position);
        const Vector3 right = turn * Vector3::right * (particle.size.x * scale / 2);
        const Vector3 up = turn * Vector3::up * (particle.size.y * scale / 2);
        // Corners count from the particle's own first vertex: the second particle starts at 4 and
        // gets 4, 5, 6, 6, 7, 4.
        const int first = static_cast<int>(vertices.size());
        vertices.push_back({middle - right - up, system->startColor, {0, 0}});
        vertices.push_back({middle - right + up, system->startColor, {0, 1}});
        vertices.push_back({middle + right + up, system->startColor, {1, 1}});
        vertices.push_back({middle + right - up, system->startColor, {1, 0}});
        for (const int corner : quadTriangles) corners.push_back(first + corner);
    }
    Look look = BlendedLook(surface, textures);
    if (look.brush.texture == nullptr) look.brush.texture = &SoftDot();
    // The vertices are already in world space, so applying the renderer's transform here would
    // move them twice.
    Draw(stage, std::move(vertices), corners, Matrix4x4::identity, look);
}

void PaintRibbon(Stage& stage, const RibbonRenderer& renderer, const Surface& surface, const Transform& viewer,
                 const TextureSource& textures) {
    const std::vector<Vector3> points = renderer.WorldPoints();
    // A ribbon needs two points for one segment; this also keeps the division by `points.size() -
    // 1` from being one by zero.
    if (points.size() < 2) return;
    std::vector<Vertex> vertices;
    std::vector<int> corners;
    for (std::size_t i = 0; i < points.size(); ++i) {
        // The share of the points passed, not of the length: the second of five points has 0.25
        // however far away it is.
        const float part = static_cast<float>(i) / static_cast<float>(points.size() - 1);
        // The direction runs from the previous point to the next, which smooths the bends. The
        // first and last point have only one neighbour and use themselves in place of the other.
        const Vector3 along = points[std::min(i + 1, points.size() - 1)] - points[i == 0 ? 0 : i - 1];
        const float width =
            renderer.widthMultiplier * (renderer.widthCurve.Keys().empty() ? 1 : renderer.widthCurve.Evaluate(part));
        // At right angles to both the ribbon and the view direction, so the strip turns its flat
        // side to the camera.
        const Vector3 side = Normalize(Cross(along, viewer.Forward())) * (width / 2);
        const Color color = Lerp(renderer.startColor, renderer.endColor, part);
        vertices.push_back({points[i] - side, color, {part, 0}});
        vertices.push_back({points[i] + side, color, {part, 1}});
        if (i == 0) continue;
        // The last four vertices are the previous point's pair and this one's, so neighbouring
        // segments share a pair. At i = 2 there are six vertices and the segment starts at 2.
        const int first = static_cast<int>(vertices.size()) - 4;
        for (const int corner : {0, 1, 3, 3, 2, 0}) corners.push_back(first + corner);
    }
    Draw(stage, std::move(vertices), corners, Matrix4x4::identity, BlendedLook(surface, textures));
}

const Skeleton* SkeletonOf(const Renderer& renderer) {
    const auto* figure = renderer.GetComponent<SkeletonAnimation>();
    // Null both without the component and when its player has no skeleton to give; `PaintRenderer`
    // then treats the renderer as a model.
    return figure == nullptr ? nullptr : figure->player.Find();
}

}  // namespace

bool IsTransparent(const Renderer& renderer) {
    const bool isModel = dynamic_cast<const MeshRenderer*>(&renderer) != nullptr ||
                         dynamic_cast<const SkinnedMeshRenderer*>(&renderer) != nullptr;
    // Whatever isn't a model is painted with `BlendedLook`, and so is a model whose object has a
    // skeleton, because the figure is drawn in its place.
    if (!isModel || SkeletonOf(renderer) != nullptr) return true;
    // The first material decides for the whole renderer, even with several sub-meshes. Without one
    // the model is plain white and counts as opaque.
    const Material* material = Surface(renderer).MaterialOf(0);
    return material != nullptr && IsTransparent(*material);
}

void PaintRenderer(Stage& stage, const Renderer& renderer, const Surface& surface, const Transform& viewer,
                   const TextureSource& textures) {
    if (const auto* sprite = dynamic_cast<const SpriteRenderer*>(&renderer)) {
        PaintSprite(stage, *sprite, surface, textures);
    } else if (const auto* particles = dynamic_cast<const ParticleSystemRenderer*>(&renderer)) {
        PaintParticles(stage, *particles, surface, viewer, textures);
    } else if (const auto* ribbon = dynamic_cast<const RibbonRenderer*>(&renderer)) {
        PaintRibbon(stage, *ribbon, surface, viewer, textures);
    } else if (const auto* text = dynamic_cast<const TextMesh*>(&renderer)) {
        // This and the types above come before the skeleton check, so a skeleton on the same
        // object doesn't replace them.
        PaintText(stage, *text, surface, textures);
    } else if (const Skeleton* figure = SkeletonOf(renderer)) {
        PaintSkeleton(stage, renderer, *figure, surface, textures);
    } else {
        PaintModel(stage, renderer, surface, viewer, textures);
    }
}

}  // namespace rail::engine
