#pragma once

#include <string>
#include <vector>

namespace rail {

class UtilsCSV {
public:
    // Splits each line at every comma; quoting isn't supported. Throws if the file can't be read.
    static std::vector<std::vector<std::string>> ReadCSV(const std::string& filePath);
};

}  // namespace rail
