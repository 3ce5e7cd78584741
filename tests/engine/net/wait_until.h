#pragma once

#include <chrono>
#include <thread>

namespace rail::engine {

// For what other threads do. False when it takes far too long.
template <class Condition>
bool WaitUntil(const Condition& isMet) {
    using namespace std::chrono_literals;
    const auto end = std::chrono::steady_clock::now() + 20s;
    while (!isMet()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

}  // namespace rail::engine
