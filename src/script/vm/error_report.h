#pragma once

#include <string>
#include <string_view>

#include "script/compiler/script.h"
#include "script/dynamic/wide_cast.h"

// What error reports and traces share.
namespace rail::gs {

using as3r::TextOrNull;

// Cuts after `length` UTF-16 units and marks the cut with "..".
std::string Abbreviate(std::string_view text, std::size_t length = 20);
// Of several names for one slot or line, the last wins.
OrderedMap<std::int32_t, String> NamesByNumber(const NameTable& table);

}  // namespace rail::gs
