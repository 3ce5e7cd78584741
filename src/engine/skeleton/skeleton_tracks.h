#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/skeleton/skeleton_data.h"

namespace rail::engine {

// One playing of a motion.
class TrackEntry final : public Object {
public:
    float Progress() const;  // seconds within the motion
    bool IsComplete() const { return time >= Length(); }
    float Length() const { return motion ? motion->length : 0; }

    Shared<SkeletonMotion> motion;  // null: back to the figure's own shape
    bool loop = false;
    float time = 0;
    float speed = 1;
    float mixLength = 0;  // over which it takes over from the one before
    float mixTime = 0;
    std::function<void(const Shared<TrackEntry>& entry)> complete;  // at the end of each round
};

// What a figure does: a motion on each track, a higher one over the lower, with others waiting.
class SkeletonTracks {
public:
    void SetData(SkeletonData* data) { _data = data; }

    // Throws Argument for a motion that the figure doesn't know.
    Shared<TrackEntry> Set(int track, std::string_view motion, bool loop);
    // After what is there, `delay` seconds later; without a delay when that is done, or after its round.
    Shared<TrackEntry> Add(int track, std::string_view motion, bool loop, float delay = 0);
    Shared<TrackEntry> SetEmpty(int track, float mixLength);
    void Clear();

    Shared<TrackEntry> Current(int track) const;  // null when the track is free
    void Advance(float seconds);                  // also back

    struct Playing {
        Shared<TrackEntry> now;
        Shared<TrackEntry> before;  // while it gives way
        struct Waiting {
            Shared<TrackEntry> entry;
            float delay;
        };
        std::vector<Waiting> waiting;
    };
    std::span<const Playing> Tracks() const { return _tracks; }

    float defaultMix = 0;
    float timeScale = 1;
    std::function<void(const Shared<TrackEntry>& entry)> complete;  // of all entries, after their own

private:
    Shared<TrackEntry> Make(std::string_view motion, bool loop) const;
    Playing& At(int track);
    static void Start(Playing& playing, Shared<TrackEntry> entry);
    void TellComplete(const Shared<TrackEntry>& entry, float before);

    Ref<SkeletonData> _data;
    std::vector<Playing> _tracks;
};

}  // namespace rail::engine
