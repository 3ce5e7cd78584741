/*
 * Sets up a duel for card tests and writes what happens to cards into one string. Screen takes the
 * place of the battle's screen and notes the animations, Listener subscribes to card events and
 * notes those, and test buffs can add words of their own. As they share _notes, the text shows the
 * order in which things happened. Put clears the string and TakeNotes hands it over and empties
 * it, so a test must read it before it puts the next card.
 */
#include "tests/battle/card_table.h"

#include <map>

#include "base/registry/class_registry.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card_factory.h"
#include "battle/events.h"
#include "battle/view/battle_screen.h"
#include "core/events/event_manager.h"
#include "data/framework/product_rows.h"
#include "records/card_ca.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

// Global because the factory makes the buffs, and they hold no pointer to a table. A table clears
// it when it is destroyed, so that no callback is left pointing into a finished test.
std::map<std::int32_t, std::function<void(BuffBase&)>> buffCallbacks;  // by record id

// Finds its callback by the id of its row, so the row must come from Calls; at() throws for
// another. The base's OnStart runs before the callback.
struct CallingTestBuff final : BuffBase {
    std::int32_t OnStart(BuffCarrier& carrier) override {
        BuffBase::OnStart(carrier);
        buffCallbacks.at(ca().id)(*this);
        return branch::all;
    }
};

// Indexed by the number of the request's action, so the order must be that of the enum's values.
constexpr const char* viewActionNames[] = {"Null",
                                           "SysShuffle",
                                           "DeckDrawToHand",
                                           "DeckDrawToGrave",
                                           "DeckSearchToHand",
                                           "DeckSearchToGrave",
                                           "DeckDestroy",
                                           "HandToDeck",
                                           "HandToGrave",
                                           "HandDestroy",
                                           "CreateToDeck",
                                           "CreateToHand",
                                           "CreateToGrave",
                                           "CreateToDestroy",
                                           "GraveSearchToHand",
                                           "GraveSearchToDeck",
                                           "GraveDestroy",
                                           "ChangeCardHand",
                                           "ChangeCardDeck",
                                           "ChangeCardGrave",
                                           "ChangeLeaderCard",
                                           "handCardAddBuff",
                                           "TeamCardToDeck",
                                           "ChooseCardDeckToHand",
                                           "AddCardViewEffect",
                                           "RemoveCardEffect",
                                           "SyncCardTag",
                                           "AddCardViewBuff",
                                           "DispelCardViewBuff",
                                           "ChooseCardDeckToGrave"};

}  // namespace

struct CardTable::Screen final : BattleScreen {
    explicit Screen(CardTable& of) : table(of) {}
    void AddCardViewOperation(const CardViewRequest& request) override {
        // A negative index is left out, which gives [DeckDrawToHand X 1] but [DeckDrawToGrave X].
        table._notes +=
            Format("[{0} {1}{2}] ", viewActionNames[static_cast<int>(request.action)],
                   request.cardProperty->GetCardName(), request.cardIndex < 0 ? "" : Format(" {0}", request.cardIndex));
        if (table.onViewRequest) table.onViewRequest(request);
    }
    void CardAISetCardPress(CardProperty* card) override {
        table._notes += card == nullptr ? "[release] " : Format("[press {0}] ", card->GetCardName());
    }
    bool IsDiscardBtnActive() const override { return table.isDiscardBtnActive; }
    // Limits how many cards a shuffle animates, so shuffling five cards notes two SysShuffle
    // entries.
    std::int32_t ShuffleCardMax() const override { return 2; }

    CardTable& table;
};

struct CardTable::Listener final : Object {
    // There is one listener per event, because the call carries the event's arguments but not its
    // name.
    struct Named final : Object {
        Named(std::string& to, const char* word) : notes(to), name(word) {}
        template <class... A>
        void Hear(A...) {
            notes += name + " ";
        }
        void HearCard(CardProperty* card) { notes += Format("{0}:{1} ", name, card->GetCardName()); }

        std::string& notes;
        std::string name;
    };

    explicit Listener(std::string& to) : notes(to) {
        Card(Events::GetCardInHand_AnyWay, "InHand");
        Card(Events::LoseCardFromHand_AnyWay, "LeftHand");
        Card(Events::CardLeaveDeck, "LeftDeck");
        Card(Events::CardInDeck_AnyWay, "InDeck");
        Card(Events::CardEnterGrave, "InGrave");
        Card(Events::ExiledCard, "Exiled");
        Card(Events::BeforeUseCard, "BeforeUse");
        Card(Events::AfterUseCard, "AfterUse");
        Card(Events::CombineCard_CopyCard, "Copied");
        Card(Events::GuildanceCondition_CreateCard, "Created");
        Card(Events::GuildanceCondition_ChangeCard, "Changed");
        Other(Events::DiscardCard, "Discarded");
        Other(Events::CardShuffle, "Shuffled");
        Other(Events::PressDiscardCardBtn, "DiscardButton");
        Other(Events::AddBattleCost, "CostUp");
        Other(Events::ReduceBattleCost, "CostDown");
    }
    void Card(const EventOf<CardProperty*>& event, const char* name) {
        Peers().events->AddListener(event, listeners.emplace_back(notes, name), &Named::HearCard);
    }
    template <class... A>
    void Other(const EventOf<A...>& event, const char* name) {
        Peers().events->AddListener(event, listeners.emplace_back(notes, name), &Named::Hear<A...>);
    }

