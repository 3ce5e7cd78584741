/*
 * Parses atlas lines into a lookup: "icons#ui/main" maps icons to ui/main, and a third field is
 * ignored.
 */
#include "resources/loading/atlas_dictionary.h"

#include "base/text/split.h"

namespace rail {

AtlasDictionary ReadAtlasDictionary(std::string_view text) {
    AtlasDictionary folders;
    for (const std::string_view line : Lines(text)) {
        const auto parts = Split(line, "#");
        if (parts.size() >= 2) folders.Set(parts[0], parts[1]);
    }
    return folders;
}

}  // namespace rail
