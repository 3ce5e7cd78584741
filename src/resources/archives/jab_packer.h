#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// The input for packing a JAB archive.
struct JabContent {
    struct File {
        std::string path;
        std::string bytes;
        double time = 0;
    };

    std::uint8_t version = 4;
    bool isCompressed = true;
    std::string prefix = {};  // a folder prepended to all paths
    std::vector<File> files = {};
};

std::string PackJab(const JabContent& content);
JabContent UnpackJab(std::string_view archive);  // in memory; throws if it is damaged
// Reads all files of the folder, sorted by name so that the result is reproducible.
JabContent ReadJabContent(const std::string& folder);

}  // namespace rail
