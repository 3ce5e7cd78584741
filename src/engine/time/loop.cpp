/*
 * Drives the program frame by frame. `Run` measures real time while `Frame` is told the duration
 * and moves the clock itself, and both hand over to `RunFrame`. That runs the input phases, then
 * as many fixed steps as the accumulated time covers, then the remaining phases. A quit request is
 * acted on after those, when `End` runs the work joined for quitting.
 */
#include "engine/time/loop.h"

#include <chrono>
#include <thread>
#include <utility>

namespace rail::engine {

void Loop::Join(Phase phase, std::function<void()> work) {
    _work[static_cast<std::size_t>(phase)].push_back(std::move(work));
}

void Loop::Run() {
    using MachineClock = std::chrono::steady_clock;
    auto last = MachineClock::now();
    while (!_isOver) {
        const std::chrono::duration<double> pace(targetFrameRate > 0 ? 1.0 / targetFrameRate : 0.0);
        // Counted from the start of the previous frame, so the time that frame took is part of the
        // pace. At 50 frames per second, one that took 15 ms leaves 5 ms to sleep, and one that
        // took 30 ms leaves none.
        std::this_thread::sleep_until(last + std::chrono::duration_cast<MachineClock::duration>(pace));
        const auto now = MachineClock::now();
        RunFrame(std::chrono::duration<double>(now - last).count());
        last = now;
    }
}

void Loop::Frame(double seconds) {
    if (_isOver) return;
    Clock::Get().Skip(seconds);
    RunFrame(seconds);
}

void Loop::RunFrame(double seconds) {
    Clock& clock = Clock::Get();
    clock.BeginFrame(seconds);

    RunPhases(Phase::Input, Phase::FinishedLoads);
    _accumulatedTime += clock._frameDelta;
    // A tolerance, so that rounding in the summed frame times doesn't drop a step.
    constexpr double almost = 0.9999;
    // With steps of 0.02 s, 0.05 s gives two steps and leaves 0.01 s for the next frame. A step
    // length of 0 would never use up the time, hence the first condition.
    while (clock.fixedDeltaTime > 0 && _accumulatedTime >= clock.fixedDeltaTime * almost) {
        _accumulatedTime -= clock.fixedDeltaTime;
        FixedStep();
    }
    RunPhases(Phase::Start, Phase::EndOfFrame);
    if (_isQuitting) End();
}

void Loop::Step() {
    if (!_isOver) FixedStep();
}

void Loop::End() {
    _isQuitting = true;
    _isOver = true;
    // By index, since callbacks may join others. The engine calls this again after destroying its services, whose
    // destructors may also have joined some.
    auto& work = _work[static_cast<std::size_t>(Phase::Quit)];
    // Each callback is swapped for an empty one before it runs, so a nested or later `End` can't
    // run it twice.
    for (std::size_t i = 0; i < work.size(); ++i) Callback::Run(std::exchange(work[i], [] {}));
    work.clear();
}

void Loop::FixedStep() {
    Clock& clock = Clock::Get();
    clock._fixedTime += clock.fixedDeltaTime;
    clock._inFixedStep = true;
    RunPhases(Phase::FixedStart, Phase::Physics);
    clock._inFixedStep = false;
}

void Loop::RunPhases(Phase first, Phase last) {
    for (auto phase = static_cast<std::size_t>(first); phase <= static_cast<std::size_t>(last); ++phase) {
        for (const auto& work : _work[phase]) Callback::Run(work);
    }
}

}  // namespace rail::engine
