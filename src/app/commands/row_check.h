#pragma once

#include <filesystem>
#include <span>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in rows that the game itself would ignore, such as events after the end of their state, skill
// levels that lack a number which the others have, and unknown behaviour trees. `check` must have run.
TableCheck::Report CheckRows(std::span<const TableCheck::Table> tables, const TableCheck& check,
                             const std::filesystem::path& assetFolder);

}  // namespace rail
