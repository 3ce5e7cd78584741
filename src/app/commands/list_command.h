#pragma once

#include <map>
#include <span>
#include <string>

namespace rail {

// Returns the list that the publisher signs for a version: its files and what is inside their archives. See
// `SignedFiles`. The place is the version's folder on the content server, and the files include "desc.bin".
std::string ListFiles(const std::string& place, const std::map<std::string, std::string>& files);

// Writes the list into a version's folder. Returns the exit code.
int RunListCommand(std::span<char* const> arguments);

}  // namespace rail
