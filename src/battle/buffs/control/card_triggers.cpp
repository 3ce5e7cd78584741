// Triggers on what happens to the cards of either team.

#include <vector>

#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/triggers.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_trigger_before_use_card_ca.h"
#include "records/buff_trigger_change_card_ca.h"
#include "records/buff_trigger_discard_ca.h"
#include "records/buff_trigger_draw_card_ca.h"
#include "records/buff_trigger_exiled_ca.h"
#include "records/buff_trigger_get_card_ca.h"
#include "records/buff_trigger_same_card_in_hand_ca.h"
#include "records/buff_trigger_use_card_ca.h"
#include "records/buff_trigger_use_same_card_by_tag_ca.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"

namespace rail::battle {

namespace {

bool HasLivingOwner(const Card& card) { return card.owner != nullptr && card.owner->isAlive; }

}  // namespace

void BuffTriggerCardBase::SetCard(CardProperty& cardProperty) {
    HOT_PATCH_UPPER(BuffTriggerCardBase, SetCard, cardProperty);
    if (StoreCard(cardProperty.card(), !ca().notUseCardActionData)) AddBuff();
}

bool BuffTriggerCardBase::StoreCard(Card* card, bool takesActionData) {
    // An earlier listener may have had the card or this trigger recycled.
    if (card == nullptr || card->isRecycled || target() == nullptr) return false;
    snapshot().SetTargetCard(card);
    if (UnitAction* cardAction = takesActionData ? card->GetAction() : nullptr) {
        snapshot().SetActionData(cardAction->actionData);
    }
    if (ActionData* data = snapshot().actionData()) data->SetCard(card);
    return !ca().isIgnoreDeadCard || HasLivingOwner(*card);
}

// clang-format off
class BuffTriggerGetCard                  : public CardTrigger<BuffTriggerGetCardCA,       Events::GuildanceCondition_GetCardInHand> {};
class BuffTriggerGetCardInHandByAnyWay    : public CardTrigger<BuffTriggerCardBaseCA,      Events::GetCardInHand_AnyWay> {};
class BuffTriggerLoseCardFromHandByAnyWay : public CardTrigger<BuffTriggerCardBaseCA,      Events::LoseCardFromHand_AnyWay> {};
class BuffTriggerBeforeUseCard            : public CardTrigger<BuffTriggerBeforeUseCardCA, Events::BeforeUseCard> {};
class BuffTriggerChangeCard               : public CardTrigger<BuffTriggerChangeCardCA,    Events::GuildanceCondition_ChangeCard> {};
class BuffTriggerDrawCard                 : public CardTrigger<BuffTriggerDrawCardCA,      Events::GuildanceCondition_CreateCard> {};
class BuffTriggerExiled                   : public CardTrigger<BuffTriggerExiledCA,        Events::ExiledCard> {};
class BuffTriggerCardInDeck               : public CardTrigger<BuffTriggerCardBaseCA,      Events::CardInDeck_AnyWay> {};
class BuffTriggerCardEnterGrave           : public CardTrigger<BuffTriggerCardBaseCA,      Events::CardEnterGrave> {};
class BuffTriggerCardLeaveDeck            : public CardTrigger<BuffTriggerCardBaseCA,      Events::CardLeaveDeck> {};
// clang-format on

class BuffTriggerUseCard : public CardTrigger<BuffTriggerUseCardCA, Events::AfterUseCard> {
    void ListenerCallBack(CardProperty* used) override {
        HOT_PATCH_UPPER(BuffTriggerUseCard, ListenerCallBack, used);
        if (WasMadeBy(*used) || !StoreCard(used->card(), !ca().isNotUseCardActionData)) return;
        if (!ca().isLeaderCard || used->isLeaderCard) AddBuff();
    }
    bool WasMadeBy(const CardProperty& used) const {
        const ActionData* data = snapshot().actionData();
        const Card* source = data == nullptr ? nullptr : data->sourceCard();
        return used.cardUniqueId != -1 && source != nullptr && source->cardProperty != nullptr &&
               source->cardProperty->cardUniqueId == used.cardUniqueId;
    }
};

struct CardRun {
    std::int32_t needed = 0;
    std::int32_t length = 0;
    std::int32_t cardId = 0;
};

// Fires when the same card has been used a number of times in a row.
class BuffTriggerUseSameCard : public WithState<CardRun, CardTrigger<BuffTriggerUseSameCardCA, Events::AfterUseCard>> {
    void CountSkillParam() override {
        HOT_PATCH_UPPER(BuffTriggerUseSameCard, CountSkillParam);
        BuffSustain::CountSkillParam();
        const std::int64_t param_SN = snapshot().GetSkillParamSN(ca().tag);
        state.needed = SafeMath::SafeNumberToInt(param_SN < 0 ? ca().count_SN : param_SN);
    }
    void ListenerCallBack(CardProperty* used) override {
        HOT_PATCH_UPPER(BuffTriggerUseSameCard, ListenerCallBack, used);
        if (used->card() == nullptr) return;
        Count(*used->card());
        if (state.length != state.needed) return;
        SetCard(*used);
        state = {.needed = state.needed};
    }
    virtual void Count(const Card& card) {
        if (CardSystem::IsSameCard(card.ca().id, state.cardId)) {
            ++state.length;
        } else {
            state.cardId = card.ca().id;
            state.length = 1;
        }
    }
};

class BuffTriggerUseSameCardByTag : public ProductOf<BuffTriggerUseSameCardByTagCA, BuffTriggerUseSameCard> {
    void Count(const Card& card) override {
        state.length = CompareTool::CardTagCompare(card, ca().tagList, ca().tagType) ? state.length + 1 : 0;
    }
};

class BuffTriggerDiscard : public ProductOf<BuffTriggerDiscardCA, BuffTriggerCardBase> {
    void AddListener() override { Listen(Events::DiscardCard, &BuffTriggerDiscard::OnDiscard); }
    void OnDiscard(Card* card, bool isBySkill, bool isDiscardBtn, bool isToGraveyard) {
        HOT_PATCH_UPPER(BuffTriggerDiscard, OnDiscard, card, isBySkill, isDiscardBtn, isToGraveyard);
        if (ca().isIgnoreDeadCard && !HasLivingOwner(*card)) return;
        if (!(isToGraveyard ? ca().isIncludeGraveyard : ca().isIncludeDeck)) return;
        if (ca().isIncludeSkill != isBySkill && ca().isIncludeDiscardBtn != isDiscardBtn) return;
        if (StoreCard(card, false)) AddBuff();
    }
};

// Counts the copies of an arriving card in the hand of the carrier's team, and marks them with a view effect.
class BuffTriggerSameCardInHand
    : public CardTrigger<BuffTriggerSameCardInHandCA, Events::GuildanceCondition_GetCardInHand> {
    void ListenerCallBack(CardProperty* arrived) override {
        HOT_PATCH_UPPER(BuffTriggerSameCardInHand, ListenerCallBack, arrived);
        TeamData* team = target() == nullptr ? nullptr : Peers().control->GetTeamData(target()->GetTeamNO());
        if (team == nullptr || arrived->card() == nullptr) return;
        std::vector<ProductUse<CardProperty>> copies;  // local, because the buff may draw cards
        for (CardProperty* held : team->cardSystem().hand) {
            if (CardSystem::IsSameCard(held->card()->ca().id, arrived->card()->ca().id)) copies.emplace_back() = held;
        }
        if (!ComparesOrExceeds(std::ssize(copies), ca().judgeType, ca().handCount)) return;
        SetCard(*arrived);
        for (const auto& copy : copies) {
            if (CardProperty* held = copy.Get()) Mark(*held);
        }
    }
    void Mark(CardProperty& card) {
        if (ca().cardEffect.id < 1 || target() == nullptr) return;
        BuffBase* effect = Peers().buffFactory->Produce(ca().cardEffect.id, Origin(), target());
        if (effect == nullptr) return;
        if (effect->AsSustain() != nullptr && effect->AsSustain()->effectType() == SpecialEffect::CardEffect) {
            card.AddBuff(effect);
        } else {
            effect->Recycle();
            ReportMistake("its cardEffect is not a card view effect");
        }
    }
};

void DescribeCardTriggers(ClassRegistry& classes) {
    AddProducts<BuffTriggerCardBase, BuffTriggerGetCard, BuffTriggerGetCardInHandByAnyWay,
                BuffTriggerLoseCardFromHandByAnyWay, BuffTriggerBeforeUseCard, BuffTriggerChangeCard,
                BuffTriggerDrawCard, BuffTriggerExiled, BuffTriggerCardInDeck, BuffTriggerCardEnterGrave,
                BuffTriggerCardLeaveDeck, BuffTriggerUseCard, BuffTriggerUseSameCard, BuffTriggerUseSameCardByTag,
                BuffTriggerDiscard, BuffTriggerSameCardInHand>(classes);
}

}  // namespace rail::battle
