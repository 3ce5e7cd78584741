#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"

namespace rail::engine {
class GameObject;
}

namespace rail::ui {

// Writes the skeleton of a panel's Lua modules, by default into the editor's script folder. The view is rewritten, the
// handlers are merged, and an existing behaviour or data model is left alone. Throws if a file can't be written.
void GeneratePanelScripts(const engine::GameObject& panel, const std::string& folder = "");

// The handlers that the panel's components call, in the order of the hierarchy.
std::vector<String> CollectCallBackNames(const engine::GameObject& panel);

// Adds stubs for the `names` that the module lacks, and moves handlers that start with `prefix` but are no longer
// called to its end. Hand-written lines are kept. Throws FormatException if the module's table can't be found.
std::string MergeViewFunctions(std::string_view module, std::string_view prefix, std::vector<String> names);

}  // namespace rail::ui
