#pragma once

#include <string>
#include <string_view>

namespace rail::engine {

// Returns the URL to request, with spaces and non-ASCII bytes escaped, also in local file paths. Throws FormatException
// unless the scheme is http, https or file.
std::string RequestUrl(std::string_view url);

// Sends all requests for the host to this address instead, such as "127.0.0.1:8080". "" removes the redirection.
// Thread-safe. For the servers of tests and of the sample game.
void RedirectHost(const std::string& host, const std::string& address);

}  // namespace rail::engine
