#pragma once

#include <memory>
#include <utility>

#include "base/object/object.h"

namespace rail::engine {

// Calls into the game from the engine. What the callback throws is logged with type, message and
// trace, and the next callback runs; within a callback nothing is caught. Objects that are
// destroyed meanwhile keep their memory until the outermost of these returns.
class Callback {
public:
    template <class Call>
    static void Run(Call&& call) {
        const Callback depth;
        try {
            std::forward<Call>(call)();
        } catch (...) {
            Report();
        }
    }
    // Takes an object whose life has ended: at once, or when the outermost callback returns.
    static void FreeLater(std::unique_ptr<Object> ended);

private:
    Callback() { ++_depth; }
    ~Callback() {
        if (--_depth == 0 && _hasEnded) FreeEnded();
    }
    static void Report();
    static void FreeEnded();

    // Of the thread's own call stack, hence no service's.
    static inline constinit thread_local int _depth = 0;
    static inline constinit thread_local bool _hasEnded = false;
};

}  // namespace rail::engine
