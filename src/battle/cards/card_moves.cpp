// What a card adds to its moves between piles: its buffs, events and animations.

#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_notices.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_destroy_card_in_hand_ca.h"
#include "records/card_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Sends the Card and not its instance, so it does not go through AnnounceCard and its test for
// recycled instances.
void AnnounceDiscard(Card& card, const DiscardWay& way) {
    Peers().events->Broadcast(Events::DiscardCard, &card, way.isSkill, way.isDiscardBtn, way.isToGraveyard);
}

}  // namespace

using Enum_Cards::CardViewState;

void Card::InHand() {
    HOT_PATCH(Card, InHand);
    CardProperty& instance = *cardProperty;
    ForgetAction();
    // A dead owner only loses the buff; the events below still go out.
    if (owner->isAlive) HandleHook(ca().inhandBuffId);
    const CardViewState source = instance.cardSource;
    // Only these sources mean that the card came out of the deck. A card that reached the hand in
    // another way must not be reported as leaving it.
    if (source == CardViewState::Draw || source == CardViewState::SearchFromDeck ||
        source == CardViewState::ChooseCardToHand) {
        AnnounceCard(Events::CardLeaveDeck, instance);
    }
    AnnounceCard(Events::GuildanceCondition_GetCardInHand, instance);
    AnnounceCard(Events::GetCardInHand_AnyWay, instance);
}

void Card::HandleBuffInHandOver() {
    HOT_PATCH(Card, HandleBuffInHandOver);
    if (owner->isAlive) HandleHook(ca().inhandOverBuffId);

    const BuffSystem* buffs = cardProperty->FindBuffSystem();
    const auto* doom =
        buffs == nullptr ? nullptr : buffs->GetSpecialLink<SpecialEffect::DestroyCardInHand>().WithEnded().first();
    // A buff that has not ended decides alone: if it spares the cards of dead owners, the card
    // stays even when isDestroyAfterInHand is set. The card's own flag counts only when there is
    // no such buff or the first one has ended.
    if (doom != nullptr && !doom->IsEnd()) {
        if (owner->isAlive || !doom->ca().isDeadDontDestroy) Banished(true, doom->ca().isTempory);
    } else if (isDestroyAfterInHand) {
        Banished(true, isTemporyDestroyAfterInHand);
    }
}

// A leader card is not moved between piles. Leaving the hand disables it and starts its progress
// again, and isDestroy only adds a mark.
void Card::RestartLeaderCard(bool isDestroy) {
    CardSystem& cards = cardProperty->teamData()->cardSystem();
    cards.SetLeaderCardEnable(false);
    cards.StartLeaderCardProgress();
    if (isDestroy) cards.SetLeaderCardDestroy(true);
}

void Card::MoveOutOfHand(bool isDestroy, bool isToGraveyard) {
    HOT_PATCH(Card, MoveOutOfHand, isDestroy, isToGraveyard);
    CardProperty& instance = *cardProperty;
    if (isShadowCard || instance.isRecycled) return;
    if (instance.isLeaderCard) return RestartLeaderCard(isDestroy);

    Peers().screen->CheckPressedCardDestroy(instance);
    CardSystem& cards = instance.teamData()->cardSystem();
    if (isToGraveyard) {
        cards.AfterUseHandCard(instance, isDestroy);
    } else {
        cards.HandToDeck(instance, isDestroy);
    }
}

void Card::DeckToGrave(bool isTriggerEvent) {
    HOT_PATCH(Card, DeckToGrave, isTriggerEvent);
    CardProperty& instance = *cardProperty;
    if (isShadowCard || instance.isRecycled) return;
    if (instance.isLeaderCard) {
        RestartLeaderCard(isDestroyAfterUse());
    } else {
        instance.teamData()->cardSystem().AfterUseDeckCard(instance, isDestroyAfterUse());
        PostCardView(isDestroyAfterUse() ? CardViewAction::DeckDestroy : CardViewAction::DeckSearchToGrave, instance);
    }
    // Set after the move but before the events, so listeners see where the card came from.
    instance.cardSource = CardViewState::DeckToGrave;
    if (isTriggerEvent) AnnounceDiscard(*this, {.isSkill = true});
    AnnounceCard(Events::CardLeaveDeck, instance);
    AnnounceCard(Events::CardEnterGrave, instance);
}

