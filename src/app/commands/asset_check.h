#pragma once

#include <string>
#include <vector>

namespace rail {

// Builds every asset of the packed bundles once. Returns what the game would log or silently leave out, a line each:
// unknown classes and fields, values that don't fit, missing references, and panels whose scripts lack a button's
// handler. `scriptFolder` holds the panels' scripts.
std::vector<std::string> CheckAssets(const std::string& bundleFolder, const std::string& scriptFolder);

}  // namespace rail
