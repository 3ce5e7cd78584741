#include "battle/cards/card_classes.h"

#include "base/registry/class_builder.h"
#include "battle/buffs/describe_carrier.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_kinds.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "data/framework/product_rows.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

// Scripts get a copy of a pile, from its top.
template <CardPile CardSystem::*pile>
std::vector<CardProperty*> CardsOfPile(const CardSystem& cards) {
    return {(cards.*pile).begin(), (cards.*pile).end()};
}

void DescribeCardKinds(ClassRegistry& classes) {
    classes.Add<Card, Product>("Card")
        .Property(
            "owner", +[](const Card& card) { return card.owner; })
        .Property(
            "skillCA", +[](const Card& card) { return card.skillCA; })
        .Property(
            "cardProperty", +[](const Card& card) { return card.cardProperty; })
        .ReadOnlyField("isLeaderCard", &Card::isLeaderCard)
        .ReadOnlyField("isShadowCard", &Card::isShadowCard)
        .Field("isMixMaterial", &Card::isMixMaterial)
        .Field("isDestroyAfterInHand", &Card::isDestroyAfterInHand)
        .Field("isTemporyDestroyAfterInHand", &Card::isTemporyDestroyAfterInHand)
        .ReadOnlyField("RoleResPath", &Card::RoleResPath)
        .Property("IconResPath", &Card::IconResPath)
        .Property("CardTypePath", &Card::CardTypePath)
        .Property("backPath", &Card::backPath)
        .Property("Cost_SN", &Card::Cost_SN)
        .Property("attackArea_SN", &Card::attackArea_SN)
        .Property(
            "cardType", +[](const Card& card) { return Named(card.cardType()).Text(); })
        .Property("isDestroyAfterUse", &Card::isDestroyAfterUse)
        .Property("isDestroyAfterDiscard", &Card::isDestroyAfterDiscard)
        .Property("isDestroyOutHand", &Card::isDestroyOutHand)
        .Method("IsReady", &Card::IsReady)
        .Method("IsCanBeUsed", &Card::IsCanBeUsed)
        .Method("GetTagDetail", &Card::GetTagDetail)
        .Method("SetDestroyEffectId", &Card::SetDestroyEffectId)
        .Method("GetDestroyEffectId", &Card::GetDestroyEffectId);
    classes.Add<CardCharge, Card>("CardCharge")
        .Property("chargeTotal", &CardCharge::chargeTotal)
        .Property("currentCharge", &CardCharge::currentCharge)
        .Method("IsChargeable", &CardCharge::IsChargeable);
    AddProducts<CardNoAction, CardRandomAction>(classes);
}

void DescribeCardProperty(ClassRegistry& classes) {
    ClassBuilder<CardProperty> instance = classes.Add<CardProperty, Product>("CardProperty");
    DescribeBuffCarrier(instance);
    instance.Property("card", &CardProperty::card)
        .Property("fakeCard", &CardProperty::fakeCard)
        .Property("teamData", &CardProperty::teamData)
        .Property("property", static_cast<const Property& (CardProperty::*)() const>(&CardProperty::property))
        .Property("cardSource", &CardProperty::CardSourceName)
        .ReadOnlyField("cardUniqueId", &CardProperty::cardUniqueId)
        .ReadOnlyField("originalSkillID", &CardProperty::originalSkillID)
        .ReadOnlyField("handIndexLogical", &CardProperty::handIndexLogical)
        .ReadOnlyField("state", &CardProperty::state)
        .ReadOnlyField("isLeaderCard", &CardProperty::isLeaderCard)
        .Field("appearEffectID", &CardProperty::appearEffectID)
        .Field("resortWeight", &CardProperty::resortWeight)
        .Field("lockCostSN", &CardProperty::lockCostSN)
        .Method("ChangeCard", &CardProperty::ChangeCard)
        .Method("AddCostSN", &CardProperty::AddCostSN)
        .Method("GetCostSN", &CardProperty::GetCostSN)
        .Method("IsEnoughCost", &CardProperty::IsEnoughCost)
        .Method("GetCardName", &CardProperty::GetCardName)
        .Method("GetCardLv", &CardProperty::GetCardLv)
        .Method("GetCardDes", &CardProperty::GetCardDes);
}

void DescribeCardSystem(ClassRegistry& classes) {
    classes.Add<CardSystem>("CardSystem")
        .Property("hand", CardsOfPile<&CardSystem::hand>)
        .Property("deck", CardsOfPile<&CardSystem::deck>)
        .Property("graveyard", CardsOfPile<&CardSystem::graveyard>)
        .Property(
            "leaderCard", +[](const CardSystem& cards) { return cards.leaderCard; })
        .Property("isLeaderCardEnable", &CardSystem::isLeaderCardEnable)
        .Field("isBanDrawCard", &CardSystem::isBanDrawCard)
        .Method("GetDeck", &CardSystem::GetDeck)
        .Method("GetGraveYard", &CardSystem::GetGraveYard)
        .Method("GetHandCardNum", &CardSystem::GetHandCardNum)
        .Method("GetDeckCardNum", &CardSystem::GetDeckCardNum)
        .Method("GetGraveCardNum", &CardSystem::GetGraveCardNum)
        .Method("GetHandCardNumLeft", &CardSystem::GetHandCardNumLeft)
        .Method("IsHandCardNotFull", &CardSystem::IsHandCardNotFull)
        .Method("IsCardFull", &CardSystem::IsCardFull)
        .Method("GetNextCard", &CardSystem::GetNextCard)
        .Method("GetCardPropertyByHandIndex", &CardSystem::GetCardPropertyByHandIndex)
        .Method("GetCardPropertyByCardUniqueId", &CardSystem::GetCardPropertyByCardUniqueId)
        .Method("GetHandCardIndexByHandCardUniqueId", &CardSystem::GetHandCardIndexByHandCardUniqueId)
        .Method("GetAutoDrawCardPercent", &CardSystem::GetAutoDrawCardPercent)
        .Method("GetLeaderCardProgressPercent", &CardSystem::GetLeaderCardProgressPercent)
        .Method("DrawCard", static_cast<void (CardSystem::*)(std::int32_t, bool, bool)>(&CardSystem::DrawCard))
        .Method("ShuffleCards", &CardSystem::ShuffleCards)
        .Method("ResortDeckCards", &CardSystem::ResortDeckCards)
        .Method("InitCards", &CardSystem::InitCards)
        .Method("TopDeckCard", &CardSystem::TopDeckCard)
        .Method("OrderFullLeaderProgress", &CardSystem::OrderFullLeaderProgress);
}

}  // namespace

void DescribeCards(ClassRegistry& classes) {
    classes.Add<CardFactory, FactoryBase>("CardFactory");
    DescribeCardKinds(classes);
    DescribeCardProperty(classes);
    DescribeCardSystem(classes);
    classes.Add<LeaderCardConditionBase, Product>("LeaderCardConditionBase")
        .ReadOnlyField("isFinished", &LeaderCardConditionBase::isFinished)
        .Method("AddProgress", &LeaderCardConditionBase::AddProgress)
        .Method("SetProgress", &LeaderCardConditionBase::SetProgress)
        .Method("GetProgressPercent", &LeaderCardConditionBase::GetProgressPercent);
    DescribeLeaderCardConditions(classes);
}

}  // namespace rail::battle
