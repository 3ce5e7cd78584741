#pragma once

#include <string_view>
#include <vector>

namespace rail {

// The parts between the separators, empty ones too. They point into the text.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator);
// Those with something in them, whatever ends them; without the mark that some editors put before a text.
std::vector<std::string_view> Lines(std::string_view text);

}  // namespace rail
