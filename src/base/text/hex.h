#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace rail {

// Two upper-case hex digits per byte, with `separator` between bytes.
std::string ToHex(std::span<const std::uint8_t> bytes, std::string_view separator = {});
std::string ToHex(std::string_view bytes, std::string_view separator = {});
void AppendHex(std::string& out, std::uint8_t byte);

}  // namespace rail
