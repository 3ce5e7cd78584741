#pragma once

#include <string_view>
#include <vector>

namespace rail {

// Keeps empty parts. The results point into `text`.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator);
// Returns the non-empty lines. Accepts any line ending and skips a byte order mark.
std::vector<std::string_view> Lines(std::string_view text);

}  // namespace rail
