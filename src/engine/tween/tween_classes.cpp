/*
 * Registers the tween enumerations, `Tween` and `Sequence` with a class registry. Each entry pairs
 * a name with an enumerator, member pointer, function or small lambda. The enumerations come
 * before the fields that use them, and `Tween` before `Sequence`, which names it as its base. The
 * names are plain strings, so renaming a member in C++ leaves its registered name as it was.
 */
#include "engine/tween/tween_classes.h"

#include "base/registry/class_builder.h"
#include "engine/scene/transform.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/tweens.h"

namespace rail::engine {

// `Tween` is abstract and gets no constructor entry. Its static functions return tweens that are
// already started, so settings such as `delay` or `loops` are made on a running tween and count
// from its next update.
void DescribeTween(ClassRegistry& classes) {
    // The list is kept by hand: a new enumerator has no name here until a row is added.
    // `INTERNAL_Custom` goes with the `curve` field below, as `Tween::Shaped` evaluates the curve
    // for this value if it has keys and otherwise passes the ease to `Eased`.
    classes.AddEnumeration<Ease>("Engine.Ease", {{"Unset", Ease::Unset},
                                                 {"Linear", Ease::Linear},
                                                 {"InSine", Ease::InSine},
                                                 {"OutSine", Ease::OutSine},
                                                 {"InOutSine", Ease::InOutSine},
                                                 {"InQuad", Ease::InQuad},
                                                 {"OutQuad", Ease::OutQuad},
                                                 {"InOutQuad", Ease::InOutQuad},
                                                 {"InCubic", Ease::InCubic},
                                                 {"OutCubic", Ease::OutCubic},
                                                 {"InOutCubic", Ease::InOutCubic},
                                                 {"InQuart", Ease::InQuart},
                                                 {"OutQuart", Ease::OutQuart},
                                                 {"InOutQuart", Ease::InOutQuart},
                                                 {"InQuint", Ease::InQuint},
                                                 {"OutQuint", Ease::OutQuint},
                                                 {"InOutQuint", Ease::InOutQuint},
                                                 {"InExpo", Ease::InExpo},
                                                 {"OutExpo", Ease::OutExpo},
                                                 {"InOutExpo", Ease::InOutExpo},
                                                 {"InCirc", Ease::InCirc},
                                                 {"OutCirc", Ease::OutCirc},
                                                 {"InOutCirc", Ease::InOutCirc},
                                                 {"InElastic", Ease::InElastic},
                                                 {"OutElastic", Ease::OutElastic},
                                                 {"InOutElastic", Ease::InOutElastic},
                                                 {"InBack", Ease::InBack},
                                                 {"OutBack", Ease::OutBack},
                                                 {"InOutBack", Ease::InOutBack},
                                                 {"InBounce", Ease::InBounce},
                                                 {"OutBounce", Ease::OutBounce},
                                                 {"InOutBounce", Ease::InOutBounce},
                                                 {"Flash", Ease::Flash},
                                                 {"InFlash", Ease::InFlash},
                                                 {"OutFlash", Ease::OutFlash},
                                                 {"InOutFlash", Ease::InOutFlash},
                                                 {"INTERNAL_Zero", Ease::INTERNAL_Zero},
                                                 {"INTERNAL_Custom", Ease::INTERNAL_Custom}});
    // `TweenEnd` has no such entry, because `Kill` is registered with a bool in its place.
    classes.AddEnumeration<LoopKind>(
        "Engine.LoopKind",
        {{"Restart", LoopKind::Restart}, {"Yoyo", LoopKind::Yoyo}, {"Incremental", LoopKind::Incremental}});
    // `isActive` and `isPlaying` are properties since they are computed by methods, with no field
    // behind them. `Kill` goes through a lambda that maps true to `Complete` and false to
    // `KeepValue`. `Move` and `MoveLocal` are overloaded with a single-axis form, so a bare
    // address would be ambiguous; their lambdas pick the vector form. `Rotate`, `RotateLocal` and
    // `Scale` have one form and are passed directly. The unary plus turns a lambda without
    // captures into a plain function pointer.
    classes.Add<Tween>("Engine.Tween")
        .Field("ease", &Tween::ease)
        .Field("curve", &Tween::curve)
        .Field("loops", &Tween::loops)
        .Field("loopKind", &Tween::loopKind)
        .Field("delay", &Tween::delay)
        .Field("speed", &Tween::speed)
        .Field("inFixedSteps", &Tween::inFixedSteps)
        .Field("onPlay", &Tween::onPlay)
        .Field("onUpdate", &Tween::onUpdate)
        .Field("onComplete", &Tween::onComplete)
        .Field("onKill", &Tween::onKill)
        .Property("isActive", &Tween::IsActive)
        .Property("isPlaying", &Tween::IsPlaying)
        .Method("Play", &Tween::Play)
        .Method("Pause", &Tween::Pause)
        .Method("Complete", &Tween::Complete)
        .Method("Kill",
                +[](Tween& tween, bool complete) { tween.Kill(complete ? TweenEnd::Complete : TweenEnd::KeepValue); },
                {false})
        .Static(
            "Move", +[](Transform& what, Vector3 end, float seconds) { return Move(what, end, seconds); })
        .Static(
            "MoveLocal", +[](Transform& what, Vector3 end, float seconds) { return MoveLocal(what, end, seconds); })
        .Static("Rotate", &Rotate)
        .Static("RotateLocal", &RotateLocal)
        .Static("Scale", &Scale);
    // Constructing goes through `Create`, so a new sequence is started at once and idles until it
    // gets a step. The four methods return the sequence itself, which allows chained calls. They
    // can throw: `Append` and `Join` reject a tween that is already in a sequence, or one that
    // contains this sequence.
    classes.Add<Sequence, Tween>("Engine.Sequence")
        .Constructor(&Sequence::Create)
        .Method("Append", &Sequence::Append)
        .Method("Join", &Sequence::Join)
        .Method("AppendCallback", &Sequence::AppendCallback)
        .Method("AppendInterval", &Sequence::AppendInterval);
}

}  // namespace rail::engine
