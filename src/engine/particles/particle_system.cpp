#include "engine/particles/particle_system.h"

#include <algorithm>
#include <cmath>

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
    for (auto* system : Owner().GetComponentsInChildren<ParticleSystem>(true)) act(*system);
}

void ParticleSystem::OnEnable() {
    if (playOnAwake) Play(WithChildren::No);
}

void ParticleSystem::Play(WithChildren children) {
    Each(children, [](ParticleSystem& system) {
        // A paused system only goes on, also when it had finished emitting.
        if (std::exchange(system._isPaused, false) || std::exchange(system._isEmitting, true)) return;
        system._time = -system.startDelay;
        system._due = 0;
    });
}

void ParticleSystem::Pause(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._isPaused = !system.IsStopped(); });
}

void ParticleSystem::Resume(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._isPaused = false; });
}

void ParticleSystem::Stop(WithChildren children, ParticleStop stop) {
    Each(children, [stop](ParticleSystem& system) {
        system._isEmitting = false;
        system._isPaused = false;
        if (stop == ParticleStop::Clear) system._lives.clear();
    });
}

void ParticleSystem::Clear(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._lives.clear(); });
}

void ParticleSystem::Simulate(float seconds, WithChildren children, bool restart) {
    Each(children, [&](ParticleSystem& system) {
        if (restart) system.Stop(WithChildren::No, ParticleStop::Clear);
        system.Play(WithChildren::No);
        // Particles that are emitted before the last stretch don't survive it, so the time up to there is one step.
        float left = std::min(seconds, std::max(system.startLifetime.max, 0.0f) + settlingSeconds);
        if (seconds > left) {
            system.Advance(seconds - left);
            system._lives.clear();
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
    for (float& life : _lives) life -= seconds;
    constexpr float rounding = 1e-4f;
    std::erase_if(_lives, [](float life) { return life <= rounding; });
    const float cycle = std::max(duration, 0.01f);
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

void ParticleSystem::Emit(float from, float to) {
    if (to <= from) return;
    _due += rateOverTime * (to - from);
    const float whole = std::floor(_due);
    _due -= whole;
    if (whole > 0) Add(static_cast<int>(std::min(whole, 1e9f)));
    for (const Burst& burst : bursts) {
        const bool isNow = burst.time >= from && burst.time < to;
        if (isNow && Random::Range(0.0f, 1.0f) <= burst.probability && burst.probability > 0) Add(burst.count);
    }
}

void ParticleSystem::Add(int count) {
    count = std::min(count, std::max(maxParticles, 0) - ParticleCount());
    for (int i = 0; i < count; ++i) _lives.push_back(Random::Range(startLifetime.min, startLifetime.max));
}

Bounds ParticleSystemRenderer::LocalBounds() const {
    const auto* system = GetComponent<ParticleSystem>();
    if (system == nullptr) return {};
    const float reach = system->startSpeed.max * system->startLifetime.max + system->startSize.max;
    return {.center = system->shapePosition, .extents = {reach, reach, reach}};
}

}  // namespace rail::engine
