#pragma once

#include "base/error/exception.h"

namespace rail {

// Place one in each recursive call on script data, which may contain itself: throws before the stack overflows.
class NestingGuard {
public:
    NestingGuard() {
        if (depth >= deepest) throw InvalidOperationException("a structure contains itself, or is nested too deep");
        ++depth;
    }
    NestingGuard(const NestingGuard&) = delete;
    NestingGuard& operator=(const NestingGuard&) = delete;
    ~NestingGuard() { --depth; }

private:
    static constexpr int deepest = 500;
    static inline constinit thread_local int depth = 0;
};

}  // namespace rail
