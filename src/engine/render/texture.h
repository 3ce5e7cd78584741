#pragma once

#include <cstdint>

#include "engine/assets/asset.h"
#include "engine/math/scalar.h"

namespace rail::engine {

enum class FilterMode : std::uint8_t { Point, Bilinear, Trilinear };
enum class WrapMode : std::uint8_t { Repeat, Clamp, Mirror, MirrorOnce };
enum class ColorSpace : std::uint8_t { Default, Linear, Gamma };

enum class TextureFormat : std::uint8_t {
    Default,
    DefaultHDR,
    ARGB32,
    RGB24,
    RG16,
    R8,
    ARGB2101010,
    RGB111110Float,
    ARGBHalf,
    RGBAHalf,
    RFloat,
    ARGBFloat,
    Depth,
};

// Maps a pixel column or row that may lie outside the texture to the one shown there.
constexpr int WrappedPlace(int place, int size, WrapMode mode) {
    switch (mode) {
        case WrapMode::Clamp: return Clamp(place, 0, size - 1);
        case WrapMode::Repeat: return (place % size + size) % size;
        case WrapMode::MirrorOnce: return Clamp(place < 0 ? -1 - place : place, 0, size - 1);
        case WrapMode::Mirror: break;
    }
    const int there = (place % (2 * size) + 2 * size) % (2 * size);
    return there < size ? there : 2 * size - 1 - there;
}

// The base of loaded and rendered textures.
class Texture : public Asset {
public:
    int Width() const { return _width; }
    int Height() const { return _height; }
    TextureFormat Format() const { return _format; }

    FilterMode filterMode = FilterMode::Bilinear;
    WrapMode wrapMode = WrapMode::Repeat;
    int anisotropy = 1;
    int hideFlags = 0;

    void ResetUse();  // resets the name and the four fields above

protected:
    Texture(int width, int height, TextureFormat format);

private:
    int _width;
    int _height;
    TextureFormat _format;
};

}  // namespace rail::engine
