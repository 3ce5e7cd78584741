#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"

namespace rail {

class EffectParticleBase;
class FactoryBase;

// Makes particle effects for those who play none of the battle's effects, and pauses them all together.
class ParticleManager : public ManagerBase {
public:
    void InitParams() override;
    void Clear() override;

    EffectParticleBase* Create(std::int32_t id);  // null for what is no particle effect
    void Pause(bool value);                       // forgets those that have ended

private:
    FactoryBase* fac = nullptr;
    std::vector<Ref<EffectParticleBase>> list;
};

}  // namespace rail
