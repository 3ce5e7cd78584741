/*
 * Moves a team's cards between its piles, draws for it over time and changes cards in place. Each
 * Update counts towards the next automatic draw, which waits for a fight and for room in the hand.
 * Cards that were used, returned or banished leave through MoveUsedCard, which records where they
 * came from and their new state before it relinks them. The hand position is stored on each card,
 * so it is renumbered after a card is used or returned from the hand. Separately, plain records of
 * cards are stored by type, to be picked from at random later.
 */
#include "battle/cards/card_system.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/compare_tool.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "records/battle_config_ca.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"
#include "records/skill_active_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

using Enum_Unit::TeamAttritebuteType;

void CardSystem::Clear() {
    ClearLeaderCardCondition();
    for (CardPile* pile : {&teamCardLink, &hand, &deck, &cardFoundList, &graveyard}) pile->Clear();
    // Recycling an instance flagged as leader empties this slot, so one that went with its pile
    // above is not recycled twice.
    if (leaderCard != nullptr) std::exchange(leaderCard, nullptr)->Recycle();
    _cardStoragePool.Clear();
    _inHandOver.clear();
    _guildanceOrderCardList.clear();
    temporarySkillIdList.Clear();
}

void CardSystem::Update() {
    HOT_PATCH(CardSystem, Update);
    _isShuffled = false;
    if (_leaderCardBaseCDIndex > 0) --_leaderCardBaseCDIndex;

    if (isBanDrawCard || !IsHandCardNotFull()) {
        // A full hand or a draw ban throws away the progress, so the wait starts over once there
        // is room again.
        _autoDrawCardIndex = 0;
    } else if (Peers().control->currentState == BattleControlManager::State::Fight &&
               ++_autoDrawCardIndex > _teamData.GetIntValue(TeamAttritebuteType::AutoDrawInterval)) {
        DrawCard(1);
        _autoDrawCardIndex = 0;
    }
}

std::int32_t CardSystem::GetHandCardNumLeft() const {
    // Negative when the hand holds more than the team's maximum: 8 cards with a maximum of 6 give
    // -2, which IsHandCardNotFull takes as full.
    return _teamData.GetIntValue(TeamAttritebuteType::HandCardMax) - hand.count();
}

bool CardSystem::IsHandCardNotFull(bool isOverHandCard) const {
    // With `isOverHandCard` the limit is the fixed one from the battle config, whatever the team's
    // attribute says.
    return isOverHandCard ? hand.count() < Peers().config->handCardNumMaxFinal : GetHandCardNumLeft() > 0;
}

bool CardSystem::IsCardFull() const {
    // The leader slot, the team cards and the found cards are not counted.
    return deck.count() + hand.count() + graveyard.count() > Peers().setting->cardMax;
}

CardProperty* CardSystem::GetCardPropertyByHandIndex(std::int32_t handIndex) const {
    if (handIndex == leaderCardLogicalIndex) return leaderCard;
    // Without a match `find` returns the end iterator, which a CardPile allows to be dereferenced:
    // it yields null.
    return *std::ranges::find(hand, handIndex, &CardProperty::handIndexLogical);
}

CardProperty* CardSystem::GetCardPropertyByCardUniqueId(std::int32_t cardUniqueId) const {
    // Searches the hand only, so the id of a card in the deck or in the leader slot gives null.
    return *std::ranges::find(hand, cardUniqueId, &CardProperty::cardUniqueId);
}

std::int32_t CardSystem::GetHandCardIndexByHandCardUniqueId(std::int32_t handCardUniqueId) const {
    const CardProperty* card = GetCardPropertyByCardUniqueId(handCardUniqueId);
    return card == nullptr ? -1 : card->handIndexLogical;
}

