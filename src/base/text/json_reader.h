#pragma once

#include <string_view>

#include "base/value/value.h"

namespace rail {

// Parses JSON (comments allowed) into a tree of `ValueMap` and `ValueList`, keeping member order. Integers become
// 64-bit. Throws FormatException with the line and column of the error.
Value ReadJson(std::string_view text);

}  // namespace rail
