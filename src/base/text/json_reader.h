#pragma once

#include <string_view>

#include "base/value/value.h"

namespace rail {

// JSON, in which comments are allowed, as a tree of `ValueMap` and `ValueList`, members in the order of
// the text. Whole numbers come as 64-bit integers. Throws Format with the line and column of a fault.
Value ReadJson(std::string_view text);

}  // namespace rail
