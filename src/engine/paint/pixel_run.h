#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "engine/render/texture_2d.h"

namespace rail::engine {

// Neighbouring pixels of one row on their way into the picture. Their colours are multiplied by their alpha.
using PixelRun = std::span<PixelBytes>;

// A line through a texture's level, in 1 / 65536 of its pixels. The middle of the first pixel is 0.
struct TexturePath {
    std::int32_t u = 0, v = 0;
    std::int32_t stepU = 0, stepV = 0;
};

// A colour that changes evenly from pixel to pixel, in 1 / 256 of a byte and multiplied by its alpha.
struct ColorPath {
    std::array<std::uint16_t, 4> start, step;  // steps wrap, so they may be negative
};

// The first pixel's depth, and how much it grows to the next.
struct DepthPath {
    float start = 0, step = 0;
};

void Sample(const TextureLevel& texture, FilterMode filter, WrapMode wrap, TexturePath path, PixelRun run);
void Tint(const ColorPath& colors, PixelRun run);
void Brighten(PixelBytes flash, PixelRun run);  // 0 leaves a channel as it is, 255 makes it full
void HideBehind(DepthPath own, float* depths, bool writes, PixelRun run);  // removes pixels that lie behind others
void Cover(PixelRun run, PixelBytes* picture);                             // draws the run over the picture
void AddLight(PixelRun run, PixelBytes* picture);                          // adds the run to the picture

}  // namespace rail::engine