float CardSystem::GetAutoDrawCardPercent() const {
    const std::int32_t interval = _teamData.GetIntValue(TeamAttritebuteType::AutoDrawInterval);
    // Also keeps the division below from dividing by zero.
    if (interval <= 0) return 0;
    // Runs down from 1 to 0: with an interval of 200 and a counter at 50 it is 0.75. The clamp
    // covers a counter that is past an interval which has just been shortened.
    return 1 - std::clamp(static_cast<float>(_autoDrawCardIndex) / static_cast<float>(interval), 0.0f, 1.0f);
}

bool CardSystem::IsSameCard(std::int32_t cardIdA, std::int32_t cardIdB) {
    if (cardIdA == cardIdB) return true;
    const CardCA* a = FindCA<CardCA>(*Peers().cardFactory, cardIdA);
    const CardCA* b = FindCA<CardCA>(*Peers().cardFactory, cardIdB);
    // A group id of 0 or less means no group, so two different cards without a group are not the
    // same. Equal ids have returned above without a lookup, even if no record exists.
    return a != nullptr && b != nullptr && a->sameCardGroupId.id > 0 && a->sameCardGroupId == b->sameCardGroupId;
}

std::string CardSystem::GetCardInfo(const CardPile& pile) {
    std::vector<std::pair<std::string, std::int32_t>> lines;  // with how many cards each stands for
    for (const CardProperty* instance : pile) {
        const Card& card = *instance->card();
        // The text doubles as the key for merging: cards that agree in all these values share one
        // entry. It has no braces yet, because the number is appended later. Each card in the pile
        // must be bound and have an owner.
        std::string line =
            Format(R"("cardId":{0},"skillId":{1},"roleId":{2},"skillLv":{3},"isLeaderCard":{4})", card.ca().id,
                   card.skillCA->id, card.owner->ca().id, instance->GetCardLv(), card.isLeaderCard ? "true" : "false");
        const auto same = std::ranges::find(lines, line, &decltype(lines)::value_type::first);
        if (same == lines.end()) {
            lines.emplace_back(std::move(line), 1);
        } else {
            ++same->second;
        }
    }
    std::string json = "[";
    for (const auto& [line, num] : lines) {
        // Only the opening bracket makes a size of 1, so the first entry gets no comma. Two equal
        // cards and a different one give two entries, with `num` 2 and 1.
        json += (json.size() > 1 ? ",{" : "{") + line + R"(,"num":)" + std::to_string(num) + "}";
    }
    return json + "]";
}

std::int32_t CardSystem::GetHandCardUniqueId() {
    const std::int32_t frame = Peers().control->GetBattleFrame();
    // The counter starts again at 1 in each new frame: frame 120 gives 120001, then 120002, and
    // frame 121 starts with 121001. Ids stay distinct for up to 1000 cards in a frame.
    _currentFrameHandId = frame == _lastCreateFrame ? _currentFrameHandId + 1 : 1;
    _lastCreateFrame = frame;
    return frame * 1000 + _currentFrameHandId;
}

void CardSystem::HandleHandIndexLogical() {
    std::int32_t index = 0;
    // Positions follow the pile from its top, so this must run after the hand has changed.
    for (CardProperty* card : hand) card->handIndexLogical = index++;
}

void CardSystem::AfterUseHandCard(CardProperty& property, bool isDestroy) {
    HOT_PATCH(CardSystem, AfterUseHandCard, property, isDestroy);
    // The card may have left the hand during its own use, for example by being banished, and must
    // then stay where it is.
    if (property.pile() != &hand) return;
    MoveUsedCard(property, isDestroy ? nullptr : &graveyard, CardViewState::InGrave);
    HandleHandIndexLogical();
}

void CardSystem::HandToDeck(CardProperty& property, bool isDestroy) {
    HOT_PATCH(CardSystem, HandToDeck, property, isDestroy);
    if (property.pile() != &hand) return;
    MoveUsedCard(property, isDestroy ? nullptr : &deck, CardViewState::InDeck);
    // Announced only for a card that really went to the deck, not for a destroyed one.
    if (!isDestroy) AnnounceCard(Events::CardInDeck_AnyWay, property);
    HandleHandIndexLogical();
}

