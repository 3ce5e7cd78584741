#pragma once

#include <cstdint>
#include <functional>

#include "base/object/ref.h"
#include "engine/math/curve.h"
#include "engine/time/routine.h"
#include "engine/tween/ease.h"

namespace rail::engine {

enum class LoopKind : std::uint8_t {
    Restart,
    Yoyo,         // there and back
    Incremental,  // each round goes on from the last one's end
};

enum class TweenEnd : std::uint8_t { WhereItIs, Complete };

// Something that changes over time by itself, from the moment it is made. It takes its start value
// when it begins, and shows it in its first update. Settings count from the next update on; each
// callback is one, so setting it replaces the earlier. Once it has ended, nothing here does anything.
//
// At the end come the last value, `onUpdate`, `onComplete`, which already may start the next tween of
// the same target, and `onKill`.
class Tween : public Object, public Awaitable {
public:
    void Play() { _isPaused = false; }
    void Pause() { _isPaused = true; }
    void Complete() { Kill(TweenEnd::Complete); }
    void Kill(TweenEnd end = TweenEnd::WhereItIs);
    bool IsActive() const { return _isActive && !HasLostTarget(); }  // it has not ended
    bool IsPlaying() const { return IsActive() && !_isPaused; }
    bool IsOver() override { return !IsActive(); }
    const Ref<const Object>& Target() const { return _target; }

    Ease ease = Ease::Unset;
    AnimationCurve curve;  // for `Ease::INTERNAL_Custom`
    int loops = 1;         // -1: for ever
    LoopKind loopKind = LoopKind::Restart;
    float delay = 0;
    float speed = 1;
    bool inFixedSteps = false;
    std::function<void()> onPlay, onUpdate, onComplete, onKill;

protected:
    // It ends silently with its target, if it has one.
    explicit Tween(const Object* target = nullptr) : _target(target) {}

    virtual float Length() const = 0;  // of one round, in seconds
    virtual void Begin() = 0;
    virtual void Show(float part) = 0;  // of the way; beyond 1 where it swings or goes on
    virtual void Ended() {}
    virtual bool IsIdle() const { return false; }
    // All of this target's, itself or within it.
    virtual int KillOf(const Object& target, TweenEnd end);

private:
    friend class Sequence;
    friend class Tweens;

    // Takes it to this time since it was started; true at the end.
    bool MoveTo(double time);
    void Update(float round, float part);
    void Finish(TweenEnd end);
    float TotalLength() const;
    float Shaped(float part) const;
    bool HasLostTarget() const { return _target.WasSet() && !_target; }

    Ref<const Object> _target;
    double _time = 0;
    std::int64_t _startFrame = 0;
    double _startStep = 0;  // the time of the fixed step it was started in, or -1
    bool _isActive = false;
    bool _isInner = false;  // a sequence moves it
    bool _isListed = false;
    bool _isPaused = false;
    bool _hasBegun = false;
};

}  // namespace rail::engine
