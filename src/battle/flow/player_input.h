#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail::battle {

// What one team's player asks for in one battle frame: to play a card, to discard the hand, to choose a team card.
struct PlayerInput {
    static constexpr std::int32_t leastFoundCardId = 100000;  // no record id is lower, and no deck is as long

    std::int32_t cardIndex = -1;  // in the hand; -1 for none
    std::int64_t xSN = 0;         // where the card is aimed
    std::int64_t zSN = 0;
    String targetUniqueId;
    bool isRefreshCard = false;
    // The pick from an offer, or -1: a position in the deck, or the record id of a found card. The latter is not a
    // position because the card AI reorders that offer, which a playback doesn't repeat.
    std::int32_t getTeamCardIndex = -1;

    bool IsEmpty() const { return cardIndex < 0 && !isRefreshCard && getTeamCardIndex < 0; }
};

}  // namespace rail::battle
