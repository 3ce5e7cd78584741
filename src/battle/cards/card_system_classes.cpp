/*
 * Registers `CardSystem` and its nested `StorageCardVO` with the class registry, so that scripts
 * can reach their members by name. `DescribeCardSystem` opens one builder for the class and passes
 * it by reference through five helpers, each of which adds the members of one topic. Members are
 * mostly bound straight from C++; a small adapter stands in where the script's signature differs,
 * for example a pointer instead of a reference or an extra flag. Where a C++ name is overloaded, a
 * cast to the exact signature picks the function, so a changed parameter list must be changed here
 * too.
 */
#include "base/registry/class_builder.h"
#include "battle/buffs/buff_base.h"
#include "battle/cards/card.h"
#include "battle/cards/card_classes.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "records/card_tag_fvo.h"
#include "records/order_change_card_rank_fvo.h"
#include "records/order_change_deck_card_fvo.h"
#include "records/order_draw_card_fvo.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

using std::int32_t;

// Scripts get a copy of a pile, from its top.
template <CardPile CardSystem::*pile>
std::vector<CardProperty*> CardsOfPile(const CardSystem& cards) {
    // The vector holds the pile's own card pointers. A script that edits the list moves no card,
    // but what it does to a card in it happens to the real one. A list fetched earlier doesn't
    // follow later moves.
    return {(cards.*pile).begin(), (cards.*pile).end()};
}

// Bridges the callback form of `DrawCard`: the C++ side hands over a reference, while the script's
// function takes a pointer. The other arguments pass through in the same order.
int32_t DrawCardForScripts(CardSystem& cards, int32_t num, const std::function<void(CardProperty*)>& action,
                           bool isSkill, bool isNeedShuffle, bool isReturnWhenShiffle, bool isOverHandCard) {
    // Captures `action` by reference, so this wrapper is valid only while the draw below is
    // running.
    const auto onDrawn = [&](CardProperty& card) {
        // The wrapper itself is a set function even when the script gave none, so `DrawCard` can't
        // notice the gap. Calling an empty `std::function` would throw.
        if (action) action(&card);
    };
    // The result counts the cards that were not drawn: asking for 5 and getting 3 returns 2.
    return cards.DrawCard(num, onDrawn, isSkill, isNeedShuffle, isReturnWhenShiffle, isOverHandCard);
}

// Takes the place of the static function for scripts, which may call it at a time when no battle
// is running.
bool IsSameCardForScripts(int32_t cardIdA, int32_t cardIdB) {
    // Without a card factory the script gets an exception with a readable message, and
    // `IsSameCard` is never reached.
    if (Peers().cardFactory == nullptr) throw InvalidOperationException("cards can only be compared in a battle");
    return CardSystem::IsSameCard(cardIdA, cardIdB);
}

void DescribePiles(ClassBuilder<CardSystem>& cards) {
    // The piles and the leader card are bound as getters. Among the plain data members,
    // `isBanDrawCard` is the one registered as an ordinary field; the other two are read-only. The
    // unary plus turns the lambda into a plain function pointer.
    cards.Property("hand", CardsOfPile<&CardSystem::hand>)
        .Property("deck", CardsOfPile<&CardSystem::deck>)
        .Property("graveyard", CardsOfPile<&CardSystem::graveyard>)
        .Property("teamCardLink", CardsOfPile<&CardSystem::teamCardLink>)
        .Property("cardFoundList", CardsOfPile<&CardSystem::cardFoundList>)
        .Property(
            "leaderCard", +[](const CardSystem& self) { return self.leaderCard; })
        .ReadOnlyField("temporarySkillIdList", &CardSystem::temporarySkillIdList)
        .ReadOnlyField("inHandBuffId", &CardSystem::inHandBuffId)
        .Field("isBanDrawCard", &CardSystem::isBanDrawCard)
        .Method("GetDeck", &CardSystem::GetDeck)
        .Method("GetGraveYard", &CardSystem::GetGraveYard)
        .Method("GetHandCardNum", &CardSystem::GetHandCardNum)
        .Method("GetDeckCardNum", &CardSystem::GetDeckCardNum)
        .Method("GetGraveCardNum", &CardSystem::GetGraveCardNum)
        .Method("GetHandCardNumLeft", &CardSystem::GetHandCardNumLeft)
        .Method("IsHandCardNotFull", &CardSystem::IsHandCardNotFull)
        .Method("IsCardFull", &CardSystem::IsCardFull)
        .Static("IsSameCard", IsSameCardForScripts)
        .Method("GetNextCard", &CardSystem::GetNextCard)
        .Method("GetCardPropertyByHandIndex", &CardSystem::GetCardPropertyByHandIndex)
        .Method("GetCardPropertyByCardUniqueId", &CardSystem::GetCardPropertyByCardUniqueId)
        .Method("GetHandCardIndexByHandCardUniqueId", &CardSystem::GetHandCardIndexByHandCardUniqueId)
        .Method("GetHandCardUniqueId", &CardSystem::GetHandCardUniqueId)
        .Method("HandleHandIndexLogical", &CardSystem::HandleHandIndexLogical)
        .Method("GetAutoDrawCardPercent", &CardSystem::GetAutoDrawCardPercent)
        .Method("SetAutoDrawCardIndex", &CardSystem::SetAutoDrawCardIndex);
}

