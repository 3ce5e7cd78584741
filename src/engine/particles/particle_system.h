#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/render/renderer.h"

namespace rail::engine {

struct FloatRange {
    float min = 0, max = 0;
};

enum class WithChildren : bool { No, Yes };
enum class ParticleStop : bool { LetLiveOn, Clear };

// Smoke, sparks, snow. It knows how many particles live and for how long; where they fly is up to
// whoever draws them.
class ParticleSystem final : public Behaviour {
public:
    struct Burst {
        float time = 0;  // since the round began
        int count = 10;
        float probability = 1;
    };

    void Play(WithChildren children = WithChildren::Yes);
    void Pause(WithChildren children = WithChildren::Yes);
    void Stop(WithChildren children = WithChildren::Yes, ParticleStop stop = ParticleStop::LetLiveOn);
    void Clear(WithChildren children = WithChildren::Yes);
    // Runs ahead so far from the start or from where it is, then pauses.
    void Simulate(float seconds, WithChildren children = WithChildren::Yes, bool restart = true);

    bool IsPlaying() const { return !_isPaused && !IsStopped(); }
    bool IsPaused() const { return _isPaused; }
    bool IsStopped() const { return !_isEmitting && _lives.empty(); }
    bool IsEmitting() const { return _isEmitting; }
    int ParticleCount() const { return static_cast<int>(_lives.size()); }
    float Time() const { return _time; }

    float duration = 5;  // of a round
    bool loop = true;
    bool playOnAwake = true;
    float startDelay = 0;
    float simulationSpeed = 1;
    FloatRange startLifetime{5, 5};
    FloatRange startSpeed{5, 5};
    FloatRange startSize{1, 1};
    Vector3 startSize3D{1, 1, 1};
    int maxParticles = 1000;
    float rateOverTime = 10;  // particles a second
    std::vector<Burst> bursts;
    Vector3 shapePosition;
    FloatRange velocityX, velocityY, velocityZ;  // over their life
    FloatRange forceX, forceY, forceZ;
    float noiseStrength = 0;

protected:
    void OnEnable() override;

private:
    void Animate() override;
    void Advance(float seconds);
    void Emit(float from, float to);
    void Add(int count);
    template <class Act>
    void Each(WithChildren children, const Act& act);

    std::vector<float> _lives;  // what is left of each, in seconds
    float _time = 0;            // in this round; below 0 before the first
    float _due = 0;             // part of the next particle
    bool _isEmitting = false;
    bool _isPaused = false;
};

// What shows the particles of the system on the same object.
class ParticleSystemRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;
};

}  // namespace rail::engine
