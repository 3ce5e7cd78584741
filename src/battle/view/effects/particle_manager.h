#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"

namespace rail {
class FactoryBase;
}

namespace rail::battle {

class EffectParticleBase;

// Creates particle effects outside the battle's effect system, and pauses them together.
class ParticleManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "ParticleManager";

    void InitParams() override;
    void Clear() override;

    EffectParticleBase* Create(std::int32_t id);  // null if the id isn't a particle effect
    void Pause(bool value);                       // also drops finished effects

private:
    FactoryBase* fac = nullptr;
    std::vector<Ref<EffectParticleBase>> list;
};

}  // namespace rail::battle
