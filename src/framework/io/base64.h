#pragma once

#include <string>
#include <string_view>

namespace rail {

// Bytes as text of 64 safe characters, padded with "=".
std::string EncodeBase64(std::string_view bytes);
// Blanks and line ends don't count. Throws Format, with the place of the first wrong character.
std::string DecodeBase64(std::string_view text);

}  // namespace rail