void CardSystem::AfterUseDeckCard(CardProperty& property, bool isDestroy) {
    // The card lies in the graveyard pile at once, while its state is still WaitToGrave.
    if (property.pile() == &deck) MoveUsedCard(property, isDestroy ? nullptr : &graveyard, CardViewState::WaitToGrave);
}

void CardSystem::AfterBanished(CardProperty& property) {
    HOT_PATCH(CardSystem, AfterBanished, property);
    const CardViewState state = property.state;
    if (state == CardViewState::InHand || state == CardViewState::InGrave || state == CardViewState::InDeck) {
        // Without a pile MoveUsedCard marks the card as destroyed and ignores the state it is
        // given.
        MoveUsedCard(property, nullptr, CardViewState::Destroy);
    }
}

// Onto the top of `pile`; without one the card leaves play.
void CardSystem::MoveUsedCard(CardProperty& property, CardPile* pile, CardViewState state) {
    if (pile == nullptr) {
        property.state = CardViewState::Destroy;
        // Unlinked but not recycled: this is left to the caller.
        return CardPile::Remove(property);
    }
    // Must be read before AddFirst, which changes the card's pile. Whatever does not come from the
    // hand is recorded as coming from the deck.
    property.cardSource = property.pile() == &hand ? CardViewState::InHand : CardViewState::InDeck;
    property.state = state;
    pile->AddFirst(property);
}

void CardSystem::AddTeamCard(CardProperty& cardProperty) {
    // An instance without a card is ignored, since RemoveCardsByOwner reads the card of each
    // entry.
    if (cardProperty.card() != nullptr) teamCardLink.AddLast(cardProperty);
}

CardProperty* CardSystem::RemoveTeamCard(std::int32_t cardIndex) {
    HOT_PATCH(CardSystem, RemoveTeamCard, cardIndex);
    CardProperty* card = teamCardLink.At(cardIndex);
    // The card is handed over without being recycled, so the caller becomes responsible for it. An
    // index out of range gives null.
    if (card != nullptr) CardPile::Remove(*card);
    return card;
}

void CardSystem::RemoveTeamCard(CardProperty& cardProperty) {
    // CardPile::Remove would take the card out of any pile, so the test keeps one in the hand or
    // deck where it is.
    if (cardProperty.pile() == &teamCardLink) CardPile::Remove(cardProperty);
}

void CardSystem::RemoveCardsByOwner(const Unit& unit) {
    HOT_PATCH(CardSystem, RemoveCardsByOwner, unit);
    for (CardProperty* card : teamCardLink) {
        // Recycling takes the card out of the pile during the walk, which the iterator allows for
        // the current card. Only the team cards are searched, not the hand, deck or graveyard.
        if (card->card()->owner == &unit) card->Recycle();
    }
    // The leader card and its condition go only when the unit that leaves is the leader itself.
    if (FindLeader() != &unit) return;
    SetLeaderCardEnable(false);
    ClearLeaderCardCondition();
}

void CardSystem::ExchangeCard(std::int32_t targetSkillId, std::int32_t desSkillId, CardPositionType type,
                              bool isDispelAll, bool isCheckOriginSkillId, bool isChangeOriginSkill,
                              bool isChangeLeaderCardCondition) {
    HOT_PATCH(CardSystem, ExchangeCard, targetSkillId, desSkillId, type, isDispelAll, isCheckOriginSkillId,
              isChangeOriginSkill, isChangeLeaderCardCondition);
    const auto exchange = [&](CardProperty* card) {
        return ExchangeCard(card, targetSkillId, desSkillId, isDispelAll, isCheckOriginSkillId, isChangeOriginSkill);
    };
    if (type == CardPositionType::LeaderCard) {
        // The condition follows the new skill only if the card really changed.
        if (exchange(leaderCard) && isChangeLeaderCardCondition) {
            SetLeaderCardCondition(CardFactory::GetActiveSkill(desSkillId));
        }
    } else if (const CardPile* pile = FindPile(type)) {
        // Changing a card may banish it from the pile, which the walk allows.
        for (CardProperty* card : *pile) exchange(card);
    }
}

