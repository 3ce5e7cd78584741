#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// Bytes as text of 64 safe characters: with "+", "/" and a padding of "=", or with "-" and "_" and without padding, so
// that it can stand in addresses and file names.
enum class Base64 : std::uint8_t { Padded, ForAddresses };

std::string EncodeBase64(std::string_view bytes, Base64 kind = Base64::Padded);
// Blanks and line ends don't count. Throws Format, with the place of the first wrong character. The kind for addresses
// also reads the other.
std::string DecodeBase64(std::string_view text, Base64 kind = Base64::Padded);

}  // namespace rail
