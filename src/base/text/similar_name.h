#pragma once

#include <span>
#include <string_view>

namespace rail {

// Returns the candidate that `name` looks like a slip of the pen of, or an empty view.
std::string_view FindSimilarName(std::string_view name, std::span<const std::string_view> candidates);

}  // namespace rail
