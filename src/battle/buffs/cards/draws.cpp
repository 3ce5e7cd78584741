// Buffs that fetch cards from the deck, the graveyard or the team's reserve.

#include <algorithm>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/safe_math.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/buff_draw_card_by_id_ca.h"
#include "records/buff_draw_card_by_skill_ca.h"
#include "records/buff_draw_card_by_tags_ca.h"
#include "records/buff_draw_card_with_max_cost_ca.h"
#include "records/buff_draw_grave_random_card_ca.h"
#include "records/buff_draw_team_card_ca.h"
#include "records/card_ca.h"
#include "records/player_ca.h"
#include "records/skill_active_ca.h"
#include "records/tag_ca.h"
#include "records/unit_card_fvo.h"

namespace rail::battle {

// What the draws share. Each first picks its cards and then moves them in pile order.
template <class Record>
class CardFetchingBuff : public InstantBuff<Record> {
public:
    using InstantBuff<Record>::ca;

    // Keeps the number in fixed-point form. The subclasses turn it into a whole number only when
    // they draw.
    void CountSkillParam() override { _cardNumRateSN = this->ParamOr(ca().cardNumRateTag, ca().cardNum_SN); }

    std::int32_t OnStart(BuffCarrier& carrier) override {
        BuffBase::OnStart(carrier);
        if (TeamData* team = FindCarrierTeam(carrier)) {
            // Has to be set before `DrawCard`, which reaches the piles through `cards()`. Without
            // a team the field isn't touched and `DrawCard` doesn't run.
            _cards = &team->cardSystem();
            // `InHandStart` and `InHandOver` enclose the whole fetch, so a `DrawCard` that returns
            // early is still closed properly.
            _cards->InHandStart();
            DrawCard();
            _cards->InHandOver(ca().id);
        }
        return branch::all;
    }

protected:
    using CardViewState = Enum_Cards::CardViewState;

    virtual void DrawCard() = 0;

    // Dereferences without a test, so it may be used only within `DrawCard` and what that calls.
    CardSystem& cards() const { return *_cards; }
    std::int64_t cardNumRate_SN() const { return _cardNumRateSN; }

    // One random draw for each card that is dropped.
    static void KeepAtRandom(CardPicks& picks, std::int32_t num) {
        // Reducing 5 picks to 2 takes three draws, from 5, 4 and 3 picks. Erasing keeps the rest
        // in pile order. `num` must not be negative, or the loop would go on with an empty list;
        // the callers see to that.
        while (std::ssize(picks) > num) {
            picks.erase(picks.begin() + static_cast<std::ptrdiff_t>(SafeMath::RandomIndex(picks.size())));
        }
    }

    bool PassesCostTest(CardProperty& card) const {
        using enum Enum_Buff::Condition;
        // `Max` and `Min` let every card pass, because they only mean something within a group of
        // cards and this test sees one card at a time.
        return ca().condition == Max || ca().condition == Min || CostTest{ca().condition, ca().cost_SN}.Passes(card);
    }

    void MakeTargetCard(const CardProperty& card) const {
        if (card.card() != nullptr) this->snapshot().SetTargetCard(card.card());
    }

    // Later buffs of the same snapshot can read how many cards came, in all and with each tag.
    void CountIntoSnapshot(const CardProperty& card) {
        // This is the number one in the fixed-point form of the snapshot values. A card with two
        // known tags adds it three times: once to the total and once under each tag name. A tag
        // without a record is passed over.
        constexpr std::int64_t one_SN = SafeMath::safeNumberTime;
        this->AddSnapshotValueSN(one_SN, Enum_Buff::DamageSource::DrawCardNum);
        if (card.card() == nullptr) return;
        for (const CardTag& tag : card.card()->TagList()) {
            if (const auto* record = FindCA<TagCA>(*Peers().tagFactory, tag.tagId.id)) {
                this->AddSnapshotValueSN(one_SN, record->tagName);
            }
        }
    }

