#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// What a JAB archive is made of.
struct JabContent {
    struct File {
        std::string path;
        std::string bytes;
        double time = 0;
    };

    std::uint8_t version = 4;
    bool isCompressed = true;
    std::string prefix = {};  // a folder that all files go into
    std::vector<File> files = {};
};

std::string PackJab(const JabContent& content);
// All files of the folder, by their names, which doesn't depend on the machine.
JabContent ReadJabContent(const std::string& folder);

}  // namespace rail
