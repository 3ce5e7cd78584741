#include "engine/ui/text/font.h"

#include <freetype/freetype.h>

#include "base/error/exception.h"
#include "engine/assets/asset_formats.h"
#include "engine/platform/files.h"

namespace rail::engine {

namespace {

constexpr const char* systemFontPath = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";  // see tools/packages.txt

Shared<Asset> DecodeFont(std::string bytes) { return MakeShared<Font>(std::move(bytes)); }

}  // namespace

// Each face has a library of its own, so that fonts can be decoded on any thread.
struct FontFace::Handles {
    ~Handles() { FT_Done_FreeType(library); }  // also frees the face

    float InEm(FT_Pos units) const { return static_cast<float>(units) / static_cast<float>(face->units_per_EM); }

    std::string bytes;  // the face reads from them
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

FontFace::FontFace(std::string bytes) : _handles(std::make_unique<Handles>()) {
    Handles& handles = *_handles;
    handles.bytes = std::move(bytes);
    FT_Error error = FT_Init_FreeType(&handles.library);
    if (error == 0) {
        error = FT_New_Memory_Face(handles.library, reinterpret_cast<const FT_Byte*>(handles.bytes.data()),
                                   static_cast<FT_Long>(handles.bytes.size()), 0, &handles.face);
    }
    if (error != 0) throw FormatException("not a font: FreeType error " + std::to_string(error));
    if (!FT_IS_SCALABLE(handles.face) || handles.face->units_per_EM == 0) throw FormatException("not a scalable font");
    _ascent = handles.InEm(handles.face->ascender);
    _lineHeight = handles.InEm(handles.face->height);
}

FontFace::~FontFace() = default;

const FontFace& FontFace::Default() {
    static const FontFace face(Files::Read(systemFontPath));
    return face;
}

const GlyphMetrics& FontFace::Glyph(char32_t character) const {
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
    if (FT_Load_Glyph(handles.face, index, FT_LOAD_NO_SCALE) != 0) return {.advance = 0, .box = {}, .isMissing = true};
    const FT_Glyph_Metrics& glyph = handles.face->glyph->metrics;
    return {.advance = handles.InEm(glyph.horiAdvance),
            .box = {handles.InEm(glyph.horiBearingX), handles.InEm(glyph.horiBearingY - glyph.height),
                    handles.InEm(glyph.width), handles.InEm(glyph.height)},
            .isMissing = index == 0};
}

void AddFontFormats(AssetFormats& formats) {
    for (const std::string_view extension : {".ttf", ".otf"}) {
        formats.Add({.extension = extension, .className = "Engine.Font", .decode = DecodeFont});
    }
}

}  // namespace rail::engine
