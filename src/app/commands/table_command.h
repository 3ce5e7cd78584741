#pragma once

#include <span>
#include <string>

namespace rail {

// `table FROM TO` converts a table between XML and binary, or all XML tables in a folder to binary.
int RunTableCommand(std::span<char* const> arguments);

// Throws if a table is malformed or unknown.
void ConvertTables(const std::string& from, const std::string& to);

}  // namespace rail