// Binds what takes cards out of piles, puts them in or changes them, along with the store of
// remembered cards.
void DescribeMoves(ClassBuilder<CardSystem>& cards) {
    using Where = Enum_Cards::CardPositionType;
    using ExchangeInPile = void (CardSystem::*)(int32_t, int32_t, Where, bool, bool, bool, bool);
    // Both forms of `RemoveTeamCard` share one script name: the one by index returns the card, the
    // one by reference returns nothing. Default arguments are not part of a member pointer's type,
    // so the null owner of `StorageCard` is given again as a list of defaults.
    cards.Method("AfterUseHandCard", &CardSystem::AfterUseHandCard)
        .Method("HandToDeck", &CardSystem::HandToDeck)
        .Method("AfterUseDeckCard", &CardSystem::AfterUseDeckCard)
        .Method("AfterBanished", &CardSystem::AfterBanished)
        .Method("AddTeamCard", &CardSystem::AddTeamCard)
        .Method("RemoveTeamCard", static_cast<CardProperty* (CardSystem::*)(int32_t)>(&CardSystem::RemoveTeamCard))
        .Method("RemoveTeamCard", static_cast<void (CardSystem::*)(CardProperty&)>(&CardSystem::RemoveTeamCard))
        .Method("RemoveCardsByOwner", &CardSystem::RemoveCardsByOwner)
        .Method("ExchangeCard", static_cast<ExchangeInPile>(&CardSystem::ExchangeCard))
        .Method(
            "ExchangeCard",
            +[](CardSystem&, CardProperty* card, int32_t targetSkillId, int32_t desSkillId, bool isDispelAll,
                bool /*isAddChangeEffect*/, bool isCheckOriginSkillId, bool isChangeOriginSkill) {
                // The C++ function is static, so the instance goes unused. The script's fifth
                // argument after it is dropped here, which lets the two flags behind it land in
                // their proper places.
                return CardSystem::ExchangeCard(card, targetSkillId, desSkillId, isDispelAll, isCheckOriginSkillId,
                                                isChangeOriginSkill);
            })
        .Method("StorageCard", &CardSystem::StorageCard, {nullptr})
        .Method("GetStorageCard", &CardSystem::GetStorageCard);
}

void DescribeDealing(ClassBuilder<CardSystem>& cards) {
    // `DrawCard` is bound twice, once with three plain arguments and once through the adapter with
    // the callback. Of the two forms of `DiscardAllHandCards`, the cast picks the one with
    // separate flags, not the one that takes a `DiscardWay`.
    cards.Method("DealCard", &CardSystem::DealCard)
        .Method("DealNewCard", &CardSystem::DealNewCard)
        .Method("DrawCard", static_cast<void (CardSystem::*)(int32_t, bool, bool)>(&CardSystem::DrawCard))
        .Method("DrawCard", DrawCardForScripts)
        .Method("DrawCardToStartNum", &CardSystem::DrawCardToStartNum)
        .Method("DrawCardAfterBattle", &CardSystem::DrawCardAfterBattle)
        .Method("DrawCardAfterDiscardBtnClick", &CardSystem::DrawCardAfterDiscardBtnClick)
        .Method("DiscardAllHandCards",
                static_cast<void (CardSystem::*)(bool, bool, bool, BuffBase*)>(&CardSystem::DiscardAllHandCards))
        .Method("ChoseTeamCard", &CardSystem::ChoseTeamCard)
        .Method("ChoseDeckCard", &CardSystem::ChoseDeckCard)
        .Method("SearchGraveCard", &CardSystem::SearchGraveCard)
        .Method("TopGraveCard", &CardSystem::TopGraveCard)
        .Method("InHandStart", &CardSystem::InHandStart)
        .Method("InHandOver", &CardSystem::InHandOver)
        .Method("GuildanceDrawCard", &CardSystem::GuildanceDrawCard)
        .Method("GuildanceBanishedCard", &CardSystem::GuildanceBanishedCard);
}

