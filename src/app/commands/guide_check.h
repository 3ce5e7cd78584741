#pragma once

#include <span>
#include <string>

#include "data/manager/table_check.h"

namespace rail {

// Returns the mistakes in the tables of tutorials that are none of a single cell: arguments that an order or condition
// can't do without, and panels, widgets, button handlers, animation keys and scene objects that don't exist. Those are
// looked up among the bundles in `assetFolder`; if there is no such folder, they go unchecked. A scene object is only
// warned of, since the game may create it.
TableCheck::Report CheckGuides(std::span<const TableCheck::Table> tables, const std::string& assetFolder);

}  // namespace rail
