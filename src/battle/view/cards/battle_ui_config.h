#pragma once

#include <cstdint>

#include "base/containers/ordered_map.h"
#include "engine/math/vector.h"

namespace rail::battle {

// The tuning values of the battle screen. Times are in seconds, lengths in UI units.
struct BattleUIConfig {
    struct CardPosition {
        engine::Vector3 position;
        engine::Vector3 rotation;
    };

    // The hand
    static constexpr float dealCardTime = 0.6f;
    static constexpr float enableScale = 1.05f;  // the pop of a card that becomes usable
    static constexpr float cardEnableScaleTime = 0.1f;
    static constexpr float cardSettleScaleTime = 0.075f;
    static constexpr float pressScale = 1.4f;
    static constexpr float pressScaleTime = 0.2f;
    static constexpr float unpressOffsetX = 25;  // how the others make room for a pressed card
    static constexpr float unpressOffsetRZ = 1.5f;

    // Cards in flight
    static constexpr float turn90Time = 0.16f;
    static constexpr float showTime = 0.32f;
    static constexpr float shuffleTime = 0.16f;
    static constexpr float addBuffScaleTime = 0.2f;
    static constexpr float createCardTime = 0.5f;
    static constexpr std::int32_t cardDestroyDelayFrame = 10;
    static constexpr engine::Vector3 deckRotation{45, 0, 42};
    static constexpr engine::Vector3 deckScale{0.35f, 0.35f, 1};
    static constexpr engine::Vector3 graveRotation{45, 0, -42};
    static constexpr engine::Vector3 graveScale{0.35f, 0.35f, 1};
    static constexpr engine::Vector3 addBuffScale{1.4f, 1.4f, 1.4f};

    static constexpr std::int32_t teamCardInterval = 394;  // between the entries of the choice panel

    // For how many fixed steps a card's move keeps each pile busy, and other new cards waiting.
    struct CardViewOperationDelay {
        std::int32_t deckDelay = 0, handDelay = 0, graveDelay = 0, createDelay = 0;
    };
    // By the code of the `CardViewAction`. Scripts may change it, and restore it with the function.
    static OrderedMap<std::int32_t, CardViewOperationDelay> cardViewOperationIntervalFrameDic;
    static void SetCardViewOperationInterval();

    // A slot in the fan of `cardNum` cards; slot 0 is the rightmost. An index past the end is taken to be the last of
    // a larger hand, up to the largest that a battle allows.
    static CardPosition GetCardPositionByCardIndex(std::int32_t cardNum, std::int32_t cardIndex);
};

}  // namespace rail::battle
