/*
 * Supplies card buffs with limits, cost tests, random draws and hand lookups. `CostTest::Among`
 * must come before `Passes` when a condition is relative to other cards.
 */
#include "battle/buffs/cards/card_picks.h"

#include <algorithm>
#include <optional>

#include "base/text/format.h"
#include "battle/buffs/buff_base.h"
#include "battle/flow/battle_peers.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

// A count above the limit is reported and cut; zero and negative counts pass unchanged.
std::int32_t LimitCardCount(const BuffBase& buff, std::int32_t count) {
    if (count > mostCardsPerBuff) buff.ReportMistake(Format("it asks for more than {0} cards", mostCardsPerBuff));
    return std::min(count, mostCardsPerBuff);
}

// "Max" over costs 3, 5 and 5 becomes "equal to 5", which both fives pass. Without any card left
// the test is for 0.
CostTest CostTest::Among(const CardPicks& cards) const {
    using enum Enum_Buff::Condition;
    if (condition != Max && condition != Min) return *this;
    std::optional<std::int64_t> extreme_SN;
    ForEachCard(cards, [&](CardProperty& card) {
        const std::int64_t shown_SN = card.ShownCostSN();
        if (!extreme_SN || (condition == Max ? shown_SN > *extreme_SN : shown_SN < *extreme_SN)) extreme_SN = shown_SN;
    });
    return {Equal, extreme_SN.value_or(0)};
}

bool CostTest::Passes(CardProperty& card) const {
    switch (condition) {
        using enum Enum_Buff::Condition;
        case All: return true;
        case Equal: return card.ShownCostSN() == cost_SN;
        case Greater: return card.ShownCostSN() > cost_SN;
        case Less: return card.ShownCostSN() < cost_SN;
        default: return false;
    }
}

// Drawn cards leave `from`, so none comes twice; asking for 5 of 3 moves 3.
void MoveAtRandom(CardPicks& from, std::int32_t count, CardPicks& to) {
    for (; count > 0 && !from.empty(); --count) {
        const auto drawn = from.begin() + static_cast<std::ptrdiff_t>(SafeMath::RandomIndex(from.size()));
        to.push_back(*drawn);
        from.erase(drawn);
    }
}

// With five cards, -1 becomes 4. Positions from the configured maximum on give null.
CardProperty* FindHandCard(const CardSystem& cards, std::int32_t handIndex) {
    const std::int32_t position = handIndex < 0 ? handIndex + cards.GetHandCardNum() : handIndex;
    return position < Peers().config->handCardNumMaxFinal ? cards.hand.At(position) : nullptr;
}

}  // namespace rail::battle
