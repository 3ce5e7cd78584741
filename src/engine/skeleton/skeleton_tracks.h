#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/skeleton/skeleton_data.h"

namespace rail::engine {

// One playback of an animation.
class TrackEntry final : public Object {
public:
    float Progress() const;  // seconds into the animation
    bool IsComplete() const { return time >= Length(); }
    float Length() const { return motion ? motion->length : 0; }

    Shared<SkeletonMotion> motion;  // null returns to the setup pose
    bool loop = false;
    double time = 0;
    float speed = 1;
    float mixLength = 0;  // the crossfade from the previous entry
    float mixTime = 0;
    // Called at the end of each loop, and once for an entry without a length.
    std::function<void(const Shared<TrackEntry>& entry)> complete;
};

// A skeleton's animation state: one animation and a queue per track. Higher tracks override lower ones.
class SkeletonTracks {
public:
    void SetData(SkeletonData* data) { _data = data; }

    // Throws ArgumentException for an unknown animation.
    Shared<TrackEntry> Set(int track, std::string_view motion, bool loop);
    // Queues an animation `delay` seconds after the previous one. Without a delay it starts when that one finishes, or
    // finishes its loop.
    Shared<TrackEntry> Add(int track, std::string_view motion, bool loop, float delay = 0);
    Shared<TrackEntry> SetEmpty(int track, float mixLength);
    void Clear();

    Shared<TrackEntry> Current(int track) const;  // null if the track is empty
    void Advance(float seconds);                  // may be negative

    struct Playing {
        Shared<TrackEntry> now;
        Shared<TrackEntry> before;  // the entry fading out
        struct Waiting {
            Shared<TrackEntry> entry;
            float delay;
        };
        std::vector<Waiting> waiting;
    };
    std::span<const Playing> Tracks() const { return _tracks; }

    float defaultMix = 0;
    float timeScale = 1;
    std::function<void(const Shared<TrackEntry>& entry)> complete;  // for all entries, after their own callback

private:
    Shared<TrackEntry> Make(std::string_view motion, bool loop) const;
    Playing& At(int track);
    static void Start(Playing& playing, Shared<TrackEntry> entry);
    void NotifyComplete(const Shared<TrackEntry>& entry, double before);

    Ref<SkeletonData> _data;
    std::vector<Playing> _tracks;
};

}  // namespace rail::engine
