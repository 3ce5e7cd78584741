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

// One animation that the cards ask for. The card is only lent: a screen that queues the request clones it.
struct CardViewRequest {
    CardViewAction action = CardViewAction::Null;
    CardProperty* cardProperty = nullptr;
    std::int32_t cardIndex = -1;
    std::int32_t handCardUniqueId = -1;
    std::int32_t shuffleNum = 0;
    std::int32_t buffId = -1;  // the effect to show or hide, or the buff to dispel
    BuffBase* buff = nullptr;  // for the view's copy of the card. Lent like the card: a screen produces its own from it
    std::int32_t dispelTime = 0;
    bool isTriggerDispelEffect = false;
};

}  // namespace rail::battle
