#pragma once

#include <cstdint>

#include "battle/cards/card_property.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "core/events/event_manager.h"

// How cards tell the rest of the battle and the screen what they do. Any listener may banish the card in the middle
// of a move, so these functions do nothing for an instance that has been recycled.
namespace rail::battle {

inline void AnnounceCard(const EventOf<CardProperty*>& event, CardProperty& card) {
    if (!card.isRecycled) Peers().events->Broadcast(event, &card);
}

inline void PostCardView(const CardViewRequest& request) {
    const TeamData* team = request.cardProperty->teamData();
    if (request.cardProperty->isRecycled || team == nullptr || request.action == CardViewAction::Null) return;
    Peers().control->AddCardViewOperation(team->GetTeamNO(), request);
}

inline void PostCardView(CardViewAction action, CardProperty& card, std::int32_t cardIndex = -1,
                         std::int32_t handCardUniqueId = -1) {
    PostCardView(
        {.action = action, .cardProperty = &card, .cardIndex = cardIndex, .handCardUniqueId = handCardUniqueId});
}

}  // namespace rail::battle
