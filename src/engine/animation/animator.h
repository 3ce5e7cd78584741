#pragma once

#include <limits>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/clip_playback.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {

struct AnimatorState {
    String name;
    Shared<AnimationClip> clip;
    float speed = 1;
};

struct AnimatorLayer {
    String name;
    std::vector<AnimatorState> states;  // the first is the initial state
};

// The named states that an animator can play.
class AnimatorController final : public Asset {
public:
    std::vector<AnimatorLayer> layers;
};

// Plays one named state on each layer of its controller.
class Animator final : public Behaviour {
public:
    static constexpr float keepTime = -std::numeric_limits<float>::infinity();

    // The current state. Its normalized time counts loops, so it grows past 1.
    struct StateInfo {
        const AnimatorState* state = nullptr;
        double normalizedTime = 0;

        bool IsName(std::string_view name) const { return state != nullptr && state->name == name; }
        float Length() const { return state != nullptr && state->clip ? state->clip->Length() : 0; }
    };

    // Takes effect at the next update. Without a layer, uses the first that has the state. A state that is already
    // playing continues unless a time is given. An unknown state is logged as an error.
    void Play(std::string_view state, int layer = -1, float normalizedTime = keepTime);
    StateInfo CurrentState(int layer = 0) const;
    void Advance(float seconds);
    void Rebind();  // restarts and looks the animated members up again

    bool HasController() const { return static_cast<bool>(controller); }

    Shared<AnimatorController> controller;
    float speed = 1;
    bool isUnscaled = false;
    bool keepStateOnDisable = false;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Playing {
        int state = -1;
        int next = -1;
        double time = 0;  // seconds in the state's clip
        double nextTime = 0;
        std::shared_ptr<const ClipPlayback> playback;
    };

    void Animate() override;

    std::vector<Playing> _playing;
};

// Plays clips by name, without states.
class Animation final : public Behaviour {
public:
    bool Play(std::string_view clip = {});  // plays the first clip by default; false if not found
    void Stop() { _isPlaying = false; }
    bool IsPlaying() const { return _isPlaying; }
    AnimationClip* FindClip(std::string_view name) const;

    std::vector<Shared<AnimationClip>> clips;
    bool playAutomatically = true;
    float speed = 1;

protected:
    void OnEnable() override;

private:
    void Animate() override;

    std::shared_ptr<const ClipPlayback> _playback;
    double _time = 0;
    bool _isPlaying = false;
};

}  // namespace rail::engine
