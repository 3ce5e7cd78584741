#include "battle/view/effect_base.h"

#include "battle/flow/battle_peers.h"
#include "data/framework/factory_base.h"
#include "records/effect_ca.h"

namespace rail::battle {

bool EffectBase::isCountStateY() const { return ca().isCountStateY; }

EffectBase* CreateEffect(std::int32_t id) { return id < 1 ? nullptr : Peers().effectFactory->Produce<EffectBase>(id); }

}  // namespace rail::battle
