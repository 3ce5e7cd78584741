#include "framework/io/base64.h"

#include <array>
#include <cstdint>

#include "base/error/exception.h"

namespace rail {

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> values = [] {
    std::array<std::int8_t, 256> made{};
    made.fill(-1);
    for (std::size_t i = 0; i < alphabet.size(); ++i)
        made[static_cast<unsigned char>(alphabet[i])] = static_cast<std::int8_t>(i);
    return made;
}();

}  // namespace

std::string EncodeBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::uint32_t group = 0;
        for (std::size_t k = 0; k < 3; ++k) {
            group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0);
        }
        for (std::size_t k = 0; k < 4; ++k) {
            text += i + k <= bytes.size() ? alphabet[group >> (18 - 6 * k) & 63] : '=';
        }
    }
    return text;
}

std::string DecodeBase64(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t group = 0;
    int characters = 0;
    int padding = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const std::int8_t value = values[static_cast<unsigned char>(c)];
        const bool isPadding = c == '=' && characters % 4 >= 2;
        if ((value < 0 && !isPadding) || (padding > 0 && !isPadding)) {
            throw FormatException("the character at " + std::to_string(i) + " can't stand there in a Base64 text");
        }
        group = group << 6 | (isPadding ? 0 : static_cast<std::uint32_t>(value));
        padding += isPadding ? 1 : 0;
        if (++characters % 4 != 0) continue;
        for (int k = 0; k < 3 - padding; ++k) bytes += static_cast<char>(group >> (16 - 8 * k));
    }
    if (characters % 4 != 0)
        throw FormatException("a Base64 text of " + std::to_string(characters) + " characters is cut short");
    return bytes;
}

}  // namespace rail
