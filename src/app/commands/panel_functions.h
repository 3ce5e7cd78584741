#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// The functions in a module of a panel's scripts: its buttons call those of "ViewFunction", and the panel itself those
// of "LuaBehaviour". `panel` is the folder of its scripts, such as "UIBag". Returns nullopt if there is no such module.
std::optional<std::vector<std::string>> FindFunctions(const std::string& scriptFolder, std::string_view panel,
                                                      std::string_view module);

}  // namespace rail
