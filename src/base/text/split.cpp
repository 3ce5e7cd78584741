/*
 * Cuts text into views at a separator or at line ends without copying characters, so the text must
 * outlive the results.
 */
#include "base/text/split.h"

#include <algorithm>

namespace rail {

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    if (separator.empty()) return {text};
    std::vector<std::string_view> parts;
    // A separator at the end leaves `at` equal to the size, which adds a last empty part: "a,"
    // gives "a" and "". Empty text gives one empty part.
    for (std::size_t at = 0; at != std::string_view::npos;) {
        const std::size_t end = text.find(separator, at);
        parts.push_back(text.substr(at, end - at));
        at = end == std::string_view::npos ? end : end + separator.size();
    }
    return parts;
}

std::vector<std::string_view> Lines(std::string_view text) {
    constexpr std::string_view byteOrderMark = "\xef\xbb\xbf";
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        // A \r\n counts as two line ends with an empty line between them, which is dropped here
        // like any blank line.
        if (end > 0) lines.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

}  // namespace rail