CardPile* CardSystem::FindPile(CardPositionType type) {
    switch (type) {
        case CardPositionType::Deck: return &deck;
        case CardPositionType::Hand: return &hand;
        case CardPositionType::Grave: return &graveyard;
        // Other positions have no pile here, and ExchangeCard then does nothing.
        default: return nullptr;
    }
}

bool CardSystem::ExchangeCard(CardProperty* cardProperty, std::int32_t targetSkillId, std::int32_t desSkillId,
                              bool isDispelAll, bool isCheckOriginSkillId, bool isChangeOriginSkill) {
    HOT_PATCH_STATIC(CardSystem, ExchangeCard, cardProperty, targetSkillId, desSkillId, isDispelAll,
                     isCheckOriginSkillId, isChangeOriginSkill);
    const Card* card = cardProperty == nullptr ? nullptr : cardProperty->card();
    // A card that already has the new skill is left alone, so no change is announced and the
    // result is false.
    if (card == nullptr || card->skillCA->id == desSkillId) return false;
    // For a card with original skill 100 that is now 200, the target must be 100 when the original
    // is checked and 200 otherwise.
    if ((isCheckOriginSkillId ? cardProperty->originalSkillID : card->skillCA->id) != targetSkillId) return false;
    cardProperty->ChangeCard(desSkillId, *card->owner, isDispelAll, isChangeOriginSkill);
    return true;
}

void CardSystem::StorageCard(Enum_Cards::CardType type, const Card& card, std::int32_t skillId, std::int32_t skillLv,
                             const Unit* owner) {
    HOT_PATCH(CardSystem, StorageCard, type, card, skillId, skillLv, owner);
    // An owner that is passed in takes precedence over the card's own.
    if (owner == nullptr) owner = card.owner;
    if (owner == nullptr) throw ArgumentException(Format("card {0} has no owner", card.ca().DebugName()));
    std::vector<StorageCardVO>& pool = _cardStoragePool[static_cast<std::int32_t>(type)];
    // The oldest record makes way. The test for an empty pool matters with a negative maximum,
    // where 0 > -1 would erase from an empty vector.
    if (!pool.empty() && std::ssize(pool) > Peers().setting->cardStoragePoolMax) pool.erase(pool.begin());
    // Holds ids, an index and tags instead of pointers to the card and its owner, so the record
    // stays usable after both are gone.
    pool.push_back({.cardId = card.ca().id,
                    .skillId = skillId,
                    .skillLv = skillLv,
                    .ownerIndex = Peers().control->GetRoleIndex(*owner),
                    .teamNO = owner->GetTeamNO(),
                    .tagList = card.TagList()});
}

CardSystem::StorageCardVO CardSystem::GetStorageCard(Enum_Cards::CardType type, const RecordList<CardTagFVO>& tagList,
                                                     Enum_Buff::CheckTagType compareType) {
    const std::vector<StorageCardVO>* pool = _cardStoragePool.Find(static_cast<std::int32_t>(type));
    // No pool and no match both give a default record, so callers must be able to recognise one.
    if (pool == nullptr) return {};
    std::vector<const StorageCardVO*> candidates;
    for (const StorageCardVO& stored : *pool) {
        if (CompareTool::CardTagCompare(stored.tagList, tagList, compareType)) candidates.push_back(&stored);
    }
    if (candidates.empty()) return {};
    // Returns a copy and leaves the record in the pool, so it can be picked again.
    return *candidates[SafeMath::RandomIndex(candidates.size())];
}

}  // namespace rail::battle