    void AddBuff(CardProperty& card) const {
        // The card's own buff comes first and the carrier's second. The latter is applied even
        // when the record names no card buff, but then this method hasn't set the target card, so
        // the caller has to do it if `targetBuffId` needs the card.
        if (ca().buffId.id > 0 && card.card() != nullptr) {
            MakeTargetCard(card);
            BuffOrigin origin = this->Origin();
            origin.positionSN = {};
            Peers().buffFactory->Apply(ca().buffId.id, origin, &card);
        }
        this->Apply(ca().targetBuffId, this->target());
    }

private:
    CardSystem* _cards = nullptr;  // set for `DrawCard`
    std::int64_t _cardNumRateSN = 0;
};

struct DrawState {
    bool isDrawCard = false;  // ordinary draws don't set it, so a judge answers no after them; replays rely on that
};

class BuffDrawCardBase : public WithState<DrawState, CardFetchingBuff<BuffDrawCardBaseCA>> {
protected:
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_KINDS(BuffDrawCardBase, OnStart, target);
        CardFetchingBuff::OnStart(target);
        // Only a judging record turns the outcome into a branch; otherwise both outcomes lead to
        // `branch::all`.
        return ca().isJudge ? branch::Of(state.isDrawCard) : branch::all;
    }

    void DrawCard() override {
        HOT_PATCH(BuffDrawCardBase, DrawCard);
        // `num` carries the number still wanted from step to step, and each later source gets only
        // what the earlier ones left open.
        std::int32_t num = DrawPass(WantedNum());
        // An ordinary draw stops when it refills the deck from the graveyard; the second pass uses the new deck.
        if (ca().cardSource == Enum_Buff::CardSource::StandardDraw || ca().isRandomDeck) num = DrawPass(num);
        // The last resort, for which neither the cost nor the subclass's `Compare` counts.
        if (num > 0 && ca().isRandomGrave) RandomDrawCardFromGrave(num);
    }

    // The subclasses' choice of cards. Only `SearchCard` asks it, so cards from `DrawStandard`
    // come whatever it would say.
    virtual bool Compare(CardProperty& card) {
        HOT_PATCH(BuffDrawCardBase, Compare, card);
        return CheckCardCost(card);
    }

    // Kept apart from `Compare`, so that an override can still combine the cost with its own
    // condition.
    bool CheckCardCost(CardProperty& card) {
        HOT_PATCH(BuffDrawCardBase, CheckCardCost, card);
        return PassesCostTest(card);
    }

    void DealCardToHand(CardProperty& card, bool isFromDeck) {
        HOT_PATCH(BuffDrawCardBase, DealCardToHand, card, isFromDeck);
        const auto request = isFromDeck ? CardViewState::SearchFromDeck : CardViewState::SearchFromGrave;
        // A refused card isn't counted, gets no buff and doesn't turn the judge to yes.
        if (!cards().DealCard(card, request, true, ca().isOverHandNum)) return;
        // Counting comes before the buffs, so that they can already read the new number.
        CountIntoSnapshot(card);
        AddBuff(card);
        state.isDrawCard = true;
    }

private:
    std::int32_t WantedNum() const {
        const std::int32_t room = cards().GetHandCardNumLeft();
        // Filling the hand ignores the formula and takes exactly the free places.
        if (ca().isCardNumFillHand) return room;
        const std::int32_t num = SafeMath::SafeNumberToInt(Formula::GetValueSNBySource(
            ca().source, ca().customDataTag, cardNumRate_SN(), snapshot(), owner(), nullptr));
        // With 2 free places and 4 cards asked for, the result is 2, or 4 if the hand may be
        // exceeded.
        return ca().isOverHandNum ? num : std::min(num, room);
    }

    // These three return how many cards are still wanted, and do nothing when that is none.

