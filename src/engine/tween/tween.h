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
    Incremental,  // each loop continues from the previous one's end
};

enum class TweenEnd : std::uint8_t { KeepValue, Complete };

// An animation that runs by itself once created. It captures its start value when it begins and applies it in its first
// update. Setting changes take effect at the next update. Each callback is a single slot, so setting it replaces the
// previous one. After the tween ends, all operations are no-ops.
//
// On completion it applies the final value, then calls `onUpdate`, `onComplete` (which may start another tween on the
// same target) and `onKill`.
class Tween : public Object, public Awaitable {
public:
    void Play() { _isPaused = false; }
    void Pause() { _isPaused = true; }
    void Complete() { Kill(TweenEnd::Complete); }
    void Kill(TweenEnd end = TweenEnd::KeepValue);
    bool IsActive() const { return _isActive && !HasLostTarget(); }  // false once ended
    bool IsPlaying() const { return IsActive() && !_isPaused; }
    bool IsOver() override { return !IsActive(); }
    const Ref<const Object>& Target() const { return _target; }

    Ease ease = Ease::Unset;
    AnimationCurve curve;  // for `Ease::INTERNAL_Custom`
    int loops = 1;         // -1 loops forever
    LoopKind loopKind = LoopKind::Restart;
    float delay = 0;
    float speed = 1;
    bool inFixedSteps = false;
    std::function<void()> onPlay, onUpdate, onComplete, onKill;

protected:
    // If the target is destroyed, the tween ends without callbacks.
    explicit Tween(const Object* target = nullptr) : _target(target) {}

    virtual float Length() const = 0;  // of one loop, in seconds
    virtual void Begin() = 0;
    virtual void Show(float part) = 0;  // applies the progress, which may exceed 1
    virtual void Ended() {}
    virtual bool IsIdle() const { return false; }
    // Kills this tween, or nested ones, if they animate `target`.
    virtual int KillOf(const Object& target, TweenEnd end);

private:
    friend class Sequence;
    friend class Tweens;

    // Seeks to `time` since the start. Returns true at the end.
    bool MoveTo(double time);
    void Update(float round, float part);
    void Finish(TweenEnd end);
    float TotalLength() const;
    float Shaped(float part) const;
    bool HasLostTarget() const { return _target.WasSet() && !_target; }

    Ref<const Object> _target;
    double _time = 0;
    std::int64_t _startFrame = 0;
    double _startStep = 0;  // the time of the fixed step it started in, or -1
    bool _isActive = false;
    bool _isInner = false;  // driven by a sequence
    bool _isListed = false;
    bool _isPaused = false;
    bool _hasBegun = false;
};

}  // namespace rail::engine
