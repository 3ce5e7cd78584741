#pragma once

#include <functional>
#include <vector>

#include "base/object/shared.h"
#include "engine/tween/tween.h"

namespace rail::engine {

// Runs tweens, delays and callbacks in order. An empty sequence waits for its first step. When it completes or is
// killed it drops its steps, and appending another restarts it.
class Sequence final : public Tween {
public:
    static Shared<Sequence> Create();
    Sequence() { ease = Ease::Linear; }

    // These two throw if the tween is already in a sequence, or contains this one.
    Sequence& Append(Shared<Tween> tween);
    Sequence& Join(Shared<Tween> tween);  // runs in parallel with the last one appended
    Sequence& AppendCallback(std::function<void()> call);
    Sequence& AppendInterval(float seconds);

protected:
    float Length() const override { return _length; }
    void Begin() override { _now = 0; }
    void Show(float part) override;
    void Ended() override;
    bool IsIdle() const override { return _steps.empty(); }
    int KillOf(const Object& target, TweenEnd end) override;

private:
    struct Step {
        Shared<Tween> tween;  // a step has either a tween or a callback
        std::function<void()> call;
        float start = 0;
        float length = 0;
        bool isDone = false;
    };

    static constexpr int maxNesting = 100;

    void Adopt(Tween& tween);
    Sequence& Add(Step step);
    static void MoveInner(Tween& tween, float time, TweenEnd end);
    void Rewind();

    std::vector<Step> _steps;
    Ref<Sequence> _outer;
    int _height = 1;  // levels of sequences, including this one
    float _length = 0;
    float _lastStart = 0;
    float _now = 0;
};

}  // namespace rail::engine
