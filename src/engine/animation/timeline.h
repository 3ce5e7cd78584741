#pragma once

#include <memory>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/animation/animation_clip.h"
#include "engine/assets/asset.h"

namespace rail::engine {

class GameObject;

// One player's state of a clip. It is never called after the object it was made for is destroyed.
class ClipBehaviour {
public:
    virtual ~ClipBehaviour() = default;

    virtual void Show(float time) = 0;  // each frame inside the clip; `time` counts from the clip's start
    virtual void Leave() = 0;           // on leaving the clip, or if playback starts outside it
};

// A stretch of time on a track. Derive from it to add a kind of clip.
class TimelineClip : public Object {
public:
    virtual std::unique_ptr<ClipBehaviour> CreateBehaviour(GameObject& bound) const = 0;  // null to do nothing

    double start = 0;
    double duration = 0;
};

// Keeps the track's object active, which is inactive outside its clips.
class ActivationClip final : public TimelineClip {
public:
    std::unique_ptr<ClipBehaviour> CreateBehaviour(GameObject& bound) const override;
};

// Plays an animation clip on the track's object, which keeps its last pose.
class KeyframeClip final : public TimelineClip {
public:
    std::unique_ptr<ClipBehaviour> CreateBehaviour(GameObject& bound) const override;

    Shared<AnimationClip> clip;
};

struct TimelineTrack {
    String path;  // of the bound object, relative to the player's; empty for that object itself
    std::vector<Shared<TimelineClip>> clips;
};

// A cut scene: tracks of clips that play side by side.
class TimelineAsset final : public Asset {
public:
    double Duration() const;  // up to the last clip's end or the explicit end

    std::vector<TimelineTrack> tracks;
    double end = 0;
};

}  // namespace rail::engine
