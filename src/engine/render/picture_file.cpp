/*
 * Decodes PNG and JPEG bytes into textures, encodes textures as PNG, and registers the decoders as
 * asset formats. DecodeImage picks a decoder by the leading bytes. Both decoders check the size
 * through NewTexture, produce RGBA with four bytes per pixel and the bottom row first, and pass
 * the result to SetBytes. Sprites take two steps: MakeSprite creates an empty one, and LinkSprite
 * later attaches the texture of the same file.
 */
#include "engine/render/picture_file.h"

#include <png.h>

#include <csetjmp>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <vector>

// Needs <cstdio> before it.
#include <jpeglib.h>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "engine/assets/asset_formats.h"
#include "engine/render/sprite.h"
#include "engine/render/texture_2d.h"

namespace rail::engine {

namespace {

// A small file can declare a huge image, so check the size before allocating.
Shared<Texture2D> NewTexture(std::uint32_t width, std::uint32_t height) {
    // The limit is on the area, not on the sides: 16384 x 4096 is exactly 67108864 pixels and
    // passes. At four bytes per pixel that is 256 MiB.
    constexpr std::uint64_t mostPixels = 8192 * 8192;
    // Widening before the multiplication matters: in 32 bits, 65536 x 65536 would wrap to 0 and
    // pass.
    if (std::uint64_t{width} * height > mostPixels) {
        throw FormatException("the picture has " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
    }
    return MakeShared<Texture2D>(static_cast<int>(width), static_cast<int>(height));
}

Shared<Texture2D> DecodePng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    // Frees libpng's state on every way out, including a throw from NewTexture between the two
    // read calls. Freeing again after libpng has already done so does nothing.
    const std::unique_ptr<png_image, decltype(&png_image_free)> owner(&image, &png_image_free);
    if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()) == 0) {
        throw FormatException(std::string("the PNG file is damaged: ") + image.message);
    }
    // Set after the header is read, because that call fills in the file's own format, and before
    // the size and stride macros, which depend on it. libpng then converts grey or palette images
    // to RGBA.
    image.format = PNG_FORMAT_RGBA;
    const Shared<Texture2D> texture = NewTexture(image.width, image.height);
    std::vector<std::uint8_t> pixels(PNG_IMAGE_SIZE(image));
    // A negative stride stores the bottom row first.
    const auto stride = -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(image));
    // The pointer stays at the start of the buffer even though the stride is negative. For a 100 x
    // 50 picture the stride is -400, and libpng puts the top row at offset 49 * 400 = 19600.
    if (png_image_finish_read(&image, nullptr, pixels.data(), stride, nullptr) == 0) {
        throw FormatException(std::string("the PNG file is damaged: ") + image.message);
    }
    texture->SetBytes(pixels);
    return texture;
}

// libjpeg reports errors by longjmp, so the calling functions must not own objects with destructors.
class JpegReader {
public:
    JpegReader() {
        // Must precede jpeg_create_decompress, which reports its own errors through this pointer.
        _info.err = jpeg_std_error(&_errors);
        // libjpeg requires that error_exit does not return. The text is saved first, then control
        // jumps back to the setjmp of the method that is running, which returns false.
        _errors.error_exit = [](j_common_ptr info) {
            auto* self = static_cast<JpegReader*>(info->client_data);
            info->err->format_message(info, self->_message);
            std::longjmp(self->_failed, 1);
        };
        _errors.output_message = [](j_common_ptr) {};  // ignore warnings and decode what is there
        jpeg_create_decompress(&_info);
        _info.client_data = this;
    }
    ~JpegReader() { jpeg_destroy_decompress(&_info); }
    // A copy's _info would still point to the error manager and the reader of the original.
    JpegReader(const JpegReader&) = delete;

