#pragma once

#include <cstdint>

namespace rail::battle {

class BuffBase;
class CardProperty;

// The card animations of the battle screen.
enum class CardViewAction : std::int32_t {
    Null,
    SysShuffle,
    DeckDrawToHand,
    DeckDrawToGrave,
    DeckSearchToHand,
    DeckSearchToGrave,
    DeckDestroy,
    HandToDeck,
    HandToGrave,
    HandDestroy,
    CreateToDeck,
    CreateToHand,
    CreateToGrave,
    CreateToDestroy,
    GraveSearchToHand,
    GraveSearchToDeck,
    GraveDestroy,
    ChangeCardHand,
    ChangeCardDeck,
    ChangeCardGrave,
    ChangeLeaderCard,
    handCardAddBuff,
    TeamCardToDeck,
    ChooseCardDeckToHand,
    AddCardViewEffect,
    RemoveCardEffect,
    SyncCardTag,
    AddCardViewBuff,
    DispelCardViewBuff,
    ChooseCardDeckToGrave,
};

// One animation that the cards ask for. Its pointers are valid only during the call: a screen that queues the request
// copies the card and the buff.
struct CardViewRequest {
    CardViewAction action = CardViewAction::Null;
    CardProperty* cardProperty = nullptr;
    std::int32_t cardIndex = -1;
    std::int32_t handCardUniqueId = -1;
    std::int32_t shuffleNum = 0;
    std::int32_t buffId = -1;  // the effect to show or hide
    // For the view's copy of the card: the buff to add, or the one that dispels.
    BuffBase* buff = nullptr;
};

}  // namespace rail::battle
