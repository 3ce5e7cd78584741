#pragma once

#include <vector>

#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/render/renderer.h"

namespace rail::engine {

struct FloatRange {
    float min = 0, max = 0;
};

enum class WithChildren : bool { No, Yes };
enum class ParticleStop : bool { StopEmitting, Clear };

// A particle at one moment, in its system's space.
struct PosedParticle {
    Vector3 position;
    Vector2 size;
};

// Emits particles at random places, from where they fly apart. A step only adds, ages and removes particles; where one
// is gets computed from its age and number when a picture is drawn.
class ParticleSystem final : public Behaviour {
public:
    struct Burst {
        float time = 0;  // since the start of the cycle
        int count = 10;
        float probability = 1;
    };

    void Play(WithChildren children = WithChildren::Yes);
    void Pause(WithChildren children = WithChildren::Yes);
    void Resume(WithChildren children = WithChildren::Yes);  // unlike `Play`, doesn't restart a finished system
    void Stop(WithChildren children = WithChildren::Yes, ParticleStop stop = ParticleStop::StopEmitting);
    void Clear(WithChildren children = WithChildren::Yes);
    // Fast-forwards by `seconds`, from the start if `restart` is set, then pauses.
    void Simulate(float seconds, WithChildren children = WithChildren::Yes, bool restart = true);

    bool IsPlaying() const { return !_isPaused && !IsStopped(); }
    bool IsPaused() const { return _isPaused; }
    bool IsStopped() const { return !_isEmitting && _particles.empty(); }
    bool IsEmitting() const { return _isEmitting; }
    int ParticleCount() const { return static_cast<int>(_particles.size()); }
    float Time() const { return _time; }
    std::vector<PosedParticle> VisibleParticles() const;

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
    Color startColor = Color::white;
    Vector3 shapePosition;  // the middle of the box in which they begin
    Vector3 shapeSize;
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

    struct Particle {
        float left, lifetime;  // in seconds
        std::uint32_t number;
    };
    PosedParticle Pose(const Particle& particle) const;

    std::vector<Particle> _particles;
    std::uint32_t _emitted = 0;
    float _time = 0;  // within the cycle; negative before the first
    float _due = 0;   // fractional particle carried over
    bool _isEmitting = false;
    bool _isPaused = false;
};

// Renders the particle system on the same object.
class ParticleSystemRenderer final : public Renderer {
public:
    Bounds LocalBounds() const override;
};

}  // namespace rail::engine
