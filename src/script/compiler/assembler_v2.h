#pragma once

#include "script/compiler/assembler.h"

namespace rail::gs {

// The second syntax for the same commands, read in one pass over each line. Only blanks separate arguments, strings
// have backslash escapes, ";" and "/" start comments, and "@" marks a formula without an operator. There are no
// private stacks, no meta comments and no "$x = cmd a b".
class GSAssemblerLiteV2 : public GSAssemblerLite {
protected:
    Shared<Script> AssembleText(std::string_view text, const GSAssemblerOptions& options, const String& name) override;
};

}  // namespace rail::gs
