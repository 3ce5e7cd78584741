#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace rail {

// Any thread may start, stop and read it.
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

    // The nanoseconds that it counted, or while it runs its start, negated.
    std::atomic<std::int64_t> _state = 0;
};

}  // namespace rail
