#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Strings are stored as UTF-8, but the game counts and slices them in UTF-16 code units. An invalid byte counts as one
// unit and reads as U+FFFD.
namespace rail::utf16 {

std::size_t Length(std::string_view text);

// Returns the byte offset of the character that contains this unit, or the string's size if out of range.
std::size_t OffsetOf(std::string_view text, std::size_t index);

// Returns one code unit (possibly a surrogate), or 0 if out of range.
char16_t UnitAt(std::string_view text, std::size_t index);

// Returns up to `count` units starting at `index`. Half of a surrogate pair becomes U+FFFD, so code that splits and
// rejoins unit by unit should use a `std::u16string`.
std::string Cut(std::string_view text, std::size_t index, std::size_t count = std::string_view::npos);

std::u16string FromUtf8(std::string_view text);
std::string ToUtf8(std::u16string_view text);
bool IsUtf8(std::string_view text);  // false if it has another encoding

}  // namespace rail::utf16
