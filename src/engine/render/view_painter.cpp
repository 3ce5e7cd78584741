/*
 * Rasterises triangles in software into a copy of the target's pixels. `PaintView` walks the
 * sorted visible renderers, turns them into indexed triangles through `DrawMeshes` or
 * `DrawSprite`, and writes the pixels back at the end. In the painter, `Draw` transforms and
 * lights a triangle, `DrawBeyondNearPlane` cuts it and `Fill` tests depth and colours pixels.
 * Opaque surfaces record their depth and transparent ones don't, so the result depends on the
 * drawing order.
 */
#include "engine/render/view_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>
#include <utility>

#include "engine/render/camera.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

constexpr int transparentQueue = 2500;  // materials from here on blend with what is behind them

struct Corner {
    Vector4 clip;  // in the camera's clip space
    Vector2 uv;
    Color color;
};

Corner Between(const Corner& from, const Corner& to, float part) {
    return {.clip = LerpUnclamped(from.clip, to.clip, part),
            .uv = LerpUnclamped(from.uv, to.uv, part),
            .color = Lerp(from.color, to.color, part)};
}

struct Paint {
    Color color = Color::white;
    Shared<Texture2D> texture;  // may be null
    bool isTransparent = false;
};

class ViewPainter {
public:
    ViewPainter(const Camera& camera, std::vector<Color> pixels, int width, int height);

    void Draw(const Mesh& mesh, const std::vector<int>& indices, const Matrix4x4& place, const Paint& paint);
    const std::vector<Color>& Pixels() const { return _pixels; }

private:
    void DrawBeyondNearPlane(const std::array<Corner, 3>& triangle, const Paint& paint);
    void Fill(const Corner& a, const Corner& b, const Corner& c, const Paint& paint);

    const Matrix4x4 _toCamera, _toClip;
    const int _width;
    Rect _area;  // the camera's part of the picture, in whole pixels
    std::vector<Color> _pixels;
    // Must stay declared after `_pixels`, whose size its initialiser reads, because members are
    // initialised in declaration order. Depth runs from -1 at the near plane to 1 at the far
    // plane, so the starting value of 1 also rejects what lies beyond the far plane.
    std::vector<float> _depths;
};

ViewPainter::ViewPainter(const Camera& camera, std::vector<Color> pixels, int width, int height)
    : _toCamera(camera.WorldToCameraMatrix()),
      _toClip(camera.ProjectionMatrix()),
      _width(width),
      _area(camera.PixelRect()),
      _pixels(std::move(pixels)),
      _depths(_pixels.size(), 1) {
    const Vector2 size{static_cast<float>(width), static_cast<float>(height)};
    const auto inside = [&](Vector2 v) {
        return Vector2{Clamp(std::round(v.x), 0.0f, size.x), Clamp(std::round(v.y), 0.0f, size.y)};
    };
    // `Fill` writes without a bounds check, so the area has to stay within the picture. On a
    // picture 800 wide, edges at 100.4 and 900 become 100 and 800.
    _area = Rect::FromCorners(inside(_area.Min()), inside(_area.Max()));
    // With other clear flags the earlier pixels stay, but the depths are still new, so this camera
    // paints over them whatever their distance was. A skybox is replaced by the plain background
    // colour.
    if (camera.clearFlags != ClearFlags::Skybox && camera.clearFlags != ClearFlags::SolidColor) return;
    for (auto y = static_cast<int>(_area.y); static_cast<float>(y) < _area.Max().y; ++y) {
        std::fill_n(_pixels.begin() + y * width + static_cast<int>(_area.x), static_cast<int>(_area.width),
                    camera.backgroundColor);
    }
}

