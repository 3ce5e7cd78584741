#pragma once

#include <cstdint>
#include <utility>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/compare_tool.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

// The cards that match the record's tags, in the piles that it includes.
template <class Record>
std::int32_t CountCardNumByTag(const Record& ca, const CardSystem& cards) {
    const std::pair<bool, const CardPile*> piles[] = {
        {ca.isIncludeDeck, &cards.deck}, {ca.isIncludeHand, &cards.hand}, {ca.isIncludeGrave, &cards.graveyard}};
    std::int32_t count = 0;
    for (const auto& [isIncluded, pile] : piles) {
        if (!isIncluded) continue;
        for (const CardProperty* card : *pile) {
            count += CompareTool::CardTagCompare(*card->card(), ca.tagList, ca.tagType);
        }
    }
    return count;
}

}  // namespace rail::battle
