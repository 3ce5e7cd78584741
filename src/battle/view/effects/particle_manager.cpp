/*
 * Produces effects by id, lists those that are particle effects, and pauses or resumes the listed
 * ones together. InitParams has to run before Create, which returns null while there is no
 * factory. Finished effects stay listed until the next Pause or until the list is cleared.
 */
#include "battle/view/effects/particle_manager.h"

#include "battle/view/effects/effect_particle_base.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/scene/game_object.h"

namespace rail::battle {

void ParticleManager::InitParams() {
    HOT_PATCH(ParticleManager, InitParams);
    ManagerBase::InitParams();
    fac = _cbus->GetFactory("EffectFactory");
    list.clear();
}

void ParticleManager::Clear() {
    ManagerBase::Clear();
    list.clear();
}

EffectParticleBase* ParticleManager::Create(std::int32_t id) {
    HOT_PATCH(ParticleManager, Create, id);
    Product* effect = fac == nullptr ? nullptr : fac->Produce(id);
    auto* particles = dynamic_cast<EffectParticleBase*>(effect);
    if (particles != nullptr) {
        list.emplace_back(particles);
    } else if (effect != nullptr) {
        effect->Recycle();  // nobody else holds it
    }
    return particles;
}

void ParticleManager::Pause(bool value) {
    HOT_PATCH(ParticleManager, Pause, value);
    // Runs before resuming as well as pausing. What remains has an active container and a main
    // particle system, so the loop below can use both without testing them.
    std::erase_if(list, [](const Ref<EffectParticleBase>& effect) {
        const engine::GameObject* container = effect ? effect->container() : nullptr;
        return container == nullptr || !container->IsActiveInHierarchy() || effect->GetMainParticle() == nullptr;
    });
    for (const Ref<EffectParticleBase>& effect : list) {
        if (value) {
            effect->GetMainParticle()->Pause();
        } else {
            effect->GetMainParticle()->Resume();
        }
    }
}

}  // namespace rail::battle
