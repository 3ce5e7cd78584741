#pragma once

#include <span>
#include <string>
#include <string_view>

namespace rail {

// The end of an error message: '; did you mean "Shield"?' if `name` looks like a misspelt candidate, else an empty
// string.
std::string DidYouMean(std::string_view name, std::span<const std::string_view> candidates);

}  // namespace rail
