#pragma once

#include <span>

namespace rail {

// Packs a folder into a JAB archive, or unpacks one. Returns the exit code.
int RunJabCommand(std::span<char* const> arguments);

}  // namespace rail
