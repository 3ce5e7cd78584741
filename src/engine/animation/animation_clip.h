#pragma once

#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/math/curve.h"

namespace rail {
class Class;
}

namespace rail::engine {

// Calls a method by name at a point in a clip, on every behaviour of the animated object that has the method.
struct AnimationEvent {
    float time = 0;
    String method;
    String text;  // the argument, if the method takes one
};

// Keyframed curves for the members of an object and its descendants.
class AnimationClip final : public Asset {
public:
    struct Track {
        String path;                  // relative to the animated object; "" for the object itself
        const Class* type = nullptr;  // a component class, or GameObject
        String member;                // "localPosition.x", "color.a", "enabled"
        AnimationCurve curve;
    };

    // Replaces any curve for the same member. A curve without keys removes it.
    void SetCurve(std::string_view path, const Class* type, std::string_view member, const AnimationCurve& curve);
    void ClearCurves() { tracks.clear(); }
    float Length() const;  // up to the last key, the last event or the explicit end

    std::vector<Track> tracks;
    std::vector<AnimationEvent> events;
    bool loop = false;
    float end = 0;
};

}  // namespace rail::engine
