#pragma once

#include <string>
#include <vector>

namespace rail {

class UtilsCSV {
public:
    // A row for each line, cut at every comma; quotes mean nothing. Throws when the file can't be read.
    static std::vector<std::vector<std::string>> ReadCSV(const std::string& filePath);
};

}  // namespace rail
