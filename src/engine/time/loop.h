#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/time/callback.h"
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
    Quit,  // once, after the last frame
    Count,
};

// Drives the phases. Rooms join in their constructors; those of one phase run in the order they joined.
class Loop : public Service<Loop> {
public:
    void Join(Phase phase, std::function<void()> work);

    // Runs frames at the machine's pace until `Quit`.
    void Run();
    // One frame that lasted so long. Tests and the program without a screen drive the game by this.
    void Frame(double seconds);
    // One fixed step outside any frame.
    void Step();

    // The current frame is the last, or the next one when none is under way.
    void Quit() { _isQuitting = true; }
    bool IsQuitting() const { return _isQuitting; }
    bool IsOver() const { return _isOver; }
    // Ends at once, as the engine does when it goes without having been asked to quit.
    void End();

    int targetFrameRate = -1;  // 0 or less: as fast as they come

private:
    void RunFrame(double seconds);
    void RunPhases(Phase first, Phase last);
    void FixedStep();

    std::array<std::vector<std::function<void()>>, static_cast<std::size_t>(Phase::Count)> _work;
    double _unspent = 0;  // time that no fixed step has used yet
    bool _isQuitting = false;
    bool _isOver = false;
};

}  // namespace rail::engine
