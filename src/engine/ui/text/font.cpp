/*
 * Reads fonts with FreeType and caches what it reads. Metrics are kept per character in fractions
 * of the font size, so one entry serves every size, while pictures are drawn and kept per size and
 * stroke widening. Both caches fill inside const methods without a lock, and drawing changes the
 * face's current size, so a face must not be used from two threads at once.
 */
#include "engine/ui/text/font.h"

#include <freetype/freetype.h>
#include <freetype/ftoutln.h>

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "engine/assets/asset_formats.h"
#include "engine/platform/files.h"

namespace rail::engine {

namespace {

constexpr const char* systemFontPath = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";  // see tools/packages.txt

constexpr float largestPicture = 400;  // larger letters are stretched
constexpr std::size_t mostPictures = 4000;

Shared<Asset> DecodeFont(std::string bytes) { return MakeShared<Font>(std::move(bytes)); }

}  // namespace

// Each face has a library of its own, so that fonts can be decoded on any thread.
struct FontFace::Handles {
    // Runs before the members are destroyed, so `bytes` still exists while the face is closed.
    ~Handles() { FT_Done_FreeType(library); }  // also frees the face

    // In a face with 2048 units per em, 1024 units become 0.5.
    float InEm(FT_Pos units) const { return static_cast<float>(units) / static_cast<float>(face->units_per_EM); }

    std::string bytes;  // the face reads from them
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

// If this throws, `_handles` is already complete and its destructor frees the library.
FontFace::FontFace(std::string bytes) : _handles(std::make_unique<Handles>()) {
    Handles& handles = *_handles;
    handles.bytes = std::move(bytes);
    FT_Error error = FT_Init_FreeType(&handles.library);
    if (error == 0) {
        // The face index 0 picks the first face of a collection.
        error = FT_New_Memory_Face(handles.library, reinterpret_cast<const FT_Byte*>(handles.bytes.data()),
                                   static_cast<FT_Long>(handles.bytes.size()), 0, &handles.face);
    }
    if (error != 0) throw FormatException("not a font: FreeType error " + std::to_string(error));
    // InEm divides by the units per em, so zero is refused here.
    if (!FT_IS_SCALABLE(handles.face) || handles.face->units_per_EM == 0) throw FormatException("not a scalable font");
    _ascent = handles.InEm(handles.face->ascender);
    _lineHeight = handles.InEm(handles.face->height);
}

FontFace::~FontFace() = default;

const FontFace& FontFace::Default() {
    // Loaded on the first call. If that throws, the next call tries again.
    static const FontFace face(Files::Read(systemFontPath));
    return face;
}

const GlyphMetrics& FontFace::Glyph(char32_t character) const {
    // The most frequent characters skip the hash lookup. References to entries of either table
    // stay valid when more are added.
    if (character < _ascii.size()) {
        if (!_ascii[character]) _ascii[character] = Read(character);
        return *_ascii[character];
    }
    const auto known = _others.find(character);
    return known != _others.end() ? known->second : _others[character] = Read(character);
}

GlyphMetrics FontFace::Read(char32_t character) const {
    const Handles& handles = *_handles;
    const FT_UInt index = FT_Get_Char_Index(handles.face, character);
    // Without scaling, the results are in font units and don't depend on the size that Draw set
    // last.
    if (FT_Load_Glyph(handles.face, index, FT_LOAD_NO_SCALE) != 0) return {.advance = 0, .box = {}, .isMissing = true};
    const FT_Glyph_Metrics& glyph = handles.face->glyph->metrics;
    // The box starts at its lower edge: a bearing of 1400 and a height of 1500 put it 100 units
    // below the baseline. Index 0 is the font's replacement for characters it lacks.
    return {.advance = handles.InEm(glyph.horiAdvance),
            .box = {handles.InEm(glyph.horiBearingX), handles.InEm(glyph.horiBearingY - glyph.height),
                    handles.InEm(glyph.width), handles.InEm(glyph.height)},
            .isMissing = index == 0};
}

const GlyphPicture& FontFace::Picture(char32_t character, float fontSize, float widening) const {
    // In 64ths of a pixel, as the library counts.
    const long size = std::lround(std::clamp(fontSize, 1.0f, largestPicture) * 64);
    const long wider = std::lround(std::clamp(widening, 0.0f, 1.0f) * static_cast<float>(size));
    // Size and widening get 16 bits each. The largest size is 400 * 64 = 25600, and the widening
    // is at most the size, so neither spills into its neighbour.
    const std::uint64_t key =
        std::uint64_t{character} << 32 | static_cast<std::uint64_t>(size) << 16 | static_cast<std::uint64_t>(wider);
    const auto known = _pictures.find(key);
    if (known != _pictures.end()) return known->second;
    // This destroys the pictures handed out earlier, which is why a reference lasts only until the
    // next call.
    if (_pictures.size() >= mostPictures) _pictures.clear();  // an animated size leaves many behind
    return _pictures[key] = Draw(character, size, wider);
}

GlyphPicture FontFace::Draw(char32_t character, long size, long widening) const {
    FT_Face face = _handles->face;
    const FT_UInt index = FT_Get_Char_Index(face, character);
    // At 72 dots per inch a point is a pixel, so the size counts in pixels.
    if (FT_Set_Char_Size(face, 0, size, 72, 72) != 0) return {};
    // Embedded bitmaps are refused because the widening needs an outline.
    if (FT_Load_Glyph(face, index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0) return {};
    FT_GlyphSlot glyph = face->glyph;
    if (widening > 0) {  // to the right, and half upwards and half downwards
        FT_Outline_Embolden(&glyph->outline, widening);
        FT_Outline_Translate(&glyph->outline, 0, -widening / 2);
    }
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL) != 0) return {};
    const FT_Bitmap& drawn = glyph->bitmap;
    // White space has nothing to draw. The empty picture is cached like any other.
    if (drawn.width == 0 || drawn.rows == 0) return {};

    // A transparent margin lets the edges fade out when the picture is turned or scaled.
    const int width = static_cast<int>(drawn.width) + 2, height = static_cast<int>(drawn.rows) + 2;
    auto texture = MakeShared<Texture2D>(width, height, TextureFormat::ARGB32);
    texture->wrapMode = WrapMode::Clamp;
    for (PixelBytes& pixel : texture->Pixels8()) pixel.a = 0;
    for (int row = 0; row < height - 2; ++row) {
        const unsigned char* source = drawn.buffer + row * drawn.pitch;
        // FreeType's rows run from the top down, the texture's from the bottom up, so the first
        // row goes to `height - 2`, just below the upper margin. The 1 skips the left margin.
        const auto target = texture->Pixels8().subspan(static_cast<std::size_t>((height - 2 - row) * width + 1));
        for (std::size_t x = 0; x < drawn.width; ++x) target[x].a = source[x];
    }
    // The margin moves the corner by one pixel each way: 10 rows whose top is 8 above the baseline
    // reach down to -2, and 8 - 12 + 1 = -3.
    return {.texture = std::move(texture),
            .place = {static_cast<float>(glyph->bitmap_left - 1), static_cast<float>(glyph->bitmap_top - height + 1),
                      static_cast<float>(width), static_cast<float>(height)}};
}

void AddFontFormats(AssetFormats& formats) {
    for (const std::string_view extension : {".ttf", ".otf"}) {
        formats.Add({.extension = extension, .className = "Engine.Font", .decode = DecodeFont});
    }
}

}  // namespace rail::engine
