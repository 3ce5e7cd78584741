#pragma once

#include <functional>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "engine/math/color.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"

namespace rail::engine {
class AudioSource;
class Camera;
class RectTransform;
}  // namespace rail::engine

namespace rail::ui {

class UIImg;
class UISpineAnimation;
class UITxt;

// Tweens for scripts, which pass everything by position. Durations are in seconds and callbacks may be null. `KillAll`
// stops the tweens made with `isRecord`. A colour string that can't be parsed gives all zeros.
class TweenTools {
public:
    using Handle = Shared<engine::Tween>;
    using Callback = std::function<void()>;
    using Transform = engine::Transform;
    using Ease = engine::Ease;

    // Transforms. `DOMoveAlong` and `DOLocalMoveAlong` are `DOMoveX`, `DOLocalMoveY` and so on to scripts.
    static Handle DOMove(Transform& transform, float posX, float posY, float posZ, float duration,
                         bool isRecord = false);
    template <engine::Axis axis>
    static Handle DOMoveAlong(Transform& transform, float value, float duration, bool isRecord = false) {
        return Finish(engine::Move(transform, axis, value, duration), isRecord);
    }
    static Handle DOMoveXCallback(Transform& transform, float posX, float duration, Callback function, bool isRecord);
    static Handle DOLocalMove(Transform& transform, float posX, float posY, float posZ, float duration,
                              bool isRecord = false);
    static Handle DOLocalMoveCallback(Transform& transform, float posX, float posY, float posZ, float duration,
                                      Callback function, Ease ease, bool isRecord);
    template <engine::Axis axis>
    static Handle DOLocalMoveAlong(Transform& transform, float value, float duration, bool isRecord = false) {
        return Finish(engine::MoveLocal(transform, axis, value, duration), isRecord);
    }
    static Handle DOLocalMoveXCallback(Transform& transform, float posX, float duration, Callback OnPlay,
                                       Callback OnComplete, Ease ease, bool isRecord);
    static Handle DOLocalMoveYCallback(Transform& transform, float posY, float duration, Callback OnPlay,
                                       Callback OnComplete, bool isRecord);  // linear
    static Handle DOLocalRotate(Transform& transform, float posX, float posY, float posZ, float duration,
                                bool isRecord);
    static Handle DOScaleCallback(Transform& transform, float scale, float duration, Callback function, Ease ease,
                                  bool isRecord);
    static void SetLocalPos(Transform& transform, float posX);
    static Handle DOShakePosition(Transform& transform, float duration, float posX, float posY, float posZ, Ease ease,
                                  Callback function, int vibrato, float randomness, bool snapping, bool fadeOut,
                                  bool isRecord);
    static Handle CameraDOShakePosition(float duration, float posX, float posY, float posZ, Ease ease,
                                        Callback function, int vibrato, float randomness, bool fadeOut, bool isRecord);

    // Fades, colours and progress displays (tween_tools_widgets.cpp).
    // Fades a canvas group, which blocks the pointer from now on unless it is fading out.
    static Handle DOFade(Transform& transform, float endValue, float duration, bool isRecord = false);
    // Fades an image. It keeps its hue with `isRecordColor`, and otherwise becomes `colorStr`, or white.
    static Handle DOFadeCallback(Transform& transform, float startValue, float endValue, float duration,
                                 Callback luaFunction, Ease ease, bool isRecordColor, const String& colorStr,
                                 bool isRecord);
    static Handle ImageDOFadeCallback(Transform& transform, float r, float g, float b, float aStart, float aEnd,
                                      float duration, Callback luaFunction, Ease ease, bool isRecord);
    static Handle ImageDOColorCallback(UIImg& img, const String& colorStr, float duration, Callback luaFunction,
                                       Ease ease, bool isRecord);
    static Handle SpineAnimationDOColorCallback(UISpineAnimation& spine, const String& colorStr, float duration,
                                                Callback luaFunction, Ease ignored, bool isRecord);
    static Handle DOFadeColorCallback(UIImg& uiImg, engine::Color endColor, float duration, Callback function,
                                      bool isRecord);
    static Handle DOFadeColorCallback(UISpineAnimation& spine, engine::Color endColor, float duration,
                                      Callback function, bool isRecord);
    static Handle DOFadeSpineCallback(UISpineAnimation& spine, const String& colorStr, float startA, float endA,
                                      float duration, Callback function, bool isRecord);
    // Linear, in fixed steps. `update` receives the remaining seconds.
    static Handle DoImgProgressbar(UIImg& img, float start, float end, float duration, Callback complete,
                                   std::function<void(float)> update, Callback kill, bool isRecord);
    static Handle DoTextProgress(UITxt& txt, float start, float end, float duration, Callback complete,
                                 std::function<void(float)> update, Callback kill, bool isRecord, const String& format);

    // Other values.
    static Handle DOFadeSound(engine::AudioSource& audioSource, float duration, float targetVolume, Callback function,
                              bool isRecord);
    static Handle Delay(float duration, Callback OnComplete, bool isRecord = false);
    static Handle TweenFloatTO(std::function<float()> getter, std::function<void(float)> setter, float endValue,
                               float duration, Callback endCall, bool isRecord, Ease ease);
    static Handle TweenIntTO(std::function<int()> getter, std::function<void(int)> setter, int endValue, float duration,
                             Callback endCall, bool isRecord, Ease ease);

    // Sequences and control.
    static Shared<engine::Sequence> NewSequence();  // always recorded
    static void OnCompleteSequence(engine::Sequence& sequence, Callback function);
    static void OnKillSequenceCallback(engine::Sequence& sequence, Callback function);  // exempts it from `KillAll`
    static void KillSequence(engine::Sequence* sequence);
    static void Complete(engine::Tween* tween);
    static Handle DoComplete(const Handle& tween, Callback cb);      // replaces its completion callback
    static Handle KillTween(const Handle& t, const Value& ignored);  // completes it first
    static void Kill(const Transform& transform);
    static void KillAll();

    // The pointer's position on a rectangle's plane. The first returns only the local y.
    static float ScreenPointToLocalPointInRectangle(const engine::RectTransform& rectTransform,
                                                    const engine::Camera* camera);
    static engine::Vector3 ScreenPointToWorldPointInRectangle(const engine::RectTransform& rectTransform,
                                                              const engine::Camera* camera);

private:
    static Handle Finish(Handle tween, bool isRecord, Callback onComplete = {}, Ease ease = Ease::Unset);
};

}  // namespace rail::ui