    std::string& notes;
    // A deque, since AddListener gets references to the elements and adding more at the end must
    // not move them.
    std::deque<Named> listeners;
};

// _notes is declared before _screen and _listener, so it exists when Listener stores its
// reference.
CardTable::CardTable() : _screen(std::make_unique<Screen>(*this)), _listener(std::make_unique<Listener>(_notes)) {
    ClassRegistry::Get().Include([](ClassRegistry& classes) { AddProducts<CallingTestBuff>(classes); });
    // Ties the row name to the class above, so that the factory can make a buff from a
    // CallingTestBuff row.
    Peers().buffFactory->RegMod("CallingTestBuff", "CallingTestBuff", BuffBaseCA::recordClass);
    const_cast<BattlePeers&>(Peers()).screen = _screen.get();
    // The interval counts steps; a million keeps the automatic draw out of tests that do not set
    // their own.
    SetTeam(Enum_Unit::TeamAttritebuteType::AutoDrawInterval, 1000000);
}

CardTable::~CardTable() {
    // The battle ends while the screen and the listener still exist, and before the callbacks that
    // its buffs look up are gone.
    End();
    buffCallbacks.clear();
}

std::int32_t CardTable::NamedSkill(std::string_view name, const std::string& columns, std::string_view kind) {
    return Row("SkillActive", "cardID={0} skillParamList=[skillRateA_SN=1]", Row(kind, "name={0} {1}", name, columns));
}

std::int32_t CardTable::CardOf(std::int32_t skillId) { return CardFactory::GetActiveSkill(skillId).cardID.id; }

CardProperty& CardTable::New(std::int32_t skillId, Unit* owner) {
    CardFactory& factory = *Peers().cardFactory;
    return factory.ProduceCardProperty(&factory.ProduceCard(skillId, owner == nullptr ? hero : owner));
}

CardProperty& CardTable::Put(Where place, std::int32_t skillId) {
    CardProperty& card = New(skillId);
    // Deck by itself stands for a random place, which takes a draw; DeckBottom makes Fill(Deck,
    // "abc") lie as a, b, c from the top.
    cards().DealNewCard(card, place == Where::Deck ? Where::DeckBottom : place, false, true);
    _notes.clear();
    return card;
}

CardProperty& CardTable::Put(Where place, std::string_view name, const std::string& columns) {
    return Put(place, NamedSkill(name, columns));
}

void CardTable::Fill(Where place, std::string_view names) {
    // In the graveyard each card lands on top, so the names read from bottom to top there: "cb"
    // leaves b first.
    for (std::size_t i = 0; i < names.size(); ++i) Put(place, names.substr(i, 1));
}

CardProperty& CardTable::Lead(const Ids& conditions, const std::string& skillColumns) {
    const std::int32_t skill = NamedSkill("L", "cost_SN=5");
    // The conditions go into the row before New builds the card from it.
    Set(skill, "leaderCardConditionList={0} {1}", List(conditions), skillColumns);
    CardProperty& card = New(skill);
    cards().SetLeaderCard(card);
    cards().SetLeaderCardCondition();
    return card;
}

void CardTable::Use(CardProperty& card, std::int64_t xSN) {
    team().UseCard(card, nullptr, xSN, 0, "", false, true, true);
}

// The callback runs whenever a buff of this row starts, so what it refers to must last as long as
// such buffs can start.
std::int32_t CardTable::Calls(std::function<void(BuffBase&)> onStart) {
    const std::int32_t id = Row("CallingTestBuff");
    buffCallbacks[id] = std::move(onStart);
    return id;
}

std::int32_t CardTable::Notes(const std::string& word) {
    return Calls([this, word](BuffBase&) { _notes += word + " "; });
}

std::int32_t CardTable::Lasting(std::string_view kind, const std::string& columns) {
    return Row(kind, "bForever=true {0}", columns);
}

void CardTable::SetTeam(Enum_Unit::TeamAttritebuteType attribute, std::int32_t value) {
    team().property().SetAttributeBase(SafeMath::IntToSafeNumber(value), attribute, NumType::Number);
}

std::string CardTable::Names(const CardPile& pile) {
    std::string names;
    for (const CardProperty* card : pile) names += card->GetCardName().View();
    return names;
}

std::string CardTable::TakeNotes() {
    // Each note ends in a blank and the last one is dropped. The check is needed because pop_back
    // on an empty string is undefined.
    if (!_notes.empty()) _notes.pop_back();
    return std::exchange(_notes, {});
}

}  // namespace rail::battle
