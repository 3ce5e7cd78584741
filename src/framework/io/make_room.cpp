#include "framework/io/make_room.h"

#include <unistd.h>

#include <filesystem>

namespace rail {

namespace fs = std::filesystem;

void MakeRoomFor(const std::string& path, const std::string& folder) {
    fs::path place = fs::path(folder + "/").lexically_normal().parent_path();
    const fs::path below = fs::path(path).lexically_normal().lexically_relative(place);
    if (below.empty() || *below.begin() == ".." || below == ".") return;
    std::error_code ignored;  // the caller's own attempt reports what is wrong
    for (const fs::path& part : below) {
        // Unlike `fs::remove`, this spares a folder that another thread creates meanwhile.
        if (!fs::is_directory(place, ignored)) ::unlink(place.c_str());
        place /= part;
    }
    if (fs::is_directory(place, ignored)) fs::remove_all(place, ignored);
}

}  // namespace rail
