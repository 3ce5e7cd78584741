#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "battle/cards/card_pile.h"
#include "battle/cards/card_tag.h"
#include "battle/cards/discard_way.h"
#include "data/framework/product_use.h"
#include "records/enum_cards.h"

namespace rail {
class OrderChangeCardRankFVO;
class OrderChangeDeckCardFVO;
class OrderDrawCardFVO;
class SkillActiveCA;
template <class T>
class RecordList;
namespace Enum_Buff {
enum class CheckTagType : std::int32_t;
}
}  // namespace rail

namespace rail::battle {

class BuffBase;
class Card;
class CardProperty;
class LeaderCardConditionBase;
class TeamData;
class Unit;
enum class CardViewAction : std::int32_t;

// The cards of one team: hand, deck, graveyard and leader card, and every move between them.
// All random choices draw from the battle stream.
class CardSystem : public Object {
public:
    using CardViewState = Enum_Cards::CardViewState;
    using CardPositionType = Enum_Cards::CardPositionType;
    static constexpr std::int32_t leaderCardLogicalIndex = 99;  // the leader card's hand index

    // What is remembered of a card so that buffs can make it again. The default is "no card".
    struct StorageCardVO {
        std::int32_t cardId = -1;
        std::int32_t skillId = -1;
        std::int32_t skillLv = -1;
        std::int32_t ownerIndex = -1;  // in its team's role list
        std::int32_t teamNO = 1;
        CardTags tagList;
    };

    explicit CardSystem(TeamData& teamData) : _teamData(teamData) {}
    void Clear();   // recycles all cards and conditions
    void Update();  // once per team step: cooldown and automatic draw

    // Queries, see card_system.cpp.
    std::int32_t GetHandCardNum() const { return hand.count(); }
    std::int32_t GetDeckCardNum() const { return deck.count(); }
    std::int32_t GetGraveCardNum() const { return graveyard.count(); }
    std::int32_t GetHandCardNumLeft() const;  // negative when the hand is over its limit
    bool IsHandCardNotFull(bool isOverHandCard = false) const;
    bool IsCardFull() const;
    CardPile* FindPile(CardPositionType type);  // null for anything but Deck, Hand and Grave
    CardProperty* GetNextCard() const { return deck.first(); }
    CardProperty* GetCardPropertyByHandIndex(std::int32_t handIndex) const;                // null for none
    CardProperty* GetCardPropertyByCardUniqueId(std::int32_t cardUniqueId) const;          // searches the hand only
    std::int32_t GetHandCardIndexByHandCardUniqueId(std::int32_t handCardUniqueId) const;  // -1 for none
    float GetAutoDrawCardPercent() const;                                                  // of the wait that is left
    static bool IsSameCard(std::int32_t cardIdA, std::int32_t cardIdB);
    std::string GetDeck() const { return GetCardInfo(deck); }
    std::string GetGraveYard() const { return GetCardInfo(graveyard); }
    static std::string GetCardInfo(const CardPile& pile);  // as JSON

    std::int32_t GetHandCardUniqueId();  // battle frame * 1000 + a counter
    void HandleHandIndexLogical();       // renumbers the hand
    void SetAutoDrawCardIndex(std::int32_t frame) { _autoDrawCardIndex = frame; }

    // For `Card`. They only move the instance; with `isDestroy` it leaves the piles.
    void AfterUseHandCard(CardProperty& property, bool isDestroy);
    void HandToDeck(CardProperty& property, bool isDestroy);
    void AfterUseDeckCard(CardProperty& property, bool isDestroy);
    void AfterBanished(CardProperty& property);  // callers renumber the hand

    void AddTeamCard(CardProperty& cardProperty);
    CardProperty* RemoveTeamCard(std::int32_t cardIndex);  // null for none
    void RemoveTeamCard(CardProperty& cardProperty);
    void RemoveCardsByOwner(const Unit& unit);  // its team cards; also locks its leader card

    // Turns the cards of one skill into those of another.
    void ExchangeCard(std::int32_t targetSkillId, std::int32_t desSkillId, CardPositionType type, bool isDispelAll,
                      bool isCheckOriginSkillId, bool isChangeOriginSkill, bool isChangeLeaderCardCondition);
    static bool ExchangeCard(CardProperty* cardProperty, std::int32_t targetSkillId, std::int32_t desSkillId,
                             bool isDispelAll, bool isCheckOriginSkillId, bool isChangeOriginSkill);

    void StorageCard(Enum_Cards::CardType type, const Card& card, std::int32_t skillId, std::int32_t skillLv,
                     const Unit* owner = nullptr);  // null: the card's owner
    // A random one of those whose tags match. It stays stored.
    StorageCardVO GetStorageCard(Enum_Cards::CardType type, const RecordList<CardTagFVO>& tagList,
                                 Enum_Buff::CheckTagType compareType);