    // Call this before ReadRows, Width or Height. jpeg_mem_src keeps a pointer to the bytes, so
    // they must outlive ReadRows too. The output colour space is set after the header, which
    // resets it to a default, and before decompression starts.
    bool ReadHead(std::string_view bytes) {
        if (setjmp(_failed) != 0) return false;
        jpeg_mem_src(&_info, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
        jpeg_read_header(&_info, TRUE);
        _info.out_color_space = JCS_EXT_RGBA;
        return true;
    }
    // Needs room for width * height * 4 bytes. It calls setjmp anew, because the jump point from
    // ReadHead is invalid once that method has returned.
    bool ReadRows(std::uint8_t* pixels) {
        if (setjmp(_failed) != 0) return false;
        jpeg_start_decompress(&_info);
        while (_info.output_scanline < _info.output_height) {
            // Flips the picture: with 100 rows, scanline 0 goes to row 99 and scanline 99 to row
            // 0. jpeg_read_scanlines advances output_scanline, which ends the loop.
            const std::size_t fromBelow = _info.output_height - 1 - _info.output_scanline;
            JSAMPROW row = pixels + fromBelow * _info.output_width * 4;
            jpeg_read_scanlines(&_info, &row, 1);
        }
        return true;
    }

    std::uint32_t Width() const { return _info.image_width; }
    std::uint32_t Height() const { return _info.image_height; }
    [[noreturn]] void Throw() const { throw FormatException(std::string("the JPEG file is damaged: ") + _message); }

private:
    jpeg_decompress_struct _info{};
    jpeg_error_mgr _errors{};
    std::jmp_buf _failed{};
    char _message[JMSG_LENGTH_MAX] = "";
};

// The objects with destructors live here, outside the methods that a longjmp can leave, and errors
// become exceptions only after those methods have returned.
Shared<Texture2D> DecodeJpeg(std::string_view bytes) {
    JpegReader reader;
    if (!reader.ReadHead(bytes)) reader.Throw();
    const Shared<Texture2D> texture = NewTexture(reader.Width(), reader.Height());
    std::vector<std::uint8_t> pixels(std::size_t{reader.Width()} * reader.Height() * 4);
    if (!reader.ReadRows(pixels.data())) reader.Throw();
    texture->SetBytes(pixels);
    return texture;
}

Shared<Asset> MakeTexture(std::string bytes) { return DecodeImage(bytes); }

// The bytes are ignored, since the picture is decoded once as a texture and LinkSprite finds it.
Shared<Asset> MakeSprite(std::string) { return MakeShared<Sprite>(); }

// Relies on made coming from MakeSprite, as the cast is unchecked. A 64 x 32 texture gives the
// rect {0, 0, 64, 32}; the other sprite fields keep their defaults.
void LinkSprite(Asset& made, std::string_view fileName, const FindAsset& find) {
    auto* texture = static_cast<Texture2D*>(find(fileName, ClassIn(slotOf<Texture2D>)));
    if (texture == nullptr) throw FormatException("the sprite has no texture");
    auto& sprite = static_cast<Sprite&>(made);
    sprite.texture = Shared<Texture2D>(texture);
    sprite.rect = {0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
}

}  // namespace

// The content decides, not the extension, so a JPEG named .png still loads.
Shared<Texture2D> DecodeImage(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG")) return DecodePng(bytes);
    if (bytes.starts_with("\xff\xd8")) return DecodeJpeg(bytes);
    throw FormatException("neither a PNG nor a JPEG file");
}

std::string EncodePng(const Texture2D& texture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(texture.Width());
    image.height = static_cast<png_uint_32>(texture.Height());
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;  // three times as fast, and pictures of flat shapes stay small
    // Textures that already hold 8-bit pixels are written without a copy. For the others, this
    // vector keeps the converted bytes alive until the write is done.
    const std::vector<std::uint8_t> converted =
        texture.Pixels8().empty() ? texture.GetBytes() : std::vector<std::uint8_t>();
    const void* pixels = converted.empty() ? static_cast<const void*>(texture.Pixels8().data()) : converted.data();
    const auto stride = -static_cast<png_int_32>(PNG_IMAGE_ROW_STRIDE(image));
    // Goes in as an upper bound for the buffer and comes back as the length actually written.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    const auto bytes = std::make_unique_for_overwrite<char[]>(size);
    if (png_image_write_to_memory(&image, bytes.get(), &size, 0, pixels, stride, nullptr) == 0) {
        throw Exception(std::string("no PNG file: ") + image.message);
    }
    return {bytes.get(), size};
}

// Two entries per extension let the same file be requested as either class.
void AddImageFormats(AssetFormats& formats) {
    for (const std::string_view extension : {".png", ".jpg", ".jpeg"}) {
        formats.Add({.extension = extension, .className = "Engine.Texture2D", .decode = MakeTexture});
        formats.Add({.extension = extension, .className = "Engine.Sprite", .decode = MakeSprite, .link = LinkSprite});
    }
}

}  // namespace rail::engine