    std::int32_t DrawPass(std::int32_t num) {
        switch (ca().cardSource) {
            using enum Enum_Buff::CardSource;
            case StandardDraw: num = DrawStandard(num); break;
            // The inner search runs first and passes on what it lacks. With 3 wanted and 2 matches
            // in the deck, the graveyard is searched for 1.
            case PrecedenceDeck: num = SearchCard(SearchCard(num, true), false); break;
            case PrecedenceGraveyard: num = SearchCard(SearchCard(num, false), true); break;
            case OnlyDeck: num = SearchCard(num, true); break;
            case OnlyGraveyard: num = SearchCard(num, false); break;
            default: break;
        }
        // Ordinary draws make up for what the search didn't find.
        return ca().isRandomDeck ? DrawStandard(num) : num;
    }

    std::int32_t DrawStandard(std::int32_t num) {
        if (num < 1) return num;
        constexpr bool isByEffect = true;
        constexpr bool isNeedShuffle = true;
        constexpr bool isReturnWhenShuffled = true;
        // The callback only gives the buffs. It neither adds to the snapshot counts nor sets
        // `isDrawCard`, unlike `DealCardToHand`.
        return cards().DrawCard(
            num, [this](CardProperty& card) { AddBuff(card); }, isByEffect, isNeedShuffle, isReturnWhenShuffled,
            ca().isOverHandNum);
    }

    std::int32_t SearchCard(std::int32_t num, bool isFromDeck) {
        HOT_PATCH(BuffDrawCardBase, SearchCard, num, isFromDeck);
        if (num < 1) return num;
        // The card being played is left out unless the record lets it return to the hand. All
        // picks are made before the first card moves, so the buffs of one card don't change the
        // choice.
        CardPicks picks = PickCards(GetCard(isFromDeck), [this](CardProperty& card) {
            return (ca().isReturnInHand || !snapshot().IsSourceCard(&card)) && Compare(card);
        });
        if (ca().isRandom) KeepAtRandom(picks, num);
        // Matters only without `isRandom`: then the first `num` matches from the start of the pile
        // are kept.
        if (std::ssize(picks) > num) picks.resize(static_cast<std::size_t>(num));
        DealPicks(picks, isFromDeck);
        // Counts the picks, not the cards that arrived. With 3 wanted and 2 picks, 1 is left, even
        // if the hand refused one of them.
        return num - static_cast<std::int32_t>(picks.size());
    }

    // Where a search starts. The card just played lies on top of the graveyard, unless it was the leader card.
    CardProperty* GetCard(bool isFromDeck) {
        HOT_PATCH(BuffDrawCardBase, GetCard, isFromDeck);
        if (isFromDeck) {
            // Has to precede `first()`, so that the search starts from the deck as this call
            // leaves it.
            cards().CheckDeck();
            return cards().deck.first();
        }
        return cards().graveyard.At(snapshot().isLeaderCard || ca().isReturnInHand ? 0 : 1);
    }

    void RandomDrawCardFromGrave(std::int32_t num) {
        HOT_PATCH(BuffDrawCardBase, RandomDrawCardFromGrave, num);
        // Starts at the very top and leaves out the card being played by identity, even when
        // `isReturnInHand` is set.
        CardPicks picks = PickCards(cards().graveyard.first(),
                                    [this](CardProperty& card) { return !snapshot().IsSourceCard(&card); });
        KeepAtRandom(picks, num);
        DealPicks(picks, false);
    }

    void DealPicks(const CardPicks& picks, bool isFromDeck) {
        ForEachStillIn(isFromDeck ? cards().deck : cards().graveyard, picks, [&](CardProperty& card) {
            DealCardToHand(card, isFromDeck);
            // Set again after the buffs and also for a refused card, so the last pick handled
            // remains the snapshot's target card.
            MakeTargetCard(card);
        });
    }
};

class BuffDrawCardById : public ProductOf<BuffDrawCardByIdCA, BuffDrawCardBase> {
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffDrawCardById, Compare, card);
        // Reads the skill the card has now, while `BuffDrawCardBySkill` goes by the original one.
        return CheckCardCost(card) && card.card()->skillCA->id == ca().skillId.id;
    }
};

