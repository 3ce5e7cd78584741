/*
 * Registers the particle types with the class registry, so that their fields, getters and methods
 * can be reached by name. The two value types come first, then the system whose fields use them,
 * then its renderer. Methods that take a WithChildren are exposed with a plain bool: Act converts
 * it for those that take nothing else, and lambdas do so for Stop and Simulate, which have more
 * parameters.
 */
#include "engine/particles/particle_classes.h"

#include "base/registry/class_builder.h"
#include "engine/particles/particle_system.h"

namespace rail::engine {

namespace {

// The member function is a template argument, so each instance is an ordinary function without
// captured state. Act<&ParticleSystem::Play> with false, for instance, calls
// Play(WithChildren::No).
template <void (ParticleSystem::*act)(WithChildren)>
void Act(ParticleSystem& system, bool withChildren) {
    (system.*act)(withChildren ? WithChildren::Yes : WithChildren::No);
}

}  // namespace

void DescribeParticles(ClassRegistry& classes) {
    classes.Add<FloatRange>("Engine.FloatRange").Field("min", &FloatRange::min).Field("max", &FloatRange::max);
    using Burst = ParticleSystem::Burst;
    classes.Add<Burst>("Engine.ParticleSystem.Burst")
        .Field("time", &Burst::time)
        .Field("count", &Burst::count)
        .Field("probability", &Burst::probability);
    // The lists in braces after the methods match the C++ defaults of the trailing parameters, so
    // a default that changes in ParticleSystem has to change here too.
    classes.Add<ParticleSystem, Behaviour>("Engine.ParticleSystem")
        .Field("duration", &ParticleSystem::duration)
        .Field("loop", &ParticleSystem::loop)
        .Field("playOnAwake", &ParticleSystem::playOnAwake)
        .Field("startDelay", &ParticleSystem::startDelay)
        .Field("simulationSpeed", &ParticleSystem::simulationSpeed)
        .Field("startLifetime", &ParticleSystem::startLifetime)
        .Field("startSpeed", &ParticleSystem::startSpeed)
        .Field("startSize", &ParticleSystem::startSize)
        .Field("startSize3D", &ParticleSystem::startSize3D)
        .Field("maxParticles", &ParticleSystem::maxParticles)
        .Field("rateOverTime", &ParticleSystem::rateOverTime)
        .Field("bursts", &ParticleSystem::bursts)
        .Field("startColor", &ParticleSystem::startColor)
        .Field("shapePosition", &ParticleSystem::shapePosition)
        .Field("shapeSize", &ParticleSystem::shapeSize)
        .Field("velocityX", &ParticleSystem::velocityX)
        .Field("velocityY", &ParticleSystem::velocityY)
        .Field("velocityZ", &ParticleSystem::velocityZ)
        .Field("forceX", &ParticleSystem::forceX)
        .Field("forceY", &ParticleSystem::forceY)
        .Field("forceZ", &ParticleSystem::forceZ)
        .Field("noiseStrength", &ParticleSystem::noiseStrength)
        .Property("isPlaying", &ParticleSystem::IsPlaying)
        .Property("isPaused", &ParticleSystem::IsPaused)
        .Property("isStopped", &ParticleSystem::IsStopped)
        .Property("isEmitting", &ParticleSystem::IsEmitting)
        .Property("particleCount", &ParticleSystem::ParticleCount)
        .Property("time", &ParticleSystem::Time)
        .Method("Play", Act<&ParticleSystem::Play>, {true})
        .Method("Pause", Act<&ParticleSystem::Pause>, {true})
        .Method("Resume", Act<&ParticleSystem::Resume>, {true})
        .Method("Clear", Act<&ParticleSystem::Clear>, {true})
        .Method("Stop",
                +[](ParticleSystem& system, bool withChildren) {
                    // ParticleStop isn't exposed, so this path uses the default StopEmitting and
                    // living particles play out. Clear is the way to remove them at once.
                    system.Stop(withChildren ? WithChildren::Yes : WithChildren::No);
                },
                {true})
        .Method("Simulate",
                +[](ParticleSystem& system, float seconds, bool withChildren, bool restart) {
                    system.Simulate(seconds, withChildren ? WithChildren::Yes : WithChildren::No, restart);
                },
                {true, true});
    classes.Add<ParticleSystemRenderer, Renderer>("Engine.ParticleSystemRenderer");
}

}  // namespace rail::engine
