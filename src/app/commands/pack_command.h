#pragma once

#include <span>

namespace rail {

// `pack FROM TO` bundles the assets in FROM, using the packing strategy in the package folder TO, and writes the
// bundles there. Returns the exit code.
int RunPackCommand(std::span<char* const> arguments);

}  // namespace rail