class BuffDrawCardBySkill : public ProductOf<BuffDrawCardBySkillCA, BuffDrawCardBase> {
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffDrawCardBySkill, Compare, card);
        const Player* player = owner() == nullptr ? nullptr : owner()->AsPlayer();
        // The slot is checked against the player's skill list before use. A slot beyond its end
        // matches no card, and neither does a caster that isn't a player. Cost plays no part here.
        const std::size_t slot = SkillIndexOf(ca().skillSelect);
        return player != nullptr && slot < player->ca().skillList.size() &&
               player->ca().skillList[slot].skillId.id == card.originalSkillID;
    }
};

class BuffDrawCardByTags : public ProductOf<BuffDrawCardByTagsCA, BuffDrawCardBase> {
protected:
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffDrawCardByTags, Compare, card);
        // `isSelf` limits the search to the caster's cards. Owner, cost and tags all have to fit.
        return (!ca().isSelf || card.card()->owner == owner()) && CheckCardCost(card) &&
               HasTags(card, ca().tagList, ca().tagType);
    }
};

class BuffDrawCardBelongToSelf : public BuffDrawCardByTags {
    bool Compare(CardProperty& card) override {
        HOT_PATCH(BuffDrawCardBelongToSelf, Compare, card);
        // The owner wanted here is the target unit, not the caster. If `isSelf` is set as well,
        // only cards for which both are the same unit remain.
        return BuffDrawCardByTags::Compare(card) && card.card()->owner == targetUnit();
    }
};

// Takes one card. Its table rows have no source column, so the pile is the deck unless a script sets one.
class BuffDrawCardWithMaxCost : public ProductOf<BuffDrawCardWithMaxCostCA, BuffDrawCardBase> {
    // Replaces the whole sequence of the base class, so the wanted number, the second pass and
    // `Compare` play no part.
    void DrawCard() override {
        HOT_PATCH(BuffDrawCardWithMaxCost, DrawCard);
        if (!cards().IsHandCardNotFull(ca().isOverHandNum)) return;
        // Decided before `CheckDeck`, from the piles as they stand.
        const bool isFromDeck = IsFromDeck();
        if (isFromDeck) cards().CheckDeck();
        const CardPile& pile = isFromDeck ? cards().deck : cards().graveyard;

        std::int64_t highest_SN = -1;
        for (CardProperty* card : pile) highest_SN = std::max(highest_SN, card->ShownCostSN());
        // A second walk gathers all cards that share the highest cost. For costs 2, 5, 5 that is
        // two picks, and an empty pile gives none.
        const CardPicks picks =
            PickCards(pile.first(), [&](CardProperty& card) { return card.ShownCostSN() == highest_SN; });
        if (picks.empty()) return;
        // A random number is drawn only to settle a tie. Without `isRandom` the first of them in
        // the pile is taken.
        const std::size_t chosen = ca().isRandom && picks.size() > 1 ? SafeMath::RandomIndex(picks.size()) : 0;
        DealCardToHand(*picks[chosen].Get(), isFromDeck);
    }

    bool IsFromDeck() const {
        switch (ca().cardSource) {
            using enum Enum_Buff::CardSource;
            case PrecedenceDeck: return cards().GetDeckCardNum() > 0;
            // The deck is used only when the graveyard is empty.
            case PrecedenceGraveyard: return cards().GetGraveCardNum() == 0;
            case OnlyGraveyard: return false;
            default: return true;
        }
    }
};

// Shuffles the carrier's reserved team card into the deck.
class BuffDrawTeamCard : public InstantBuff<BuffDrawTeamCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDrawTeamCard, OnStart, target);
        BuffBase::OnStart(target);
        TeamData* team = FindCarrierTeam(target);
        if (team == nullptr) return branch::all;
        for (CardProperty* card : team->cardSystem().teamCardLink) {
            if (card->card()->owner != target.AsUnit()) continue;
            team->cardSystem().DealCard(*card, Enum_Cards::CardViewState::CreateToDeck);
            // One card per start. Leaving the loop at once also avoids stepping on from a card
            // that has just been dealt elsewhere.
            break;
        }
        return branch::all;
    }
};

