#pragma once

#include <string>

namespace rail {

// Deletes what keeps `path` from being a file in `folder`: a folder of that name, or a file that has the name of one of
// its folders. Never touches anything outside `folder`, except a file in place of that itself. Thread-safe.
void MakeRoomFor(const std::string& path, const std::string& folder);

}  // namespace rail
