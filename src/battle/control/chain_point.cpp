#include "battle/control/chain_point.h"

#include "battle/control/card_controller.h"
#include "battle/units/unit.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

void ChainPoint::Excute() const {
    if (owner == nullptr || !owner->isAlive) return;
    auto* controller = dynamic_cast<CardController*>(owner->controller);
    if (controller == nullptr) return;  // a buff has replaced it since the card was played
    controller->SetAction({
        .action = &owner->GetAction(actionId),
        .skillCA = skillCA,
        .skillLevel = skillLv,
        .targetPoint = {owner->x_SN, 0, owner->z_SN},
    });
}

}  // namespace rail::battle