void ViewPainter::Draw(const Mesh& mesh, const std::vector<int>& indices, const Matrix4x4& place, const Paint& paint) {
    const std::vector<Vector3>& vertices = mesh.Vertices();
    const Matrix4x4 toCamera = _toCamera * place;
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        std::array<Corner, 3> triangle;
        std::array<Vector3, 3> seen;
        for (std::size_t k = 0; k < 3; ++k) {
            const auto vertex = static_cast<std::size_t>(indices[i + k]);
            // A negative index turns into a huge one in the cast, so one comparison catches both
            // ends. Triangles already drawn stay, and the rest of this list is dropped.
            if (vertex >= vertices.size()) return;  // a damaged mesh
            seen[k] = toCamera.MultiplyPoint(vertices[vertex]);
            triangle[k] = {.clip = _toClip * Vector4{seen[k].x, seen[k].y, seen[k].z, 1},
                           .uv = vertex < mesh.uv.size() ? mesh.uv[vertex] : Vector2(),
                           .color = vertex < mesh.colors.size() ? mesh.colors[vertex] : Color::white};
        }
        // Faces that are turned away from the camera's axis are darker, so that a box looks like one.
        const float light = 0.4f + 0.6f * std::abs(Normalize(Cross(seen[1] - seen[0], seen[2] - seen[0])).z);
        // A face square to the axis has a normal with z of 1 or -1 and gets light 1. One seen
        // edge-on gets 0.4, and one turned by 60 degrees gets 0.4 + 0.6 * 0.5 = 0.7.
        for (Corner& corner : triangle) corner.color = corner.color * paint.color * Color(light, light, light);
        DrawBeyondNearPlane(triangle, paint);
    }
}

// Works in clip space, before the division by w, which would go wrong for corners at or behind the
// camera. Going round the edges, it keeps the corners beyond the plane and adds one where an edge
// crosses it. Two kept corners and two crossings make four at most, which fits `kept`.
void ViewPainter::DrawBeyondNearPlane(const std::array<Corner, 3>& triangle, const Paint& paint) {
    std::array<Corner, 4> kept;
    std::size_t count = 0;
    for (std::size_t i = 0; i < 3; ++i) {
        const Corner& from = triangle[i];
        const Corner& to = triangle[(i + 1) % 3];
        const float fromDepth = from.clip.z + from.clip.w, toDepth = to.clip.z + to.clip.w;  // negative if too near
        if (fromDepth >= 0) kept[count++] = from;
        if ((fromDepth >= 0) != (toDepth >= 0)) {
            // One depth is negative and the other isn't, so the divisor can't be zero. From 3 to
            // -1, the crossing is at 3 / 4 = 0.75 of the edge.
            kept[count++] = Between(from, to, fromDepth / (fromDepth - toDepth));
        }
    }
    for (std::size_t i = 2; i < count; ++i) Fill(kept[0], kept[i - 1], kept[i], paint);
}

