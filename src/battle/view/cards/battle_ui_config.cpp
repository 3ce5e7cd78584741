#include "battle/view/cards/battle_ui_config.h"

#include <algorithm>
#include <cstdlib>

namespace rail::battle {

BattleUIConfig::CardPosition BattleUIConfig::GetCardPositionByCardIndex(std::int32_t cardNum, std::int32_t cardIndex) {
    constexpr std::int32_t cardAreaWidth = 960;
    constexpr std::int32_t cardYMax = -28;  // the drop and the tilt of one side
    constexpr float cardRotateMax = 6;
    constexpr std::int32_t middleY = -5;
    constexpr std::int32_t roomyHand = 6;  // smaller hands spread no wider than this one

    const std::int32_t index = std::max(cardIndex, 0);
    const std::int32_t count = std::max(cardNum, index + 1);
    const std::int32_t spacing = cardAreaWidth / std::max(count, roomyHand) - 1;
    const std::int32_t perSide = std::max(count, roomyHand) / 2;
    const bool isEven = count % 2 == 0;

    // An even hand has no middle card: its tilts count from 1 on each side, and its places from half a spacing.
    const std::int32_t tilts = index - count / 2 + (isEven && index >= count / 2 ? 1 : 0);
    const std::int32_t places = std::abs(tilts) - (isEven ? 1 : 0);
    const std::int32_t distance = places * spacing + (isEven ? spacing / 2 : 0);
    const std::int32_t y = tilts == 0 ? middleY : places * (cardYMax / perSide);
    return {.position = {static_cast<float>(tilts < 0 ? distance : -distance), static_cast<float>(y), 0},
            .rotation = {0, 0, static_cast<float>(tilts) * (cardRotateMax / static_cast<float>(perSide))}};
}

}  // namespace rail::battle
