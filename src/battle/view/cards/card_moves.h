#pragma once

#include <array>
#include <cstdint>

#include "battle/view/cards/battle_ui_config.h"

namespace rail::battle {

// Where the piles are, in the space of the hand's node.
struct CardZones {
    engine::Vector3 deckPosition, gravePosition;

    engine::Vector3 deckShowPosition() const { return deckPosition + engine::Vector3{0, 400, 0}; }
    engine::Vector3 deckDrawShowPosition() const { return deckPosition + engine::Vector3{200, 100, 0}; }
    engine::Vector3 graveShowPosition() const { return gravePosition + engine::Vector3{0, 400, 0}; }
    engine::Vector3 createToDeckPosition() const { return deckPosition + engine::Vector3{100, 400, 0}; }
    engine::Vector3 createToGravePosition() const { return gravePosition + engine::Vector3{-100, 400, 0}; }
};

enum class CardStep : std::uint8_t {
    None,
    // These take no time. A flip runs beside the steps that follow it.
    Show,
    FaceDown,
    TurnDownToUp,
    TurnUpToDown,
    // The card grows to its full size above a pile.
    PresentDrawn,
    PresentOverDeck,
    PresentOverGrave,
    CrossToDeck,
    IntoDeck,
    IntoGrave,
    Rise,
    Hold,
    AppearLate,  // after the record's `createTweenDelay`
    Pulse,
};

// A card widget's way from one zone to another.
struct CardMove {
    std::array<CardStep, 5> steps;
    float stepTime = BattleUIConfig::showTime;
};

namespace CardMoves {

using enum CardStep;

inline constexpr CardMove DeckDraw{{PresentDrawn}};
inline constexpr CardMove DeckDrawToGrave{{PresentDrawn, TurnUpToDown, IntoGrave}};
inline constexpr CardMove DeckSearch{{PresentOverDeck}};
inline constexpr CardMove DeckSearchToGrave{{PresentOverDeck, TurnUpToDown, IntoGrave}};
inline constexpr CardMove DeckDestroy{{PresentOverDeck}};
inline constexpr CardMove GraveSearchToHand{{TurnDownToUp, PresentOverGrave}};
inline constexpr CardMove GraveSearchToDeck{{TurnDownToUp, PresentOverGrave, TurnUpToDown, CrossToDeck, IntoDeck}};
inline constexpr CardMove GraveDestroy{{PresentOverGrave}};
inline constexpr CardMove Shuffle{{FaceDown, PresentOverGrave, CrossToDeck, IntoDeck}, BattleUIConfig::shuffleTime};
inline constexpr CardMove CreateCardToDeck{{Hold, IntoDeck}};
inline constexpr CardMove CreateCardToGrave{{Show, Hold, IntoGrave}};
inline constexpr CardMove CreateCardToHand{{AppearLate, Hold}};
inline constexpr CardMove CreateCardToDestroy{{Show, Hold}};
inline constexpr CardMove HandToDeck{{TurnUpToDown, Rise, IntoDeck}};
inline constexpr CardMove HandToGrave{{TurnUpToDown, Rise, IntoGrave}};
inline constexpr CardMove HandToDestroy{{Rise}};
inline constexpr CardMove HandCardAddBuff{{Pulse}};

}  // namespace CardMoves

}  // namespace rail::battle
