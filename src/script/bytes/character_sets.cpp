/*
 * Converts text between UTF-8 and a named character set with ICU, going through ICU's UTF-16
 * strings in both directions. Open finds the converter and reports an unknown name as null, which
 * Decode and Encode then treat differently. Check turns a failed conversion into a
 * FormatException.
 */
#include "script/bytes/character_sets.h"

#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <memory>

#include "base/error/exception.h"

namespace rail::as3r::character_sets {

namespace {

using Converter = std::unique_ptr<UConverter, decltype(&ucnv_close)>;

// UTF-16 and UTF-32 default to little-endian without a byte order mark.
constexpr std::pair<const char*, const char*> wideSets[] = {
    {"utf-16", "utf-16le"},
    {"unicode", "utf-16le"},
    {"utf-32", "utf-32le"},
};

// ICU compares names without regard to case, hyphens or underscores, so "UTF_16" also matches
// "utf-16". A name that states its order, such as "utf-16be", matches no entry and is passed on
// unchanged.
Converter Open(const std::string& name) {  // null for an unknown set
    const char* known = name.c_str();
    for (const auto& [wide, whole] : wideSets) {
        if (ucnv_compareNames(known, wide) == 0) known = whole;
    }
    // The status isn't looked at, because ucnv_open returns null on failure and callers test for
    // that. A null pointer is never given to ucnv_close.
    UErrorCode status = U_ZERO_ERROR;
    // An empty name would select the system's default set.
    return {name.empty() ? nullptr : ucnv_open(known, &status), &ucnv_close};
}

void Check(UErrorCode status, const std::string& name) {
    if (U_FAILURE(status)) throw FormatException("a text can't be converted by " + name + ": " + u_errorName(status));
}

}  // namespace

std::string Decode(std::string_view bytes, const std::string& name) {
    const Converter converter = Open(name);
    if (converter == nullptr) throw ArgumentException("there is no character set \"" + name + "\"");
    UErrorCode status = U_ZERO_ERROR;
    // The length is passed explicitly, so zero bytes inside the data, common in UTF-16, don't end
    // the text.
    const icu::UnicodeString text(bytes.data(), static_cast<std::int32_t>(bytes.size()), converter.get(), status);
    Check(status, name);
    std::string result;
    return text.toUTF8String(result);
}

std::string Encode(std::string_view text, const std::string& name) {
    const Converter converter = Open(name);
    if (converter == nullptr) return std::string(text);
    const icu::UnicodeString units = icu::UnicodeString::fromUTF8(text);
    UErrorCode status = U_ZERO_ERROR;
    // ICU's macro gives an upper bound with some spare room: 5 units at no more than 2 bytes each
    // get (5 + 10) * 2 = 30 bytes. One call to extract is thus enough.
    const std::uint32_t room = UCNV_GET_MAX_BYTES_FOR_STRING(units.length(), ucnv_getMaxCharSize(converter.get()));
    std::string bytes(room, '\0');
    const std::uint32_t size = units.extract(bytes.data(), static_cast<std::int32_t>(room), converter.get(), status);
    Check(status, name);
    // Cuts the buffer from the upper bound down to the bytes that were really written.
    bytes.resize(size);
    return bytes;
}

}  // namespace rail::as3r::character_sets
