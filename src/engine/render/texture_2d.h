#pragma once

#include <span>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/render/texture.h"

namespace rail::engine {

enum class MipMaps : bool { No, Yes };

struct PixelBytes {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
};

// A texture with readable and writable pixels, stored row by row from the bottom.
class Texture2D final : public Texture {
public:
    Texture2D(int width, int height, TextureFormat format = TextureFormat::ARGB32, MipMaps mipMaps = MipMaps::Yes);

    static const Shared<Texture2D>& White();  // a small fallback for materials without a texture

    Color GetPixel(int x, int y) const;  // out-of-range coordinates follow `wrapMode`
    Color GetPixelBilinear(float u, float v) const;
    void SetPixel(int x, int y, const Color& color);
    std::vector<Color> GetPixels() const;
    void SetPixels(std::span<const Color> pixels);  // throws ArgumentException unless there are width × height
    void Apply() { ++_version; }                    // publishes pixel changes
    // The pixels as RGBA bytes, for image files.
    std::vector<std::uint8_t> GetBytes() const;
    void SetBytes(std::span<const std::uint8_t> bytes);

    // Direct access, row by row from the bottom. Empty for formats with more than 8 bits per channel.
    std::span<const PixelBytes> Pixels8() const { return _bytes; }
    std::span<PixelBytes> Pixels8() { return _bytes; }

    bool HasMipMaps() const { return _mipMaps == MipMaps::Yes; }
    int Version() const { return _version; }

private:
    static PixelBytes ToBytes(const Color& color);
    std::size_t PlaceOf(int x, int y) const;
    Color Read(std::size_t place) const;
    void Write(std::size_t place, const Color& color);

    const MipMaps _mipMaps;
    int _version = 0;
    std::vector<PixelBytes> _bytes;   // only one of these two is in use
    std::vector<Color> _floats;  // for formats with more than 8 bits per channel
};

}  // namespace rail::engine
