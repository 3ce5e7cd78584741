#pragma once

#include <string>
#include <string_view>

namespace rail::as3r::character_sets {

// Converts strings to and from other character sets: "gb2312", "utf-16", "us-ascii" … Unsupported characters become
// "?".
std::string Decode(std::string_view bytes, const std::string& name);  // throws ArgumentException for an unknown set
std::string Encode(std::string_view text, const std::string& name);   // an unknown set gives UTF-8

}  // namespace rail::as3r::character_sets