void ViewPainter::Fill(const Corner& a, const Corner& b, const Corner& c, const Paint& paint) {
    const auto onScreen = [&](const Vector4& clip) {
        return Vector3{_area.x + (clip.x / clip.w + 1) / 2 * _area.width,
                       _area.y + (clip.y / clip.w + 1) / 2 * _area.height, clip.z / clip.w};
    };
    const Vector3 pa = onScreen(a.clip), pb = onScreen(b.clip), pc = onScreen(c.clip);
    const float size = Cross(pb - pa, pc - pa).z;
    // `size` is twice the signed area. Both signs go on, because dividing the weights by it
    // cancels the sign, so triangles show from both sides. Zero can't be divided by, and a value
    // that isn't finite gives no usable pixel bounds.
    if (!std::isfinite(size) || size == 0) return;
    const Vector2 low = _area.Min(), high = _area.Max();
    // Clamping comes before the cast, because casting a float outside the range of int is
    // undefined. The upper bounds are exclusive: corners from 3.2 to 7.1 give 3 and 8, so columns
    // 3 to 7 are tested.
    const auto left = static_cast<int>(Clamp(std::min({pa.x, pb.x, pc.x}), low.x, high.x));
    const auto right = static_cast<int>(Clamp(std::ceil(std::max({pa.x, pb.x, pc.x})), low.x, high.x));
    const auto bottom = static_cast<int>(Clamp(std::min({pa.y, pb.y, pc.y}), low.y, high.y));
    const auto top = static_cast<int>(Clamp(std::ceil(std::max({pa.y, pb.y, pc.y})), low.y, high.y));
    for (int y = bottom; y < top; ++y) {
        for (int x = left; x < right; ++x) {
            const Vector3 pixel{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f, 0};
            // How near the pixel is to each corner. The three add up to 1.
            const float toA = Cross(pb - pixel, pc - pixel).z / size, toB = Cross(pc - pixel, pa - pixel).z / size;
            const float toC = 1 - toA - toB;
            if (toA < 0 || toB < 0 || toC < 0) continue;
            const auto place = static_cast<std::size_t>(y * _width + x);
            const float depth = toA * pa.z + toB * pb.z + toC * pc.z;
            // Equal depth passes, so of two surfaces in one plane the one drawn later wins, which
            // lets the sorting order decide.
            if (depth > _depths[place]) continue;

            // Far corners count for less: a texture shrinks with the distance.
            const float wa = toA / a.clip.w, wb = toB / b.clip.w, wc = toC / c.clip.w, sum = wa + wb + wc;
            // Halfway between two corners with w at 1 and 3, the weights are 0.5 and 0.167.
            // Divided by their sum, the near corner counts 0.75 and the far one 0.25.
            Color color = (a.color * wa + b.color * wb + c.color * wc) * (1 / sum);
            if (paint.texture) {
                const Vector2 uv = (a.uv * wa + b.uv * wb + c.uv * wc) / sum;
                color = color * paint.texture->GetPixelBilinear(uv.x, uv.y);
            }
            if (paint.isTransparent) {
                const float alpha = Clamp(color.a, 0.0f, 1.0f);
                color.a = 1;
                // `_depths` stays as it was, so this surface doesn't hide what is drawn later.
                // That is why the farther of two transparent surfaces has to come first.
                _pixels[place] = Lerp(_pixels[place], color, alpha);
            } else {
                color.a = 1;
                _pixels[place] = color;
                _depths[place] = depth;
            }
        }
    }
}

Shared<Mesh> MeshOf(const Renderer& renderer) {
    if (const auto* skinned = dynamic_cast<const SkinnedMeshRenderer*>(&renderer)) return skinned->sharedMesh;
    const auto* filter = renderer.GetComponent<MeshFilter>();
    return filter == nullptr ? nullptr : filter->sharedMesh;
}

Paint PaintOf(const Renderer& renderer, std::size_t subMesh) {
    const auto& materials = renderer.sharedMaterials;
    // Sub-meshes beyond the last material reuse it: with two materials, three sub-meshes take 0, 1
    // and 1.
    const Shared<Material> material = materials.empty() ? nullptr : materials[std::min(subMesh, materials.size() - 1)];
    if (!material) return {};
    const PropertyBlock& block = renderer.GetPropertyBlock();
    return {.color = block.Has("_Color") ? block.GetColor("_Color") : material->MainColor(),
            .texture = Shared<Texture2D>(dynamic_cast<Texture2D*>(material->MainTexture().Get())),
            .isTransparent = material->renderQueue >= transparentQueue};
}

void DrawMeshes(ViewPainter& painter, const Renderer& renderer) {
    const Shared<Mesh> mesh = MeshOf(renderer);
    if (!mesh) return;
    for (std::size_t i = 0; i < mesh->subMeshes.size(); ++i) {
        painter.Draw(*mesh, mesh->subMeshes[i], renderer.GetTransform().LocalToWorld(), PaintOf(renderer, i));
    }
}