// Moves random graveyard cards to the hand, the deck or an end of the graveyard. It may take the card just played.
class BuffDrawGraveRandomCard : public CardFetchingBuff<BuffDrawGraveRandomCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffDrawGraveRandomCard, OnStart, target);
        return CardFetchingBuff::OnStart(target);
    }

    void DrawCard() override {
        HOT_PATCH(BuffDrawGraveRandomCard, DrawCard);
        std::int32_t num = SafeMath::SafeNumberToInt(cardNumRate_SN());
        // Only the hand has limited room, so moves to the deck or within the graveyard keep the
        // full number.
        if (ca().where2Search == Enum_Buff::SearchGrave::ToHand) num = std::min(num, cards().GetHandCardNumLeft());
        // The lower bound of 0 is needed because `KeepAtRandom` can't work with a negative number.
        // `Choose` finishes before the first card is moved.
        ForEachStillIn(cards().graveyard, Choose(std::max(num, 0)),
                       [this](CardProperty& card) { DealCardToHand(card); });
    }

    CardPicks Choose(std::int32_t num) {
        CardProperty* top = cards().graveyard.first();
        CardPicks matches = PickCards(top, [this](CardProperty& card) { return Matches(card); });
        KeepAtRandom(matches, num);
        // Above 0 only if no match was dropped. With `num` 3 and one match, 2 are missing, and
        // only `isRandom` fills them with cards that don't match.
        const std::int32_t missing = num - static_cast<std::int32_t>(matches.size());
        if (missing == 0 || !ca().isRandom) return matches;

        CardPicks others = PickCards(top, [this](CardProperty& card) { return !Matches(card); });
        KeepAtRandom(others, missing);
        // Walks the graveyard once more to bring matches and others into one pile order. All
        // matches belong to the result here, so testing `Matches` again adds no card too many.
        return PickCards(top, [&](CardProperty& card) { return Matches(card) || IsAmong(others, card); });
    }

    bool Matches(CardProperty& card) {
        // The named card passes at once, whatever its tags and cost.
        if (ca().maskCard.id > 0 && CardSystem::IsSameCard(card.card()->ca().id, ca().maskCard.id)) return true;
        return HasTags(card, ca().maskTagList, ca().maskTagType) && CheckCardCost(card);
    }

    bool CheckCardCost(CardProperty& card) {
        HOT_PATCH(BuffDrawGraveRandomCard, CheckCardCost, card);
        return PassesCostTest(card);
    }

    void DealCardToHand(CardProperty& card) {
        HOT_PATCH(BuffDrawGraveRandomCard, DealCardToHand, card);
        switch (ca().where2Search) {
            using enum Enum_Buff::SearchGrave;
            case ToHand: cards().SearchGraveCard(card, CardViewState::SearchFromGrave, ca().isTop); break;
            case ToDeck: cards().SearchGraveCard(card, CardViewState::SearchFromGraveToDeck, ca().isTop); break;
            case ToGrave: cards().TopGraveCard(card, ca().isTop); break;
            // An unknown destination is reported, and the card is neither counted nor given a
            // buff.
            default: return ReportMistake("where2Search names no pile");
        }
        CountIntoSnapshot(card);
        // Needed although `AddBuff` follows, since that sets the target card only if there is a
        // card buff. This way `targetBuffId` finds the card in either case.
        MakeTargetCard(card);
        AddBuff(card);
    }
};

// Lists the classes that can be used as products; the template `CardFetchingBuff` appears only
// through its subclasses.
void DescribeDrawBuffs(ClassRegistry& classes) {
    AddProducts<BuffDrawCardBase, BuffDrawCardById, BuffDrawCardBySkill, BuffDrawCardByTags, BuffDrawCardBelongToSelf,
                BuffDrawCardWithMaxCost, BuffDrawTeamCard, BuffDrawGraveRandomCard>(classes);
}

}  // namespace rail::battle
