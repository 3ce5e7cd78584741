#include "resources/loading/atlas_dictionary.h"

#include <algorithm>

#include "base/text/split.h"

namespace rail {

AtlasDictionary ReadAtlasDictionary(std::string_view text) {
    AtlasDictionary folders;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        const auto parts = Split(text.substr(0, end), "#");
        if (parts.size() >= 2) folders.Set(parts[0], parts[1]);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return folders;
}

}  // namespace rail
