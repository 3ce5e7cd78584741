/*
 * Simulates video playback on a clock. Play only raises flags; Animate first completes the
 * preparation, then advances the time in later calls and reports each end through the callbacks.
 */
#include "engine/media/video_player.h"

#include <cmath>

#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/time/notify.h"

namespace rail::engine {

void VideoPlayer::OnEnable() {
    if (playOnAwake && clip) Play();
}

void VideoPlayer::Prepare() { _isPreparing = !_isPrepared; }

void VideoPlayer::Play() {
    Prepare();
    _isPlaying = true;
}

void VideoPlayer::Stop() {
    _isPlaying = false;
    _isPreparing = false;
    _isPrepared = false;
    _time = 0;
}

void VideoPlayer::FinishPreparing() {
    _isPreparing = false;
    _isPrepared = static_cast<bool>(clip);
    if (_isPrepared) {
        Notify(prepared);
        return;
    }
    _isPlaying = false;
    Notify(error, "The video player of " + Owner().name.Str() + " has no clip");
    Notify(endReached);  // so that nobody waits forever
}

void VideoPlayer::Animate() {
    if (_isPreparing) return FinishPreparing();
    if (!IsPlaying() || !clip) return;
    _time += Clock::Get().UnscaledDeltaTime() * playbackSpeed;
    if (_time < clip->length) return;
    // Set before the callback, so that a Play or Stop made inside it has the last word.
    _isPlaying = loop;
    // With length 10 and time 10.5, a looping clip continues at 0.5. A zero length skips fmod,
    // which would give NaN.
    _time = loop && clip->length > 0 ? std::fmod(_time, clip->length) : clip->length;
    Notify(endReached);
}

}  // namespace rail::engine
