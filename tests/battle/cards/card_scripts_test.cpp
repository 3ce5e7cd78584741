// What scripts do with cards.

#include <gtest/gtest.h>

#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;

// Inherits the table, so that test bodies call its helpers directly and the scripts act on the
// same battle.
class CardScripts : public testing::Test, public CardTable {
protected:
    // Runs it with the hero's `team`, its `cards` and the `hero`, and returns the piles.
    std::string PilesAfter(std::string_view script) {
        // These locals last for one run; what a later run needs must be stored in a global.
        RunLua(Format(R"(
            local team = Game.CBus.Instance:GetManager('BattleControlManager'):GetTeamData(1)
            local cards, hero = team.cardSystem, team.roleList[1]
            {0})",
                      script));
        return Names(cards().hand) + "|" + Names(cards().deck) + "|" + Names(cards().graveyard);
    }
};

TEST_F(CardScripts, DealMoveAndChangeThem) {
    SetTeam(Enum_Unit::TeamAttritebuteType::HandCardMax, 5);
    Fill(Deck, "abcdefg");
    const std::int32_t skill = NamedSkill("x");
    // Each step starts from the piles that the one before left, so their order is part of the
    // test. Lua lists count from 1: deck[2] of cdefg is d. ChoseDeckCard counts from 0: 1 in acef
    // is c. Cards that enter the deck or the graveyard here go to the front.
    const std::pair<std::string, const char*> steps[] = {
        {"local drawn = '' "
         "local left = cards:DrawCard(2, function(card) drawn = drawn .. card:GetCardName() end, false, false, false, "
         "false) "
         "assert(left == 0 and drawn == 'ab')",
         "ab|cdefg|"},
        {"assert(cards:DealCard(cards.deck[2], 'SearchFromDeck', true, false))", "abd|cefg|"},
        {"cards.hand[1].card:Discard(true, true, false, nil)", "bd|cefg|a"},
        {"cards.hand[1]:Use(nil, 0, 0, '', true)", "d|cefg|ba"},
        {"cards.deck[4].card:Banished(false, false)", "d|cef|ba"},
        {"cards:SearchGraveCard(cards.graveyard[2], 'SearchFromGraveToDeck', true)", "d|acef|b"},
        {"cards:ChoseDeckCard(1)", "dc|aef|b"},
        {Format("cards:ExchangeCard(cards.hand[1], cards.hand[1].originalSkillID, {0}, false, false, true, true)",
                skill),
         "xc|aef|b"},
        {Format("cards:AddCardToLibrary({0}, 2, hero, 1)", skill), "xc|xaef|b"},
        {"local made = Game.CBus.Instance:GetFactory('CardFactory'):CloneCardProperty(cards.hand[1]) "
         "cards:DealNewCard(made, 'Grave', true, false)",
         "xc|xaef|xb"},
        {"cards:DiscardAllHandCards(false, false, true, nil)", "|cxxaef|xb"},
    };
    // The fixed seed keeps the piles the same on each run, should a step draw a random number.
    SRandom::Init(1);
    for (const auto& [script, piles] : steps) EXPECT_EQ(PilesAfter(script), piles) << script;
}

TEST_F(CardScripts, CannotPlayOrMoveACardThatIsInNoInstance) {
    const std::int32_t card = CardOf(NamedSkill("a"));
    // Global, not local, because the next run reads it. Produce makes a bare Card with no
    // CardProperty around it, which the three calls below must refuse with an error that Lua can
    // catch.
    PilesAfter(Format("card = Game.CBus.Instance:GetFactory('CardFactory'):Produce({0})", card));
    PilesAfter(R"(
        for _, use in ipairs{
            function() card:Use(nil, 0, 0, '', true) end,
            function() card:Discard(true, true, false, nil) end,
            function() card:GetTargetPositionSN(0, 0) end,
        } do
            local isOk, message = pcall(use)
            assert(not isOk and tostring(message):find('is in no card instance'), tostring(message))
        end)");
}

TEST_F(CardScripts, CannotGiveAnInstanceTheCardOfAnotherOrARecycledOne) {
    Fill(Hand, "abc");
    // The third card is fetched before it is banished, since afterwards the hand no longer leads
    // to it. The setters are taken as plain functions so that pcall can pass the instance as self.
    PilesAfter(R"(
        local first, second = cards.hand[1], cards.hand[2]
        local gone = cards.hand[3].card
        gone:Banished(true, false)
        for _, case in ipairs{{second.card, 'belongs to another'}, {gone, 'has been recycled'}} do
            for _, set in ipairs{first.SetCard, first.SetFakeCard} do
                local isOk, message = pcall(set, first, case[1])
                assert(not isOk and tostring(message):find(case[2]), tostring(message))
            end
        end)");
    EXPECT_EQ(Names(cards().hand), "ab");
}

}  // namespace
}  // namespace rail::battle
