#pragma once

#include <gtest/gtest.h>

#include <string_view>

#include "battle/buffs/buff_factory.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "tests/battle/card_table.h"

namespace rail::battle {

// A card table at which the hero casts buffs, all with one snapshot that the test can prepare and read.
class TeamBuffTable : public CardTable {
public:
    TeamBuffTable() { snapshot.SetActionData(&Peers().snapshotFactory->NewActionData()); }

    std::int32_t CastOn(BuffCarrier& target, std::int32_t buffId) {
        return Peers().buffFactory->Apply(buffId, {.owner = hero, .snapshot = &snapshot}, &target);
    }
    // Writes a row and casts it on the hero's team. Returns the branch code.
    template <class... A>
    std::int32_t CastNew(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return CastOn(team(), Row(kind, "{0}", Format(columns, arguments...)));
    }

    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
};

// Piles of up to four cards, one for each letter, and a hand limit of six. In each pile the costs are 1, 3, 2, 3; the
// second card has the tags fire and ice, the third only ice and the fourth only fire. The snapshot's "Three" is 3.
class PileTable : public TeamBuffTable {
public:
    explicit PileTable(std::string_view hand = "ABCD", std::string_view deck = "KLMN",
                       std::string_view grave = "WXYZ") {
        SetTeam(Enum_Unit::TeamAttritebuteType::HandCardMax, 6);
        snapshot.SetAttributeBase(30000, "Three", NumType::Number, true);
        const std::string columns[] = {"cost_SN=1", Format("cost_SN=3 tagList=[{0}; {1}]", fire, ice),
                                       Format("cost_SN=2 tagList=[{0}]", ice), Format("cost_SN=3 tagList=[{0}]", fire)};
        for (std::size_t i = 0; i < hand.size(); ++i) Put(Where::Hand, hand.substr(i, 1), columns[i]);
        for (std::size_t i = 0; i < deck.size(); ++i) Put(Where::Deck, deck.substr(i, 1), columns[i]);
        for (std::size_t i = grave.size(); i-- > 0;) Put(Where::Grave, grave.substr(i, 1), columns[i]);
    }

    static std::string Piles() {
        return Names(cards().hand) + "|" + Names(cards().deck) + "|" + Names(cards().graveyard);
    }
    static CardProperty& Named(std::string_view name) {  // the first such card; throws when there is none
        for (const CardPile* pile : {&cards().hand, &cards().deck, &cards().graveyard}) {
            for (CardProperty* card : *pile) {
                if (card->GetCardName() == name) return *card;
            }
        }
        throw MissingKeyException(Format("no card {0} in {1}", name, Piles()));
    }
    void StartedBy(CardProperty& card) { snapshot.SetTargetCard(card.card()); }
    // An instant buff that appends to `visited` the name of the card that carries it, else of its snapshot's card.
    std::int32_t Visitor() {
        return Calls([this](BuffBase& buff) {
            const CardProperty* carrier = buff.target()->AsCard();
            const Card* card = carrier == nullptr ? buff.snapshot().targetCard() : carrier->card();
            visited += card == nullptr ? "-" : card->ca().name.View();
        });
    }

    const std::int32_t fire = Row("Tag", "tagName=Fire");
    const std::int32_t ice = Row("Tag", "tagName=Ice");
    std::string visited;
};

class PileTest : public testing::Test, public PileTable {};

}  // namespace rail::battle
