#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// Padded uses "+", "/" and "=" padding. UrlSafe uses "-" and "_" and no padding, for URLs and file names.
enum class Base64 : std::uint8_t { Padded, UrlSafe };

std::string EncodeBase64(std::string_view bytes, Base64 kind = Base64::Padded);
// Ignores whitespace. Throws FormatException with the position of the first invalid character. UrlSafe also accepts
// padded input.
std::string DecodeBase64(std::string_view text, Base64 kind = Base64::Padded);

}  // namespace rail
