#pragma once

#include <string>

namespace rail {

// Builds every asset of the packed bundles once, and logs what the game would log or silently leave out: unknown
// classes and fields, values that don't fit, missing references, and panels whose scripts lack a button's handler.
// Returns the number of such faults. `scriptFolder` holds the panels' scripts.
int CheckAssets(const std::string& bundleFolder, const std::string& scriptFolder);

}  // namespace rail
