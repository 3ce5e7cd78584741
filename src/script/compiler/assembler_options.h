#pragma once

#include "base/object/ref.h"

namespace rail::gs {

class GSVirtualMachine;

struct GSAssemblerOptions {
    bool keepSourceCode = false;   // for error reports
    bool usePrivateStack = false;  // every label numbers its variables from slot 0
    bool useRecursive = false;     // only recorded in the script's `recLevel`
    bool useECMAPostfix = false;   // read by the second assembler only
    // If false, the script isn't rewritten for speed, and machines run it without their fast paths.
    bool optimize = true;
    // The new script sees the variables of this machine's script in the same slots.
    Ref<GSVirtualMachine> keepMemoryForVM;
};

}  // namespace rail::gs
