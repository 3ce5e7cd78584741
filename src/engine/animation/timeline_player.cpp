#include "engine/animation/timeline_player.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"

namespace rail::engine {

void TimelinePlayer::BoundClip::Leave() {
    if (std::exchange(isInside, false) && object) behaviour->Leave();
}

void TimelinePlayer::Play() {
    _isPaused = false;
    if (IsStarted() || !asset) return;
    _run = std::make_shared<Run>(Run{.duration = asset->Duration()});
    for (const TimelineTrack& track : asset->tracks) {
        Transform* bound = track.path.IsNullOrEmpty() ? &GetTransform() : GetTransform().Find(track.path);
        if (bound == nullptr) continue;
        for (const Shared<TimelineClip>& clip : track.clips) {
            auto behaviour = clip ? clip->CreateBehaviour(bound->Owner()) : nullptr;
            if (!behaviour) continue;
            _run->clips.push_back({clip->start, clip->start + clip->duration, bound->Owner(), std::move(behaviour)});
        }
    }
}

void TimelinePlayer::Stop() {
    time = 0;
    speed = 1;
    const std::shared_ptr<Run> run = std::exchange(_run, nullptr);
    if (run == nullptr) return;
    for (BoundClip& clip : run->clips) clip.Leave();
}

void TimelinePlayer::OnEnable() {
    if (playOnAwake) Play();
}

void TimelinePlayer::Animate() {
    if (!IsPlaying()) return;
    const double duration = _run->duration;
    time = std::max(0.0, time + Clock::Get().DeltaTime() * speed);
    const bool isOver = time >= duration;
    if (isOver) time = wrapMode == TimelineWrap::Loop && duration > 0 ? std::fmod(time, duration) : duration;
    Show();
    if (isOver && wrapMode == TimelineWrap::Stop) Stop();
}

void TimelinePlayer::Show() {
    const std::shared_ptr<Run> run = _run;
    const double now = time;
    // The last clips include their end, so that a timeline can hold it.
    const auto covers = [&](const BoundClip& clip) {
        return now >= clip.start && (now < clip.end || (now == clip.end && now == run->duration));
    };
    // Leave first, so that the next clip of a track can override what leaving did.
    for (BoundClip& clip : run->clips) {
        if (!covers(clip)) clip.Leave();
    }
    for (BoundClip& clip : run->clips) {
        if (_run != run) return;
        if (!covers(clip) || !clip.object) continue;
        clip.isInside = true;
        clip.behaviour->Show(static_cast<float>(now - clip.start));
    }
}

}  // namespace rail::engine
