/*
 * Converts text through the named character set, or passes it through untouched if the name is
 * empty. The constructor checks the name once, so that a bad one fails there and not in the middle
 * of a file.
 */
#include "framework/io/text_encoding.h"

#include "base/text/utf16.h"
#include "script/bytes/character_sets.h"

namespace rail {

using namespace as3r;

TextEncoding::TextEncoding(std::string_view name) : _name(name) {
    character_sets::Decode({}, _name);  // throws for an unknown set
}

String TextEncoding::ToBytes(std::string_view text) const {
    return _name.empty() ? String(text) : String(character_sets::Encode(text, _name));
}

String TextEncoding::ToText(std::string_view bytes) const {
    return _name.empty() ? String(bytes) : String(character_sets::Decode(bytes, _name));
}

std::size_t TextEncoding::SizeOf(std::string_view bytes, std::size_t units) const {
    if (_name.empty()) return utf16::OffsetOf(bytes, units);
    // Characters differ in size, so this decodes all bytes, cuts the text and encodes the start
    // again. In "gb2312", the first 2 units of "a中b" take 1 + 2 = 3 bytes.
    const String text = ToText(bytes);
    return ToBytes(text.View().substr(0, utf16::OffsetOf(text, units))).Size();
}

String TextEncoding::ReadWhole(std::string_view file) {
    struct Mark {
        std::string_view bytes;
        std::string_view name;
    };
    constexpr Mark marks[] = {
        {.bytes = "\xef\xbb\xbf", .name = "utf-8"},
        {.bytes = "\xff\xfe", .name = "utf-16le"},
        {.bytes = "\xfe\xff", .name = "utf-16be"},
    };
    for (const Mark& mark : marks) {
        // The mark itself is cut off and doesn't reach the text.
        if (file.starts_with(mark.bytes)) return TextEncoding(mark.name).ToText(file.substr(mark.bytes.size()));
    }
    return file;
}

}  // namespace rail
