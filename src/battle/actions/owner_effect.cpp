/*
 * Creates an effect, places it relative to its owner and starts it last, once owner, direction and
 * position are set. When no effect is created, nothing happens.
 */
#include "battle/actions/owner_effect.h"

#include "battle/units/unit.h"
#include "battle/view/effect_base.h"

namespace rail::battle {

void StartOwnerEffect(Unit& owner, std::int32_t effectId, double offsetX, double offsetY) {
    EffectBase* effect = CreateEffect(effectId);
    if (effect == nullptr) return;
    // Only effects that count the state's height follow the action's y offset.
    const std::int64_t lift_SN = effect->isCountStateY() ? owner.PeekActionOffset().y_SN : 0;
    const engine::Vector3 at = PointSN{owner.x_SN, owner.y_SN + lift_SN, owner.z_SN}.ExchangeToVector3();
    effect->SetOwner(&owner);
    effect->SetDirection(owner.direction());
    effect->SetLocalPosition(at.x + static_cast<float>(offsetX * Sign(owner.direction())),
                             at.y + static_cast<float>(offsetY), at.z);
    effect->Excute();
}

}  // namespace rail::battle
