#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

namespace rail::engine {

// An empty folder of its own for one test.
class TempFolder {
public:
    TempFolder() {
        char name[] = "/tmp/rail_test_XXXXXX";
        path = ::mkdtemp(name);
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    std::string operator/(const std::string& name) const { return path + "/" + name; }

    std::string path;
};

}  // namespace rail::engine