// The two aliases tell the `ChangeDeckCardRank` overloads apart by the record type of their list.
void DescribeDeck(ClassBuilder<CardSystem>& cards) {
    using ByCard = void (CardSystem::*)(const RecordList<OrderChangeDeckCardFVO>&);
    using BySkill = void (CardSystem::*)(const RecordList<OrderChangeCardRankFVO>&);
    cards
        .Method("AddCardToLibrary",
                +[](CardSystem& self, int32_t skillId, int32_t skillLevel, Unit& owner, int32_t cardNum,
                    bool /*isRandomIndex*/) {
                    // The flag keeps its place in the script's signature, with true as its
                    // default, but passing false leads to the same call.
                    self.AddCardToLibrary(skillId, skillLevel, owner, cardNum);  // always at random
                },
                {true})
        .Method("AddCardToLibrary",
                static_cast<void (CardSystem::*)(CardProperty&, bool)>(&CardSystem::AddCardToLibrary))
        .Method("CheckDeck", &CardSystem::CheckDeck)
        .Method("ShuffleCards", &CardSystem::ShuffleCards)
        .Method("ResortDeckCards", &CardSystem::ResortDeckCards)
        .Method("InitCards", &CardSystem::InitCards)
        .Method("TopDeckCard", &CardSystem::TopDeckCard)
        .Method("ChangeDeckCardRank", static_cast<BySkill>(&CardSystem::ChangeDeckCardRank))
        .Method("ChangeDeckCardRank", static_cast<ByCard>(&CardSystem::ChangeDeckCardRank));
}

void DescribeLeaderCard(ClassBuilder<CardSystem>& cards) {
    // `isLeaderCardEnable` is worked out from two flags on each read. While the leader card is
    // marked as destroyed it reads false, whatever the enable flag says.
    cards.Property("isLeaderCardEnable", &CardSystem::isLeaderCardEnable)
        .Property("leaderCardConditionList", &CardSystem::leaderCardConditionList)
        .Method("SetLeaderCard", &CardSystem::SetLeaderCard)
        .Method("SetLeaderCardCondition",
                static_cast<void (CardSystem::*)(const SkillActiveCA&)>(&CardSystem::SetLeaderCardCondition))
        .Method("SetLeaderCardCondition", static_cast<void (CardSystem::*)()>(&CardSystem::SetLeaderCardCondition))
        .Method("AddLeaderCardCondition", &CardSystem::AddLeaderCardCondition)
        .Method("ClearLeaderCardCondition", &CardSystem::ClearLeaderCardCondition)
        .Method("StartLeaderCardProgress", &CardSystem::StartLeaderCardProgress)
        .Method("LeaderCardConditionFinishCheck", &CardSystem::LeaderCardConditionFinishCheck)
        .Method("SetLeaderCardEnable", &CardSystem::SetLeaderCardEnable)
        .Method("SetLeaderCardDestroy", &CardSystem::SetLeaderCardDestroy)
        .Method("GetLeaderCardProgressPercent", &CardSystem::GetLeaderCardProgressPercent)
        .Method("OrderFullLeaderProgress", &CardSystem::OrderFullLeaderProgress)
        .Method("BuffBanProgressing", &CardSystem::BuffBanProgressing);
}

}  // namespace

void DescribeCardSystem(ClassRegistry& classes) {
    using Stored = CardSystem::StorageCardVO;
    // The stored card is registered under a dotted name because it is nested in `CardSystem`. Its
    // tag list is not among the registered fields.
    classes.Add<Stored>("CardSystem.StorageCardVO")
        .Field("cardId", &Stored::cardId)
        .Field("skillId", &Stored::skillId)
        .Field("skillLv", &Stored::skillLv)
        .Field("ownerIndex", &Stored::ownerIndex)
        .Field("teamNO", &Stored::teamNO);
    // A named builder is needed because the helpers take a non-const reference. They all add to
    // this one registration.
    ClassBuilder<CardSystem> cards = classes.Add<CardSystem>("CardSystem");
    DescribePiles(cards);
    DescribeMoves(cards);
    DescribeDealing(cards);
    DescribeDeck(cards);
    DescribeLeaderCard(cards);
}

}  // namespace rail::battle
