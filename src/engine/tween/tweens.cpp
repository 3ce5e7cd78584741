/*
 * Keeps the started tweens in one list and advances them in two loop phases, one for fixed steps
 * and one for frames. A pass moves the playing tweens of its kind, finishes those that are over,
 * then drops the ended ones and those adopted by a sequence. Callbacks can start tweens meanwhile,
 * so loops that may run them go by index up to a count taken beforehand.
 */
#include "engine/tween/tweens.h"

#include <algorithm>

#include "engine/time/loop.h"

namespace rail::engine {

Tweens::Tweens() {
    Loop::Get().Join(Phase::FixedTweens, [this] { Advance(true); });
    Loop::Get().Join(Phase::Tweens, [this] { Advance(false); });
}

void Tweens::Add(Shared<Tween> tween) {
    const Clock& clock = Clock::Get();
    tween->_isActive = true;
    // Makes a restarted tween capture its starting value again.
    tween->_hasBegun = false;
    tween->_time = 0;
    tween->_startFrame = clock.FrameCount();
    // -1 marks a start outside a fixed step.
    tween->_startStep = clock.IsInFixedStep() ? clock.FixedTime() : -1;
    // A tween that just ended and restarts is still in the list.
    if (!std::exchange(tween->_isListed, true)) _running.push_back(std::move(tween));
}

void Tweens::Advance(bool inFixedSteps) {
    const Clock& clock = Clock::Get();
    const std::size_t count = _running.size();  // tweens started meanwhile join the next pass
    for (std::size_t i = 0; i < count; ++i) {
        // Refers to the tween and not to its slot in the list, so it stays valid if the list
        // reallocates.
        Tween& tween = *_running[i];
        // Inner tweens are moved by their sequence; advancing them here too would move them twice.
        if (tween.inFixedSteps != inFixedSteps || !tween.IsPlaying() || tween._isInner || tween.IsIdle()) continue;
        // This frame's or step's delta time elapsed before a tween that started in it.
        const bool isNew =
            inFixedSteps ? tween._startStep == clock.FixedTime() : tween._startFrame == clock.FrameCount();
        // A tween started in frame 100 advances by 0 in that frame's pass, so it first shows its
        // start.
        Advance(tween, isNew ? 0 : clock.DeltaTime());
    }
    std::erase_if(_running, [](const Shared<Tween>& tween) {
        // Updated along with the removal, so that `Add` can list the tween again later.
        tween->_isListed = tween->IsActive() && !tween->_isInner;
        return !tween->_isListed;
    });
}

void Tweens::Advance(Tween& tween, float seconds) {
    bool isOver = false;
    // Cleared by the lambda's last line, so it stays true if an exception cuts the update short.
    bool hasFailed = true;
    Callback::Run([&] {
        tween._time += static_cast<double>(seconds) * tween.speed;
        isOver = tween.MoveTo(tween._time);
        hasFailed = false;
    });
    // Skips `Finish`, so a failed tween ends without `onComplete` or `onKill`.
    if (hasFailed) tween._isActive = false;
    if (isOver) tween.Finish(TweenEnd::Complete);
}

int Tweens::Kill(const Object& target, TweenEnd end) {
    int killed = 0;
    const std::size_t count = _running.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Shared<Tween> tween = _running[i];  // keep alive: callbacks may grow the list
        // A sequence passes the call on to its steps, so counting inner tweens here could count
        // them twice.
        if (!tween->_isInner) killed += tween->KillOf(target, end);
    }
    return killed;
}

bool Tweens::IsPlaying(const Object& target) const {
    return std::ranges::any_of(
        _running, [&](const Shared<Tween>& tween) { return tween->IsPlaying() && tween->_target == &target; });
}

int Tweens::KillAll(TweenEnd end) {
    int killed = 0;
    const std::size_t count = _running.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Shared<Tween> tween = _running[i];
        // A sequence counts as one, whatever it contains.
        if (!tween->IsActive() || tween->_isInner) continue;
        tween->Kill(end);
        ++killed;
    }
    return killed;
}

void Tweens::PlayAll() {
    // `Play` sets a flag and runs no callbacks, so the list can't change during this loop.
    for (const auto& tween : _running) tween->Play();
}

void Tweens::PauseAll() {
    for (const auto& tween : _running) tween->Pause();
}

}  // namespace rail::engine
