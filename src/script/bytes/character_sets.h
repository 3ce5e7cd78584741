#pragma once

#include <string>
#include <string_view>

namespace rail::as3r::character_sets {

// Text from and to bytes of another character set: "gb2312", "utf-16", "us-ascii" … What the set lacks
// becomes its question mark.
std::string Decode(std::string_view bytes, const std::string& name);  // throws Argument for an unknown set
std::string Encode(std::string_view text, const std::string& name);   // in UTF-8 for an unknown set

}  // namespace rail::as3r::character_sets
