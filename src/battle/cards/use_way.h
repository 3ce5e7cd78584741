#pragma once

namespace rail::battle {

// How a card is played. The default is a player's use from the hand.
struct UseWay {
    bool isAutoUse = false;  // by a rule of the battle: not logged, because a playback repeats it by itself
    bool isCost = true;      // the team pays for it
    bool isHand = true;      // false: from the deck
};

}  // namespace rail::battle
