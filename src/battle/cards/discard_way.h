#pragma once

namespace rail::battle {

// How a card is discarded.
struct DiscardWay {
    bool isToGraveyard = true;  // false: back into the deck
    bool isSkill = false;       // by a skill or buff
    bool isDiscardBtn = false;  // by the player's button
};

}  // namespace rail::battle
