#include "engine/time/clock.h"

#include <algorithm>

namespace rail::engine {

double Clock::RealtimeSinceStartup() const {
    const std::chrono::duration<double> sinceStart = std::chrono::steady_clock::now() - _start;
    return sinceStart.count() + _lead.load(std::memory_order_relaxed);
}

void Clock::BeginFrame(double seconds) {
    const double now = RealtimeSinceStartup();
    const double due = _realTimeOfFrame + seconds;
    if (due > now) _lead.store(_lead.load(std::memory_order_relaxed) + due - now, std::memory_order_relaxed);
    _realTimeOfFrame = std::max(now, due);

    _unscaledDelta = std::min(static_cast<float>(seconds), longestFrame);
    _frameDelta = _unscaledDelta * timeScale;
    _frameTime += _frameDelta;
    ++_frameCount;
}

}  // namespace rail::engine
