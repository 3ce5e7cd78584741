#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in a story script: commands that are no rows of the plot table, fields that their kind lacks,
// values that don't fit, and buttons of other panels that don't exist. `file` is for the messages. `check` must have
// run. `scriptFolder` holds the panels' scripts; if there is no such folder, buttons go unchecked.
std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const TableCheck::Table& plots,
                                    const TableCheck& check, const std::string& scriptFolder);

}  // namespace rail
