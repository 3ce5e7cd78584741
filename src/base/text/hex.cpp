#include "base/text/hex.h"

namespace rail {

std::string ToHex(std::span<const std::uint8_t> bytes, std::string_view separator) {
    std::string hex;
    hex.reserve(bytes.size() * (2 + separator.size()));
    for (const std::uint8_t byte : bytes) {
        if (!hex.empty()) hex += separator;
        AppendHex(hex, byte);
    }
    return hex;
}

std::string ToHex(std::string_view bytes, std::string_view separator) {
    return ToHex(std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()), separator);
}

void AppendHex(std::string& out, std::uint8_t byte) {
    constexpr char digits[] = "0123456789ABCDEF";
    out += digits[byte >> 4];
    out += digits[byte & 15];
}

}  // namespace rail
