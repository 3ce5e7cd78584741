#pragma once

#include <string>
#include <string_view>

namespace rail::as3r {

// The order in which players read texts, "a" before "B", the same on every machine. All that isn't
// shown sorted compares texts by their characters.
int CompareCulture(std::string_view one, std::string_view two);

// Whose bytes compare as the texts do: for those who compare a text many times.
std::string CultureKey(std::string_view text);

}  // namespace rail::as3r
