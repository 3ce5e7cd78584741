/*
 * Turns a chained skill into a request to its owner's card controller, aimed at the ground where
 * the owner stands.
 */
#include "battle/control/chain_point.h"

#include "battle/control/card_controller.h"
#include "battle/units/unit.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

void ChainPoint::Excute() const {
    Unit* unit = owner.Get();
    if (unit == nullptr || !unit->isAlive) return;
    CardController* controller = CardController::Of(*unit);
    if (controller == nullptr) return;
    // With no frame given, the default of -1 sorts it ahead of requests for later frames.
    controller->SetAction({
        .action = &unit->GetAction(actionId),
        .skillCA = skillCA,
        .skillLevel = skillLv,
        .targetPoint = {unit->x_SN, 0, unit->z_SN},
    });
}

}  // namespace rail::battle
