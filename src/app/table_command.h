#pragma once

#include <span>

namespace rail {

// `table ItemFactory.xml ItemFactory.bin`, or the other way round: the ending says which form a file has.
// Answers the program's exit code.
int RunTableCommand(std::span<char* const> arguments);

}  // namespace rail
