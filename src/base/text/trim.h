#pragma once

#include <string_view>

namespace rail {

// Strips ASCII whitespace from both ends. The result points into `text`.
constexpr std::string_view Trim(std::string_view text) {
    constexpr std::string_view whitespace = " \t\n\v\f\r";
    const std::size_t first = text.find_first_not_of(whitespace);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(whitespace) - first + 1);
}

}  // namespace rail
