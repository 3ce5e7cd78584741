#pragma once

#include <vector>

#include "script/vm/fast_code.h"

namespace rail::gs {

enum class RegisterStores : bool { KeepAll, DropUnread };

// Lets instructions write their result straight to where a move would carry it, drops stores to the register that
// nothing reads, and resolves target lines to instructions. `code` is in the order of its lines.
FastCode OptimizeAndLink(std::vector<Instruction> code, std::size_t lineCount, RegisterStores stores);

}  // namespace rail::gs
