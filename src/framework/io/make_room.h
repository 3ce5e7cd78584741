#pragma once

#include <string>

namespace rail {

// Lets the caller write the file `path` below `folder`: deletes a folder at that path, and any file where one of its
// parent folders must be. Deletes nothing outside `folder`, except a file at `folder`'s own path. Thread-safe.
void MakeRoomFor(const std::string& path, const std::string& folder);

}  // namespace rail
