#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "engine/time/service.h"

namespace rail::engine {

// The game clock. Inside a fixed step, `Time` and `DeltaTime` refer to the step.
class Clock : public Service<Clock> {
public:
    // Scaled by `timeScale`, so 0 while paused.
    float DeltaTime() const { return _inFixedStep ? fixedDeltaTime : _frameDelta; }
    double Time() const { return _inFixedStep ? _fixedTime : _frameTime; }
    double FixedTime() const { return _fixedTime; }
    float UnscaledDeltaTime() const { return _unscaledDelta; }
    // Real time, unaffected by scale and pause. Manually stepped frames add their duration. Thread-safe.
    double RealtimeSinceStartup() const;
    std::int64_t FrameCount() const { return _frameCount; }
    bool IsInFixedStep() const { return _inFixedStep; }

    float timeScale = 1;
    float fixedDeltaTime = 1.0f / 60;
    // Frame time is capped at this, so that one hitch doesn't cause dozens of fixed steps.
    float longestFrame = 1.0f / 3;

private:
    friend class Loop;

    void Skip(double seconds);  // advances real time without waiting
    void BeginFrame(double seconds);

    double _frameTime = 0;
    double _fixedTime = 0;
    std::atomic<double> _skipped = 0;
    const std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
    float _frameDelta = 0;
    float _unscaledDelta = 0;
    std::int64_t _frameCount = 0;
    bool _inFixedStep = false;
};

}  // namespace rail::engine
