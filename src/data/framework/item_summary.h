#pragma once

#include <string_view>

#include "data/framework/mod_vo.h"

namespace rail {

// Returns the function that table editors use to show a list item on one line, or null for an unknown name. The names
// come from `summary=` in records/.
ModPropertyVO::ShowArrayDetail FindItemSummary(std::string_view factory, std::string_view name);

}  // namespace rail
