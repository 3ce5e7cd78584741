// Lasting buffs that keep other buffs on the cards in a hand. They start and end with the hand of the carrier's team,
// but in between react to the cards of either team.

#include <algorithm>
#include <utility>
#include <vector>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/buffs/listening.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_add_buff_at_team_card_ca.h"
#include "records/buff_add_buff_at_team_card_fvo.h"
#include "records/buff_next_card_add_temp_effect_ca.h"

namespace rail::battle {

struct HandWatch {
    // True from OnStart until OnEnd clears it. While it is false, card changes are ignored and
    // OnEnd has nothing left to take back.
    bool isWatching = false;
};

// Keeps its list of buffs on the matching hand cards and on the leader card.
class BuffAddBuffAtTeamCard : public Listening<WithState<HandWatch, LastingBuff<BuffAddBuffAtTeamCardCA>>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffAddBuffAtTeamCard, OnStart, target);
        BuffSustain::OnStart(target);
        // BuffSustain::OnStart may already have ended the buff, so the flag follows IsEnd instead
        // of simply being set.
        state.isWatching = !IsEnd();
        // The flag is read anew for each card. If a buff applied to one card ends this one, the
        // cards after it go through removal instead of getting buffs that nobody would take back.
        ForEachCard(HeldCards(), [this](CardProperty& card) { AddBuff(card, state.isWatching); });
        Listen(Events::GuildanceCondition_ChangeCard, &BuffAddBuffAtTeamCard::OnSwitchCardState);
        Listen(Events::GuildanceCondition_GetCardInHand, &BuffAddBuffAtTeamCard::OnSwitchCardState);
        Listen(Events::AfterUseCard, &BuffAddBuffAtTeamCard::AfterUseCard);
        Listen(Events::DiscardCard, &BuffAddBuffAtTeamCard::Discard);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH(BuffAddBuffAtTeamCard, OnEnd);
        // The flag is cleared before any buff is removed, so events raised by the removal cannot
        // put buffs back through OnSwitchCardState, and a second OnEnd skips the removal. While
        // the scene is cleared the cards are left as they are.
        if (std::exchange(state.isWatching, false) && !CBus::Instance().IsClearing) {
            ForEachCard(HeldCards(), [this](CardProperty& card) { AddBuff(card, false); });
        }
        Listening::OnEnd();
    }

    // Gathers the picks into a list of its own, so applied buffs may move cards between piles
    // while the list is walked. Without a target or a team it is empty.
    CardPicks HeldCards() const {
        const TeamData* team = target() == nullptr ? nullptr : FindCarrierTeam(*target());
        if (team == nullptr) return {};
        CardPicks held = AllCardsOf(team->cardSystem().hand);
        held.emplace_back(team->cardSystem().leaderCard);
        return held;
    }

    // Brings one card in line with the buff: a matching card gets the whole list, while a card
    // with the wrong tags, or any card when `isAddBuff` is false, loses it.
    void AddBuff(CardProperty& cardProperty, bool isAddBuff) {
        HOT_PATCH(BuffAddBuffAtTeamCard, AddBuff, cardProperty, isAddBuff);
        if (!isAddBuff || !HasWantedTags(cardProperty)) return AfterUseCard(&cardProperty);
        if (!CheckTargetsCard(cardProperty)) return;
        for (const BuffAddBuffAtTeamCardFVO& item : ca().list) Apply(item.buff, &cardProperty);
    }

    // The tags are tested for each buff, as an earlier one may change them.
    void OnSwitchCardState(CardProperty* cardProperty) {
        HOT_PATCH(BuffAddBuffAtTeamCard, OnSwitchCardState, cardProperty);
        if (!state.isWatching || !CheckTargetsCard(*cardProperty)) return;
        // These events also come for cards elsewhere, so only a card shown in the hand or a leader
        // card goes on.
        if (cardProperty->state != Enum_Cards::CardViewState::InHand && !cardProperty->isLeaderCard) return;
        for (const BuffAddBuffAtTeamCardFVO& item : ca().list) {
            // An id below 1 stands for an empty entry and is passed over.
            if (item.buff.id < 1) continue;
            if (HasWantedTags(*cardProperty)) {
                Apply(item.buff, cardProperty);
            } else {
                // This removes all the listed buffs, not just this entry's. With a list of A and
                // B, if A changes the tags so that the card no longer matches, the turn of B takes
                // A away again.
                AfterUseCard(cardProperty);
            }
        }
    }

    void Discard(Card* card, bool /*isSkill*/, bool /*isDiscardBtn*/, bool /*isToGraveyard*/) {
        AfterUseCard(card->cardProperty);
    }

    // Takes every buff of the listed ids from the card, whoever gave it.
    void AfterUseCard(CardProperty* cardProperty) {
        HOT_PATCH(BuffAddBuffAtTeamCard, AfterUseCard, cardProperty);
        const BuffSystem* buffs = cardProperty->FindBuffSystem();
        if (buffs == nullptr || !CheckTargetsCard(*cardProperty)) return;
        std::int32_t levels = 0;
        for (const BuffAddBuffAtTeamCardFVO& item : ca().list) {
            std::vector<BuffSustain*> given;
            // The matching buffs are copied out first, because dispelling them may change the
            // card's own list.
            buffs->GetAllSpecifiedBuff(item.buff.id, given);
            // Asking for `levelMax` takes a buff off completely. The results are added up over all
            // entries: two buffs that return 3 and 2 make 5.
            for (BuffSustain* buff : given) levels += buff->Dispel(buff->levelMax);
        }
        // One sum is recorded for the whole card, and only if something was removed, so a card
        // without these buffs leaves no zero entry.
        if (levels > 0) AddSnapshotValueSN(SafeMath::IntToSafeNumber(levels), Enum_Buff::DamageSource::DispelLevel);
    }

    bool CheckTargetsCard(CardProperty& cardProperty) {
        HOT_PATCH(BuffAddBuffAtTeamCard, CheckTargetsCard, cardProperty);
        const Card* card = cardProperty.card();
        // With `isTargetsCardOnly` the card must be owned by the very unit this buff targets.
        // Otherwise the cards of any owner pass, including an enemy's.
        return card != nullptr && (!ca().isTargetsCardOnly || card->owner == targetUnit());
    }

    bool HasWantedTags(const CardProperty& card) const {
        return card.card() != nullptr && HasTags(card, ca().judgeTagList, ca().judgeType);
    }
};

