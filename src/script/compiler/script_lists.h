#pragma once

#include <cstdint>

#include "script/compiler/script.h"

// A script as the nested lists that containers store:
//
//     0 header       [labels, meta, comments by line, variable tables, null]
//     1 codes        one for each line, XORed with the command seed
//     2 arguments    for each line null, its only operand, or the list of its operands
//     3 patch lists  for each line null, [slot] or [length, position, slot, ...]: the operands that are variables
//     4 source lines
//     5 argument counts
//     6 null
//
// TZQ can store neither dictionaries nor the undefined value. A case table is therefore an array of values and lines
// in turn, and the undefined value the object {undefined: true}.
namespace rail::gs {

Value ScriptToLists(const Script& script, std::int32_t commandSeed = 0);
// Trusts nothing in `lists`: whatever doesn't have the form above throws FormatException.
Shared<Script> ScriptFromLists(const Value& lists, std::int32_t commandSeed = 0);

}  // namespace rail::gs
