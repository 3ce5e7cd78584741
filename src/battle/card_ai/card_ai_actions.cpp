/*
 * Carries out what the card AI has picked by queueing an operation on the team. A card play first
 * checks that the card is still playable, then puts a target point on the core's blackboard, runs
 * an optional script that may change it, and reads it back for the operation. Unless the record
 * asks for raw coordinates, the point is corrected to suit the card's attack area. An action that
 * returns false has queued nothing and can be tried again.
 */
#include "battle/card_ai/card_ai_actions.h"

#include <algorithm>

#include "battle/card_ai/card_ai_core.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/player_input.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "records/card_ai_action_use_card_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

namespace {

float ToWorldUnits(std::int64_t valueSN) { return SafeMath::SafeNumberToFloat(static_cast<double>(valueSN)); }

// -1 when the card's action isn't one of the replacement actions.
std::int32_t ReplacementParam(const CardAICore& core, std::int32_t cardId, std::int32_t actionId) {
    const auto* units = core.replaceCardAction().Find(cardId);
    if (units == nullptr) return -1;
    const auto found = std::ranges::find(*units, actionId, &CardAICore::ReplaceActionUnit::actionId);
    return found == units->end() ? -1 : found->param;
}

}  // namespace

CardAIActionBase& CardAIActionBase::Produce(std::int32_t id) {
    return *Peers().cardAIActionFactory->Produce<CardAIActionBase>(id);
}

void CardAIActionBase::InitParams() {
    Product::InitParams();
    weight = value = 0;
    card = nullptr;
}

bool CardAIActionDiscardBtn::Excute(CardAICore& core) {
    HOT_PATCH(CardAIActionDiscardBtn, Excute, core);
    if (core.teamData == nullptr || !Peers().screen->IsDiscardBtnActive()) return false;
    core.teamData->AddOperation({.targetUniqueId = "", .isRefreshCard = true});
    return true;
}

void CardAIActionUseCard::RecyclePrivate() {
    _findTarget.Recycle();
    CardAIActionBase::RecyclePrivate();
}

bool CardAIActionUseCard::Excute(CardAICore& core) {
    HOT_PATCH(CardAIActionUseCard, Excute, core);
    CardProperty* instance = card == nullptr || card->isRecycled ? nullptr : card->cardProperty;
    if (core.teamData == nullptr || instance == nullptr || !instance->IsPlayable()) return false;
    // The leader card keeps its own index, as it isn't looked up in the hand.
    const std::int32_t handIndex =
        instance->isLeaderCard ? instance->handIndexLogical
                               : core.teamData->cardSystem().GetHandCardIndexByHandCardUniqueId(instance->cardUniqueId);
    if (handIndex < 0) return false;

    // Has to come before the blackboard is read below: it writes both keys, so neither read can
    // give the -1 of a missing key.
    ChooseTargetPoint(core);
    if (!card->owner->isAlive) return false;
    PlayerInput input{.xSN = core.GetBlackboardValueByKey(CardAICore::targetXKey),
                      .zSN = core.GetBlackboardValueByKey(CardAICore::targetZKey),
                      .targetUniqueId = ""};
    if (!ca().isUseGSCoordinateOnly) input = AimAt(ToWorldUnits(input.xSN), ToWorldUnits(input.zSN));
    input.cardIndex = handIndex;
    core.teamData->AddOperation(input);
    return true;
}

// Leaves the point on the core's blackboard.
void CardAIActionUseCard::ChooseTargetPoint(CardAICore& core) {
    core.currentActionValue = ReplacementParam(core, card->ca().id, ca().id);
    const AIController* controller = card->owner->controller;
    // The owner's target is the default, or 0, 0 without one. It is written before the script
    // runs, so that a point chosen there wins.
    core.SetTargetPoint(controller == nullptr ? nullptr : controller->Target());
    if (ca().findTargetGSId.id < 1) return;
    core.currentCard = card;
    _findTarget.Run(ca().findTargetGSId, ca(), "findTargetGSId");
}

// Corrects the point as the screen does for a dropped card. An x that is relative to the owner is always 0.
PlayerInput CardAIActionUseCard::AimAt(float x, float z) const {
    using enum Enum_Cards::AttackAreaType;
    Unit& owner = *card->owner;
    const Enum_Cards::AttackAreaType area = card->ca().atkAreaType;
    // Only the side matters for a direction, so the chosen x gives way to one unit ahead of the
    // owner: at 7 with a direction of -1 it is 6.
    if (area == Direction) x = ToWorldUnits(owner.x_SN) + static_cast<float>(Sign(owner.direction()));

    const Card::TargetPosition aimed = card->GetTargetPositionSN(x, z);
    // With a unit listed, the operation names it and takes its exact place, not the corrected
    // point.
    if (area == Single && !card->targetList().empty()) {
        const Unit& unit = *card->targetList().front();
        return {.xSN = unit.x_SN, .zSN = unit.z_SN, .targetUniqueId = unit.uniqueId()};
    }
    // Self and AllAlly keep the owner's depth, whatever depth was chosen.
    return {.xSN = card->IsTargetRelative() ? 0 : aimed.x_SN,
            .zSN = area == Self || area == AllAlly ? owner.z_SN : aimed.z_SN,
            .targetUniqueId = ""};
}

}  // namespace rail::battle
