#pragma once

#include <string_view>

namespace rail {

// Whether a path from outside the program stays inside the folder that it is appended to: it isn't empty or absolute,
// and has no drive, zero byte or ".." part. Both slashes count as separators.
constexpr bool StaysInFolder(std::string_view path) {
    constexpr std::string_view separators = "/\\";
    if (path.empty() || separators.find(path.front()) != path.npos) return false;
    if (path.find_first_of(std::string_view(":\0", 2)) != path.npos) return false;
    for (std::size_t end = 0; end != path.npos; path.remove_prefix(end + 1)) {
        end = path.find_first_of(separators);
        if (path.substr(0, end) == "..") return false;
    }
    return true;
}

}  // namespace rail
