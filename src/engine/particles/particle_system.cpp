/*
 * Runs the clock of particle systems, emits particles and removes expired ones. Animate passes the
 * scaled frame time to Advance, which ages the particles and walks through the cycle; Emit turns
 * each stretch of it into counts, and Add creates the particles. Simulate drives the same Advance
 * by hand. Play, Pause, Resume and Stop switch the two flags that decide whether time passes and
 * whether anything is emitted.
 */
#include "engine/particles/particle_system.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "engine/math/random.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"

namespace rail::engine {

namespace {

// Limits that keep the work finite for any duration.
constexpr float settlingSeconds = 60;
constexpr float maxSimulationSteps = 10'000;
constexpr int maxCyclesPerStep = 100;

}  // namespace

template <class Act>
void ParticleSystem::Each(WithChildren children, const Act& act) {
    if (children == WithChildren::No) {
        act(*this);
        return;
    }
    for (auto* system : Owner().GetComponentsInChildren<ParticleSystem>(Inactive::Include)) act(*system);
}

void ParticleSystem::OnEnable() {
    // Children start through their own OnEnable. With Yes, a child whose playOnAwake is off would
    // be started too.
    if (playOnAwake) Play(WithChildren::No);
}

void ParticleSystem::Play(WithChildren children) {
    Each(children, [](ParticleSystem& system) {
        // A paused system is only resumed, even if it had finished emitting.
        if (std::exchange(system._isPaused, false) || std::exchange(system._isEmitting, true)) return;
        // The delay is the time before zero: a startDelay of 2 begins at -2, and Emit gets an
        // empty range until the clock passes 0.
        system._time = -system.startDelay;
        system._due = 0;
    });
}

void ParticleSystem::Pause(WithChildren children) {
    // A stopped system stays unpaused, or the next Play would just lift the pause instead of
    // starting it.
    Each(children, [](ParticleSystem& system) { system._isPaused = !system.IsStopped(); });
}

void ParticleSystem::Resume(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._isPaused = false; });
}

void ParticleSystem::Stop(WithChildren children, ParticleStop stop) {
    Each(children, [stop](ParticleSystem& system) {
        system._isEmitting = false;
        system._isPaused = false;
        if (stop == ParticleStop::Clear) system._particles.clear();
    });
}

void ParticleSystem::Clear(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._particles.clear(); });
}

void ParticleSystem::Simulate(float seconds, WithChildren children, bool restart) {
    Each(children, [&](ParticleSystem& system) {
        // Resets both flags, so that the Play below sets the clock back. Without this, Play leaves
        // the clock of an emitting system where it is.
        if (restart) system.Stop(WithChildren::No, ParticleStop::Clear);
        system.Play(WithChildren::No);
        // Particles that are emitted before the last stretch don't survive it, so the time up to there is one step.
        float left = std::min(seconds, std::max(system.startLifetime.max, 0.0f) + settlingSeconds);
        // For 200 seconds and a longest lifetime of 5, left is 65: one Advance covers 135 seconds,
        // then 65 follow in small steps.
        if (seconds > left) {
            system.Advance(seconds - left);
            system._particles.clear();
        }
        // Advance in small steps, so that early particles can expire.
        const float step = std::max(1.0f / 30, left / maxSimulationSteps);
        for (; left > 0; left -= step) system.Advance(std::min(left, step));
        system._isPaused = true;
    });
}

void ParticleSystem::Animate() {
    if (IsPlaying()) Advance(Clock::Get().DeltaTime() * simulationSpeed);
}

void ParticleSystem::Advance(float seconds) {
    for (Particle& particle : _particles) particle.left -= seconds;
    constexpr float rounding = 1e-4f;
    std::erase_if(_particles, [](const Particle& particle) { return particle.left <= rounding; });
    const float cycle = std::max(duration, 0.01f);
    // Drops whole cycles but keeps the place within the cycle: with a cycle of 5, 1203 seconds
    // become 495 + 3 = 498.
    if (seconds > cycle * maxCyclesPerStep) seconds = cycle * (maxCyclesPerStep - 1) + std::fmod(seconds, cycle);
    for (int cycles = 0; _isEmitting && seconds > 0 && cycles <= maxCyclesPerStep; ++cycles) {
        const float end = std::min(_time + seconds, cycle);
        Emit(std::max(_time, 0.0f), end);
        seconds -= end - _time;
        _time = end;
        if (_time < duration) return;
        _isEmitting = loop;
        _time = 0;
    }
}

