#pragma once

#include <span>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in the battle's tables that the game itself would ignore: events after the end of their state,
// and skill levels that lack a number which the other levels have.
TableCheck::Report CheckBattle(std::span<const TableCheck::Table> tables);

}  // namespace rail
