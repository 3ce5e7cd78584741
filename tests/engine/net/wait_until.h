#pragma once

#include <chrono>
#include <thread>

namespace rail::engine {

// Waits for another thread. Returns false on timeout.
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
