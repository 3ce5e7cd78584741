#pragma once

#include "battle/view/effects/effect_base.h"
#include "engine/particles/particle_system.h"

namespace rail {

// An effect made of particles.
class EffectParticleBase : public EffectBase {
public:
    Ref<engine::ParticleSystem> particleSys;  // with those below it
};

}  // namespace rail
