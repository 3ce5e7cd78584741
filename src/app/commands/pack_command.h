#pragma once

#include <span>
#include <string>

namespace rail {

// Bundles the assets in `from` into the package folder `to`. Throws with one message line per invalid file.
void PackAssets(const std::string& from, const std::string& to);

// `pack FROM TO` bundles the assets in FROM, using the packing strategy in the package folder TO, and writes the
// bundles there. It fails if an asset doesn't fit the game, see asset_check.h.
int RunPackCommand(std::span<char* const> arguments);

}  // namespace rail
