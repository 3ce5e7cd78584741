#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/math/curve.h"

namespace rail {
class Class;
}

namespace rail::engine {

// A call of a method, by name, at a moment of a clip. All behaviours of the animated object that have it get it.
struct AnimationEvent {
    float time = 0;
    String method;
    String text;  // its argument, if it takes one
};

// How members of an object, and of those below it, change over time.
class AnimationClip final : public Asset {
public:
    struct Track {
        String path;                  // from the animated object, "" for itself
        const Class* type = nullptr;  // of the component, or of game objects
        String member;                // "localPosition.x", "color.a", "enabled"
        AnimationCurve curve;
    };

    // In place of an earlier one for the same member; a curve without keys removes it.
    void SetCurve(std::string_view path, const Class* type, std::string_view member, const AnimationCurve& curve);
    void ClearCurves() { tracks.clear(); }
    float Length() const;  // until the last key, event or the given end

    std::vector<Track> tracks;
    std::vector<AnimationEvent> events;
    bool loop = false;
    float end = 0;
};

}  // namespace rail::engine
