/*
 * Keeps the table of delays for card moves and works out where a card lies in the fan of the hand.
 * The table is filled at start-up from a fixed list and can be changed while running; the setter
 * builds it afresh from the same list. The layout keeps no state: it takes the size limit from the
 * battle config, if there is one, and derives place, drop and tilt from the card's distance to the
 * middle.
 */
#include "battle/view/cards/battle_ui_config.h"

#include <algorithm>
#include <cstdlib>

#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/card_view_action.h"
#include "engine/log/log.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

namespace {

using Delays = OrderedMap<std::int32_t, BattleUIConfig::CardViewOperationDelay>;

// Delays left out of a row are 0. Actions without a row, such as ChangeCardHand, get no entry at
// all, unlike HandDestroy, whose entry is all zeros, so a reader has to allow for a missing key.
Delays DefaultDelays() {
    using enum CardViewAction;
    static constexpr std::pair<CardViewAction, BattleUIConfig::CardViewOperationDelay> defaults[] = {
        {SysShuffle, {.deckDelay = 15, .graveDelay = 3}},
        {DeckDrawToHand, {.deckDelay = 10, .handDelay = 20}},
        {DeckDrawToGrave, {.deckDelay = 10, .graveDelay = 60}},
        {DeckSearchToHand, {.deckDelay = 10, .handDelay = 20}},
        {DeckSearchToGrave, {.deckDelay = 10, .graveDelay = 60}},
        {DeckDestroy, {.deckDelay = 5}},
        {HandToDeck, {.deckDelay = 60}},
        {HandToGrave, {.graveDelay = 60}},
        {HandDestroy, {}},
        {CreateToDeck, {.deckDelay = 30, .createDelay = 10}},
        {CreateToHand, {.handDelay = 20, .createDelay = 10}},
        {CreateToGrave, {.graveDelay = 60, .createDelay = 10}},
        {CreateToDestroy, {.createDelay = 10}},
        {GraveSearchToHand, {.handDelay = 20, .graveDelay = 10}},
        {GraveSearchToDeck, {.deckDelay = 60, .graveDelay = 10}},
        {GraveDestroy, {.graveDelay = 5}},
        {TeamCardToDeck, {.deckDelay = 60}},
    };
    Delays delays;
    for (const auto& [action, delay] : defaults) delays[static_cast<std::int32_t>(action)] = delay;
    return delays;
}

}  // namespace

Delays BattleUIConfig::cardViewOperationIntervalFrameDic = DefaultDelays();

// Replaces the whole map, so entries that were added go as well as those that were changed.
void BattleUIConfig::SetCardViewOperationInterval() { cardViewOperationIntervalFrameDic = DefaultDelays(); }

BattleUIConfig::CardPosition BattleUIConfig::GetCardPositionByCardIndex(std::int32_t cardNum, std::int32_t cardIndex) {
    constexpr std::int32_t cardAreaWidth = 960;
    constexpr std::int32_t cardYMax = -28;  // the drop and the tilt of one side
    constexpr float cardRotateMax = 6;
    constexpr std::int32_t middleY = -5;
    constexpr std::int32_t roomyHand = 6;  // smaller hands spread no wider than this one

    const BattleConfigCA* config = Peers().config;
    // Without a config the limit follows the index, so nothing is warned about or cut off at the
    // top.
    const std::int32_t largestHand =
        config == nullptr ? cardIndex + 1 : std::max({cardNum, config->handCardNumMaxFinal, 1});
    if (cardIndex >= largestHand) engine::Log::Warning(Format("手牌序号{0}超出手牌上限{1}", cardIndex, largestHand));
    const std::int32_t index = std::clamp(cardIndex, 0, std::max(largestHand - 1, 0));
    // An index past the end enlarges the hand: index 4 in a hand of 3 is laid out as the last of
    // 5.
    const std::int32_t count = std::max(cardNum, index + 1);
    // Whole-number division: up to 6 cards lie 159 apart, 10 cards lie 95 apart.
    const std::int32_t spacing = cardAreaWidth / std::max(count, roomyHand) - 1;
    const std::int32_t perSide = std::max(count, roomyHand) / 2;
    const bool isEven = count % 2 == 0;

    // An even hand has no middle card: its tilts count from 1 on each side, and its places from half a spacing.
    const std::int32_t tilts = index - count / 2 + (isEven && index >= count / 2 ? 1 : 0);
    // In a hand of 4, slot 0 has tilt -2 and place 1, so it lies 159 + 79 = 238 from the middle.
    // Slots 1 and 2 have place 0 and lie 79 to either side.
    const std::int32_t places = std::abs(tilts) - (isEven ? 1 : 0);
    const std::int32_t distance = places * spacing + (isEven ? spacing / 2 : 0);
    // The drop for one place is rounded first: with 3 per side it is -28 / 3 = -9. The two inner
    // cards of an even hand stay at 0, while the middle card of an odd one sits at -5.
    const std::int32_t y = tilts == 0 ? middleY : places * (cardYMax / perSide);
    // Negative tilts belong to the low slots on the right, hence the swapped sign of x. Slot 0 of
    // 4 ends at x 238, y -9 and a turn of -4 degrees.
    return {.position = {static_cast<float>(tilts < 0 ? distance : -distance), static_cast<float>(y), 0},
            .rotation = {0, 0, static_cast<float>(tilts) * (cardRotateMax / static_cast<float>(perSide))}};
}

}  // namespace rail::battle
