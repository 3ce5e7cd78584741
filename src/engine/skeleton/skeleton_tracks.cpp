/*
 * Keeps a current entry, a fading one and a queue for each track, and moves their clocks. Set, Add
 * and SetEmpty put entries in; Advance then adds the time, drops a finished fade, reports
 * completed playbacks and starts the next waiting entry. Callbacks run in the middle of Advance
 * and may change the tracks, so it looks the track up again after them. SetData must come before
 * Set and Add, since Make searches the data.
 */
#include "engine/skeleton/skeleton_tracks.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/error/exception.h"
#include "engine/time/notify.h"

namespace rail::engine {

float TrackEntry::Progress() const {
    const float length = Length();
    if (length <= 0) return 0;
    if (!loop) return static_cast<float>(std::clamp<double>(time, 0, length));
    // Wraps into the loop, also for negative times: with length 2, a time of 5 gives 1 and -0.5
    // gives 1.5.
    const auto within = static_cast<float>(std::fmod(time, length));
    return within < 0 ? within + length : within;
}

Shared<TrackEntry> SkeletonTracks::Make(std::string_view motion, bool loop) const {
    auto entry = MakeShared<TrackEntry>();
    entry->motion = Shared<SkeletonMotion>(_data->FindMotion(motion));
    if (!entry->motion) throw ArgumentException(_data->name.Str() + " has no animation " + std::string(motion));
    entry->loop = loop;
    entry->mixLength = defaultMix;
    return entry;
}

SkeletonTracks::Playing& SkeletonTracks::At(int track) {
    if (track < 0) throw OutOfRangeException("there is no track " + std::to_string(track));
    if (static_cast<std::size_t>(track) >= _tracks.size()) _tracks.resize(static_cast<std::size_t>(track) + 1);
    return _tracks[static_cast<std::size_t>(track)];
}

Shared<TrackEntry> SkeletonTracks::Set(int track, std::string_view motion, bool loop) {
    // Made before the track is touched, so an unknown animation throws and leaves the old one
    // playing.
    auto entry = Make(motion, loop);
    Playing& playing = At(track);
    playing.waiting.clear();
    Start(playing, entry);
    return entry;
}

Shared<TrackEntry> SkeletonTracks::Add(int track, std::string_view motion, bool loop, float delay) {
    Playing& playing = At(track);
    // An idle track has nothing to wait for, so the animation starts at once and the delay is
    // ignored.
    if (!playing.now) return Set(track, motion, loop);
    auto entry = Make(motion, loop);
    playing.waiting.push_back({.entry = entry, .delay = delay});
    return entry;
}

Shared<TrackEntry> SkeletonTracks::SetEmpty(int track, float mixLength) {
    auto entry = MakeShared<TrackEntry>();
    entry->mixLength = mixLength;
    Playing& playing = At(track);
    playing.waiting.clear();
    Start(playing, entry);
    return entry;
}

void SkeletonTracks::Clear() { _tracks.clear(); }

Shared<TrackEntry> SkeletonTracks::Current(int track) const {
    const auto index = static_cast<std::size_t>(track);
    return track >= 0 && index < _tracks.size() ? _tracks[index].now : nullptr;
}

void SkeletonTracks::Start(Playing& playing, Shared<TrackEntry> entry) {
    // Only one entry can fade out, so one that was still fading is dropped here. Without a mix the
    // old entry goes at once.
    playing.before = entry->mixLength > 0 ? std::exchange(playing.now, entry) : nullptr;
    playing.now = std::move(entry);
}

void SkeletonTracks::Advance(float seconds) {
    seconds *= timeScale;
    for (std::size_t i = 0; i < _tracks.size(); ++i) {  // a callback may set or clear tracks
        const Shared<TrackEntry> entry = _tracks[i].now;
        if (!entry) continue;
        const double before = entry->time;
        entry->time += seconds * entry->speed;
        entry->mixTime += seconds;
        if (_tracks[i].before) _tracks[i].before->time += seconds * _tracks[i].before->speed;
        if (entry->mixTime >= entry->mixLength) _tracks[i].before = nullptr;

        NotifyComplete(entry, before);
        if (i >= _tracks.size() || _tracks[i].now != entry || _tracks[i].waiting.empty()) continue;
        const Playing::Waiting next = _tracks[i].waiting.front();
        const double length = entry->Length();
        // A delay counts in the entry's own time. Otherwise the loop that was running before this
        // step decides: a looping entry of length 2 going from 3.5 to 4.3 has 3.5 / 2 rounded up
        // to 2, so it is due at 4 and the next one starts at 0.3.
        const double due = next.delay > 0 ? next.delay
                           : length <= 0  ? 0
                                          : length * std::max(std::ceil(before / length), 1.0);
        if (entry->time < due) continue;
        _tracks[i].waiting.erase(_tracks[i].waiting.begin());
        next.entry->time = entry->time - due;
        Start(_tracks[i], next.entry);
        NotifyComplete(next.entry, 0);  // it may be shorter than the time that is left
    }
}

void SkeletonTracks::NotifyComplete(const Shared<TrackEntry>& entry, double before) {
    const double length = entry->Length();
    const bool isCounted = entry->loop && length > 0;
    const bool isEnd = length > 0 ? before < length && entry->time >= length : before <= 0 && entry->time > 0;
    // A long step can finish several loops: with length 2, going from 1.5 to 4.5 gives 2 - 0, so
    // two calls. Going backwards gives zero or less, and no call.
    const int ends = isCounted ? static_cast<int>(std::floor(entry->time / length) - std::floor(before / length))
                               : static_cast<int>(isEnd);
    for (int i = 0; i < ends; ++i) {
        Notify(entry->complete, entry);
        Notify(complete, entry);
    }
}

}  // namespace rail::engine
