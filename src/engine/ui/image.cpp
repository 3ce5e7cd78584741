/*
 * Turns a sprite or a bare texture into the quads and triangles of a widget mesh. The setters
 * store a setting and mark the vertices dirty; `FillMesh` reads the settings and picks a way of
 * drawing by image type. Parts of the rectangle are paired with parts of the sprite's texture
 * area, both as fractions from 0 to 1. A changed sprite also invalidates the layout, since
 * `Measure` depends on it.
 */
#include "engine/ui/image.h"

#include <algorithm>
#include <array>
#include <limits>
#include <span>
#include <utility>

#include "engine/ui/rect_transform.h"

namespace rail::engine {

namespace {

constexpr Rect whole{0, 0, 1, 1};

// The sub-rectangle between two corners given as fractions of `rect`.
Rect PartOf(const Rect& rect, Vector2 low, Vector2 high) {
    return Rect::FromCorners(rect.Min() + rect.Size() * low, rect.Min() + rect.Size() * high);
}

// Where a ray from a point within the unit square leaves it.
Vector2 EdgeFrom(Vector2 start, Vector2 direction) {
    // Without this threshold, a cosine rounded to -4e-8 would give a length of 0 from a start at
    // 0, and the point would stay in the corner.
    constexpr float along = 1e-5f;  // anything smaller is rounding: the ray is parallel to that side
    float length = std::numeric_limits<float>::max();
    // The side ahead is at 1 or 0 depending on the sign, and the nearer one wins. From (0.5, 0.5)
    // along (0.6, 0.8) the lengths are 0.833 and 0.625, so the ray leaves at (0.875, 1).
    if (std::abs(direction.x) > along) length = std::min(length, ((direction.x > 0 ? 1 : 0) - start.x) / direction.x);
    if (std::abs(direction.y) > along) length = std::min(length, ((direction.y > 0 ? 1 : 0) - start.y) / direction.y);
    return start + direction * length;
}

}  // namespace

Rect TexturePartOf(const Sprite* sprite) {
    if (sprite == nullptr || !sprite->texture) return whole;
    const Vector2 size{static_cast<float>(sprite->texture->Width()), static_cast<float>(sprite->texture->Height())};
    const Rect& part = sprite->rect;
    return {part.x / size.x, part.y / size.y, part.width / size.x, part.height / size.y};
}

void Image::SetSprite(Shared<Sprite> sprite) {
    _sprite = std::move(sprite);
    if (IsAdded()) InvalidateLayout(*this);
    SetVerticesDirty();
}

void Image::SetType(ImageType type) {
    _type = type;
    SetVerticesDirty();
}

void Image::SetFillAmount(float amount) {
    amount = Clamp(amount, 0.0f, 1.0f);
    if (std::exchange(_fillAmount, amount) != amount) SetVerticesDirty();  // bars are fed in every step
}

void Image::SetMethod(FillMethod method) {
    _method = method;
    SetVerticesDirty();
}

void Image::SetFillOrigin(int origin) {
    _origin = origin;
    SetVerticesDirty();
}

void Image::SetFillClockwise(bool isClockwise) {
    _isClockwise = isClockwise;
    SetVerticesDirty();
}

void Image::SetNativeSize() {
    if (!_sprite) return;
    Rectangle().SetSize(RectAxis::Horizontal, _sprite->rect.width);
    Rectangle().SetSize(RectAxis::Vertical, _sprite->rect.height);
    SetVerticesDirty();
}

Shared<Texture> Image::MainTexture() const { return _sprite ? Shared<Texture>(_sprite->texture) : nullptr; }

LayoutSize Image::Measure(RectAxis axis) const {
    if (!_sprite) return {};
    const Vector4& border = _sprite->border;
    // Sliced and tiled images ask only for the sum of their borders: 10 on the left and 12 on the
    // right prefer a width of 22.
    const bool stretches = _type == ImageType::Sliced || _type == ImageType::Tiled;
    return {.preferred =
                Along(stretches ? Vector2{border.x + border.z, border.y + border.w} : _sprite->rect.Size(), axis)};
}

void Image::FillMesh(WidgetMesh& mesh) {
    switch (_type) {
        case ImageType::Simple: return mesh.AddQuad(Rectangle().GetRect(), TexturePart(), GetColor());
        case ImageType::Sliced: return AddSlices(mesh);
        case ImageType::Tiled: return AddTiles(mesh);
        case ImageType::Filled: return AddFilled(mesh);
    }
}

void Image::AddSlices(WidgetMesh& mesh) const {
    const Rect place = Rectangle().GetRect(), uv = TexturePart();
    const Vector4 border = _sprite ? _sprite->border : Vector4{};
    const Vector2 pixels = _sprite ? _sprite->rect.Size() : Vector2::one;
    // Borders keep their size, unless the rectangle is too small for both.
    const Vector2 squeeze{std::min(1.0f, place.width / std::max(border.x + border.z, 1e-6f)),
                          std::min(1.0f, place.height / std::max(border.y + border.w, 1e-6f))};
    // With borders of 20 on both sides of a rectangle 20 wide, `squeeze.x` is 0.5: each border
    // gets 10, and the empty middle column is skipped below.
    const float xs[] = {place.x, place.x + border.x * squeeze.x, place.Max().x - border.z * squeeze.x, place.Max().x};
    const float ys[] = {place.y, place.y + border.y * squeeze.y, place.Max().y - border.w * squeeze.y, place.Max().y};
    // These aren't squeezed, so a shrunken border still shows the sprite's whole border.
    const float us[] = {0, border.x / pixels.x, 1 - border.z / pixels.x, 1};
    const float vs[] = {0, border.y / pixels.y, 1 - border.w / pixels.y, 1};
    for (int x = 0; x < 3; ++x) {
        for (int y = 0; y < 3; ++y) {
            if (xs[x + 1] <= xs[x] || ys[y + 1] <= ys[y]) continue;
            mesh.AddQuad(Rect::FromCorners({xs[x], ys[y]}, {xs[x + 1], ys[y + 1]}),
                         PartOf(uv, {us[x], vs[y]}, {us[x + 1], vs[y + 1]}), GetColor());
        }
    }
}

void Image::AddTiles(WidgetMesh& mesh) const {
    const Rect place = Rectangle().GetRect(), uv = TexturePart();
    const Vector2 tile = _sprite ? _sprite->rect.Size() : place.Size();
    // A step of zero would never end the loops, and a tiny one would flood the mesh.
    if (tile.x < 1 || tile.y < 1) return;
    for (float x = 0; x < place.width; x += tile.x) {
        for (float y = 0; y < place.height; y += tile.y) {
            // The last tile of a row or column is cut, not squeezed: a width of 100 with tiles of
            // 40 gives 40, 40 and 20, the last showing half the picture.
            const Vector2 size{std::min(tile.x, place.width - x), std::min(tile.y, place.height - y)};
            mesh.AddQuad({place.x + x, place.y + y, size.x, size.y},
                         PartOf(uv, Vector2::zero, {size.x / tile.x, size.y / tile.y}), GetColor());
        }
    }
}

void Image::AddFilled(WidgetMesh& mesh) const {
    if (_fillAmount <= 0) return;
    // Relies on the radial methods coming last in the enum. A full radial fill needs no sector and
    // ends up as the plain quad below.
    if (_method >= FillMethod::Radial90 && _fillAmount < 1) return AddSector(mesh);
    Vector2 low = Vector2::zero, high = Vector2::one;
    const bool isFromFarSide = _origin == 1;
    // An amount of 0.25 from the far side sets `low.x` to 0.75. Position and texture use the same
    // fractions, so the picture is uncovered rather than stretched.
    if (_method == FillMethod::Horizontal)
        (isFromFarSide ? low.x : high.x) = isFromFarSide ? 1 - _fillAmount : _fillAmount;
    if (_method == FillMethod::Vertical)
        (isFromFarSide ? low.y : high.y) = isFromFarSide ? 1 - _fillAmount : _fillAmount;
    mesh.AddQuad(PartOf(Rectangle().GetRect(), low, high), PartOf(TexturePart(), low, high), GetColor());
}

// Adds a triangle fan: the middle first, then points on the rectangle's edge by rising angle.
// Corners within the sweep become points too, or the fan would cut them off.
void Image::AddSector(WidgetMesh& mesh) const {
    // The fill sweeps around the centre, an edge's midpoint or a corner, starting at the origin.
    struct Dial {
        Vector2 middle;
        float start;  // degrees clockwise from up, for a clockwise fill
    };
    constexpr Dial wholes[] = {{{0.5f, 0.5f}, 180}, {{0.5f, 0.5f}, 90}, {{0.5f, 0.5f}, 0}, {{0.5f, 0.5f}, 270}};
    constexpr Dial halves[] = {{{0.5f, 0}, 270}, {{0, 0.5f}, 0}, {{0.5f, 1}, 90}, {{1, 0.5f}, 180}};
    constexpr Dial quarters[] = {{{0, 0}, 0}, {{0, 1}, 90}, {{1, 1}, 180}, {{1, 0}, 270}};
    const bool isWhole = _method == FillMethod::Radial360, isHalf = _method == FillMethod::Radial180;
    const Dial& clock = (isWhole ? wholes : isHalf ? halves : quarters)[_origin & 3];
    const float range = isWhole ? 360.0f : isHalf ? 180.0f : 90.0f;
    // The points run clockwise in either case, so an anticlockwise fill moves its start instead: a
    // quarter of the full circle from the bottom covers 450 to 540 degrees, which is from the
    // right to the bottom.
    const float start = _isClockwise ? clock.start : clock.start + range - _fillAmount * range;

    const Rect place = Rectangle().GetRect(), uv = TexturePart();
    const int first = static_cast<int>(mesh.vertices.size());
    const auto add = [&](Vector2 part) {
        mesh.vertices.push_back(
            {ToVector3(place.Min() + place.Size() * part), GetColor(), uv.Min() + uv.Size() * part});
    };
    add(clock.middle);
    const float span = _fillAmount * range;
    std::array<float, 6> turns{0, span};  // plus the corners that the sweep passes
    std::size_t count = 2;
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 0}, Vector2{1, 1}}) {
        const Vector2 way = corner - clock.middle;
        // Measured from the start and wrapped to a full turn, so it compares directly with the
        // span. The strict bounds below leave out corners that coincide with an end.
        const float turn = Repeat(Atan2(way.x, way.y) * radiansToDegrees - start, 360.0f);
        if (way != Vector2::zero && turn > 0 && turn < span) turns[count++] = turn;
    }
    // Sorts only the used part, as the spare zeros would move to the front.
    std::ranges::sort(std::span(turns).first(count));
    for (std::size_t i = 0; i < count; ++i) {
        const float angle = (start + turns[i]) * degreesToRadians;
        add(EdgeFrom(clock.middle, {Sin(angle), Cos(angle)}));
        // For turns of 0, 45 and 90 the triangles are (0, 1, 2) and (0, 2, 3), counted from
        // `first`.
        const int last = first + static_cast<int>(i);
        if (i > 0) mesh.corners.insert(mesh.corners.end(), {first, last, last + 1});
    }
}

void RawImage::SetTexture(Shared<Texture> texture) {
    _texture = std::move(texture);
    SetVerticesDirty();
}

void RawImage::SetUvRect(Rect uv) {
    _uvRect = uv;
    SetVerticesDirty();
}

void RawImage::FillMesh(WidgetMesh& mesh) { mesh.AddQuad(Rectangle().GetRect(), _uvRect, GetColor()); }

}  // namespace rail::engine
