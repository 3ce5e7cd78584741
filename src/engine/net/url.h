#pragma once

#include <string>
#include <string_view>

namespace rail::engine {

// The address as it is requested: blanks and letters beyond ASCII escaped, paths of local files too.
// Throws Format for what is no http, https or file address.
std::string RequestUrl(std::string_view url);

}  // namespace rail::engine
