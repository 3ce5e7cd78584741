// Buffs that turn cards into the cards of other skills, where they lie. The records' "card ids" are skill ids.

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_change_card_lasting_ca.h"
#include "records/buff_change_card_to_original_ca.h"
#include "records/buff_exchange_card_by_id_ca.h"
#include "records/buff_exchange_card_ca.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

// How one exchange is done, apart from the record, so that the buffs sharing ExchangeInPiles can
// fill it from different fields of their records.
struct PileExchange {
    std::int32_t skillId;  // what the cards become
    bool matchesOriginal;  // the leader card is always matched by its original skill
    bool becomesOriginal;
};

// Runs one exchange in each pile that the buff's record switches on. Buff can be any buff whose
// record has these pile flags and an `originalCardID`, the skill to look for.
template <class Buff>
void ExchangeInPiles(const Buff& buff, const PileExchange& exchange) {
    TeamData* team = FindCarrierTeam(*buff.target());
    // The new skill is checked before any pile is touched, so a bad id leaves every card as it was
    // and only logs a line.
    if (team == nullptr || FindCardSkill(buff, exchange.skillId) == nullptr) return;
    using enum Enum_Cards::CardPositionType;
    const auto& ca = buff.ca();
    const auto exchangeIn = [&](Enum_Cards::CardPositionType pile) {
        team->cardSystem().ExchangeCard(ca.originalCardID.id, exchange.skillId, pile, ca.isDispelAll,
                                        exchange.matchesOriginal || pile == LeaderCard, exchange.becomesOriginal,
                                        ca.isChangeLeaderCardCondition);
    };
    // The flags are independent, so one buff may change several piles, in this order. With none
    // set, nothing changes.
    if (ca.bHand) exchangeIn(Hand);
    if (ca.bLibrary) exchangeIn(Deck);
    if (ca.bGraveyard) exchangeIn(Grave);
    if (ca.isChangeLeaderCard) exchangeIn(LeaderCard);
}

}  // namespace

class BuffExchangeCard : public InstantBuff<BuffExchangeCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffExchangeCard, OnStart, target);
        BuffBase::OnStart(target);
        // A cause that is a shadow card exchanges nothing. The check needs a cause: without a
        // target card in the snapshot the exchange goes ahead.
        if (const Card* cause = snapshot().targetCard(); cause != nullptr && cause->isShadowCard) return branch::all;
        ExchangeInPiles(*this, {.skillId = ca().destinationCardID.id,
                                .matchesOriginal = ca().isFindOriginalCard,
                                .becomesOriginal = ca().isChangeOrigin});
        return branch::all;
    }
};

// Undoes exchanges by using one id both as the skill to look for and as the skill to become. A
// card that began as skill 100 and is now 200 is found by its original 100 and turned back into
// 100.
class BuffChangeCardToOriginal : public InstantBuff<BuffChangeCardToOriginalCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffChangeCardToOriginal, OnStart, target);
        BuffBase::OnStart(target);
        ExchangeInPiles(*this, {.skillId = ca().originalCardID.id, .matchesOriginal = true, .becomesOriginal = false});
        return branch::all;
    }
};

// Changes the card that carries it.
class BuffExchangeCardById : public InstantBuff<BuffExchangeCardByIdCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffExchangeCardById, OnStart, target);
        BuffBase::OnStart(target);
        CardProperty* card = target.AsCard();
        // A carrier that is not a card, or a card that belongs to no team, is left alone without a
        // line in the log.
        if (card == nullptr || FindCarrierTeam(*card) == nullptr) return branch::all;
        if (const SkillActiveCA* skill = FindCardSkill(*this, ca().destinationCardID.id)) {
            // The card's present skill is passed as the one to look for, so the exchange matches
            // this card whatever it has become by now.
            CardSystem::ExchangeCard(card, card->card()->skillCA->id, skill->id, ca().isDispelAll, false,
                                     ca().isChangeOrigin);
        }
        return branch::all;
    }
};

// On a unit. The card system reads it whenever it deals one of that unit's cards.
class BuffChangeCardLasting : public LastingBuff<BuffChangeCardLastingCA, SpecialEffect::ExchangeCard> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffChangeCardLasting, OnStart, target);
        BuffSustain::OnStart(target);
        // A record whose new skill or card is missing ends the buff at once, at all levels, so
        // that it does not stay on the unit with a skill that cannot be dealt.
        if (FindCardSkill(*this, ca().destinationCardID.id) == nullptr) Dispel(levelMax, false);
        return branch::all;
    }
};

void DescribeExchangeBuffs(ClassRegistry& classes) {
    AddProducts<BuffExchangeCard, BuffChangeCardToOriginal, BuffExchangeCardById, BuffChangeCardLasting>(classes);
}

}  // namespace rail::battle
