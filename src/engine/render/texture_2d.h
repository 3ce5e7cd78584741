#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/render/texture.h"

namespace rail::engine {

struct PixelBytes {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    friend bool operator==(const PixelBytes&, const PixelBytes&) = default;
};

// One mip level of a texture. The colours are premultiplied by their alpha.
struct TextureLevel {
    int width = 0, height = 0;
    bool isOpaque = true;
    std::span<const PixelBytes> pixels;
    std::vector<PixelBytes> own;  // unless the texture's pixels can be drawn as they are
};

// A texture with readable and writable pixels, stored row by row from the bottom.
class Texture2D final : public Texture {
public:
    Texture2D(int width, int height, TextureFormat format = TextureFormat::ARGB32);
    Texture2D(const Texture2D&) = delete;

    static const Shared<Texture2D>& White();  // a small fallback for materials without a texture

    Color GetPixel(int x, int y) const;  // out-of-range coordinates follow `wrapMode`
    Color GetPixelBilinear(float u, float v) const;
    Shared<Texture2D> Scaled(int width, int height) const;  // a copy in another size
    void SetPixel(int x, int y, const Color& color);
    std::vector<Color> GetPixels() const;
    void SetPixels(std::span<const Color> pixels);  // throws ArgumentException unless there are width × height
    // Publishes pixel changes.
    void Apply() {
        ++_version;
        _levels.clear();
    }
    // The pixels as RGBA bytes, for image files.
    std::vector<std::uint8_t> GetBytes() const;
    void SetBytes(std::span<const std::uint8_t> bytes);

    // Direct access, row by row from the bottom. Empty for formats with more than 8 bits per channel.
    std::span<const PixelBytes> Pixels8() const {
        return {reinterpret_cast<const PixelBytes*>(_bytes.data()), _bytes.size() / sizeof(PixelBytes)};
    }
    std::span<PixelBytes> Pixels8() {
        _levels.clear();
        return {reinterpret_cast<PixelBytes*>(_bytes.data()), _bytes.size() / sizeof(PixelBytes)};
    }
    // The texture at 1 / 2^level of its size, but at least one pixel. Computed on first use after a change.
    const TextureLevel& Level(int level) const;

    int Version() const { return _version; }

private:
    static PixelBytes ToBytes(const Color& color);
    TextureLevel FullLevel() const;
    std::size_t PlaceOf(int x, int y) const;
    Color Read(std::size_t place) const;
    void Write(std::size_t place, const Color& color);

    int _version = 0;
    std::vector<std::uint8_t> _bytes;  // only one of these two is in use
    std::vector<Color> _floats;        // for formats with more than 8 bits per channel
    mutable std::deque<TextureLevel> _levels;
};

}  // namespace rail::engine
