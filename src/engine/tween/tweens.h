#pragma once

#include <vector>

#include "base/object/shared.h"
#include "engine/time/service.h"
#include "engine/tween/tween.h"

namespace rail::engine {

// Moves all running tweens, once a frame or once a fixed step as each wants it.
class Tweens : public Service<Tweens> {
public:
    Tweens();

    template <class T>
    Shared<T> Start(Shared<T> tween) {
        Add(tween);
        return tween;
    }

    // Of one target: a transform and a camera on the same object are two. They answer how many there were.
    int Kill(const Object& target, TweenEnd end = TweenEnd::WhereItIs);
    int Complete(const Object& target) { return Kill(target, TweenEnd::Complete); }
    bool IsPlaying(const Object& target) const;

    int KillAll(TweenEnd end = TweenEnd::WhereItIs);
    void PlayAll();
    void PauseAll();

private:
    void Add(Shared<Tween> tween);
    void Advance(bool inFixedSteps);
    void Advance(Tween& tween, float seconds);

    std::vector<Shared<Tween>> _running;  // by start; ended ones go after the next walk
};

}  // namespace rail::engine
