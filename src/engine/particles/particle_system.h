#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/render/renderer.h"

namespace rail::engine {

struct FloatRange {
    float min = 0, max = 0;
};

enum class WithChildren : bool { No, Yes };
enum class ParticleStop : bool { StopEmitting, Clear };

// Tracks the number and lifetimes of particles. Their positions aren't simulated.
class ParticleSystem final : public Behaviour {
public:
    struct Burst {
        float time = 0;  // since the start of the cycle
        int count = 10;
        float probability = 1;
    };

    void Play(WithChildren children = WithChildren::Yes);
    void Pause(WithChildren children = WithChildren::Yes);
    void Resume(WithChildren children = WithChildren::Yes);  // unlike `Play`, restarts no finished system
    void Stop(WithChildren children = WithChildren::Yes, ParticleStop stop = ParticleStop::StopEmitting);
    void Clear(WithChildren children = WithChildren::Yes);
    // Fast-forwards by `seconds`, from the start if `restart` is set, then pauses.
    void Simulate(float seconds, WithChildren children = WithChildren::Yes, bool restart = true);

    bool IsPlaying() const { return !_isPaused && !IsStopped(); }
    bool IsPaused() const { return _isPaused; }
    bool IsStopped() const { return !_isEmitting && _lives.empty(); }
    bool IsEmitting() const { return _isEmitting; }
    int ParticleCount() const { return static_cast<int>(_lives.size()); }
    float Time() const { return _time; }

    float duration = 5;  // of one cycle
    bool loop = true;
    bool playOnAwake = true;
    float startDelay = 0;
    float simulationSpeed = 1;
    FloatRange startLifetime{5, 5};
    FloatRange startSpeed{5, 5};
    FloatRange startSize{1, 1};
    Vector3 startSize3D{1, 1, 1};
    int maxParticles = 1000;
    float rateOverTime = 10;  // particles per second
    std::vector<Burst> bursts;
    Vector3 shapePosition;
    FloatRange velocityX, velocityY, velocityZ;  // over a particle's lifetime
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

    std::vector<float> _lives;  // remaining seconds per particle
    float _time = 0;            // within the cycle; negative before the first
    float _due = 0;             // fractional particle carried over
    bool _isEmitting = false;
    bool _isPaused = false;
};

// Renders the particle system on the same object.
class ParticleSystemRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;
};

}  // namespace rail::engine
