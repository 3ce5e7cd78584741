#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// The functions in a panel's ViewFunction module, which its buttons call. `panel` is the folder of its scripts, such as
// "UIBag". Returns nullopt if there is no such module.
std::optional<std::vector<std::string>> FindHandlers(const std::string& scriptFolder, std::string_view panel);

}  // namespace rail
