#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail::battle {

// What one team's player asks for in one battle frame: to play a card, to discard the hand, to choose a team card.
struct PlayerInput {
    std::int32_t cardIndex = -1;  // in the hand; -1 for none
    std::int64_t xSN = 0;         // where the card is aimed
    std::int64_t zSN = 0;
    String targetUniqueId;
    bool isRefreshCard = false;
    std::int32_t getTeamCardIndex = -1;  // -1 for none

    bool IsEmpty() const { return cardIndex < 0 && !isRefreshCard && getTeamCardIndex < 0; }
};

}  // namespace rail::battle
