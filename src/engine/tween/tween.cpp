/*
 * Converts the time since a tween's start into a loop number and an eased progress for `Show`, and
 * ends tweens. The first `MoveTo` past the delay begins the tween. `Kill` may first seek to the
 * end, then `Finish` clears the active flag before the callbacks, so they run once even if one of
 * them kills the tween again.
 */
#include "engine/tween/tween.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/object/shared.h"
#include "engine/time/notify.h"

namespace rail::engine {

void Tween::Kill(TweenEnd end) {
    if (!IsActive()) return;
    if (end == TweenEnd::Complete) {
        // An endless tween can't complete, so stop it at the end of a loop.
        const int rounds = std::exchange(loops, loops < 0 ? 1 : loops);
        // Infinity exceeds any delay and length, so `MoveTo` applies the end of the last loop.
        MoveTo(std::numeric_limits<double>::infinity());
        loops = rounds;
    }
    Finish(end);
}

void Tween::Finish(TweenEnd end) {
    // A callback may drop the last other reference.
    const Shared<Tween> keep(this);
    if (!std::exchange(_isActive, false)) return;  // a callback already ended it
    Ended();
    if (end == TweenEnd::Complete) Notify(onComplete);
    Notify(onKill);
}

int Tween::KillOf(const Object& target, TweenEnd end) {
    if (!IsActive() || !(_target == &target)) return 0;
    Kill(end);
    return 1;
}

// An endless tween counts as one loop.
float Tween::TotalLength() const { return delay + Length() * static_cast<float>(std::max(loops, 1)); }

float Tween::Shaped(float part) const {
    return ease == Ease::INTERNAL_Custom && !curve.Keys().empty() ? curve.Evaluate(part) : Eased(ease, part);
}

bool Tween::MoveTo(double time) {
    // The delay applies once, not per loop.
    time -= delay;
    if (time < 0) return false;
    const double length = Length();
    if (!_hasBegun) {
        _hasBegun = true;
        Begin();
        Notify(onPlay);
        if (time > 0 && length > 0) Update(0, Shaped(0));
    }
    // With length 2 and 3 loops, time 5 is round 2 at part 0.5, and time 6 is over: round 2 at
    // part 1. Testing for a zero length first avoids dividing by it.
    const bool isOver = length <= 0 || (loops >= 0 && time >= length * loops);
    const double round = isOver ? std::max(loops, 1) - 1 : std::floor(time / length);
    const auto part = static_cast<float>(isOver ? 1 : time / length - round);

    // Odd rounds run backwards, so a Yoyo of 2 loops ends at its starting value.
    const bool isWayBack = loopKind == LoopKind::Yoyo && std::fmod(round, 2.0) == 1;
    Update(static_cast<float>(round), Shaped(isWayBack ? 1 - part : part));
    return isOver;
}

void Tween::Update(float round, float part) {
    Show(loopKind == LoopKind::Incremental ? round + part : part);
    Notify(onUpdate);
}

}  // namespace rail::engine
