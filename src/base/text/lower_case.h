#pragma once

#include <string>
#include <string_view>

namespace rail {

// Only A to Z change, whatever the locale. Meant for file names, URLs and keys.
constexpr char ToLowerAscii(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
}
std::string ToLowerAscii(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

}  // namespace rail
