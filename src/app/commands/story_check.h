#pragma once

#include <span>
#include <string>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in the story scripts that the table of paragraphs names, and which the game would skip or
// stumble over only when it plays them: missing sections and end marks, jumps to nowhere, unknown commands and fields,
// values that don't fit, lines that are none of these, and buttons of other panels that don't exist. `check` must have
// run. `scriptFolder` holds the panels' scripts; if there is no such folder, buttons go unchecked.
TableCheck::Report CheckStories(std::span<const TableCheck::Table> tables, const TableCheck& check,
                                const std::string& assetFolder, const std::string& scriptFolder);

}  // namespace rail
