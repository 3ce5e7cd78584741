// Lasting buffs that tie cards together: a bonus by the make-up of the deck, and recipes that fuse cards.

#include <deque>
#include <utility>
#include <vector>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/buffs/control/triggers.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/teams/home_team.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_combine_card_ca.h"
#include "records/buff_mix_card_ca.h"
#include "records/card_ca.h"
#include "records/mix_material_fvo.h"
#include "records/mix_result_fvo.h"

namespace rail::battle {

struct CombinedCards {
    std::int32_t count = 0;
};

// Counts the deck cards with one set of tags once the deck is built, and gives the cards with another set a buff of
// that level. So does every card that is created later, for either team.
class BuffCombineCard : public Listening<WithState<CombinedCards, LastingBuff<BuffCombineCardCA>>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCombineCard, OnStart, target);
        BuffSustain::OnStart(target);
        Listen(Events::CombineCard_InitCardsOver, &BuffCombineCard::OnInitCardsOver);
        Listen(Events::CombineCard_CopyCard, &BuffCombineCard::OnCopyCard);
        return branch::all;
    }

    void OnInitCardsOver() {
        HOT_PATCH(BuffCombineCard, OnInitCardsOver);
        const TeamData* team = target() == nullptr ? nullptr : FindCarrierTeam(*target());
        if (team == nullptr) return;
        const CardPile& deck = team->cardSystem().deck;
        for (const CardProperty* card : deck) state.count += HasTags(*card, ca().tagList, ca().checkTagType);
        ForEachCard(PickCards(deck.first(), [this](const CardProperty& card) { return IsTargetCard(card); }),
                    [this](CardProperty& card) { Strengthen(card); });
    }

    void OnCopyCard(CardProperty* cardProperty) {
        HOT_PATCH(BuffCombineCard, OnCopyCard, cardProperty);
        if (cardProperty->card() != nullptr && IsTargetCard(*cardProperty)) Strengthen(*cardProperty);
    }

    bool IsTargetCard(const CardProperty& card) const {
        return HasTags(card, ca().targetTagList, ca().checkTargetTagType);
    }

    void Strengthen(CardProperty& card) const {
        if (ca().targetBuffId.id < 1 || isRecycled) return;
        BuffBase* buff = Peers().buffFactory->Produce(ca().targetBuffId.id, Origin(), target());
        if (buff == nullptr) return;
        if (BuffSustain* lasting = buff->AsSustain()) lasting->SetLevel(state.count);
        if (BuffDamage* damage = buff->AsDamage()) damage->SetLevel(state.count);
        card.AddBuff(buff);
    }
};

// Whenever a card arrives in a pile, reserves a complete set of materials if there is one; its next update banishes
// them and prints the results. It always works on team 1, whoever carries it.
class BuffMixCard : public ProductOf<BuffMixCardCA, BuffTriggerCardBase> {
    using Materials = std::vector<ProductUse<Card>>;

    void AddListener() override {
        for (const auto& arrival : {Events::GetCardInHand_AnyWay, Events::CardInDeck_AnyWay, Events::CardEnterGrave}) {
            Listen(arrival, &BuffTriggerCardBase::ListenerCallBack);
        }
    }

    void ListenerCallBack(CardProperty* cardProperty) override {
        HOT_PATCH(BuffMixCard, ListenerCallBack, cardProperty);
        if (!IsEnd() && !IsAwaitingRecycle() && FindHomeTeam() != nullptr) GetMixList();
    }

    void Update() override {
        HOT_PATCH(BuffMixCard, Update);
        // Sets that the results complete wait for the next update.
        std::size_t left = _materialList.size();
        BuffTriggerCardBase::Update();
        for (; left > 0 && !_materialList.empty(); --left) {
            const Materials oldest = std::move(_materialList.front());
            _materialList.pop_front();
            TryMix(oldest);
        }
    }

    void OnEnd() override {
        HOT_PATCH(BuffMixCard, OnEnd);
        for (const Materials& pending : _materialList) Release(pending);
        _materialList.clear();
        BuffTriggerCardBase::OnEnd();
    }

    void GetMixList() {
        HOT_PATCH(BuffMixCard, GetMixList);
        Materials found;
        for (const MixMaterialFVO& material : ca().materialList) {
            Card* card = FindFree(material);
            if (card == nullptr) return Release(found);
            card->isMixMaterial = true;
            found.emplace_back(card);
        }
        if (found.empty()) return ReportMistake("its materialList is empty");
        _materialList.push_back(std::move(found));
    }

    static Card* FindFree(const MixMaterialFVO& material) {
        const CardPile* pile = FindHomeTeam()->cardSystem().FindPile(material.cardSource);
        if (pile == nullptr) return nullptr;
        for (const CardProperty* instance : *pile) {
            Card* card = instance->card();
            if (card->ca().id == material.cardId.id && !card->isMixMaterial) return card;
        }
        return nullptr;
    }

    static void Release(const Materials& materials) {
        for (const ProductUse<Card>& material : materials) {
            if (Card* card = material.Get()) card->isMixMaterial = false;
        }
    }

    // The results are made even if a material has gone since it was reserved.
    void TryMix(const Materials& materials) {
        for (const ProductUse<Card>& material : materials) {
            if (const Card* card = material.Get()) Banish(*card->cardProperty, false);
        }
        for (const MixResultFVO& result : ca().ResultList) TryCreateCard(result);
    }

    void TryCreateCard(const MixResultFVO& result) {
        const SkillActiveCA* skill = FindCardSkill(*this, result.skillId.id);
        if (skill == nullptr) return;
        PrintCards(*this, *FindHomeTeam(),
                   {.skill = *skill,
                    .skillLv = snapshot().skillLv(),
                    .owner = result.isTarget ? CarriersUnit(*this) : nullptr,
                    .count = result.num,
                    .destination = result.destination,
                    .canOverHand = result.canOverHand,
                    .afterDealing = [&](CardProperty& card) { AddCardBuff(card, result.buffId.id); }});
    }

    // The buff goes to the carrier, and finds the new card in its snapshot.
    void AddCardBuff(CardProperty& cardProperty, std::int32_t buffId) {
        HOT_PATCH(BuffMixCard, AddCardBuff, cardProperty, buffId);
        if (ca().isIgnoreDeadCard && !cardProperty.card()->owner->isAlive) return;
        if (StoreCard(cardProperty.card(), false)) Apply(buffId, target());
    }

    std::deque<Materials> _materialList;  // reserved, oldest first
};

void DescribeCombinationBuffs(ClassRegistry& classes) { AddProducts<BuffCombineCard, BuffMixCard>(classes); }

}  // namespace rail::battle
