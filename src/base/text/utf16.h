#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The game counts and cuts characters as UTF-16 units; text in memory is UTF-8. A byte that fits
// no character counts as one unit and reads as U+FFFD.
namespace rail::utf16 {

std::size_t Length(std::string_view text);

// The byte where the character with this unit begins, or the text's size past its end.
std::size_t OffsetOf(std::string_view text, std::size_t index);

// One unit, which may be half of a character; 0 past the text's end.
char16_t UnitAt(std::string_view text, std::size_t index);

// `count` units from `index` on, fewer where the text ends. A character beyond U+FFFF has two
// units; half of one comes out as U+FFFD. Code that takes text apart unit by unit and joins it
// again works on a `std::u16string` instead.
std::string Cut(std::string_view text, std::size_t index, std::size_t count = std::string_view::npos);

std::u16string FromUtf8(std::string_view text);
std::string ToUtf8(std::u16string_view text);

}  // namespace rail::utf16
