/*
 * Makes cards for buffs and deals them to a team. A skill id is first checked against the skill
 * and card records, so that what reaches NewCard can be produced. NewCard builds a single card
 * outside all piles, and PrintCards repeats that for a whole batch, with limits on how many cards
 * a team and a battle may hold. Problems are reported through the buff that asked, and the battle
 * goes on.
 */
#include "battle/buffs/cards/new_cards.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/cards/card_factory.h"
#include "battle/flow/battle_peers.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "data/framework/find_record.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

const SkillActiveCA* FindCardSkill(const BuffBase& buff, std::int32_t skillId) {
    const auto* skill = FindCA<SkillActiveCA>(*Peers().skillFactory, skillId);
    if (skill == nullptr) {
        buff.ReportMistake(Format("{0} is not an active skill", skillId));
    } else if (!HasRow(*Peers().cardFactory, skill->cardID.id)) {
        buff.ReportMistake(Format("skill {0} has no card {1}", skillId, skill->cardID.id));
    } else {
        return skill;
    }
    return nullptr;
}

Unit* CarriersUnit(const BuffBase& buff) {
    BuffCarrier* carrier = buff.target();
    if (carrier == nullptr) return nullptr;
    // Team and card are tried before the unit, because a card must answer with its owner. A
    // carrier that is none of the three ends with null from AsUnit.
    if (const TeamData* team = carrier->AsTeam()) return team->sysUnit();
    const CardProperty* instance = FindCarrierCard(carrier);
    return instance == nullptr ? carrier->AsUnit() : instance->card()->owner;
}

CardProperty& NewCard(const SkillActiveCA& skill, std::int32_t skillLv, Unit* owner, TeamData& team) {
    CardFactory& factory = *Peers().cardFactory;
    // Every card leaves here with an owner, on which PrintCards relies when it reads the owner's
    // properties.
    Card& card = factory.ProduceCard(skill, owner == nullptr ? team.sysUnit() : owner);
    CardProperty& instance = factory.ProduceCardProperty(card, team);
    instance.SetCardLv(skillLv);
    return instance;
}

void PrintCards(const BuffBase& buff, TeamData& team, const CardPrinting& printing) {
    using enum Enum_Cards::CardPositionType;
    CardSystem& cards = team.cardSystem();
    const auto asked = printing.destination;
    // Only these four are passed on to the dealing. Any other destination is replaced by the hand.
    const bool namesPile = asked == Deck || asked == DeckTop || asked == DeckBottom || asked == Grave;
    const bool fitsHand = asked == Hand && !printing.canOverHand;
    // A print for the hand is cut to the free places: 5 cards with 2 places left become 2. With
    // `canOverHand` the full count is kept.
    const std::int32_t count = fitsHand ? std::min(printing.count, cards.GetHandCardNumLeft()) : printing.count;

    cards.InHandStart();
    for (std::int32_t left = LimitCardCount(buff, count); left > 0; --left) {
        // Cards whose buffs print more of them would multiply without end. Replays depend on this number.
        constexpr std::int32_t mostCardsPerTeam = 2000;
        // Counted again before each card, as the loop itself fills the piles. A team with 1999
        // cards gets one more and then stops, and cards already dealt stay.
        if (cards.hand.count() + cards.deck.count() + cards.graveyard.count() >= mostCardsPerTeam) {
            buff.ReportMistake(Format("a team holds at most {0} cards", mostCardsPerTeam));
            break;
        }
        if (!Peers().buffFactory->AdmitsCard()) {
            buff.ReportMistake(Format("buffs make at most {0} cards in a battle", BuffFactory::maxPrintedCards));
            break;
        }
        CardProperty& card = NewCard(printing.skill, printing.skillLv, printing.owner, team);
        // The owner learns the skill's parameters at this level before the card is dealt, so
        // whatever reacts to the dealing can already read them.
        card.card()->owner->property().SetSkillParamSN(printing.skill, printing.skillLv);
        // The card is in no pile yet, so changes made here are in place before anything can react
        // to its arrival.
        if (printing.beforeDealing) printing.beforeDealing(card);
        cards.DealNewCard(card, namesPile ? asked : Hand, true, printing.canOverHand);
        if (printing.afterDealing && !card.isRecycled) printing.afterDealing(card);
    }
    // Reached after a break as well, so the batch opened by InHandStart is closed even if a limit
    // cut it short or no card was made.
    cards.InHandOver(buff.ca().id);
}

}  // namespace rail::battle