    // Dealing and drawing, see card_dealing.cpp. A dealt card is taken out of the pile it lies in.
    // `isOverHandCard` lets the hand grow to the battle's final limit instead of the team's.
    // `isSkill` only tells patches that an effect deals the card, not the rules.
    bool DealCard(CardProperty& card, CardViewState state, bool isSkill = true,
                  bool isOverHandCard = false);  // true: now in hand
    void DealNewCard(CardProperty& cardProperty, CardPositionType cardType, bool isSkill = true,
                     bool isOverHandCard = false);
    void DrawCard(std::int32_t num) { DrawCard(num, false, true); }  // refills an empty deck from the graveyard
    void DrawCard(std::int32_t num, bool isSkill, bool isNeedShuffle);
    // Returns how many were not drawn. `action`, if set, is called with each card that reached the hand. With
    // `isReturnWhenShiffle` it stops when it has refilled the deck.
    std::int32_t DrawCard(std::int32_t num, const std::function<void(CardProperty&)>& action, bool isSkill,
                          bool isNeedShuffle, bool isReturnWhenShiffle, bool isOverHandCard);
    void DrawCardToStartNum();
    void DrawCardAfterBattle();
    void DrawCardAfterDiscardBtnClick();
    void DiscardAllHandCards(const DiscardWay& way, BuffBase* buff = nullptr);
    void DiscardAllHandCards(bool isToGraveyard, bool isDiscardBtn, bool isSkill, BuffBase* buff);  // for scripts
    void ChoseTeamCard(std::int32_t cardIndex);
    void ChoseDeckCard(std::int32_t cardIndex);
    void ChoseFoundCard(std::int32_t cardId);  // a copy of that card of `cardFoundList` enters the hand
    void SearchGraveCard(CardProperty& card, CardViewState state, bool isTop);
    void TopGraveCard(CardProperty& card, bool isTop);
    // Cards that enter the hand between these two get their in-hand-over buffs at the end. Batches nest.
    void InHandStart();
    void InHandOver(std::int32_t inId);
    void GuildanceDrawCard(const RecordList<OrderDrawCardFVO>& list, Unit& owner);
    void GuildanceBanishedCard();  // the cards that the call above made

    // Building and ordering the deck, see card_deck.cpp.
    void AddCardToLibrary(std::int32_t skillId, std::int32_t skillLevel, Unit& owner, std::int32_t cardNum);
    void AddCardToLibrary(CardProperty& cardProperty, bool isRandomIndex);
    bool CheckDeck();  // refills an empty deck from the graveyard, at most once a step; true if it did
    void ShuffleCards(bool isInit = false, bool isCheckDeck = false);
    void ShuffleNewDeck() { ShuffleCards(true); }              // before the battle: shown and announced to nobody
    void ShuffleRefilledDeck() { ShuffleCards(false, true); }  // announces each card as new in the deck
    void ResortDeckCards();                                    // by `resortWeight`, highest on top
    void InitCards();                                          // hand and graveyard back into the deck
    void TopDeckCard(std::int32_t cardId, std::int32_t appearEffectID);
    void ChangeDeckCardRank(const RecordList<OrderChangeCardRankFVO>& list);
    void ChangeDeckCardRank(const RecordList<OrderChangeDeckCardFVO>& list);

    // The leader card, see leader/leader_card.cpp. It is ready once a condition reports that all of them are
    // finished and the base cooldown has run out.
    void SetLeaderCard(CardProperty& card);
    void SetLeaderCardCondition(const SkillActiveCA& ca);
    void SetLeaderCardCondition();  // from the leader card's own skill
    void AddLeaderCardCondition(std::int32_t id);
    void ClearLeaderCardCondition();
    void StartLeaderCardProgress();
    void LeaderCardConditionFinishCheck(bool isFinish);
    void SetLeaderCardEnable(bool isEnable);
    void SetLeaderCardDestroy(bool isDestroy) { _isLeaderCardDestroy = isDestroy; }
    void OrderFullLeaderProgress();
    void BuffBanProgressing(bool isProgressing);
    bool IsLeaderCardCharged() const;  // and its owner alive
    bool isLeaderCardEnable() const { return _isLeaderCardEnable && !_isLeaderCardDestroy; }
    float GetLeaderCardProgressPercent() const;
    Unit* FindLeader() const;  // the leader card's owner
    const std::vector<LeaderCardConditionBase*>& leaderCardConditionList() const { return _leaderCardConditionList; }

    CardPile hand;           // first is hand index 0
    CardPile deck;           // first is drawn next
    CardPile graveyard;      // cards enter at the front
    CardPile teamCardLink;   // reserved cards that are not in the deck yet
    CardPile cardFoundList;  // offered in the found-card choice
    CardProperty* leaderCard = nullptr;
    // Skills of cards that were banished for a while, by their owner's unit record id.
    OrderedMap<std::int32_t, std::vector<std::int32_t>> temporarySkillIdList;
    std::int32_t inHandBuffId = 0;  // given to the last `InHandOver`
    bool isBanDrawCard = false;

private:
    struct DealRule;

    static const DealRule* FindDealRule(CardViewState state);
    bool CanDeal(const CardProperty& card, const DealRule& rule, bool isOverHandCard) const;
    void Place(CardProperty& card, const DealRule& rule);
    void EnterHand(CardProperty& card, CardViewAction view, bool isDeck2Hand);
    static std::int32_t RandomDeckIndex(std::int32_t count);  // below `count`; one draw
    void MoveUsedCard(CardProperty& property, CardPile* pile, CardViewState state);
    std::vector<CardProperty*> TakeDeck();
    void AddLeaderCardEnableBuff();

    TeamData& _teamData;
    std::int32_t _currentFrameHandId = 1;
    std::int32_t _lastCreateFrame = -1;
    std::int32_t _autoDrawCardIndex = 0;
    bool _isShuffled = false;        // the deck was refilled in this step
    std::int32_t _isInHandMark = 0;  // open batches
    std::vector<ProductUse<CardProperty>> _inHandOver;
    std::vector<ProductUse<CardProperty>> _guildanceOrderCardList;
    std::vector<CardProperty*> _tempCardListForShuffle;                     // only its memory is kept
    OrderedMap<std::int32_t, std::vector<StorageCardVO>> _cardStoragePool;  // by card type, oldest first

    std::vector<LeaderCardConditionBase*> _leaderCardConditionList;
    bool _isLeaderCardEnable = false;
    bool _isLeaderCardDestroy = false;
    std::int32_t _leaderCardBaseCDIndex = 0;  // frames left
};

}  // namespace rail::battle
