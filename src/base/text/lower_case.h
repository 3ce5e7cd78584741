#pragma once

#include <string>
#include <string_view>

namespace rail {

// Only the letters A to Z change: file names, addresses and keys have no others that matter.
constexpr char LowerLetter(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
}
std::string InLowerCase(std::string_view text);

}  // namespace rail
