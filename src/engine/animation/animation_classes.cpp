#include "engine/animation/animation_classes.h"

#include "base/registry/class_builder.h"
#include "engine/animation/animator.h"
#include "engine/animation/timeline_player.h"

namespace rail::engine {

namespace {

void DescribeTimelines(ClassRegistry& classes) {
    classes.Add<TimelineClip>("Engine.TimelineClip")
        .Field("start", &TimelineClip::start)
        .Field("duration", &TimelineClip::duration);
    classes.Add<ActivationClip, TimelineClip>("Engine.ActivationClip");
    classes.Add<KeyframeClip, TimelineClip>("Engine.KeyframeClip").Field("clip", &KeyframeClip::clip);
    classes.Add<TimelineTrack>("Engine.TimelineTrack")
        .Field("path", &TimelineTrack::path)
        .Field("clips", &TimelineTrack::clips);
    classes.Add<TimelineAsset, Asset>("Engine.TimelineAsset")
        .Field("tracks", &TimelineAsset::tracks)
        .Field("end", &TimelineAsset::end)
        .Property("duration", &TimelineAsset::Duration);
    classes.AddEnumeration<TimelineWrap>(
        "Engine.TimelineWrap",
        {{"Hold", TimelineWrap::Hold}, {"Loop", TimelineWrap::Loop}, {"Stop", TimelineWrap::Stop}});
    classes.Add<TimelinePlayer, Behaviour>("Engine.TimelinePlayer")
        .Field("asset", &TimelinePlayer::asset)
        .Field("wrapMode", &TimelinePlayer::wrapMode)
        .Field("playOnAwake", &TimelinePlayer::playOnAwake)
        .Field("time", &TimelinePlayer::time)
        .Field("speed", &TimelinePlayer::speed)
        .Property("duration", &TimelinePlayer::Duration)
        .Property("isPlaying", &TimelinePlayer::IsPlaying)
        .Method("Play", &TimelinePlayer::Play)
        .Method("Pause", &TimelinePlayer::Pause)
        .Method("Stop", &TimelinePlayer::Stop);
}

}  // namespace

void DescribeAnimation(ClassRegistry& classes) {
    classes.Add<AnimationEvent>("Engine.AnimationEvent")
        .Field("time", &AnimationEvent::time)
        .Field("method", &AnimationEvent::method)
        .Field("text", &AnimationEvent::text);
    using Track = AnimationClip::Track;
    classes.Add<Track>("Engine.AnimationClip.Track")
        .Field("path", &Track::path)
        .Field("type", &Track::type)
        .Field("member", &Track::member)
        .Field("curve", &Track::curve);
    classes.Add<AnimationClip, Asset>("Engine.AnimationClip")
        .Constructor<>()
        .Field("tracks", &AnimationClip::tracks)
        .Field("events", &AnimationClip::events)
        .Field("loop", &AnimationClip::loop)
        .Field("end", &AnimationClip::end)
        .Property("length", &AnimationClip::Length)
        .Method("SetCurve", &AnimationClip::SetCurve)
        .Method("ClearCurves", &AnimationClip::ClearCurves);
    classes.Add<AnimatorState>("Engine.AnimatorState")
        .Field("name", &AnimatorState::name)
        .Field("clip", &AnimatorState::clip)
        .Field("speed", &AnimatorState::speed);
    classes.Add<AnimatorLayer>("Engine.AnimatorLayer")
        .Field("name", &AnimatorLayer::name)
        .Field("states", &AnimatorLayer::states);
    classes.Add<AnimatorController, Asset>("Engine.AnimatorController").Field("layers", &AnimatorController::layers);
    classes.Add<Animator, Behaviour>("Engine.Animator")
        .Field("controller", &Animator::controller)
        .Field("speed", &Animator::speed)
        .Field("isUnscaled", &Animator::isUnscaled)
        .Field("keepStateOnDisable", &Animator::keepStateOnDisable)
        .Property("hasController", &Animator::HasController)
        .Method("Play", &Animator::Play, {-1, Animator::keepTime})
        .Method("Update", &Animator::Advance)
        .Method("Rebind", &Animator::Rebind)
        .Method("IsName",
                +[](Animator& animator, std::string_view name, int layer) {
                    return animator.CurrentState(layer).IsName(name);
                },
                {0})
        .Method("GetNormalizedTime",
                +[](Animator& animator, int layer) { return animator.CurrentState(layer).normalizedTime; }, {0});
    classes.Add<Animation, Behaviour>("Engine.Animation")
        .Field("clips", &Animation::clips)
        .Field("playAutomatically", &Animation::playAutomatically)
        .Field("speed", &Animation::speed)
        .Property("isPlaying", &Animation::IsPlaying)
        .Method("Play", &Animation::Play, {""})
        .Method("Stop", &Animation::Stop);
    DescribeTimelines(classes);
}

}  // namespace rail::engine
