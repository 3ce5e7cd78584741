#include "engine/paint/raster.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/render/texture_2d.h"

namespace rail::engine {

namespace {

PixelBytes ToBytes(const Color& color) {
    const auto byte = [](float channel) { return static_cast<std::uint8_t>(Clamp(channel, 0.0f, 1.0f) * 255 + 0.5f); };
    return {.r = byte(color.r), .g = byte(color.g), .b = byte(color.b), .a = byte(color.a)};
}

// The pixel whose centre is the first at or after `edge`. Triangles that share an edge share no pixel.
int FirstAfter(float edge, int low, int high) {
    return static_cast<int>(Clamp(std::ceil(edge - 0.5f), static_cast<float>(low), static_cast<float>(high)));
}

void Blend(PixelBytes& pixel, const Color& color, const Brush& brush) {
    const float alpha = brush.blends ? Clamp(color.a, 0.0f, 1.0f) : 1;
    const auto mix = [&](std::uint8_t& channel, float value) {
        const float before = channel / 255.0f;
        const float after = brush.adds ? before + value * alpha : before + (value - before) * alpha;
        channel = static_cast<std::uint8_t>(Clamp(after, 0.0f, 1.0f) * 255 + 0.5f);
    };
    mix(pixel.r, color.r);
    mix(pixel.g, color.g);
    mix(pixel.b, color.b);
    mix(pixel.a, 1);
}

}  // namespace

Raster::Raster(Texture2D& picture)
    : clip{.inside = {0, 0, static_cast<float>(picture.Width()), static_cast<float>(picture.Height())}, .holes = {}},
      _picture(picture),
      _depths(picture.Pixels8().size(), 1) {}

void Raster::Clear(const Rect& area, const Color& color) {
    const PixelBytes bytes = ToBytes(color);
    for (auto y = static_cast<int>(area.y); y < static_cast<int>(area.Max().y); ++y) {
        const auto row = _picture.Pixels8().begin() + y * _picture.Width();
        std::fill(row + static_cast<int>(area.x), row + static_cast<int>(area.Max().x), bytes);
    }
}

void Raster::ClearDepths(const Rect& area) {
    for (auto y = static_cast<int>(area.y); y < static_cast<int>(area.Max().y); ++y) {
        const auto row = _depths.begin() + y * _picture.Width();
        std::fill(row + static_cast<int>(area.x), row + static_cast<int>(area.Max().x), 1.0f);
    }
}

void Raster::Fill(const std::array<Corner, 3>& triangle, const Brush& brush) {
    const auto& [a, b, c] = triangle;
    const float size = Cross(b.place - a.place, c.place - a.place).z;
    if (!std::isfinite(size) || size == 0) return;
    const int left = static_cast<int>(clip.inside.x), right = static_cast<int>(clip.inside.Max().x);
    const int bottom = FirstAfter(std::min({a.place.y, b.place.y, c.place.y}), static_cast<int>(clip.inside.y),
                                  static_cast<int>(clip.inside.Max().y));
    const int top = FirstAfter(std::max({a.place.y, b.place.y, c.place.y}), static_cast<int>(clip.inside.y),
                               static_cast<int>(clip.inside.Max().y));
    for (int y = bottom; y < top; ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        float edges[2];
        int found = 0;
        for (std::size_t i = 0; i < 3 && found < 2; ++i) {
            const Vector3* low = &triangle[i].place;
            const Vector3* high = &triangle[(i + 1) % 3].place;
            if (low->y > high->y) std::swap(low, high);
            if (low->y > middle || high->y <= middle) continue;
            edges[found++] = low->x + (middle - low->y) * (high->x - low->x) / (high->y - low->y);
        }
        if (found < 2) continue;
        const int first = FirstAfter(std::min(edges[0], edges[1]), left, right);
        const int end = FirstAfter(std::max(edges[0], edges[1]), left, right);
        for (int x = first; x < end; ++x) {
            const Vector3 pixel{static_cast<float>(x) + 0.5f, middle, 0};
            if (std::ranges::any_of(clip.holes, [&](const Rect& hole) { return hole.Contains(ToVector2(pixel)); })) {
                continue;
            }
            // How near the pixel is to each corner. The three add up to 1.
            const float toA = Cross(b.place - pixel, c.place - pixel).z / size;
            const float toB = Cross(c.place - pixel, a.place - pixel).z / size;
            const float toC = 1 - toA - toB;
            const auto place = static_cast<std::size_t>(y * _picture.Width() + x);
            if (brush.depth != DepthUse::None) {
                const float depth = toA * a.place.z + toB * b.place.z + toC * c.place.z;
                if (depth > _depths[place]) continue;
                if (brush.depth == DepthUse::TestAndWrite) _depths[place] = depth;
            }
            const float wa = toA * a.nearness, wb = toB * b.nearness, wc = toC * c.nearness, sum = wa + wb + wc;
            Color color = (a.color * wa + b.color * wb + c.color * wc) * (1 / sum);
            if (brush.texture != nullptr) {
                const Vector2 uv = (a.uv * wa + b.uv * wb + c.uv * wc) / sum;
                color = color * brush.texture->GetPixelBilinear(uv.x, uv.y);
            }
            Blend(_picture.Pixels8()[place], color, brush);
        }
    }
}

}  // namespace rail::engine
