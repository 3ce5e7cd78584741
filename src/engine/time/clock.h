#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "engine/time/service.h"

namespace rail::engine {

// What time it is. Inside a fixed step `Time` and `DeltaTime` are the step's.
class Clock : public Service<Clock> {
public:
    // Scaled by `timeScale`; 0 while the game stands still.
    float DeltaTime() const { return _inFixedStep ? fixedDeltaTime : _frameDelta; }
    double Time() const { return _inFixedStep ? _fixedTime : _frameTime; }
    double FixedTime() const { return _fixedTime; }
    float UnscaledDeltaTime() const { return _unscaledDelta; }
    // The machine's time, which ignores scale and pause; frames driven by hand add theirs. From any thread.
    double RealtimeSinceStartup() const;
    std::int64_t FrameCount() const { return _frameCount; }
    bool IsInFixedStep() const { return _inFixedStep; }

    float timeScale = 1;
    float fixedDeltaTime = 1.0f / 60;
    // At most this much of a long frame counts, so that one hitch doesn't bring dozens of steps.
    float longestFrame = 1.0f / 3;

private:
    friend class Loop;

    void Skip(double seconds);  // real time that the machine didn't take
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
