#pragma once

#include <string>
#include <string_view>

namespace rail {

// The text in quotes as JSON writes it, with what JSON gives a meaning escaped.
void AppendJsonText(std::string& out, std::string_view text);

}  // namespace rail
