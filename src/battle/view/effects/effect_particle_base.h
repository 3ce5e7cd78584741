#pragma once

#include "base/object/ref.h"
#include "battle/view/effect_base.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/game_object.h"

namespace rail {

// An effect made of particles.
class EffectParticleBase : public battle::EffectBase {
public:
    Ref<engine::GameObject> _container;       // the root of the effect in the scene
    Ref<engine::ParticleSystem> particleSys;  // and its children
};

}  // namespace rail
