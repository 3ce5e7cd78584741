/*
 * Converts bytes to Base64 text and back, three bytes to four characters of six bits. Encoding
 * indexes an alphabet by the kind's numeric value; decoding uses tables built at compile time from
 * the same alphabets, so the two directions agree. The decoder counts characters instead of
 * slicing the text, since whitespace may split a group of four.
 */
#include "base/bytes/base64.h"

#include <array>
#include <cstdint>

#include "base/error/exception.h"

namespace rail {

namespace {

// The order must match the Base64 enumerators, whose values index this array and valuesOf.
constexpr std::string_view alphabets[] = {
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/",
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_",
};

// A decoding table for the first `count` alphabets, with -1 for invalid characters.
constexpr std::array<std::int8_t, 256> ValuesIn(std::size_t count) {
    std::array<std::int8_t, 256> made{};
    made.fill(-1);
    for (std::size_t kind = 0; kind < count; ++kind) {
        for (std::size_t i = 0; i < 64; ++i) {
            made[static_cast<unsigned char>(alphabets[kind][i])] = static_cast<std::int8_t>(i);
        }
    }
    return made;
}
// The second table takes in both alphabets, so UrlSafe decoding accepts + and / too.
constexpr std::array valuesOf{ValuesIn(1), ValuesIn(2)};

}  // namespace

std::string EncodeBase64(std::string_view bytes, Base64 kind) {
    const char* alphabet = alphabets[static_cast<std::size_t>(kind)].data();
    // Prefilled with =, so the padding is what the writes leave over: the single byte 0x4D gives T
    // and Q, and the text is TQ==.
    std::string text((bytes.size() + 2) / 3 * 4, '=');
    char* out = text.data();
    const auto write = [alphabet](char* place, std::uint32_t group, int count) {
        for (int i = 0; i < count; ++i) place[i] = alphabet[group >> (18 - 6 * i) & 63];
    };
    const auto* in = reinterpret_cast<const unsigned char*>(bytes.data());
    const unsigned char* const end = in + bytes.size();
    for (; end - in >= 3; in += 3, out += 4) write(out, std::uint32_t{in[0]} << 16 | in[1] << 8 | in[2], 4);
    if (end - in == 1) write(out, std::uint32_t{in[0]} << 16, 2);
    if (end - in == 2) write(out, std::uint32_t{in[0]} << 16 | in[1] << 8, 3);
    if (kind == Base64::UrlSafe) text.resize((bytes.size() * 4 + 2) / 3);
    return text;
}

std::string DecodeBase64(std::string_view text, Base64 kind) {
    const auto& values = valuesOf[static_cast<std::size_t>(kind)];
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    std::uint32_t group = 0;
    int characters = 0;
    int padding = 0;
    const auto addGroup = [&] {
        // Bits of earlier groups may still sit above bit 23; the cast to char drops them.
        for (int k = 0; k < 3 - padding; ++k) bytes += static_cast<char>(group >> (16 - 8 * k));
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const std::int8_t value = values[static_cast<unsigned char>(c)];
        // Padding can stand only third or fourth in a group, and the check below lets nothing but
        // padding follow it.
        const bool isPadding = c == '=' && characters % 4 >= 2;
        if ((value < 0 && !isPadding) || (padding > 0 && !isPadding)) {
            throw FormatException("the character at " + std::to_string(i) + " is not valid there in Base64");
        }
        group = group << 6 | (isPadding ? 0 : static_cast<std::uint32_t>(value));
        padding += isPadding ? 1 : 0;
        if (++characters % 4 == 0) addGroup();
    }
    const int rest = characters % 4;
    if (rest == 0) return bytes;
    if (kind == Base64::Padded || rest == 1 || padding > 0) {
        throw FormatException("a Base64 text of " + std::to_string(characters) + " characters is truncated");
    }
    // Treats the missing characters as padding: with a rest of 2, the 12 bits move up by 12 and
    // yield one byte. A rest of 1 has just six bits, too few for a byte.
    padding = 4 - rest;
    group <<= 6 * padding;
    addGroup();
    return bytes;
}

}  // namespace rail