// The range includes from but not to, so a burst on the border between two steps fires in the
// second one and not twice.
void ParticleSystem::Emit(float from, float to) {
    if (to <= from) return;
    // The fraction carries over: at 10 per second, steps of 0.04 s add 0.4 each, so the third
    // reaches 1.2, emits one and keeps 0.2.
    _due += rateOverTime * (to - from);
    const float whole = std::floor(_due);
    _due -= whole;
    if (whole > 0) Add(static_cast<int>(std::min(whole, 1e9f)));
    for (const Burst& burst : bursts) {
        const bool isNow = burst.time >= from && burst.time < to;
        // The last condition matters when the random number is exactly 0, which would otherwise
        // let a burst of probability 0 fire.
        if (isNow && Random::Range(0.0f, 1.0f) <= burst.probability && burst.probability > 0) Add(burst.count);
    }
}

void ParticleSystem::Add(int count) {
    // Negative if maxParticles was lowered below the living count; the loop then adds nothing.
    count = std::min(count, std::max(maxParticles, 0) - ParticleCount());
    for (int i = 0; i < count; ++i) {
        const float lifetime = Random::Range(startLifetime.min, startLifetime.max);
        _particles.push_back({.left = lifetime, .lifetime = lifetime, .number = _emitted++});
    }
}

std::vector<PosedParticle> ParticleSystem::VisibleParticles() const {
    std::vector<PosedParticle> visible;
    for (const Particle& particle : _particles) visible.push_back(Pose(particle));
    return visible;
}

PosedParticle ParticleSystem::Pose(const Particle& particle) const {
    // The same numbers for the same particle at each moment of its life.
    std::minstd_rand random(particle.number * 2654435761u + 1);
    // The draws from here on must keep their order and number: each takes the next value, so an
    // extra one would change all that follow it.
    random.discard(1);
    const auto between = [&](float min, float max) {
        return LerpUnclamped(min, max, static_cast<float>(random()) / static_cast<float>(std::minstd_rand::max()));
    };
    const auto within = [&](FloatRange range) { return between(range.min, range.max); };
    const Vector3 start =
        shapePosition + Vector3{between(-0.5f, 0.5f), between(-0.5f, 0.5f), between(-0.5f, 0.5f)} * shapeSize;
    // An even spread of height and angle spreads the directions evenly over the sphere. Height
    // 0.6, for example, lies on a ring of radius 0.8.
    const float height = between(-1, 1), angle = between(-pi, pi), radius = std::sqrt(1 - height * height);
    const Vector3 away = Vector3{Cos(angle) * radius, height, Sin(angle) * radius} * within(startSpeed);
    const Vector3 velocity{within(velocityX), within(velocityY), within(velocityZ)};
    const Vector3 force{within(forceX), within(forceY), within(forceZ)};
    const float age = particle.lifetime - particle.left;
    // Motion under constant acceleration: along one axis, speed 5 and force -2 give 5 * 2 - 2 * (2
    // * 2 / 2) = 6 after 2 seconds.
    return {.position = start + (away + velocity) * age + force * (age * age / 2),
            .size = ToVector2(startSize3D) * within(startSize)};
}

Bounds ParticleSystemRenderer::LocalBounds() const {
    const auto* system = GetComponent<ParticleSystem>();
    if (system == nullptr) return {};
    const float reach = system->startSpeed.max * system->startLifetime.max + system->startSize.max;
    return {.center = system->shapePosition, .extents = system->shapeSize / 2 + Vector3::one * reach};
}

}  // namespace rail::engine
