#include "ui/tween/tween_tools.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/util/one_instance.h"
#include "engine/input/input.h"
#include "engine/media/audio.h"
#include "engine/render/camera.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/screen_points.h"

namespace rail::ui {

using engine::Axis;
using engine::Tween;
using TweenHandle = TweenTools::Handle;

namespace {

// Weak, so that a finished tween and its script callbacks are freed.
struct RecordedTweens {
    using List = std::vector<Ref<Tween>>;

    static RecordedTweens& Get() { return OneInstance<RecordedTweens>::Get(); }
    static void Add(List& list, Tween& tween) {
        if (list.size() == list.capacity()) std::erase(list, nullptr);
        list.emplace_back(tween);
    }

    List sequences, tweens;
};

template <class T>
TweenHandle TweenScriptValue(std::function<T()> getter, std::function<void(T)> setter, T end, float duration) {
    if (!getter || !setter) throw NullArgumentException("a tween of a value needs both a getter and a setter");
    return engine::TweenTo<T>(nullptr, std::move(getter), std::move(setter), end, duration);
}

}  // namespace

TweenHandle TweenTools::Finish(Handle tween, bool isRecord, Callback onComplete, Ease ease) {
    if (ease < Ease::Unset || ease > Ease::INTERNAL_Custom) {
        tween->Kill();
        throw OutOfRangeException(Format("there is no ease {0}", static_cast<int>(ease)));
    }
    tween->ease = ease;
    tween->onComplete = std::move(onComplete);
    if (isRecord) RecordedTweens::Add(RecordedTweens::Get().tweens, *tween);
    return tween;
}

TweenHandle TweenTools::DOMove(Transform& transform, float posX, float posY, float posZ, float duration,
                               bool isRecord) {
    return Finish(engine::Move(transform, {posX, posY, posZ}, duration), isRecord);
}

TweenHandle TweenTools::DOMoveXCallback(Transform& transform, float posX, float duration, Callback function,
                                        bool isRecord) {
    return Finish(engine::Move(transform, Axis::X, posX, duration), isRecord, std::move(function));
}

TweenHandle TweenTools::DOLocalMove(Transform& transform, float posX, float posY, float posZ, float duration,
                                    bool isRecord) {
    return DOLocalMoveCallback(transform, posX, posY, posZ, duration, {}, Ease::Unset, isRecord);
}

TweenHandle TweenTools::DOLocalMoveCallback(Transform& transform, float posX, float posY, float posZ, float duration,
                                            Callback function, Ease ease, bool isRecord) {
    return Finish(engine::MoveLocal(transform, {posX, posY, posZ}, duration), isRecord, std::move(function), ease);
}

TweenHandle TweenTools::DOLocalMoveXCallback(Transform& transform, float posX, float duration, Callback OnPlay,
                                             Callback OnComplete, Ease ease, bool isRecord) {
    const Handle tween = engine::MoveLocal(transform, Axis::X, posX, duration);
    tween->onPlay = std::move(OnPlay);
    return Finish(tween, isRecord, std::move(OnComplete), ease);
}

TweenHandle TweenTools::DOLocalMoveYCallback(Transform& transform, float posY, float duration, Callback OnPlay,
                                             Callback OnComplete, bool isRecord) {
    const Handle tween = engine::MoveLocal(transform, Axis::Y, posY, duration);
    tween->onPlay = std::move(OnPlay);
    return Finish(tween, isRecord, std::move(OnComplete), Ease::Linear);
}

TweenHandle TweenTools::DOLocalRotate(Transform& transform, float posX, float posY, float posZ, float duration,
                                      bool isRecord) {
    return Finish(engine::RotateLocal(transform, {posX, posY, posZ}, duration), isRecord);
}

TweenHandle TweenTools::DOScaleCallback(Transform& transform, float scale, float duration, Callback function, Ease ease,
                                        bool isRecord) {
    return Finish(engine::Scale(transform, {scale, scale, 1}, duration), isRecord, std::move(function), ease);
}

void TweenTools::SetLocalPos(Transform& transform, float posX) {
    const engine::Vector3 position = transform.LocalPosition();
    transform.SetLocalPosition({posX, position.y, position.z});
}

TweenHandle TweenTools::DOShakePosition(Transform& transform, float duration, float posX, float posY, float posZ,
                                        Ease ease, Callback function, int vibrato, float randomness, bool snapping,
                                        bool fadeOut, bool isRecord) {
    const engine::ShakeOptions shake{.strength = {posX, posY, posZ},
                                     .vibrato = vibrato,
                                     .randomness = randomness,
                                     .snapping = snapping,
                                     .fadeOut = fadeOut};
    return Finish(engine::ShakePosition(transform, shake, duration), isRecord, std::move(function), ease);
}

TweenHandle TweenTools::CameraDOShakePosition(float duration, float posX, float posY, float posZ, Ease ease,
                                              Callback function, int vibrato, float randomness, bool fadeOut,
                                              bool isRecord) {
    const engine::Camera* camera = engine::Camera::Main();
    if (camera == nullptr) throw NullReferenceException("there is no main camera to shake");
    return DOShakePosition(camera->GetTransform(), duration, posX, posY, posZ, ease, std::move(function), vibrato,
                           randomness, false, fadeOut, isRecord);
}

TweenHandle TweenTools::DOFadeSound(engine::AudioSource& audioSource, float duration, float targetVolume,
                                    Callback function, bool isRecord) {
    const auto get = [start = audioSource.volume] { return start; };
    const auto set = [source = Ref(audioSource)](float volume) { source->volume = volume; };
    return Finish(engine::TweenTo<float>(&audioSource, get, set, targetVolume, duration), isRecord,
                  std::move(function));
}

TweenHandle TweenTools::Delay(float duration, Callback OnComplete, bool isRecord) {
    return TweenFloatTO([] { return 0.0f; }, [](float) {}, 1, duration, std::move(OnComplete), isRecord, Ease::Unset);
}

TweenHandle TweenTools::TweenFloatTO(std::function<float()> getter, std::function<void(float)> setter, float endValue,
                                     float duration, Callback endCall, bool isRecord, Ease ease) {
    return Finish(TweenScriptValue(std::move(getter), std::move(setter), endValue, duration), isRecord,
                  std::move(endCall), ease);
}

TweenHandle TweenTools::TweenIntTO(std::function<int()> getter, std::function<void(int)> setter, int endValue,
                                   float duration, Callback endCall, bool isRecord, Ease ease) {
    return Finish(TweenScriptValue(std::move(getter), std::move(setter), endValue, duration), isRecord,
                  std::move(endCall), ease);
}

Shared<engine::Sequence> TweenTools::NewSequence() {
    Shared<engine::Sequence> sequence = engine::Sequence::Create();
    RecordedTweens::Add(RecordedTweens::Get().sequences, *sequence);
    return sequence;
}

void TweenTools::OnCompleteSequence(engine::Sequence& sequence, Callback function) {
    sequence.onComplete = std::move(function);
}

void TweenTools::OnKillSequenceCallback(engine::Sequence& sequence, Callback function) {
    sequence.onKill = std::move(function);
    std::erase(RecordedTweens::Get().sequences, Ref<Tween>(sequence));
}

void TweenTools::KillSequence(engine::Sequence* sequence) {
    if (sequence == nullptr) return;
    std::erase(RecordedTweens::Get().sequences, Ref<Tween>(sequence));
    sequence->Kill();
}

void TweenTools::Complete(Tween* tween) {
    if (tween != nullptr) tween->Complete();
}

TweenHandle TweenTools::DoComplete(const Handle& tween, Callback cb) {
    if (tween) tween->onComplete = std::move(cb);
    return tween;
}

TweenHandle TweenTools::KillTween(const Handle& t, const Value&) {
    Complete(t.Get());
    return t;
}

void TweenTools::Kill(const Transform& transform) { engine::Tweens::Get().Kill(transform); }

void TweenTools::KillAll() {
    for (const auto list : {&RecordedTweens::sequences, &RecordedTweens::tweens}) {
        // Taken out first: kill callbacks may record new tweens.
        for (const Ref<Tween>& tween : std::exchange(RecordedTweens::Get().*list, {})) {
            if (tween) tween->Kill();
        }
    }
}

float TweenTools::ScreenPointToLocalPointInRectangle(const engine::RectTransform& rectTransform,
                                                     const engine::Camera* camera) {
    return ScreenToLocal(rectTransform, engine::Input::Get().MousePosition(), camera).value_or(engine::Vector2()).y;
}

engine::Vector3 TweenTools::ScreenPointToWorldPointInRectangle(const engine::RectTransform& rectTransform,
                                                               const engine::Camera* camera) {
    return ScreenToWorld(rectTransform, engine::Input::Get().MousePosition(), camera).value_or(engine::Vector3());
}

}  // namespace rail::ui
