#pragma once

#include <string_view>

#include "data/framework/mod_vo.h"

namespace rail {

// The function by which table editors sum up a list's item in one line; none for an unknown name. The names are
// those of the columns' `summary=` in records/.
ModPropertyVO::ShowArrayDetail FindItemSummary(std::string_view factory, std::string_view name);

}  // namespace rail
