#pragma once

#include <memory>
#include <utility>

#include "base/object/object.h"

namespace rail::engine {

// Guards a call from the engine into the game. An exception is logged with its type, message and trace, and the next
// callback still runs. Objects destroyed during a callback aren't freed until the outermost one returns.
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
    // Frees an expired object: immediately, or when the outermost callback returns.
    static void FreeLater(std::unique_ptr<Object> ended);

private:
    Callback() { ++_depth; }
    ~Callback() {
        if (--_depth == 0 && _hasEnded) FreeEnded();
    }
    static void Report();
    static void FreeEnded();

    // Per call stack, so thread-local rather than in a service.
    static inline constinit thread_local int _depth = 0;
    static inline constinit thread_local bool _hasEnded = false;
};

}  // namespace rail::engine
