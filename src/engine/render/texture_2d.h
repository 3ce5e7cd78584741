#pragma once

#include <span>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/render/texture.h"

namespace rail::engine {

enum class MipMaps : bool { No, Yes };

// A picture whose pixels the game can read and change. They lie row by row, the lowest row first.
class Texture2D final : public Texture {
public:
    Texture2D(int width, int height, TextureFormat format = TextureFormat::ARGB32, MipMaps mipMaps = MipMaps::Yes);

    static const Shared<Texture2D>& White();  // a small one for materials that have none

    Color GetPixel(int x, int y) const;  // what lies outside reads as `wrapMode` says
    Color GetPixelBilinear(float u, float v) const;
    void SetPixel(int x, int y, const Color& color);
    std::vector<Color> GetPixels() const;
    void SetPixels(std::span<const Color> pixels);  // throws Argument when the count isn't width × height
    void Apply() { ++_version; }                    // shows what was changed
    // The same as red, green, blue and alpha of each pixel, for picture files.
    std::vector<std::uint8_t> GetBytes() const;
    void SetBytes(std::span<const std::uint8_t> bytes);

    bool HasMipMaps() const { return _mipMaps == MipMaps::Yes; }
    int Version() const { return _version; }

private:
    struct Bytes {
        std::uint8_t r = 255, g = 255, b = 255, a = 255;
    };

    static Bytes ToBytes(const Color& color);
    std::size_t PlaceOf(int x, int y) const;
    Color Read(std::size_t place) const;
    void Write(std::size_t place, const Color& color);

    const MipMaps _mipMaps;
    int _version = 0;
    std::vector<Bytes> _bytes;   // one of the two holds the pixels,
    std::vector<Color> _floats;  // this one for formats that keep more than 256 steps
};

}  // namespace rail::engine
