#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "battle/buffs/buff_base.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/teams/team_data.h"
#include "records/card_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// A duel in which the hero's team has no cards, 0 of 12 cost and no automatic draw, and in which everything that cards
// show and announce is written down.
class CardTable : public Duel {
public:
    using Where = Enum_Cards::CardPositionType;

    CardTable();
    ~CardTable();

    // An active skill whose card has that name and no action. A `kind` with an action needs it in `columns`.
    std::int32_t NamedSkill(std::string_view name, const std::string& columns = "",
                            std::string_view kind = "CardNoAction");
    static std::int32_t CardOf(std::int32_t skillId);
    CardProperty& New(std::int32_t skillId, Unit* owner = nullptr);  // in no pile; the hero's by default
    // These add at the end of the hand or deck, or on top of the graveyard, and then forget what was noted.
    CardProperty& Put(Where place, std::int32_t skillId);
    CardProperty& Put(Where place, std::string_view name, const std::string& columns = "");
    void Fill(Where place, std::string_view names);                                   // a card for each letter
    CardProperty& Lead(const Ids& conditions, const std::string& skillColumns = "");  // the hero's leader card
    void Use(CardProperty& card, std::int64_t xSN = 0);                               // from the hand, at its cost

    std::int32_t Calls(std::function<void(BuffBase&)> onStart);  // an instant buff
    std::int32_t Notes(const std::string& word);                 // one that is written down when it starts
    std::int32_t Lasting(std::string_view kind, const std::string& columns = "");  // one that lasts for ever
    static void SetTeam(Enum_Unit::TeamAttritebuteType attribute, std::int32_t value);

    static CardSystem& cards() { return team().cardSystem(); }
    static std::string Names(const CardPile& pile);
    // Since the last call, separated by blanks: events by name, and animations as "[action card index]".
    std::string TakeNotes();

    bool isDiscardBtnActive = true;
    std::function<void(const CardViewRequest&)> onViewRequest;

private:
    struct Screen;
    struct Listener;

    std::string _notes;
    std::unique_ptr<Screen> _screen;
    std::unique_ptr<Listener> _listener;
};

// A record's list, for operations that take one. `fill` gets each item and its index.
template <class Item>
RecordList<Item> ItemsOf(int count, const std::function<void(Item&, int)>& fill) {
    const auto items = MakeShared<RecordArray>(Item::recordClass, static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) fill(static_cast<Item&>(*items->Item(static_cast<std::size_t>(i))), i);
    return RecordList<Item>(items);
}

}  // namespace rail::battle
