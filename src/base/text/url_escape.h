#pragma once

#include <string>
#include <string_view>

namespace rail {

// Percent-encodes every byte except ASCII letters, digits, "-_.~" and the characters in `keep`.
std::string EscapeUrl(std::string_view text, std::string_view keep = {});
// Encodes a name or value as application/x-www-form-urlencoded: a space becomes "+", and only "*-._" are kept.
std::string EscapeFormField(std::string_view text);
// Decodes %XX sequences. Malformed ones are left unchanged.
std::string UnescapeUrl(std::string_view text);

}  // namespace rail