// What BuffNextCardAddTempEffect must remember between events. A card stays in `unplayed` from the
// time it gets the buff until it is played, so at the end this list tells which cards must lose
// it.
struct TemporaryEffects {
    std::int32_t playedCount = 0;
    ProductUse<Unit> ownUnit;
    CardPicks unplayed;  // in the order in which they got the buff
};

// Gives matching hand cards a buff until `times` of them have been played. Those keep it; the others then lose it.
class BuffNextCardAddTempEffect
    : public Listening<WithState<TemporaryEffects, LastingBuff<BuffNextCardAddTempEffectCA>>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffNextCardAddTempEffect, OnStart, target);
        BuffSustain::OnStart(target);
        // For a team carrier, CarriersUnit would answer with the system unit. `ownUnit` is left
        // empty instead, so with `isOnlyMine` no card that has an owner matches.
        if (target.AsTeam() == nullptr) state.ownUnit = CarriersUnit(*this);
        if (const TeamData* team = FindCarrierTeam(target)) {
            // Cards already in the hand go through the same steps as those that arrive later, so
            // both follow the same tests.
            ForEachCard(AllCardsOf(team->cardSystem().hand), [this](CardProperty& card) { InHand(&card); });
        }
        Listen(Events::GuildanceCondition_GetCardInHand, &BuffNextCardAddTempEffect::InHand);
        Listen(Events::AfterUseCard, &BuffNextCardAddTempEffect::AfterUseCard);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH(BuffNextCardAddTempEffect, OnEnd);
        Listening::OnEnd();
        if (CBus::Instance().IsClearing) return;
        // The list is emptied before the first buff is dispelled. An AfterUseCard raised meanwhile
        // finds no card in it and counts nothing. Played cards left the list earlier, which is why
        // they keep their buff.
        ForEachCard(std::exchange(state.unplayed, {}), [this](const CardProperty& card) {
            if (BuffSustain* given = FindGiven(card)) given->Dispel(given->levelMax);
        });
    }

    void InHand(CardProperty* cardProperty) {
        HOT_PATCH(BuffNextCardAddTempEffect, InHand, cardProperty);
        // The end is checked for every card, as a buff applied to an earlier card of the starting
        // hand may have ended this one.
        if (IsEnd() || cardProperty->card() == nullptr) return;
        if (!CheckIsOnlyMineAndCardCost(*cardProperty) || !HasTags(*cardProperty, ca().tagList, ca().tagType)) return;
        // Cards that no longer exist are dropped here, so the list does not grow with dead entries
        // over a long battle.
        std::erase_if(state.unplayed, [](const ProductUse<CardProperty>& card) { return card.Get() == nullptr; });
        // A card that comes back to the hand unplayed is listed once, so playing it counts once,
        // but the buff is applied to it again below.
        if (!IsAmong(state.unplayed, *cardProperty)) state.unplayed.emplace_back(cardProperty);
        BuffOrigin origin = Origin();
        // The given buff takes over this buff's origin except for the position, which is cleared
        // in a copy.
        origin.positionSN = {};
        Peers().buffFactory->Apply(ca().buff.id, origin, cardProperty);
    }

    void AfterUseCard(CardProperty* cardProperty) {
        HOT_PATCH(BuffNextCardAddTempEffect, AfterUseCard, cardProperty);
        const auto isPlayed = [&](const ProductUse<CardProperty>& card) { return card.Get() == cardProperty; };
        // The card leaves the list even if its buff is already gone, but then the play does not
        // count. Cards that never got the buff from here stop at the first test.
        if (std::erase_if(state.unplayed, isPlayed) == 0 || FindGiven(*cardProperty) == nullptr) return;
        // With `times` at 2, the first play makes the count 1 and the second makes it 2, which
        // ends the buff and strips the cards still listed. The count is 1 at its first test, so a
        // `times` of 0 or less never ends the buff this way.
        if (++state.playedCount == ca().times) Dispel(levelMax);
    }

    bool CheckIsOnlyMineAndCardCost(CardProperty& cardProperty) {
        HOT_PATCH(BuffNextCardAddTempEffect, CheckIsOnlyMineAndCardCost, cardProperty);
        // Owners are compared as units, so a teammate's card in the same hand does not pass.
        // InHand has already made sure that the card is there to be asked.
        if (ca().isOnlyMine && cardProperty.card()->owner != state.ownUnit.Get()) return false;
        return CostTest{ca().condition, ca().cost_SN}.Passes(cardProperty);
    }

    // Looks the buff up by id each time instead of keeping a pointer, since it may have ended on
    // its own. Null if the card has no buffs or not this one.
    BuffSustain* FindGiven(const CardProperty& card) const {
        const BuffSystem* buffs = card.FindBuffSystem();
        return buffs == nullptr ? nullptr : buffs->GetSpecifiedBuff(ca().buff.id);
    }
};

void DescribeHandWatchBuffs(ClassRegistry& classes) {
    AddProducts<BuffAddBuffAtTeamCard, BuffNextCardAddTempEffect>(classes);
}

}  // namespace rail::battle
