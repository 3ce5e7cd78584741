#pragma once

#include "script/compiler/script_builder.h"

namespace rail::gs {

// Compiles an infix expression of + - * / and parentheses. Variables get their slots from the builder. Throws
// as3r::Error with the builder's current line.
Formula CompileFormula(const Item& item, ScriptBuilder& builder);

}  // namespace rail::gs
