/*
 * Draws widget meshes whose quads may be replaced by pictures or letters, called insets.
 * `PaintMesh` draws the plain triangles between the insets with the given brush and each inset in
 * its turn. For a letter, `PaintLetter` measures how large the quad appears in pixels, gets a
 * glyph picture of that size and lays it over the quad. `PaintBehindLetters` draws widened copies
 * of the letters for shadows and outlines, and has to run before the mesh itself is painted.
 */
#include "engine/paint/letters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace rail::engine {

namespace {

// A quad is two triangles of three corners each.
constexpr std::size_t quadCorners = 6;
constexpr float smallest = 0.5f;  // pixels; below this a letter can't be seen

// A letter's quad on the picture. Points are fractions of it: x along the baseline, y upwards.
class LetterQuad {
public:
    // Expects the quad's vertices in the order lower left, upper left, upper right, lower right.
    // It keeps a reference to the first one, so the vertices must outlive it.
    LetterQuad(const Stage& stage, std::span<const WidgetMesh::Vertex> quad, const Matrix4x4& toWorld)
        : _lowerLeft(quad[0]),
          _along(quad[3].position - quad[0].position),
          _upwards(quad[1].position - quad[0].position),
          _pixel(stage.PixelOf(quad[0].position, toWorld)),
          _pixelsAlong(stage.PixelOf(quad[3].position, toWorld) - _pixel),
          _pixelsUpwards(stage.PixelOf(quad[1].position, toWorld) - _pixel) {}

    // Pixels per unit of the text.
    float Scale() const {
        // If the text is stretched unevenly, the larger scale decides, so that the glyph picture
        // has enough pixels in both directions.
        return std::max(Length(_pixelsAlong) / Length(_along), Length(_pixelsUpwards) / Length(_upwards));
    }

    // The size without the slant of italics.
    Vector2 Size() const { return {Length(_along), std::abs(_upwards.y)}; }

    // The offset from a point to the nearest whole pixel, so that letters that stand upright are copied and not
    // blurred.
    Vector2 ToWholePixel(Vector2 point) const {
        constexpr float level = 0.01f;
        // Only a level baseline can be matched to the pixel grid. Turned letters, and those
        // without width on the picture, stay where they are.
        if (std::abs(_pixelsAlong.y) > level || std::abs(_pixelsAlong.x) < level) return {};
        const Vector2 place = _pixel + _pixelsAlong * point.x + _pixelsUpwards * point.y;
        const Vector2 rest{std::round(place.x) - place.x, std::round(place.y) - place.y};
        // The baseline is level, so the upward part alone makes up the vertical rest, and the
        // slant it brings is then taken off the horizontal one. For a quad of 10 by 20 pixels
        // without slant, a rest of (-0.3, 0.4) gives the offset (-0.03, 0.02).
        const float up = rest.y / _pixelsUpwards.y;
        return {(rest.x - up * _pixelsUpwards.x) / _pixelsAlong.x, up};
    }

