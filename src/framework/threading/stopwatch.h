#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace rail {

// Thread-safe.
class Stopwatch {
public:
    void Restart() { _state = -Now(); }
    void Stop() {
        std::int64_t state = _state;
        while (state < 0 && !_state.compare_exchange_weak(state, Now() + state)) {
        }
    }
    std::int64_t ElapsedMilliseconds() const {
        const std::int64_t state = _state;
        return (state < 0 ? Now() + state : state) / 1'000'000;
    }

private:
    static std::int64_t Now() {
        return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1);
    }

    // The elapsed nanoseconds when stopped; the negated start time while running.
    std::atomic<std::int64_t> _state = 0;
};

}  // namespace rail
