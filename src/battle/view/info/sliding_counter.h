#pragma once

#include <cstdint>

#include "battle/view/widget_parts.h"
#include "engine/math/vector.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {
class CanvasGroup;
}  // namespace rail::engine

namespace rail::battle {

// A banner with a number in sprite digits. It slides in with its first count, pops and shakes each time the count
// rises, and fades out after a quiet time.
class SlidingCounter {
public:
    struct Parts {
        engine::RectTransform& banner;
        engine::CanvasGroup& fader;
        engine::Transform& shaken;
        engine::TextGraphic& number;
    };
    struct Pop {
        float scale;
        float seconds;
        bool fadesUp;  // the number also turns from faint to solid
    };

    SlidingCounter(const Parts& parts, Pop pop, std::int32_t quietSteps);
    virtual ~SlidingCounter() = default;

    void Init();    // no count, and nothing moves
    void Update();  // once per fixed step
    void SetNum(std::int32_t num) { _targetNum = num; }
    void AddNum(std::int32_t num);  // also starts the quiet time again
    void FadeIn();
    void FadeOut();

    bool isShow() const { return _isShow; }

protected:
    virtual void OnFadeIn() {}
    virtual void FadeOutComplete() { Init(); }

    void StartNewCount() { _currentNum = _targetNum = 0; }  // without leaving the screen
    std::int32_t targetNum() const { return _targetNum; }

    Ref<engine::RectTransform> _banner;
    Ref<engine::CanvasGroup> _fader;
    Ref<engine::Transform> _shaken;
    engine::Vector2 _restPosition;  // anchored

private:
    void ChangeShowNum();
    void Pulse();

    Ref<engine::TextGraphic> _number;
    const Pop _pop;
    const std::int32_t _duration;
    const engine::Vector3 _shakenOrigin;
    std::int32_t _durationIndex = 0;  // steps since the count last rose
    std::int32_t _currentNum = 0;
    std::int32_t _targetNum = 0;
    bool _isShow = false;
    TweenSlot _sliding, _fading, _popping, _brightening, _shaking;
};

}  // namespace rail::battle
