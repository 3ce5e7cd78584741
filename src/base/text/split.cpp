#include "base/text/split.h"

namespace rail {

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (std::size_t at = 0; at != std::string_view::npos;) {
        const std::size_t end = text.find(separator, at);
        parts.push_back(text.substr(at, end - at));
        at = end == std::string_view::npos ? end : end + separator.size();
    }
    return parts;
}

}  // namespace rail
