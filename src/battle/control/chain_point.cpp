#include "battle/control/chain_point.h"

#include "battle/control/card_controller.h"
#include "battle/units/unit.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

void ChainPoint::Excute() const {
    if (owner == nullptr || !owner->isAlive) return;
    CardController* controller = CardController::Of(*owner);
    if (controller == nullptr) return;
    controller->SetAction({
        .action = &owner->GetAction(actionId),
        .skillCA = skillCA,
        .skillLevel = skillLv,
        .targetPoint = {owner->x_SN, 0, owner->z_SN},
    });
}

}  // namespace rail::battle
