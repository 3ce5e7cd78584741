#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in a story script: commands that are no rows of the plot table, fields that their kind lacks,
// and values that don't fit. `file` is for the messages. `check` must have run.
std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const TableCheck::Table& plots,
                                    const TableCheck& check);

}  // namespace rail
