#pragma once

#include <span>
#include <string>

namespace rail {

// `table FROM TO`: turns a table from one file form into the other, or all XML tables of a folder into binary ones.
int RunTableCommand(std::span<char* const> arguments);

// Throws when a table is damaged, or isn't one of the game's.
void ConvertTables(const std::string& from, const std::string& to);

}  // namespace rail
