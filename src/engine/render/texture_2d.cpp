#include "engine/render/texture_2d.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "engine/render/graphics.h"

namespace rail::engine {

namespace {

bool KeepsFloats(TextureFormat format) {
    return format == TextureFormat::DefaultHDR || format >= TextureFormat::ARGB2101010;
}

std::uint8_t ToByte(float channel) { return static_cast<std::uint8_t>(std::lround(Clamp(channel, 0.0f, 1.0f) * 255)); }

int Wrapped(int place, int size, WrapMode mode) {
    switch (mode) {
        case WrapMode::Clamp: return Clamp(place, 0, size - 1);
        case WrapMode::Repeat: return (place % size + size) % size;
        case WrapMode::MirrorOnce: return Clamp(place < 0 ? -1 - place : place, 0, size - 1);
        case WrapMode::Mirror: break;
    }
    const int there = (place % (2 * size) + 2 * size) % (2 * size);
    return there < size ? there : 2 * size - 1 - there;
}

}  // namespace

Texture::Texture(int width, int height, TextureFormat format) : _width(width), _height(height), _format(format) {
    constexpr int largest = 16384;
    if (width < 1 || height < 1 || width > largest || height > largest) {
        throw ArgumentException("a texture can't be " + std::to_string(width) + " x " + std::to_string(height) +
                                " pixels");
    }
}

void Texture::ResetUse() {
    name = nullptr;
    filterMode = FilterMode::Bilinear;
    wrapMode = WrapMode::Repeat;
    anisotropy = 1;
    hideFlags = 0;
}

Texture2D::Texture2D(int width, int height, TextureFormat format, MipMaps mipMaps)
    : Texture(width, height, format), _mipMaps(mipMaps) {
    const auto count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    if (KeepsFloats(format)) {
        _floats.assign(count, Color::white);
    } else {
        _bytes.resize(count);
    }
}

const Shared<Texture2D>& Texture2D::White() { return Graphics::Get().WhiteTexture(); }

std::size_t Texture2D::PlaceOf(int x, int y) const {
    return static_cast<std::size_t>(Wrapped(y, Height(), wrapMode)) * static_cast<std::size_t>(Width()) +
           static_cast<std::size_t>(Wrapped(x, Width(), wrapMode));
}

Color Texture2D::Read(std::size_t place) const {
    if (_bytes.empty()) return _floats[place];
    const PixelBytes& pixel = _bytes[place];
    return {pixel.r / 255.0f, pixel.g / 255.0f, pixel.b / 255.0f, pixel.a / 255.0f};
}

PixelBytes Texture2D::ToBytes(const Color& color) {
    return {.r = ToByte(color.r), .g = ToByte(color.g), .b = ToByte(color.b), .a = ToByte(color.a)};
}

void Texture2D::Write(std::size_t place, const Color& color) {
    if (_bytes.empty()) {
        _floats[place] = color;
    } else {
        _bytes[place] = ToBytes(color);
    }
}

Color Texture2D::GetPixel(int x, int y) const { return Read(PlaceOf(x, y)); }

void Texture2D::SetPixel(int x, int y, const Color& color) { Write(PlaceOf(x, y), color); }

Color Texture2D::GetPixelBilinear(float u, float v) const {
    const float x = u * static_cast<float>(Width()) - 0.5f;
    const float y = v * static_cast<float>(Height()) - 0.5f;
    const float left = std::floor(x), bottom = std::floor(y);
    const auto column = static_cast<int>(left), row = static_cast<int>(bottom);
    const Color lower = Lerp(GetPixel(column, row), GetPixel(column + 1, row), x - left);
    const Color upper = Lerp(GetPixel(column, row + 1), GetPixel(column + 1, row + 1), x - left);
    return Lerp(lower, upper, y - bottom);
}

std::vector<Color> Texture2D::GetPixels() const {
    if (_bytes.empty()) return _floats;
    std::vector<Color> pixels(_bytes.size());
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = Read(i);
    return pixels;
}

void Texture2D::SetPixels(std::span<const Color> pixels) {
    const std::size_t count = std::max(_bytes.size(), _floats.size());
    if (pixels.size() != count) {
        throw ArgumentException(std::to_string(pixels.size()) + " pixels for a texture of " + std::to_string(count));
    }
    for (std::size_t i = 0; i < count; ++i) Write(i, pixels[i]);
}

std::vector<std::uint8_t> Texture2D::GetBytes() const {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(4 * std::max(_bytes.size(), _floats.size()));
    const auto add = [&](const PixelBytes& pixel) { bytes.insert(bytes.end(), {pixel.r, pixel.g, pixel.b, pixel.a}); };
    for (const PixelBytes& pixel : _bytes) add(pixel);
    for (const Color& pixel : _floats) add(ToBytes(pixel));
    return bytes;
}

void Texture2D::SetBytes(std::span<const std::uint8_t> bytes) {
    if (_bytes.empty() || bytes.size() != 4 * _bytes.size()) {
        throw ArgumentException(std::to_string(bytes.size()) + " bytes for a texture of " +
                                std::to_string(_bytes.size()) + " pixels");
    }
    for (std::size_t i = 0; i < _bytes.size(); ++i) {
        _bytes[i] = {.r = bytes[4 * i], .g = bytes[4 * i + 1], .b = bytes[4 * i + 2], .a = bytes[4 * i + 3]};
    }
}

}  // namespace rail::engine
