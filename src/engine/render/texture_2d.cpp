/*
 * Holds a texture's pixels either as RGBA bytes or as float colours, depending on the format, and
 * derives premultiplied mip levels from them. Access by coordinates goes through PlaceOf, which
 * applies the wrap mode, and then through Read or Write, which pick the storage in use. Writing
 * clears the cached levels, and Level rebuilds them on demand, each from the one before. Only
 * Apply raises the version, so code that watches Version needs that call after a batch of changes.
 */
#include "engine/render/texture_2d.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "engine/render/graphics.h"

namespace rail::engine {

namespace {

bool KeepsFloats(TextureFormat format) {
    // Depends on the order of TextureFormat: everything from ARGB2101010 on is kept as floats.
    // DefaultHDR comes earlier in the enum, so it is named separately.
    return format == TextureFormat::DefaultHDR || format >= TextureFormat::ARGB2101010;
}

std::uint8_t ToByte(float channel) { return static_cast<std::uint8_t>(std::lround(Clamp(channel, 0.0f, 1.0f) * 255)); }

// Each pixel is the average of four.
TextureLevel HalfOf(const TextureLevel& whole) {
    // An odd size rounds down, so a width of 5 becomes 2 and the last column is left out.
    TextureLevel half{
        .width = std::max(whole.width / 2, 1), .height = std::max(whole.height / 2, 1), .isOpaque = whole.isOpaque};
    half.own.reserve(static_cast<std::size_t>(half.width) * static_cast<std::size_t>(half.height));
    for (int y = 0; y < half.height; ++y) {
        const PixelBytes* lower = &whole.pixels[static_cast<std::size_t>(2 * y * whole.width)];
        // A level with a single row or column reads it twice, which keeps the average within the
        // pixels.
        const PixelBytes* upper = whole.height > 1 ? lower + whole.width : lower;
        const int toRight = whole.width > 1 ? 1 : 0;
        for (int x = 0; x < half.width; ++x, lower += 2, upper += 2) {
            const auto average = [&](std::uint8_t PixelBytes::*channel) {
                const int sum =
                    lower[0].*channel + lower[toRight].*channel + upper[0].*channel + upper[toRight].*channel;
                // Adding 2 rounds to the nearest: a sum of 7 gives 2, where plain division would
                // give 1.
                return static_cast<std::uint8_t>((sum + 2) / 4);
            };
            half.own.push_back({.r = average(&PixelBytes::r),
                                .g = average(&PixelBytes::g),
                                .b = average(&PixelBytes::b),
                                .a = average(&PixelBytes::a)});
        }
    }
    // The span points into the vector's heap buffer, which survives a move of the level. A copied
    // level would still point at the buffer of its source.
    half.pixels = half.own;
    return half;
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

Texture2D::Texture2D(int width, int height, TextureFormat format) : Texture(width, height, format) {
    const auto count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    // One of the two vectors is filled and the other stays empty for good; the other methods test
    // `_bytes.empty()` to tell which. New pixels are opaque white either way.
    if (KeepsFloats(format)) {
        _floats.assign(count, Color::white);
    } else {
        _bytes.assign(count * sizeof(PixelBytes), 255);
    }
}

const Shared<Texture2D>& Texture2D::White() { return Graphics::Get().WhiteTexture(); }

std::size_t Texture2D::PlaceOf(int x, int y) const {
    // Both axes share one wrap mode. With Repeat and a width of 4, column -1 becomes 3.
    return static_cast<std::size_t>(WrappedPlace(y, Height(), wrapMode)) * static_cast<std::size_t>(Width()) +
           static_cast<std::size_t>(WrappedPlace(x, Width(), wrapMode));
}

Color Texture2D::Read(std::size_t place) const {
    if (_bytes.empty()) return _floats[place];
    const PixelBytes& pixel = Pixels8()[place];
    return {pixel.r / 255.0f, pixel.g / 255.0f, pixel.b / 255.0f, pixel.a / 255.0f};
}

PixelBytes Texture2D::ToBytes(const Color& color) {
    return {.r = ToByte(color.r), .g = ToByte(color.g), .b = ToByte(color.b), .a = ToByte(color.a)};
}

void Texture2D::Write(std::size_t place, const Color& color) {
    if (_bytes.empty()) {
        // The float path clears the levels itself; the byte path does so through the non-const
        // Pixels8.
        _levels.clear();
        _floats[place] = color;
    } else {
        Pixels8()[place] = ToBytes(color);
    }
}

Color Texture2D::GetPixel(int x, int y) const { return Read(PlaceOf(x, y)); }

void Texture2D::SetPixel(int x, int y, const Color& color) { Write(PlaceOf(x, y), color); }

Color Texture2D::GetPixelBilinear(float u, float v) const {
    // Pixel centres lie at half steps, hence the 0.5. With a width of 4, u = 0.5 gives x = 1.5, an
    // even mix of columns 1 and 2.
    const float x = u * static_cast<float>(Width()) - 0.5f;
    const float y = v * static_cast<float>(Height()) - 0.5f;
    // The floor matters below zero: x = -0.5 must give column -1 with a weight of 0.5, but a plain
    // cast would give column 0. GetPixel then wraps the column.
    const float left = std::floor(x), bottom = std::floor(y);
    const auto column = static_cast<int>(left), row = static_cast<int>(bottom);
    const Color lower = Lerp(GetPixel(column, row), GetPixel(column + 1, row), x - left);
    const Color upper = Lerp(GetPixel(column, row + 1), GetPixel(column + 1, row + 1), x - left);
    return Lerp(lower, upper, y - bottom);
}

Shared<Texture2D> Texture2D::Scaled(int width, int height) const {
    auto scaled = MakeShared<Texture2D>(width, height);
    // Copying the bytes keeps an equal-sized result exact, as sampling would blend neighbouring
    // pixels. The result has the default byte format, so float colours are clamped to 0..1.
    if (width == Width() && height == Height() && !_bytes.empty()) {
        scaled->_bytes = _bytes;
        return scaled;
    }
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            scaled->SetPixel(x, y,
                             GetPixelBilinear(static_cast<float>(x) / static_cast<float>(width),
                                              static_cast<float>(y) / static_cast<float>(height)));
        }
    }
    scaled->Apply();
    return scaled;
}

std::vector<Color> Texture2D::GetPixels() const {
    if (_bytes.empty()) return _floats;
    std::vector<Color> pixels(Pixels8().size());
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = Read(i);
    return pixels;
}

void Texture2D::SetPixels(std::span<const Color> pixels) {
    // One of the two sizes is zero, so the larger is the pixel count.
    const std::size_t count = std::max(Pixels8().size(), _floats.size());
    if (pixels.size() != count) {
        throw ArgumentException(std::to_string(pixels.size()) + " pixels for a texture of " + std::to_string(count));
    }
    for (std::size_t i = 0; i < count; ++i) Write(i, pixels[i]);
}

std::vector<std::uint8_t> Texture2D::GetBytes() const {
    // For a float texture this copy is empty and the loop supplies the bytes; otherwise the loop
    // has nothing to do.
    std::vector<std::uint8_t> bytes = _bytes;
    for (const Color& color : _floats) {
        const PixelBytes pixel = ToBytes(color);
        bytes.insert(bytes.end(), {pixel.r, pixel.g, pixel.b, pixel.a});
    }
    return bytes;
}

void Texture2D::SetBytes(std::span<const std::uint8_t> bytes) {
    // Only byte textures are accepted, with exactly 4 bytes per pixel. The version stays as it is
    // until Apply.
    if (_bytes.empty() || bytes.size() != _bytes.size()) {
        throw ArgumentException(std::to_string(bytes.size()) + " bytes for a texture of " +
                                std::to_string(Pixels8().size()) + " pixels");
    }
    _levels.clear();
    _bytes.assign(bytes.begin(), bytes.end());
}

// Fills a mutable cache without a lock, so calls on one texture must not overlap. The reference
// holds until the levels are next cleared; adding smaller levels to the deque doesn't move it.
const TextureLevel& Texture2D::Level(int level) const {
    if (_levels.empty()) _levels.push_back(FullLevel());
    // Halving stops at one pixel: 8 x 2 gives 4 x 1, 2 x 1 and 1 x 1, and a higher level returns
    // that last one.
    while (static_cast<int>(_levels.size()) <= level && _levels.back().pixels.size() > 1) {
        _levels.push_back(HalfOf(_levels.back()));
    }
    return _levels[std::min(static_cast<std::size_t>(level), _levels.size() - 1)];
}

TextureLevel Texture2D::FullLevel() const {
    TextureLevel full{.width = Width(), .height = Height(), .pixels = Pixels8()};
    for (const Color& pixel : _floats) full.own.push_back(ToBytes(pixel));
    if (!full.own.empty()) full.pixels = full.own;
    full.isOpaque = std::ranges::all_of(full.pixels, [](const PixelBytes& pixel) { return pixel.a == 255; });
    // Full alpha leaves colours unchanged by premultiplying, so opaque byte textures are shown
    // straight from their own storage without a copy.
    if (full.isOpaque) return full;
    // The multiplication below works on a copy, so GetPixel and GetBytes still return the original
    // colours.
    if (full.own.empty()) full.own.assign(full.pixels.begin(), full.pixels.end());
    for (PixelBytes& pixel : full.own) {
        const auto multiplied = [&](std::uint8_t channel) {
            // Adding 127 rounds to the nearest: channel 10 at alpha 200 gives 2127 / 255 = 8, not
            // 7.
            return static_cast<std::uint8_t>((channel * pixel.a + 127) / 255);
        };
        pixel = {.r = multiplied(pixel.r), .g = multiplied(pixel.g), .b = multiplied(pixel.b), .a = pixel.a};
    }
    full.pixels = full.own;
    return full;
}

}  // namespace rail::engine
