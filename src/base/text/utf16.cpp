/*
 * Addresses UTF-8 text by UTF-16 unit without converting it first. Walk steps from the start of
 * the text to a unit, and OffsetOf, UnitAt and Cut work from the Place it returns. AsciiRun lets
 * Walk and Length skip eight bytes at a time, and Read decodes a single character where that isn't
 * possible. No position is remembered between calls, so a loop that calls UnitAt for each index
 * takes quadratic time.
 */
#include "base/text/utf16.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>

namespace rail::utf16 {

namespace {

constexpr std::string_view replacement = "\xEF\xBF\xBD";

struct Character {
    char32_t code;
    std::size_t bytes;

    std::size_t Units() const { return code > 0xFFFF ? 2 : 1; }
};

Character Read(std::string_view text, std::size_t offset) {
    // An error consumes one byte only, so reading resumes at the very next byte and can find a
    // valid character there.
    constexpr Character broken{.code = 0xFFFD, .bytes = 1};
    const auto byte = [&](std::size_t i) { return static_cast<std::uint8_t>(text[offset + i]); };

    const std::uint8_t first = byte(0);
    if (first < 0x80) return {.code = first, .bytes = 1};

    const std::size_t bytes = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    // A first byte from 0x80 to 0xC1 is a continuation byte or could only start an overlong form
    // of ASCII. Above 0xF4 the code would exceed 0x10FFFF.
    if (first < 0xC2 || first > 0xF4 || text.size() - offset < bytes) return broken;
    // Keeps the payload bits of the first byte. For E2 82 AC that is 0xE2 & 0x0F = 2, and the loop
    // then makes 0x82 and 0x20AC.
    char32_t code = first & (0x7F >> bytes);
    for (std::size_t i = 1; i < bytes; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return broken;
        code = code << 6 | (byte(i) & 0x3F);
    }
    const bool isTooLong = (bytes == 3 && code < 0x800) || (bytes == 4 && code < 0x10000);
    const bool isSurrogate = code >= 0xD800 && code < 0xE000;
    if (isTooLong || isSurrogate || code > 0x10FFFF) return broken;
    return {.code = code, .bytes = bytes};
}

std::array<char16_t, 2> PairOf(char32_t code) {
    // 0xD7C0 is 0xD800 - (0x10000 >> 10), so 0x10000 needn't be subtracted first: 0x1F600 gives
    // 0xD83D and 0xDE00.
    return {static_cast<char16_t>(0xD7C0 + (code >> 10)), static_cast<char16_t>(0xDC00 | (code & 0x3FF))};
}

// The length of the plain ASCII at `offset`, in steps of eight bytes.
std::size_t AsciiRun(std::string_view text, std::size_t offset) {
    std::size_t end = offset;
    // Stops before a word that has any non-ASCII byte and before an incomplete last word. A result
    // of 0 therefore doesn't mean that the next byte isn't ASCII, and callers must fall back to
    // Read to make progress.
    for (std::uint64_t word; text.size() - end >= sizeof word; end += sizeof word) {
        std::memcpy(&word, text.data() + end, sizeof word);
        if ((word & 0x8080808080808080u) != 0) break;
    }
    return end - offset;
}

struct Place {
    std::size_t offset;
    std::size_t unitsLeft;  // 1 inside a surrogate pair; more if past the end
};

// Advances by `units` from a character boundary.
Place Walk(std::string_view text, std::size_t offset, std::size_t units) {
    while (units > 0 && offset < text.size()) {
        const std::size_t run = std::min(AsciiRun(text, offset), units);
        if (run > 0) {
            offset += run;
            units -= run;
            continue;
        }
        const Character next = Read(text, offset);
        // With one unit left before a pair, the offset stays at the start of that character and
        // unitsLeft stays 1.
        if (next.Units() > units) break;
        offset += next.bytes;
        units -= next.Units();
    }
    return {.offset = offset, .unitsLeft = units};
}

void Append(std::string& out, char32_t code) {
    const auto put = [&](char32_t byte) { out += static_cast<char>(byte); };
    if (code < 0x80) {
        put(code);
    } else if (code < 0x800) {
        put(0xC0 | code >> 6);
        put(0x80 | (code & 0x3F));
    } else if (code < 0x10000) {
        put(0xE0 | code >> 12);
        put(0x80 | (code >> 6 & 0x3F));
        put(0x80 | (code & 0x3F));
    } else {
        put(0xF0 | code >> 18);
        put(0x80 | (code >> 12 & 0x3F));
        put(0x80 | (code >> 6 & 0x3F));
        put(0x80 | (code & 0x3F));
    }
}

}  // namespace

std::size_t Length(std::string_view text) {
    std::size_t units = 0;
    for (std::size_t offset = 0; offset < text.size();) {
        if (const std::size_t run = AsciiRun(text, offset); run > 0) {
            offset += run;
            units += run;
            continue;
        }
        const Character next = Read(text, offset);
        offset += next.bytes;
        units += next.Units();
    }
    return units;
}

std::size_t OffsetOf(std::string_view text, std::size_t index) { return Walk(text, 0, index).offset; }

char16_t UnitAt(std::string_view text, std::size_t index) {
    const Place place = Walk(text, 0, index);
    // Has to come before Read, which needs at least one byte at the offset.
    if (place.offset == text.size()) return 0;
    const Character character = Read(text, place.offset);
    return character.Units() == 1 ? static_cast<char16_t>(character.code) : PairOf(character.code)[place.unitsLeft];
}

std::string Cut(std::string_view text, std::size_t index, std::size_t count) {
    Place begin = Walk(text, 0, index);
    if (begin.offset == text.size() || count == 0) return {};

    std::string cut;
    if (begin.unitsLeft > 0) {
        cut += replacement;
        // The index fell on the second half of a pair: skip the whole character and count its
        // replacement as one unit.
        begin.offset += Read(text, begin.offset).bytes;
        --count;
    }
    const Place end = Walk(text, begin.offset, count);
    cut += text.substr(begin.offset, end.offset - begin.offset);
    // Units are also left over when the text ends before `count` does. Only an offset inside the
    // text means that the cut ends in the middle of a pair.
    if (end.unitsLeft > 0 && end.offset < text.size()) cut += replacement;
    return cut;
}

std::u16string FromUtf8(std::string_view text) {
    std::u16string units;
    // Enough for any text, since no character has more units than bytes.
    units.reserve(text.size());
    for (std::size_t offset = 0; offset < text.size();) {
        const Character next = Read(text, offset);
        offset += next.bytes;
        if (next.Units() == 1) {
            units += static_cast<char16_t>(next.code);
        } else {
            units.append(PairOf(next.code).data(), 2);
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char32_t unit = text[i];
        const bool isPair = unit >= 0xD800 && unit < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        if (isPair) {
            // Undoes PairOf: 0xD83D and 0xDE00 give (0x7D << 10) + 0x200 = 0x1F600. The ++i
            // consumes the second half.
            Append(bytes, ((unit - 0xD7C0) << 10) + (text[++i] & 0x3FF));
        } else if (unit >= 0xD800 && unit < 0xE000) {
            bytes += replacement;
        } else {
            Append(bytes, unit);
        }
    }
    return bytes;
}

// An invalid byte comes back as the three bytes of U+FFFD, so the texts differ, while a U+FFFD
// that was properly encoded survives the round trip.
bool IsUtf8(std::string_view text) { return ToUtf8(FromUtf8(text)) == text; }

}  // namespace rail::utf16