void DrawSprite(ViewPainter& painter, const SpriteRenderer& renderer) {
    if (!renderer.sprite || !renderer.sprite->texture) return;
    const Sprite& sprite = *renderer.sprite;
    const Vector2 sheet{static_cast<float>(sprite.texture->Width()), static_cast<float>(sprite.texture->Height())};
    Vector2 low{sprite.rect.Min().x / sheet.x, sprite.rect.Min().y / sheet.y};
    Vector2 high{sprite.rect.Max().x / sheet.x, sprite.rect.Max().y / sheet.y};
    // Flipping swaps texture coordinates and leaves the quad in place. A rect from 64 to 128 on a
    // sheet 256 wide gives 0.25 to 0.5, or 0.5 to 0.25 when flipped.
    if (renderer.flipX) std::swap(low.x, high.x);
    if (renderer.flipY) std::swap(low.y, high.y);
    const Vector3 min = sprite.GetBounds().Min(), max = sprite.GetBounds().Max();
    Mesh quad;
    quad.SetVertices({min, {max.x, min.y, 0}, {min.x, max.y, 0}, max});
    quad.uv = {low, {high.x, low.y}, {low.x, high.y}, high};
    painter.Draw(quad, {0, 1, 2, 2, 1, 3}, renderer.GetTransform().LocalToWorld(),
                 {.color = renderer.color, .texture = sprite.texture, .isTransparent = true});
}

// Must agree with `DrawSprite`, which paints sprites as transparent. Other renderers are sorted as
// a whole by their first material, even if later sub-meshes blend differently.
bool IsTransparent(const Renderer& renderer) {
    return dynamic_cast<const SpriteRenderer*>(&renderer) != nullptr || PaintOf(renderer, 0).isTransparent;
}

// What the camera shows, in drawing order: first what is opaque, then by sorting layer, and in each the farthest first.
std::vector<const Renderer*> VisibleRenderers(const Camera& camera) {
    using Order = std::tuple<bool, int, int, float>;
    std::vector<std::pair<Order, const Renderer*>> found;
    const auto collect = [&](GameObject& root) -> GameObject* {
        for (const Renderer* renderer : root.GetComponentsInChildren<Renderer>()) {
            const bool isShown = renderer->IsActiveAndEnabled() && !renderer->forceOff &&
                                 renderer->shadowCasting != ShadowCasting::ShadowsOnly &&
                                 (camera.cullingMask >> renderer->Owner().layer & 1) != 0;
            if (!isShown) continue;
            const float distance = Dot(renderer->GetTransform().Position() - camera.GetTransform().Position(),
                                       camera.GetTransform().Forward());
            // False sorts before true, which puts opaque renderers first. The distance, measured
            // along the view direction, is negated so that 10 comes before 4, as -10 < -4.
            found.emplace_back(Order{IsTransparent(*renderer), SortingLayers::OrderOf(renderer->sortingLayer),
                                     renderer->sortingOrder, -distance},
                               renderer);
        }
        return nullptr;
    };
    SceneManager::Get().FindInRoots(collect);
    // Compares the order alone and keeps ties as they were found, so they don't depend on the
    // renderers' addresses.
    std::ranges::stable_sort(found, {}, &std::pair<Order, const Renderer*>::first);
    std::vector<const Renderer*> renderers;
    for (const auto& entry : found) renderers.push_back(entry.second);
    return renderers;
}

}  // namespace

void PaintView(const Camera& camera, RenderTexture& target) {
    if (!target.picture) target.picture = MakeShared<Texture2D>(target.Width(), target.Height());
    ViewPainter painter(camera, target.picture->GetPixels(), target.Width(), target.Height());
    for (const Renderer* renderer : VisibleRenderers(camera)) {
        if (const auto* sprite = dynamic_cast<const SpriteRenderer*>(renderer)) {
            DrawSprite(painter, *sprite);
        } else {
            DrawMeshes(painter, *renderer);
        }
    }
    target.picture->SetPixels(painter.Pixels());
}

}  // namespace rail::engine
