/*
 * Registers the audio and video classes with the class registry. Each Add call gives the C++ type,
 * its base and a registered name, and the calls chained to it list the members to expose. Fields
 * are given as member pointers, while properties have a getter and, if they can be written, a
 * setter. The registered names are separate strings, so renaming a C++ member doesn't change them.
 */
#include "engine/media/media_classes.h"

#include "base/registry/class_builder.h"
#include "engine/media/audio.h"
#include "engine/media/video_player.h"

namespace rail::engine {

void DescribeMedia(ClassRegistry& classes) {
    classes.Add<AudioListener, Behaviour>("Engine.AudioListener");
    // SampleAt isn't registered, but the tones that it adds up are.
    classes.Add<AudioClip, Asset>("Engine.AudioClip")
        .Field("length", &AudioClip::length)
        .Field("channels", &AudioClip::channels)
        .Field("frequency", &AudioClip::frequency)
        .Field("tones", &AudioClip::tones);
    // The active snapshot has no setter here, as it changes through a snapshot's Activate.
    // GetFloat goes through a lambda that turns the optional into a Value, and the unary plus
    // converts that lambda to a plain function pointer.
    classes.Add<AudioMixer, Asset>("Engine.AudioMixer")
        .Field("parameters", &AudioMixer::parameters)
        .Property("activeSnapshot", &AudioMixer::ActiveSnapshot)
        .Method("SetFloat", &AudioMixer::SetFloat)
        .Method(
            "GetFloat", +[](AudioMixer& mixer, const String& parameter) {
                const std::optional<float> value = mixer.GetFloat(parameter);
                // An unexposed parameter gives an empty Value, which keeps it distinct from one
                // that is set to 0.
                return value ? Value(*value) : Value();
            });
    classes.Add<AudioMixerGroup, Asset>("Engine.AudioMixerGroup").Field("audioMixer", &AudioMixerGroup::audioMixer);
    classes.Add<AudioMixerSnapshot, Asset>("Engine.AudioMixerSnapshot")
        .Field("audioMixer", &AudioMixerSnapshot::audioMixer)
        .Field("values", &AudioMixerSnapshot::values)
        .Method("Activate", &AudioMixerSnapshot::Activate);
    // The time is a property so that writes go through SetTime, which clamps them to the clip's
    // length, or to 0 without a clip. isPlaying is read-only and false during a pause, so it can't
    // tell paused from stopped.
    classes.Add<AudioSource, Behaviour>("Engine.AudioSource")
        .Field("clip", &AudioSource::clip)
        .Field("outputAudioMixerGroup", &AudioSource::outputAudioMixerGroup)
        .Field("loop", &AudioSource::loop)
        .Field("playOnAwake", &AudioSource::playOnAwake)
        .Field("mute", &AudioSource::mute)
        .Field("volume", &AudioSource::volume)
        .Field("pitch", &AudioSource::pitch)
        .Field("panStereo", &AudioSource::panStereo)
        .Field("spatialBlend", &AudioSource::spatialBlend)
        .Field("reverbZoneMix", &AudioSource::reverbZoneMix)
        .Field("priority", &AudioSource::priority)
        .Field("bypassEffects", &AudioSource::bypassEffects)
        .Field("bypassListenerEffects", &AudioSource::bypassListenerEffects)
        .Field("bypassReverbZones", &AudioSource::bypassReverbZones)
        .Property("time", &AudioSource::Time, &AudioSource::SetTime)
        .Property("isPlaying", &AudioSource::IsPlaying)
        .Method("Play", &AudioSource::Play)
        .Method("Pause", &AudioSource::Pause)
        .Method("UnPause", &AudioSource::UnPause)
        .Method("Stop", &AudioSource::Stop);
    classes.Add<VideoClip, Asset>("Engine.VideoClip")
        .Field("width", &VideoClip::width)
        .Field("height", &VideoClip::height)
        .Field("length", &VideoClip::length);
    // The member `loop` is registered as "isLooping", unlike the audio source's, which keeps its
    // name. The field `prepared` and the property `isPrepared` are separate entries.
    classes.Add<VideoPlayer, Behaviour>("Engine.VideoPlayer")
        .Field("clip", &VideoPlayer::clip)
        .Field("targetTexture", &VideoPlayer::targetTexture)
        .Field("isLooping", &VideoPlayer::loop)
        .Field("playOnAwake", &VideoPlayer::playOnAwake)
        .Field("skipOnDrop", &VideoPlayer::skipOnDrop)
        .Field("playbackSpeed", &VideoPlayer::playbackSpeed)
        .Field("prepared", &VideoPlayer::prepared)
        .Field("endReached", &VideoPlayer::endReached)
        .Field("error", &VideoPlayer::error)
        .Property("time", &VideoPlayer::Time, &VideoPlayer::SetTime)
        .Property("isPrepared", &VideoPlayer::IsPrepared)
        .Property("isPlaying", &VideoPlayer::IsPlaying)
        .Method("Prepare", &VideoPlayer::Prepare)
        .Method("Play", &VideoPlayer::Play)
        .Method("Pause", &VideoPlayer::Pause)
        .Method("Stop", &VideoPlayer::Stop);
}

}  // namespace rail::engine
