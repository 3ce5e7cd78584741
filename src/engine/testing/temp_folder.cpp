/*
 * Creates a uniquely named folder in the system's temporary directory and deletes it with its
 * contents.
 */
#include "engine/testing/temp_folder.h"

#include <stdlib.h>

#include <filesystem>

#include "base/error/exception.h"

namespace rail::engine {

TempFolder::TempFolder() : path(std::filesystem::temp_directory_path().string() + "/rail_test_XXXXXX") {
    // Replaces the Xs in place, so `path` then holds the real name.
    if (::mkdtemp(path.data()) == nullptr) throw Exception("can't create a temporary folder from " + path);
}

TempFolder::~TempFolder() {
    std::error_code error;
    // With an error code, a failed deletion doesn't throw from the destructor.
    std::filesystem::remove_all(path, error);
}

}  // namespace rail::engine
