#pragma once

#include <span>

namespace rail {

// `pack FROM TO` packs the assets in FROM by the packing strategy of the packaged files in TO, and puts the
// bundles beside it. Returns the program's exit code.
int RunPackCommand(std::span<char* const> arguments);

}  // namespace rail
