#pragma once

#include <span>
#include <string>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in the tutorials' tables that `TableCheck` can't find: missing arguments of orders and
// conditions, and panels, widgets, button handlers, animation keys and scene objects that don't exist. Those are looked
// up in the bundles in `assetFolder`, and aren't checked without that folder. A missing scene object is only a warning,
// since the game may create it.
TableCheck::Report CheckGuides(std::span<const TableCheck::Table> tables, const std::string& assetFolder);

}  // namespace rail
