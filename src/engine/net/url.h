#pragma once

#include <string>
#include <string_view>

namespace rail::engine {

// Percent signs for everything but letters, digits and "-_.~", as a value in an address or a form needs it.
std::string EscapeUrl(std::string_view text);
std::string UnescapeUrl(std::string_view text);  // what is no valid escape stays as it is

// The address as it is requested: blanks and letters beyond ASCII escaped, paths of local files too.
// Throws Format for what is no http, https or file address.
std::string RequestUrl(std::string_view url);

}  // namespace rail::engine