void Card::Discard(bool isToGraveyard, bool isSkill, bool isDiscardBtn, BuffBase* buff) {
    HOT_PATCH(Card, Discard, isToGraveyard, isSkill, isDiscardBtn, buff);
    CardProperty& instance = *cardProperty;
    if (ca().isNotDiscard || instance.state != CardViewState::InHand) return;

    // Set before the buff is added, so that the buff already finds the card marked as discarded.
    instance.cardSource = CardProperty::discarded;
    if (buff != nullptr) {
        buff->snapshot().SetTargetCard(this);
        instance.AddBuff(buff);
        // Adding the buff may have recycled the card, and then there is nothing left to move or
        // announce.
        if (instance.isRecycled) return;
    }
    // Asked once, after the buff has been added, and kept, so the animation, the move, the events
    // and the recycling below all follow the same answer.
    const bool isDestroy = isDestroyAfterDiscard();
    const CardViewAction move = isToGraveyard ? CardViewAction::HandToGrave : CardViewAction::HandToDeck;
    PostCardView(isDestroy ? CardViewAction::HandDestroy : move, instance, -1, instance.cardUniqueId);
    MoveOutOfHand(isDestroy, isToGraveyard);

    AnnounceDiscard(*this, {.isToGraveyard = isToGraveyard, .isSkill = isSkill, .isDiscardBtn = isDiscardBtn});
    AnnounceCard(Events::LoseCardFromHand_AnyWay, instance);
    if (isToGraveyard && !isDestroy) AnnounceCard(Events::CardEnterGrave, instance);

    if (!isDestroy) instance.AfterUsed();
    HandleHook(ca().discardBuffId);
    if (isSkill) HandleHook(ca().discardBySkillBuffId);
    // Recycling has to wait until the hooks and events are through, because AnnounceCard drops a
    // recycled instance and ExiledCard would be lost.
    if (isDestroy) {
        AnnounceCard(Events::ExiledCard, instance);
        instance.Recycle();
    }
    ForgetAction();
}

void Card::Banished(bool isInhand, bool isTempory) {
    HOT_PATCH(Card, Banished, isInhand, isTempory);
    CardProperty& instance = *cardProperty;
    if (instance.isRecycled) return;
    if (isTempory) {
        // On the player's team, whoever the card belongs to.
        GetHomeTeam().cardSystem().temporarySkillIdList[owner->ca().id].push_back(skillCA->id);
    }

    // Remembered before the move, which may change the state. The animation and the closing events
    // must go by the pile the card was in at the start.
    const CardViewState pile = instance.state;
    // A card in none of these three piles gives Null, which PostCardView ignores, so it goes
    // without an animation.
    PostCardView(pile == CardViewState::InDeck    ? CardViewAction::DeckDestroy
                 : pile == CardViewState::InGrave ? CardViewAction::GraveDestroy
                 : pile == CardViewState::InHand  ? CardViewAction::HandDestroy
                                                  : CardViewAction::Null,
                 instance, -1, instance.cardUniqueId);
    // The caller's flag picks the route, not the pile read above. The hand route passes through
    // MoveOutOfHand, which restarts a leader card and does nothing for a shadow card.
    if (isInhand) {
        MoveOutOfHand(true, true);
    } else {
        instance.teamData()->cardSystem().AfterBanished(instance);
    }

    HandleHook(ca().banishBuffId);
    AnnounceCard(Events::ExiledCard, instance);
    if (pile == CardViewState::InHand) AnnounceCard(Events::LoseCardFromHand_AnyWay, instance);
    if (pile == CardViewState::InDeck) AnnounceCard(Events::CardLeaveDeck, instance);
    // Comes last for the same reason as in Discard: the events above are not sent for a recycled
    // instance.
    instance.Recycle();
}

// Unlike Banished, this runs no hook and posts no event or animation of its own.
void Card::CreateToDestroy() { cardProperty->Recycle(); }

}  // namespace rail::battle
