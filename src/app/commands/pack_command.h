#pragma once

#include <span>
#include <string>
#include <vector>

namespace rail {

// Bundles the assets in `from` into the package folder `to`. Throws with one message line per invalid file.
void PackAssets(const std::string& from, const std::string& to);

// Does the same, but returns the mistakes in all assets, a line each, including those that `CheckAssets` finds. If
// there are invalid files, it keeps the old bundles.
std::vector<std::string> PackAndCheckAssets(const std::string& from, const std::string& to,
                                            const std::string& scriptFolder);

// `pack FROM TO` bundles the assets in FROM, using the packing strategy in the package folder TO, and writes the
// bundles there. It prints the mistakes in assets, and fails if there are any.
int RunPackCommand(std::span<char* const> arguments);

}  // namespace rail
