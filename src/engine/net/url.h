#pragma once

#include <string>
#include <string_view>

namespace rail::engine {

// Returns the URL to request, with spaces and non-ASCII bytes escaped, also in local file paths. Throws FormatException
// unless the scheme is http, https or file.
std::string RequestUrl(std::string_view url);

}  // namespace rail::engine
