/*
 * Gives the screen a clone of a battle card whose price and buffs can differ from those of the
 * card in play. No pointer to the original is kept: each cost sync or cost check finds it again
 * through the clone's team, because the card may have left the hand meanwhile. A missing original
 * is a normal case, and the clone then keeps its last state and answers alone.
 */
#include "battle/view/cards/shown_card.h"

#include "battle/buffs/buff_roles.h"
#include "battle/cards/card_factory.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "records/card_buff_lock_cost_ca.h"
#include "records/card_view_buff_dispel_buff_by_id_ca.h"

namespace rail::battle {

ShownCard::ShownCard(CardProperty& original) : _copy(&Peers().cardFactory->CloneCardProperty(original)) {
    Get()->isViewCopy = true;
}

void ShownCard::SyncCost() const {
    using Type = Enum_Cards::CardPropertyType;
    CardProperty* original = FindOriginal();
    if (original == nullptr) return;
    CardProperty& copy = *Get();
    for (const Type offset : {Type::CostOffset, Type::TempCostOffset}) {
        // Compared first, so that an offset which has not changed causes no write to the copy.
        const std::int64_t valueSN = original->property().GetValueSN(offset);
        if (valueSN != copy.property().GetValueSN(offset))
            copy.property().SetAttributeBase(valueSN, offset, Property::NumType::Number);
    }
    // The newest lock wins, and links that have ended still count. Without a link the copy gets
    // -1.
    const auto* lock =
        original->FindBuffSystem() == nullptr
            ? nullptr
            : original->buffSystem().GetSpecialLink<SpecialEffect::LockCardCost>().WithEnded().NewestFirst().first();
    copy.lockCostSN = lock != nullptr ? lock->ca().lockCost_SN : -1;
}

std::int32_t ShownCard::ApplyDispel(const BuffBase& buff) const {
    const auto* order = dynamic_cast<const CardViewBuffDispelBuffByIdCA*>(&buff.ca());
    if (order == nullptr) buff.ReportMistake("it dispels nothing from a card's view");
    CardProperty* card = Get();
    return card == nullptr || order == nullptr
               ? 0
               : card->Dispel(order->buff.id, order->dispelTime, order->isTriggerDispelEffect);
}

CardProperty* ShownCard::FindOriginal() const {
    const CardProperty* copy = Get();
    if (copy == nullptr || copy->teamData() == nullptr) return nullptr;
    const CardSystem& cards = copy->teamData()->cardSystem();
    // A leader copy resolves to whatever card is in the leader's slot, without a comparison of
    // ids.
    return copy->isLeaderCard ? cards.leaderCard : cards.GetCardPropertyByCardUniqueId(copy->cardUniqueId);
}

bool ShownCard::IsEnoughCost() const {
    CardProperty* original = FindOriginal();
    // The copy must not be empty here, whereas `Has` accepts an empty one.
    return Get()->IsEnoughCost() && (original == nullptr || original->IsEnoughCost());
}

bool ShownCard::Has(SpecialEffect effectType) const {
    const CardProperty* card = Get();
    return card != nullptr && card->FindBuffSystem() != nullptr && card->FindBuffSystem()->Has(effectType);
}

}  // namespace rail::battle
