#pragma once

#include <string>
#include <string_view>

namespace rail::as3r {

// Dictionary order ("a" before "B"), identical on every machine. Use it only for lists shown to players; everything
// else compares by code point.
int CompareCulture(std::string_view one, std::string_view two);

// Returns a sort key whose byte order matches `CompareCulture`, for repeated comparisons.
std::string CultureKey(std::string_view text);

}  // namespace rail::as3r
