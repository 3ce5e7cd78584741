#include "engine/particles/particle_system.h"

#include <algorithm>
#include <cmath>

#include "engine/math/random.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"

namespace rail::engine {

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
        system._isPaused = false;
        if (std::exchange(system._isEmitting, true)) return;
        system._time = -system.startDelay;
        system._due = 0;
    });
}

void ParticleSystem::Pause(WithChildren children) {
    Each(children, [](ParticleSystem& system) { system._isPaused = !system.IsStopped(); });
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
        // Advance in small steps, so that early particles can expire.
        constexpr float step = 1.0f / 30;
        for (float left = seconds; left > 0; left -= step) system.Advance(std::min(left, step));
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
    while (_isEmitting && seconds > 0) {
        const float end = std::min(_time + seconds, std::max(duration, 0.01f));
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
    Add(static_cast<int>(whole));
    for (const Burst& burst : bursts) {
        const bool isNow = burst.time >= from && burst.time < to;
        if (isNow && Random::Range(0.0f, 1.0f) <= burst.probability && burst.probability > 0) Add(burst.count);
    }
}

void ParticleSystem::Add(int count) {
    count = std::min(count, maxParticles - ParticleCount());
    for (int i = 0; i < count; ++i) _lives.push_back(Random::Range(startLifetime.min, startLifetime.max));
}

Bounds ParticleSystemRenderer::LocalBounds() const {
    const auto* system = GetComponent<ParticleSystem>();
    if (system == nullptr) return {};
    const float reach = system->startSpeed.max * system->startLifetime.max + system->startSize.max;
    return {.center = system->shapePosition, .extents = {reach, reach, reach}};
}

}  // namespace rail::engine
