#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace rail::ui {

// Returns the first icon token, such as "{coal2}", as a view into `text`. It is empty if there is none.
std::string_view FindIconToken(std::string_view text);

// An icon takes the room of these two characters.
inline constexpr std::string_view iconPlaceholder = "%%";
std::string ReplaceIconTokens(std::string_view text);

// Whether there is anything in braces within one line: an icon or a format argument.
bool HasBracePlaceholder(std::string_view text);

// The number of UTF-16 code units outside angle brackets.
std::size_t LengthWithoutTags(std::string_view text);

}  // namespace rail::ui