    WidgetMesh::Vertex At(Vector2 point, Vector2 uv, const Color& color) const {
        return {.position = _lowerLeft.position + _along * point.x + _upwards * point.y, .color = color, .uv = uv};
    }

private:
    const WidgetMesh::Vertex& _lowerLeft;
    Vector3 _along, _upwards;
    Vector2 _pixel, _pixelsAlong, _pixelsUpwards;
};

void PaintLetter(Stage& stage, std::span<const WidgetMesh::Vertex> vertices, const Letter& letter,
                 const Matrix4x4& toWorld, Brush brush) {
    const LetterQuad quad(stage, vertices, toWorld);
    const float scale = quad.Scale(), size = letter.size * scale;
    // Written as a negation to reject NaN as well, which a quad without width produces as 0 / 0.
    if (!(size > smallest) || letter.color.a <= 0) return;
    const GlyphPicture& picture = letter.face->Picture(letter.code, size, letter.widening);
    if (!picture.texture) return;

    // The quad is the glyph's box. The picture is a little larger.
    const Vector2 boxStart = letter.face->Glyph(letter.code).box.Min() * size, boxSize = quad.Size() * scale;
    // Turns the picture's edges into fractions of the quad. If the picture exceeds a box of 10 by
    // 20 pixels by one pixel on each side, it reaches from (-0.1, -0.05) to (1.1, 1.05).
    Vector2 low = picture.place.Min() - boxStart, high = picture.place.Max() - boxStart;
    low = {low.x / boxSize.x, low.y / boxSize.y};
    high = {high.x / boxSize.x, high.y / boxSize.y};
    // Both corners move by the offset of the lower left one, so the size stays the same.
    const Vector2 shift = quad.ToWholePixel(low);
    low += shift;
    high += shift;
    const std::array corners{quad.At(low, {0, 0}, letter.color), quad.At({low.x, high.y}, {0, 1}, letter.color),
                             quad.At(high, {1, 1}, letter.color), quad.At({high.x, low.y}, {1, 0}, letter.color)};
    brush.texture = picture.texture.Get();
    stage.Draw(corners, std::array{0, 1, 2, 2, 3, 0}, toWorld, brush);
}

// Only the mesh's letters, wider on all sides and moved. Lengths are fractions of the letters' sizes.
WidgetMesh LettersBehind(const WidgetMesh& mesh, const Color& color, float border, Vector2 offset) {
    WidgetMesh behind;
    for (const WidgetMesh::Inset& inset : mesh.insets) {
        const auto* shown = std::get_if<Letter>(&inset.shown);
        if (shown == nullptr) continue;
        Letter letter = *shown;
        // The letter's own opacity still counts, so its border fades together with the text.
        letter.color = color * Color(1, 1, 1, letter.color.a);
        // The border is added on both sides, hence twice, and the letter moves left by one border
        // to stay centred. A border of 0.05 at size 40 widens it by 4 units and moves it by 2.
        letter.widening += 2 * border;
        const Vector3 way{(offset.x - border) * letter.size, offset.y * letter.size, 0};
        const auto first = static_cast<std::size_t>(mesh.corners[inset.firstCorner]);
        behind.AddInset({}, {}, letter.color, letter);
        // The new quad takes over the original positions, so turned or slanted letters keep their
        // shape.
        for (std::size_t i = 0; i < 4; ++i) {
            (behind.vertices.end() - 4)[static_cast<std::ptrdiff_t>(i)].position =
                mesh.vertices[first + i].position + way;
        }
    }
    return behind;
}

}  // namespace

void PaintBehindLetters(Stage& stage, const WidgetMesh& mesh, const Matrix4x4& toWorld, const Material& material) {
    constexpr float reach = 0.1f;  // what 1 means in the material, as a fraction of the font size
    const auto length = [&](const char* property) { return material.GetFloat(property) * reach; };
    const float outline = length("_OutlineWidth");
    // The underlay is painted first, so the outline lies on top of it.
    if (material.IsKeywordEnabled("UNDERLAY_ON")) {
        const Vector2 offset{length("_UnderlayOffsetX"), length("_UnderlayOffsetY")};
        // A negative dilation can use up the outline but not thin the letters: an outline of 0.02
        // and a dilation of -0.05 give 0.
        const float border = std::max(outline + length("_UnderlayDilate"), 0.0f);
        PaintMesh(stage, LettersBehind(mesh, material.GetColor("_UnderlayColor"), border, offset), toWorld, {});
    }
    if (outline > 0) {
        PaintMesh(stage, LettersBehind(mesh, material.GetColor("_OutlineColor"), outline, {}), toWorld, {});
    }
}

void PaintMesh(Stage& stage, const WidgetMesh& mesh, const Matrix4x4& toWorld, const Brush& brush) {
    const std::span<const int> corners = mesh.corners;
    std::size_t done = 0;
    for (const WidgetMesh::Inset& inset : mesh.insets) {
        // Relies on insets sorted by their first corner and not overlapping, or the length would
        // fall below zero. With insets at 6 and 18, this draws corners 0 to 5 and then 12 to 17.
        stage.Draw(mesh.vertices, corners.subspan(done, inset.firstCorner - done), toWorld, brush);
        done = inset.firstCorner + quadCorners;
        if (const auto* letter = std::get_if<Letter>(&inset.shown)) {
            // The first corner of an inset names its lower left vertex, and the other three follow
            // directly in the vertex list.
            const auto first = static_cast<std::size_t>(corners[inset.firstCorner]);
            PaintLetter(stage, std::span(mesh.vertices).subspan(first, 4), *letter, toWorld, brush);
        } else {
            Brush own = brush;
            own.texture = std::get<Shared<Texture2D>>(inset.shown).Get();
            stage.Draw(mesh.vertices, corners.subspan(inset.firstCorner, quadCorners), toWorld, own);
        }
    }
    // What follows the last inset, or the entire mesh if there are none.
    stage.Draw(mesh.vertices, corners.subspan(done), toWorld, brush);
}

}  // namespace rail::engine
