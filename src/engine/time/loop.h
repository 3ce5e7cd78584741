#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/time/clock.h"
#include "engine/time/service.h"

namespace rail::engine {

// One rendered frame from top to bottom. The phases from `FixedStart` to `Physics` run once for
// each fixed step that has become due, none or several times a frame.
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
    Count,
};

// Drives the phases. Rooms join in their constructors; those of one phase run in the order they joined.
class Loop : public Service<Loop> {
public:
    Loop();
    ~Loop();

    void Join(Phase phase, std::function<void()> work);

    // Runs frames at the machine's pace until `Quit`; the target rate 0 means as fast as they come.
    void Run(int targetFrameRate);
    // One frame that lasted so long. Tests and the program without a screen drive the game by this.
    void Frame(double seconds);
    // One fixed step outside any frame.
    void Step();

    // Ends after the current frame.
    void Quit() { _isQuitting = true; }
    bool IsQuitting() const { return _isQuitting; }

private:
    void RunPhases(Phase first, Phase last);
    void FixedStep();

    std::array<std::vector<std::function<void()>>, static_cast<std::size_t>(Phase::Count)> _work;
    double _unspent = 0;  // time that no fixed step has used yet
    bool _isQuitting = false;
};

// Calls into the game from the engine. What the callback throws is logged with type, message and
// trace, and the next callback runs; within a callback nothing is caught. Objects that are
// destroyed meanwhile keep their memory until the outermost of these returns.
class Callback {
public:
    template <class Call>
    static void Run(Call&& call) {
        const Callback depth;
        try {
            call();
        } catch (...) {
            Report();
        }
    }
    // Frees what was destroyed, at once or when the outermost callback returns.
    static void FreeLater(std::function<void()> free);

private:
    Callback();
    ~Callback();
    static void Report();
};

}  // namespace rail::engine
