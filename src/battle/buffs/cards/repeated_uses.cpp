// Buffs that play the snapshot's card again, for free.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/use_way.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_shadow_card_ca.h"
#include "records/buff_use_card_ca.h"
#include "records/card_ca.h"

namespace rail::battle {

// Plays a copy that lies in no pile. A copy is never copied.
class BuffShadowCard : public InstantBuff<BuffShadowCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffShadowCard, OnStart, target);
        BuffBase::OnStart(target);
        Card* played = snapshot().targetCard();
        if (played != nullptr && !played->isShadowCard) CreateAndUseShadowCard(*played);
        return branch::all;
    }

    void CreateAndUseShadowCard(Card& iCard) {
        HOT_PATCH(BuffShadowCard, CreateAndUseShadowCard, iCard);
        const CardProperty* original = iCard.cardProperty;
        if (original == nullptr || original->teamData() == nullptr) return;  // it has been banished
        CardFactory& factory = *Peers().cardFactory;
        Card& copy = factory.ProduceCard(*iCard.skillCA, iCard.owner);
        copy.isShadowCard = true;
        CardProperty& instance = factory.ProduceCardProperty(copy, *original->teamData());
        instance.property().Clone(original->property());
        copy.Use(iCard.target.Readable(), iCard.targetXSN, iCard.targetZSN, iCard.targetUniqueId, true);
        instance.Recycle();
    }
};

// Plays the copies of the card that lie in the hand or the deck of the caster's team.
class BuffUseCard : public InstantBuff<BuffUseCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffUseCard, OnStart, target);
        const Card* played = snapshot().targetCard();
        if (played == nullptr) return branch::all;
        BuffBase::OnStart(target);
        TeamData* team = owner() == nullptr ? nullptr : FindCarrierTeam(*owner());
        const Snapshot& given = snapshot();
        Unit* aim = (given.targetList.empty() ? given.target : given.targetList.front()).Readable();
        if (team == nullptr || aim == nullptr) return branch::all;

        const std::int32_t cardId = played->ca().id;
        std::int32_t usesLeft = ca().useTimes;
        const auto useCopy = [&](CardProperty& card) {
            if (usesLeft < 1) return false;
            if (card.card()->ca().id != cardId) return true;
            --usesLeft;
            card.card()->SetTargetList(aim);
            Peers().control->UseCard(
                card, team->GetTeamNO(), aim, aim->x_SN, aim->z_SN, aim->uniqueId(),
                {.isAutoUse = true, .isCost = false, .isHand = card.pile() == &team->cardSystem().hand});
            return true;
        };
        if (ca().isContainHand) WalkPile(team->cardSystem().hand, useCopy);
        if (ca().isContainDeck) WalkPile(team->cardSystem().deck, useCopy);
        return branch::all;
    }
};

void DescribeRepeatedUseBuffs(ClassRegistry& classes) { AddProducts<BuffShadowCard, BuffUseCard>(classes); }

}  // namespace rail::battle
