#pragma once

#include <span>
#include <string>

namespace rail {

// `table FROM TO [UPDATED]` converts a table between XML and binary, or all XML tables in a folder to binary.
int RunTableCommand(std::span<char* const> arguments);

// Throws if a table is malformed or unknown. Those of a hot update are checked together with the packaged ones that
// they don't replace. They need the package folder with the update's files over the packaged ones.
void ConvertTables(const std::string& from, const std::string& to, const std::string& updatedPackage = "");

}  // namespace rail
