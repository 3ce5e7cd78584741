/*
 * Tracks the playback position of an audio source. Play and Stop set the state, and Animate
 * advances the position by unscaled time multiplied by pitch, then wraps or stops at either end.
 */
#include "engine/media/audio.h"

#include "engine/math/scalar.h"
#include "engine/time/clock.h"

namespace rail::engine {

void AudioSource::OnEnable() {
    if (playOnAwake) Play();
}

void AudioSource::Play() {
    // Backwards playback starts at the end, since from 0 it would leave the clip at once.
    _time = pitch < 0 && clip ? clip->length : 0;
    _isPaused = false;
    _isPlaying = static_cast<bool>(clip);
}

// Keeps the position and the playing flag, so UnPause resumes from here.
void AudioSource::Pause() { _isPaused = true; }
void AudioSource::UnPause() { _isPaused = false; }

void AudioSource::Stop() {
    _isPlaying = false;
    _time = 0;
}

void AudioSource::SetTime(float time) { _time = clip ? Clamp(time, 0.0f, clip->length) : 0; }

void AudioSource::Animate() {
    if (!IsPlaying()) return;
    if (!clip) return Stop();
    _time += Clock::Get().UnscaledDeltaTime() * pitch;
    if (_time >= 0 && _time < clip->length) return;
    if (loop && clip->length > 0) {
        // Keeps the excess: with length 2, 2.1 becomes 0.1 and -0.1 becomes 1.9.
        _time = Repeat(_time, clip->length);
    } else {
        Stop();
    }
}

}  // namespace rail::engine
