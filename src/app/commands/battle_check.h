#pragma once

#include <span>

#include "data/manager/table_check.h"

namespace rail {

// Returns what the battle's tables say in vain: events after the end of their state, and skill levels that lack a
// number which the other levels have.
TableCheck::Report CheckBattle(std::span<const TableCheck::Table> tables);

}  // namespace rail
