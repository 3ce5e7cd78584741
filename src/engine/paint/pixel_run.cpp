/*
 * Carries runs of neighbouring pixels from a texture to the picture. Sample writes a run, Tint,
 * Brighten and HideBehind change it in place, and Cover or AddLight mixes it into the picture.
 * Many steps widen two pixels at once to 16 bits per channel and narrow them again; an odd last
 * pixel goes alone. Runs are multiplied by their alpha but the picture isn't, so pixels of the
 * picture that aren't opaque take the slower way through Composite.
 */
#include "engine/paint/pixel_run.h"

#include <algorithm>
#include <cstring>

namespace rail::engine {

namespace {

// The compiler turns these into the processor's vector instructions.
using Bytes8 [[gnu::vector_size(8)]] = std::uint8_t;
using Bytes16 [[gnu::vector_size(16)]] = std::uint8_t;
using Words8 [[gnu::vector_size(16)]] = std::uint16_t;  // two pixels with 16 bits per channel
using Integers4 [[gnu::vector_size(16)]] = std::int32_t;
using Pairs2 [[gnu::vector_size(16)]] = std::uint64_t;
using Floats4 [[gnu::vector_size(16)]] = float;

constexpr std::int32_t onePixel = 1 << 16;

// Puts a zero byte after each byte, which makes it a 16-bit number where the low byte comes first.
// That leaves room for a product of two bytes, at most 65025.
Words8 Widen(std::uint64_t pair) {
    const auto bytes = reinterpret_cast<Bytes16>(Pairs2{pair, 0});
    return reinterpret_cast<Words8>(
        __builtin_shufflevector(bytes, Bytes16{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

Words8 Load2(const PixelBytes* pixels) {
    std::uint64_t pair;
    std::memcpy(&pair, pixels, sizeof pair);
    return Widen(pair);
}

// Stores the first of two pixels, or both.
void Store(PixelBytes* pixels, Words8 wide, std::size_t count) {
    // Keeps the low byte of each channel, so values must have been brought to 255 or less.
    const Bytes8 bytes = __builtin_convertvector(wide, Bytes8);
    std::memcpy(static_cast<void*>(pixels), &bytes, count * sizeof *pixels);
}

// Divides products of two bytes by 255, rounded.
Words8 Divide255(Words8 products) {
    // For 100 * 128 = 12800, near is 12928, its high byte is 50, and 12978 >> 8 gives 50. Even 255
    // * 255 stays within 16 bits.
    const Words8 near = products + 128;
    return (near + (near >> 8)) >> 8;
}

Words8 AlphaOf(Words8 pixels) { return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7); }

// Mixes four neighbours: each pair is a left and a right pixel, and the parts are 0 to 255.
PixelBytes Mix(Words8 lower, Words8 upper, std::uint32_t right, std::uint32_t up) {
    const auto r = static_cast<std::uint16_t>(right), l = static_cast<std::uint16_t>(256 - right);
    const auto u = static_cast<std::uint16_t>(up), d = static_cast<std::uint16_t>(256 - up);
    const Words8 column = (lower * d + upper * u + 128) >> 8;
    const Words8 parts = column * Words8{l, l, l, l, r, r, r, r};
    // Swapping the two pixels adds the right one to the left: 100 and 200 with a right part of 64
    // give (19200 + 12800 + 128) >> 8 = 125.
    const Words8 sum = parts + __builtin_shufflevector(parts, parts, 4, 5, 6, 7, 0, 1, 2, 3);
    PixelBytes mixed;
    Store(&mixed, (sum + 128) >> 8, 1);
    return mixed;
}

Words8 Join(const PixelBytes& left, const PixelBytes& right) {
    const PixelBytes both[2] = {left, right};
    return Load2(both);
}

// The upper 8 bits of the fraction. It also holds below 0: a quarter before the first pixel is
// -16384 and gives 192, three quarters of the way from pixel -1.
std::uint32_t PartOf(std::int32_t place) { return static_cast<std::uint32_t>(place) >> 8 & 255; }

// Whether all places of the path, and the neighbours after them, are inside.
bool IsInside(std::int32_t first, std::int32_t last, int size) {
    // The path is straight, so its ends suffice. The last pixel is left out since it has no
    // neighbour after it: a width of 4 allows places below 3.
    return std::min(first, last) >= 0 && std::max(first, last) < (size - 1) * onePixel;
}

void SampleNearest(const TextureLevel& texture, WrapMode wrap, TexturePath path, PixelRun run) {
    for (PixelBytes& pixel : run) {
        // Whole numbers are the middles of pixels, so half a pixel more makes the shift round to
        // the nearest.
        const int x = WrappedPlace((path.u + onePixel / 2) >> 16, texture.width, wrap);
        const int y = WrappedPlace((path.v + onePixel / 2) >> 16, texture.height, wrap);
        pixel = texture.pixels[static_cast<std::size_t>(y * texture.width + x)];
        path.u += path.stepU;
        path.v += path.stepV;
    }
}

void SampleInside(const TextureLevel& texture, TexturePath path, PixelRun run) {
    const PixelBytes* const pixels = texture.pixels.data();
    for (PixelBytes& pixel : run) {
        const PixelBytes* lower = pixels + (path.v >> 16) * texture.width + (path.u >> 16);
        pixel = Mix(Load2(lower), Load2(lower + texture.width), PartOf(path.u), PartOf(path.v));
        path.u += path.stepU;
        path.v += path.stepV;
    }
}

template <class Wrapped>
void SampleAcrossEdges(const TextureLevel& texture, TexturePath path, PixelRun run, const Wrapped& wrapped) {
    for (PixelBytes& pixel : run) {
        const int x = path.u >> 16, y = path.v >> 16;
        const int left = wrapped(x, texture.width), right = wrapped(x + 1, texture.width);
        const PixelBytes* lower = texture.pixels.data() + wrapped(y, texture.height) * texture.width;
        const PixelBytes* upper = texture.pixels.data() + wrapped(y + 1, texture.height) * texture.width;
        pixel = Mix(Join(lower[left], lower[right]), Join(upper[left], upper[right]), PartOf(path.u), PartOf(path.v));
        path.u += path.stepU;
        path.v += path.stepV;
    }
}

// Draws onto a pixel of the picture that may be translucent. The picture's colours aren't multiplied by their alpha.
void Composite(const PixelBytes& from, PixelBytes& to, bool isLight) {
    const int behind = isLight ? 255 : 255 - from.a;
    // Added light doesn't use its own alpha, so its brightest channel stands for how much it
    // covers.
    const int light = isLight ? std::max({from.r, from.g, from.b}) : from.a;
    const int alpha = std::min(light * 255 + to.a * behind, 255 * 255);
    if (alpha == 0) return;
    const auto mix = [&](std::uint8_t& channel, int added) {
        // Dividing by the new alpha undoes the multiplication: 128 with alpha 128 on an empty
        // pixel gives 255 with alpha 128. to.a has to change last, since the sums for the colours
        // read the old one.
        const int sum = added * 255 * 255 + channel * to.a * behind;
        channel = static_cast<std::uint8_t>(std::min((sum + alpha / 2) / alpha, 255));
    };
    mix(to.r, from.r);
    mix(to.g, from.g);
    mix(to.b, from.b);
    to.a = static_cast<std::uint8_t>((alpha + 127) / 255);
}

template <class Two>
void DrawRun(PixelRun run, PixelBytes* picture, bool isLight, const Two& drawTwo) {
    std::size_t i = 0;
    for (; i + 1 < run.size(); i += 2) {
        // True only if both are 255, and then both stay opaque, so drawTwo needs no division by
        // alpha.
        if ((picture[i].a & picture[i + 1].a) == 255) {
            Store(picture + i, drawTwo(Load2(&run[i]), Load2(picture + i)), 2);
        } else {
            Composite(run[i], picture[i], isLight);
            Composite(run[i + 1], picture[i + 1], isLight);
        }
    }
    if (i < run.size()) Composite(run[i], picture[i], isLight);
}

}  // namespace

void Sample(const TextureLevel& texture, FilterMode filter, WrapMode wrap, TexturePath path, PixelRun run) {
    const auto steps = static_cast<std::int32_t>(run.size()) - 1;
    if (filter == FilterMode::Point) {
        SampleNearest(texture, wrap, path, run);
    } else if (IsInside(path.u, path.u + path.stepU * steps, texture.width) &&
               IsInside(path.v, path.v + path.stepV * steps, texture.height)) {
        SampleInside(texture, path, run);
    } else if (wrap == WrapMode::Clamp) {
        SampleAcrossEdges(texture, path, run, [](int place, int size) { return Clamp(place, 0, size - 1); });
    } else {
        SampleAcrossEdges(texture, path, run, [=](int place, int size) { return WrappedPlace(place, size, wrap); });
    }
}

void Tint(const ColorPath& colors, PixelRun run) {
    const auto& [a, b, c, d] = colors.start;
    const auto& [da, db, dc, dd] = colors.step;
    const Words8 step{da, db, dc, dd, da, db, dc, dd};
    // The second pixel is one step ahead, then both move on by two. A step of -256 is stored as
    // 65280, and adding it wraps around to the same result.
    Words8 color = Words8{a, b, c, d, a, b, c, d} + step * Words8{0, 0, 0, 0, 1, 1, 1, 1};
    std::size_t i = 0;
    for (; i + 1 < run.size(); i += 2, color += step * 2) {
        Store(&run[i], Divide255(Load2(&run[i]) * (color >> 8)), 2);
    }
    if (i < run.size()) Store(&run[i], Divide255(Join(run[i], run[i]) * (color >> 8)), 1);
}

void Brighten(PixelBytes flash, PixelRun run) {
    flash.a = 0;
    const Words8 parts = Join(flash, flash);
    // A full channel equals its alpha here, not 255: 100 with alpha 200 and a flash of 128 rises
    // by half the gap, to 150. The flash's alpha is 0 so that alpha stays.
    const auto brightened = [&](Words8 pixels) { return pixels + Divide255((AlphaOf(pixels) - pixels) * parts); };
    std::size_t i = 0;
    for (; i + 1 < run.size(); i += 2) Store(&run[i], brightened(Load2(&run[i])), 2);
    if (i < run.size()) Store(&run[i], brightened(Join(run[i], run[i])), 1);
}

void HideBehind(DepthPath own, float* depths, bool writes, PixelRun run) {
    std::size_t i = 0;
    for (; i + 4 <= run.size(); i += 4, own.start += 4 * own.step) {
        Floats4 known;
        Integers4 pixels;
        std::memcpy(&known, depths + i, sizeof known);
        std::memcpy(&pixels, &run[i], sizeof pixels);
        const Floats4 here = own.start + own.step * Floats4{0, 1, 2, 3};
        // Comparing gives all ones or all zeros per pixel, which works as a mask. Equal depths
        // aren't hidden, so of two shapes at the same depth the later one shows.
        const Integers4 isHidden = here > known;
        pixels &= ~isHidden;
        std::memcpy(static_cast<void*>(&run[i]), &pixels, sizeof pixels);
        if (!writes) continue;
        known = isHidden ? known : here;
        std::memcpy(depths + i, &known, sizeof known);
    }
    for (; i < run.size(); ++i, own.start += own.step) {
        if (own.start > depths[i]) {
            run[i] = {.r = 0, .g = 0, .b = 0, .a = 0};
        } else if (writes) {
            depths[i] = own.start;
        }
    }
}

void Cover(PixelRun run, PixelBytes* picture) {
    DrawRun(run, picture, false, [](Words8 from, Words8 to) { return from + Divide255(to * (255 - AlphaOf(from))); });
}

void AddLight(PixelRun run, PixelBytes* picture) {
    DrawRun(run, picture, true, [](Words8 from, Words8 to) {
        const Words8 sum = from + to;
        // Without the limit, 200 + 100 would be stored as 44.
        return sum > 255 ? Words8{} + 255 : sum;
    });
}

}  // namespace rail::engine
