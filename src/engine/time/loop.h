#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "engine/time/service.h"

namespace rail::engine {

// The phases of a frame, in order. Those from `FixedStart` to `Physics` run once per due fixed step, which may be zero
// or several times per frame.
enum class Phase : std::uint8_t {
    Input,
    WidgetEvents,
    MainQueue,
    FinishedLoads,
    FixedStart,
    FixedUpdate,
    FixedTweens,
    Physics,
    Start,
    Update,
    Routines,
    Animation,  // animators, timelines, particles, media, spline followers
    Tweens,
    LateUpdate,
    Destruction,
    Cameras,
    EndOfFrame,
    Quit,  // once, after the last frame
    Count,
};

// The main loop. Services add their callbacks in their constructors; within a phase they run in that order.
class Loop : public Service<Loop> {
public:
    void Join(Phase phase, std::function<void()> work);

    // Runs frames in real time until `Quit`.
    void Run();
    // Runs one frame of the given duration. Used by tests and headless runs.
    void Frame(double seconds);
    // Runs one fixed step outside any frame.
    void Step();

    // Quits after the current frame, or after the next if none is running.
    void Quit() { _isQuitting = true; }
    bool IsQuitting() const { return _isQuitting; }
    bool IsOver() const { return _isOver; }
    // Shuts down immediately, as destroying the engine without `Quit` does.
    void End();

    int targetFrameRate = -1;  // 0 or less is unlimited

private:
    void RunFrame(double seconds);
    void RunPhases(Phase first, Phase last);
    void FixedStep();

    std::array<std::vector<std::function<void()>>, static_cast<std::size_t>(Phase::Count)> _work;
    double _accumulatedTime = 0;  // time not yet consumed by fixed steps
    bool _isQuitting = false;
    bool _isOver = false;
};

}  // namespace rail::engine
