/*
 * Plays tweens, callbacks and pauses along one timeline by seeking in it. Adding a step fixes its
 * start and length in seconds and extends the total. `Show` turns the progress it gets into a
 * time, rewinds if that time went backwards, then moves or finishes the steps it has reached.
 * Adopted tweens are flagged as inner, so that `Tweens` leaves them to their sequence.
 */
#include "engine/tween/sequence.h"

#include <algorithm>

#include "base/error/exception.h"
#include "engine/time/callback.h"
#include "engine/tween/tweens.h"

namespace rail::engine {

Shared<Sequence> Sequence::Create() { return Tweens::Get().Start(MakeShared<Sequence>()); }

// `Adopt` comes first, so a rejected tween adds no step. The length is read before the move
// empties `tween`, and later changes to its delay or loops don't shift the timeline. With
// `_length` 3, a tween of 2 seconds and delay 1 starts at 3 and makes the total 6.
Sequence& Sequence::Append(Shared<Tween> tween) {
    Adopt(*tween);
    const float length = tween->TotalLength();
    return Add({.tween = std::move(tween), .call = {}, .start = _length, .length = length});
}

// Starts with the latest step of whatever kind, so after an interval it runs during that interval.
Sequence& Sequence::Join(Shared<Tween> tween) {
    Adopt(*tween);
    const float length = tween->TotalLength();
    return Add({.tween = std::move(tween), .call = {}, .start = _lastStart, .length = length});
}

Sequence& Sequence::AppendCallback(std::function<void()> call) {
    return Add({.tween = {}, .call = std::move(call), .start = _length});
}

Sequence& Sequence::AppendInterval(float seconds) {
    return Add({.tween = {}, .call = {}, .start = _length, .length = seconds});
}

void Sequence::Adopt(Tween& tween) {
    if (tween._isInner) throw ArgumentException("the tween is already part of a sequence");
    auto* inner = dynamic_cast<Sequence*>(&tween);
    if (inner != nullptr) {
        int height = inner->_height;
        // Walks outward to find a cycle and raise the heights: adding a sequence of height 2 to a
        // new one makes that 3, and its own outer one at least 4.
        for (Sequence* outer = this; outer != nullptr; outer = outer->_outer.Get()) {
            if (outer == inner) throw ArgumentException("a sequence can't contain itself");
            if (++height > maxNesting) throw ArgumentException("sequences are nested too deep");
            outer->_height = std::max(outer->_height, height);
        }
        inner->_outer = *this;
    }
    tween._isInner = true;
}

Sequence& Sequence::Add(Step step) {
    _lastStart = step.start;
    _length = std::max(_length, step.start + step.length);
    _steps.push_back(std::move(step));
    if (!IsActive()) Tweens::Get().Start(Shared<Tween>(this));
    return *this;
}

void Sequence::Show(float part) {
    const float before = std::exchange(_now, part * _length);
    if (_now < before) Rewind();
    for (std::size_t i = 0; i < _steps.size(); ++i) {  // a callback may append steps or kill the sequence
        Step& step = _steps[i];
        if (step.isDone || _now < step.start) continue;
        const float time = _now - step.start;
        // Set before running anything, because a callback that appends can reallocate `_steps` and
        // leave `step` dangling. The copies below keep the tween or function alive for the same
        // reason.
        step.isDone = time >= step.length;
        if (step.tween) {
            const Shared<Tween> tween = step.tween;
            MoveInner(*tween, time, step.isDone ? TweenEnd::Complete : TweenEnd::KeepValue);
        } else if (step.call) {
            const std::function<void()> call = step.call;
            Callback::Run(call);
        }
    }
}

void Sequence::MoveInner(Tween& tween, float time, TweenEnd end) {
    if (!tween.IsActive()) return;
    Callback::Run([&] {
        if (end == TweenEnd::Complete) {
            tween.Kill(end);
        } else {
            tween.MoveTo(time);
        }
    });
}

// Steps that end by the new time stay done; the others can run again. A finished tween must be
// reactivated, or `MoveInner` would skip it. Its time is at least its delay, since `MoveTo`
// ignores earlier ones: with start 3, delay 1 and `_now` 0 it seeks to 1, its starting value.
void Sequence::Rewind() {
    // Rewind in reverse, so that a value animated by several steps ends at its original.
    for (auto step = _steps.rbegin(); step != _steps.rend(); ++step) {
        if (_now >= step->start + step->length) continue;
        step->isDone = false;
        if (!step->tween || !step->tween->_hasBegun) continue;
        step->tween->_isActive = true;
        MoveInner(*step->tween, std::max(_now - step->start, step->tween->delay), TweenEnd::KeepValue);
    }
}

// Runs before `onComplete` and `onKill`, so those can append to an empty timeline.
void Sequence::Ended() {
    _steps.clear();
    _length = 0;
    _lastStart = 0;
    _height = 1;
}

int Sequence::KillOf(const Object& target, TweenEnd end) {
    int killed = Tween::KillOf(target, end);
    // Goes by index and holds a copy, since callbacks of a killed tween may change `_steps`.
    for (std::size_t i = 0; i < _steps.size(); ++i) {
        const Shared<Tween> tween = _steps[i].tween;
        if (tween) killed += tween->KillOf(target, end);
    }
    return killed;
}

}  // namespace rail::engine
