/*
 * Measures real time and adds up the scaled time of the frames.
 */
#include "engine/time/clock.h"

#include <algorithm>

namespace rail::engine {

double Clock::RealtimeSinceStartup() const {
    const std::chrono::duration<double> sinceStart = std::chrono::steady_clock::now() - _start;
    return sinceStart.count() + _skipped.load(std::memory_order_relaxed);
}

void Clock::Skip(double seconds) {
    // Loading and storing are separate steps, so only one thread at a time may skip. Others may
    // read meanwhile.
    _skipped.store(_skipped.load(std::memory_order_relaxed) + seconds, std::memory_order_relaxed);
}

void Clock::BeginFrame(double seconds) {
    // At the default cap, a hitch of 2 seconds counts as a third of a second. The scale applies
    // after the cap.
    _unscaledDelta = std::min(static_cast<float>(seconds), longestFrame);
    _frameDelta = _unscaledDelta * timeScale;
    _frameTime += _frameDelta;
    ++_frameCount;
}

}  // namespace rail::engine
