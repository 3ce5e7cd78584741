#pragma once

#include <vector>

#include "base/object/shared.h"
#include "engine/time/service.h"
#include "engine/tween/tween.h"

namespace rail::engine {

// Updates all running tweens, each per frame or per fixed step.
class Tweens : public Service<Tweens> {
public:
    Tweens();

    template <class T>
    Shared<T> Start(Shared<T> tween) {
        Add(tween);
        return tween;
    }

    // Act on all tweens of one target and return their number. Components of one game object are separate targets.
    int Kill(const Object& target, TweenEnd end = TweenEnd::KeepValue);
    int Complete(const Object& target) { return Kill(target, TweenEnd::Complete); }
    bool IsPlaying(const Object& target) const;

    int KillAll(TweenEnd end = TweenEnd::KeepValue);
    void PlayAll();
    void PauseAll();

private:
    void Add(Shared<Tween> tween);
    void Advance(bool inFixedSteps);
    void Advance(Tween& tween, float seconds);

    std::vector<Shared<Tween>> _running;  // in start order; ended ones are removed after the next pass
};

}  // namespace rail::engine
