#pragma once

#include <cstdint>

// Calls of `operator new` on this thread, in the whole benchmark program.
extern thread_local std::int64_t allocationCount;
