/*
 * Tests of a team's card system: dealing into piles, drawing, refilling and reordering the deck,
 * searching the graveyard, and the cards of tutorials. They set up piles by letter through
 * CardTable, make a request and compare the piles, the number of random draws and the notes, whose
 * order shows when buffs run between animations and events. Where chance decides the order,
 * SRandom::Init(1) comes shortly before the request, so that the result can be worked out by hand.
 */
#include <gtest/gtest.h>

#include "records/order_change_card_rank_fvo.h"
#include "records/order_change_deck_card_fvo.h"
#include "records/order_draw_card_fvo.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;
using Move = Enum_Cards::CardViewState;
using TeamValue = Enum_Unit::TeamAttritebuteType;

std::string PilesOf(const CardSystem& cards) {
    return CardTable::Names(cards.hand) + "|" + CardTable::Names(cards.deck) + "|" + CardTable::Names(cards.graveyard);
}

// With the seed 1 the battle stream gives 2422, 5287, 8516, 9741, 7138, ...
TEST(CardDealing, EachRequestPlacesShowsAndAnnouncesItsCard) {
    struct Case {
        Move request;
        bool isHandFull;
        const char *piles, *source, *notes;
        int draws = 0;
    };
    // A full hand changes where the card goes, and the source records what became of it, not the
    // request: Draw ends in the graveyard, SearchFromGrave in the deck, and CreateToHand in no
    // pile. ChooseCardToHand ignores the limit. An insert that takes a draw scales 2422 of 10000
    // to the places in the deck, which gives index 1, behind a.
    const Case cases[] = {
        {Move::Draw, false, "hX|abcde|g", "Draw", "[DeckDrawToHand X 1] LeftDeck:X InHand:X"},
        {Move::Draw, true, "h|abcde|Xg", "DrawToGrave", "[DeckDrawToGrave X] LeftDeck:X InGrave:X"},
        {Move::SearchFromDeck, false, "hX|abcde|g", "SearchFromDeck", "[DeckSearchToHand X 1] LeftDeck:X InHand:X"},
        {Move::SearchFromDeck, true, "h|abcde|Xg", "SearchFromDeckToGrave",
         "[DeckSearchToGrave X] LeftDeck:X InGrave:X"},
        {Move::SearchFromGrave, false, "hX|abcde|g", "SearchFromGrave", "[GraveSearchToHand X 1] InHand:X"},
        {Move::SearchFromGrave, true, "h|aXbcde|g", "SearchFromGraveToDeck", "[GraveSearchToDeck X] InDeck:X", 1},
        {Move::ChooseCardToHand, true, "hX|abcde|g", "ChooseCardToHand",
         "[ChooseCardDeckToHand X] LeftDeck:X InHand:X"},
        {Move::ChooseCardToGrave, false, "h|abcde|Xg", "ChooseCardToGrave",
         "[ChooseCardDeckToGrave X] LeftDeck:X InGrave:X"},
        {Move::TeamCardToDeck, false, "h|aXbcde|g", "TeamCardToDeck", "InDeck:X", 1},
        {Move::CreateToHand, false, "hX|abcde|g", "CreateToHand", "[CreateToHand X 1] InHand:X"},
        {Move::CreateToHand, true, "h|abcde|g", "CreateToDestroy", "[CreateToDestroy X 0]"},
        {Move::CreateToGrave, false, "h|abcde|Xg", "CreateToGrave", "[CreateToGrave X] InGrave:X"},
        {Move::CreateToDeck, false, "h|aXbcde|g", "CreateToDeck", "[CreateToDeck X] InDeck:X", 1},
        {Move::CreateToDeckTop, false, "h|Xabcde|g", "CreateToDeckTop", "[CreateToDeck X] InDeck:X"},
        {Move::CreateToDeckBottom, false, "h|abcdeX|g", "CreateToDeckBottom", "[CreateToDeck X] InDeck:X"},
        {Move::HandToDeck, false, "h|abcde|g", "", ""},
    };
    CardTable table;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.source);
        table.cards().Clear();
        table.Fill(Hand, "h");
        table.Fill(Deck, "abcde");
        table.Fill(Grave, "g");
        table.SetTeam(TeamValue::HandCardMax, c.isHandFull ? 1 : 2);
        CardProperty& card = table.New(table.NamedSkill("X"));
        // Seeded after the piles are filled, so that each case starts with 2422.
        SRandom::Init(1);
        bool isInHand = false;
        EXPECT_EQ(table.DrawsIn([&] { isInHand = table.cards().DealCard(card, c.request, false, false); }), c.draws);
        EXPECT_EQ(isInHand, card.pile() == &table.cards().hand);
        EXPECT_EQ(PilesOf(table.cards()), c.piles);
        EXPECT_EQ(card.CardSourceName(), c.source);
        EXPECT_EQ(table.TakeNotes(), c.notes);
    }
}

TEST(CardDealing, NewCardIsDestroyedOutsideTheHandIfDerivedAndAnywhereAtTwoHundredCards) {
    CardTable table;
    CardSystem& cards = table.cards();
    // A derived card may be in the hand or be the leader card; sent to the deck or graveyard it is
    // destroyed at once, without the Copied and Created events.
    const std::int32_t derived = table.NamedSkill("D", "cardType=Derive");
    for (const auto place : {Deck, DeckTop, DeckBottom, Grave}) {
        cards.DealNewCard(table.New(derived), place, true, false);
        EXPECT_EQ(table.TakeNotes(), "[CreateToDestroy D]");
    }
    cards.DealNewCard(table.New(derived), Hand, true, false);
    EXPECT_EQ(table.TakeNotes(), "[CreateToHand D 0] InHand:D Copied:D Created:D");
    cards.DealNewCard(table.New(derived), LeaderCard, true, false);
    EXPECT_EQ(table.TakeNotes(), "Copied:D Created:D");

    // The 198 copies and the D in the hand make 199, as the leader card does not count. b makes
    // 200, and then a new card is destroyed even when it is meant for the hand.
    cards.AddCardToLibrary(table.NamedSkill("a"), 1, *table.hero, 198);
    EXPECT_FALSE(cards.IsCardFull());
    table.Put(Grave, "b");
    CardProperty& surplus = table.New(derived);
    cards.DealNewCard(surplus, Hand, true, false);
    EXPECT_TRUE(surplus.isRecycled);
    EXPECT_EQ(table.TakeNotes(), "[CreateToDestroy D 0]");
}

TEST(CardDealing, UniqueIdsCountWithinTheFrameAndACreatedHandCardTakesTwo) {
    CardTable table;
    // Ids are the frame times 1000 plus a count that starts again in a new frame. Here a gets 1,
    // while b takes 2 and 3 and keeps 3. Drawing a one frame later gives it a new id, 1000 + 1
    // above base.
    table.Step();
    const std::int32_t base = table.control().GetBattleFrame() * 1000;
    CardProperty& drawn = table.Put(Deck, "a");
    EXPECT_EQ(drawn.cardUniqueId, base + 1);
    EXPECT_EQ(table.cards().GetCardPropertyByCardUniqueId(base + 1), nullptr);
    EXPECT_EQ(table.Put(Hand, "b").cardUniqueId, base + 3);
    table.Step();
    table.cards().DrawCard(1, false, false);
    EXPECT_EQ(drawn.cardUniqueId, base + 1001);
    EXPECT_EQ(table.cards().GetHandCardIndexByHandCardUniqueId(base + 1001), 1);
}

TEST(CardDrawing, EmptyDeckIsRefilledFromTheGraveyardOnceAStep) {
    CardTable table;
    CardSystem& cards = table.cards();
    table.Fill(Deck, "a");
    table.Fill(Grave, "cb");
    table.Step();
    SRandom::Init(1);
    // The first draw empties the deck, and the graveyard, with b before c, is shuffled in at one
    // random draw per card: 2422 of 10000 among two cards picks b, and c remains.
    EXPECT_EQ(table.DrawsIn([&] { cards.DrawCard(3, false, true); }), 2);
    EXPECT_EQ(table.TakeNotes(),
              "[DeckDrawToHand a 0] LeftDeck:a InHand:a [SysShuffle b] InDeck:b [SysShuffle c] InDeck:c Shuffled "
              "[DeckDrawToHand b 1] LeftDeck:b InHand:b [DeckDrawToHand c 2] LeftDeck:c InHand:c");

    table.Fill(Grave, "de");
    // The refill of this step is used up, so nothing is drawn although the graveyard has cards.
    cards.DrawCard(1, false, true);
    EXPECT_EQ(cards.GetHandCardNum(), 3);
    table.Step();
    // DrawCard returns how many cards are still to be drawn. The refill put d and e into the deck,
    // and both stay there.
    EXPECT_EQ(cards.DrawCard(2, nullptr, false, true, true, false), 2) << "stops at the refill when asked to";
    EXPECT_EQ(cards.GetDeckCardNum(), 2);
}

TEST(CardDrawing, StopsAtTheHandLimitOrTheFinalLimitAndDuringABan) {
    CardTable table;
    CardSystem& cards = table.cards();
    table.Config("handCardNumMaxFinal=3");
    table.SetTeam(TeamValue::HandCardMax, 2);
    table.Fill(Deck, "abcde");
    std::string drawn;
    const auto note = [&](CardProperty& card) { drawn += card.GetCardName().View(); };

    cards.isBanDrawCard = true;
    EXPECT_EQ(cards.DrawCard(5, note, false, true, false, false), 5);
    cards.isBanDrawCard = false;
    // Two of the five fit under HandCardMax, so 3 are left over. The last argument of the next
    // call switches to the final limit of 3, which lets in one more and leaves 4.
    EXPECT_EQ(cards.DrawCard(5, note, false, true, false, false), 3);
    EXPECT_EQ(cards.DrawCard(5, note, false, true, false, true), 4);
    EXPECT_EQ(drawn, "abc");
    EXPECT_EQ(cards.GetHandCardNumLeft(), -1);
}

TEST(CardDrawing, AutomaticDrawComesOneStepAfterItsIntervalAndAFullHandResetsIt) {
    CardTable table;
    CardSystem& cards = table.cards();
    table.Fill(Deck, "abc");
    table.SetTeam(TeamValue::AutoDrawInterval, 300);
    table.SetTeam(TeamValue::HandCardMax, 2);
    cards.SetAutoDrawCardIndex(0);
    table.Step(75);
    // The percentage is the share still to wait: 75 of 300 steps are gone, so 0.75 remains. The
    // card comes at step 75 + 226 = 301.
    EXPECT_FLOAT_EQ(cards.GetAutoDrawCardPercent(), 0.75f);
    EXPECT_EQ(table.RunUntil([&] { return cards.GetHandCardNum() == 1; }), 226);
    EXPECT_EQ(table.RunUntil([&] { return cards.GetHandCardNum() == 2; }), 301);
    table.Step(400);
    // With two cards the hand is full, so the timer stands at its full wait even after 400 steps.
    EXPECT_EQ(cards.GetAutoDrawCardPercent(), 1);
    table.SetTeam(TeamValue::AutoDrawInterval, 0);
    EXPECT_EQ(cards.GetAutoDrawCardPercent(), 0);
}

TEST(CardDrawing, InHandOverBuffsWaitForTheEndOfTheBatchAndSkipAChosenCard) {
    CardTable table;
    for (const std::string name : {"a", "b", "c"}) {
        table.Put(Deck, name,
                  Format("inhandBuffId={0} inhandOverBuffId={1}", table.Notes("in"), table.Notes("over-" + name)));
    }
    // The index counts from 0. c starts its inhand buff but no over buff, while a and b start
    // theirs after both have been drawn.
    table.cards().ChoseDeckCard(2);
    EXPECT_EQ(table.TakeNotes(), "[ChooseCardDeckToHand c 2] in LeftDeck:c InHand:c");
    table.cards().DrawCard(2, false, false);
    EXPECT_EQ(table.TakeNotes(),
              "[DeckDrawToHand a 1] in LeftDeck:a InHand:a [DeckDrawToHand b 2] in LeftDeck:b InHand:b over-a over-b");
}

TEST(CardDrawing, CardThatIsGoneOnEntryGetsNoFurtherHandling) {
    CardTable table;
    const std::int32_t over = table.Notes("over");
    table.Put(Deck, "u", Format("cardType=UseOnce isUseInHand=true inhandOverBuffId={0}", over));
    // New cards join at the end of the hand, so this banishes the very card whose entry started
    // the buff.
    const std::int32_t banish =
        table.Calls([&](BuffBase&) { table.cards().hand.last()->card()->Banished(true, false); });
    table.Put(Deck, "b", Format("inhandBuffId={0} inhandOverBuffId={1}", banish, over));
    int callbacks = 0;

    // Both cards count as drawn, hence 0 left, but neither reaches the callback or its over buff.
    // The inhand buff starts ahead of LeftDeck and InHand, so b is gone before them, while u uses
    // itself after them.
    EXPECT_EQ(table.cards().DrawCard(
                  2, [&](CardProperty&) { ++callbacks; }, false, false, false, false),
              0);
    EXPECT_EQ(callbacks, 0);
    EXPECT_EQ(table.TakeNotes(),
              "[DeckDrawToHand u 0] LeftDeck:u InHand:u BeforeUse:u [HandDestroy u] LeftHand:u AfterUse:u "
              "[DeckDrawToHand b 0] [HandDestroy b] Exiled:b LeftHand:b");
    EXPECT_TRUE(table.replays().replay.operationLogList.empty()) << "an automatic use is not an operation";
}

TEST(CardDrawing, DoomedCardIsBanishedAtTheEndOfItsBatchUnlessItsOwnerIsDeadAndTheBuffSparesIt) {
    CardTable table;
    table.AddUnit(1, -3);  // so that the battle goes on
    CardProperty& doomed = table.Put(Deck, "a");
    CardProperty& spared = table.Put(Deck, "b");
    const std::int32_t skill = doomed.originalSkillID;
    const std::int32_t doom = table.Lasting("BuffDestroyCardInHand", "isTempory=true isDeadDontDestroy=true");
    for (CardProperty* card : {&doomed, &spared}) table.Cast(doom, *table.hero, *card);
    // Marks b for destruction directly; with the hero dead, the buff's isDeadDontDestroy must
    // still keep it in the hand.
    spared.card()->isDestroyAfterInHand = true;

    table.cards().DrawCard(1, false, false);
    EXPECT_TRUE(doomed.isRecycled);
    EXPECT_EQ(table.cards().temporarySkillIdList.Get(table.hero->ca().id), std::vector{skill});
    table.Kill(*table.hero);
    table.cards().DrawCard(1, false, false);
    EXPECT_EQ(table.Names(table.cards().hand), "b");
}

TEST(CardDealing, NewestLiveReplacementBuffTurnsTheDealtCard) {
    CardTable table;
    const std::int32_t original = table.NamedSkill("a");
    std::int32_t newest = 0;
    for (const char* name : {"x", "y", "z"}) {
        newest = table.Lasting("BuffChangeCardLasting",
                               Format("originalCardID={0} destinationCardID={1}", original, table.NamedSkill(name)));
        table.Cast(newest, *table.hero, *table.hero);
    }
    // z is the newest and is removed, so y is next in line. The dealt card becomes y but keeps a's
    // skill as its originalSkillID.
    table.hero->Dispel(newest, 1, false);
    table.cards().AddCardToLibrary(original, 1, *table.hero, 1);
    table.Fill(Deck, "b");
    table.cards().DrawCard(2, false, false);
    EXPECT_EQ(table.Names(table.cards().hand), "yb");
    EXPECT_EQ(table.cards().hand.first()->originalSkillID, original);
}

TEST(CardDealing, GraveyardSearchGoesToTheHandOrWhenItIsFullToTheDeck) {
    CardTable table;
    CardSystem& cards = table.cards();
    table.SetTeam(TeamValue::HandCardMax, 2);
    table.Fill(Hand, "h");
    table.Fill(Deck, "d");
    table.Fill(Grave, "vwxyz");
    // z is on top of the graveyard. With true a card goes to the front, so z lands before h, and
    // y, as the hand is now full, on top of the deck. With false it goes to the end, so x lands
    // below d, and w below v.
    cards.SearchGraveCard(*cards.graveyard.first(), Move::SearchFromGrave, true);
    cards.SearchGraveCard(*cards.graveyard.first(), Move::SearchFromGrave, true);
    cards.SearchGraveCard(*cards.graveyard.first(), Move::SearchFromGraveToDeck, false);
    cards.TopGraveCard(*cards.graveyard.first(), false);
    EXPECT_EQ(PilesOf(cards), "zh|ydx|vw");
    EXPECT_EQ(table.TakeNotes(), "[GraveSearchToHand z 0] InHand:z [GraveSearchToDeck y] [GraveSearchToDeck x]");
    EXPECT_EQ(cards.hand.last()->handIndexLogical, 1);

    // d at index 1 meets a full hand and goes to the graveyard; index 7 is beyond the deck and
    // does nothing.
    cards.ChoseDeckCard(1);
    cards.ChoseDeckCard(7);
    EXPECT_EQ(table.TakeNotes(), "[ChooseCardDeckToGrave d] LeftDeck:d InGrave:d");
}

TEST(CardDeck, ShuffleDrawsOncePerCardAndAnimatesOnlyTheFirstFew) {
    CardTable table;
    CardSystem& cards = table.cards();
    EXPECT_EQ(table.DrawsIn([&] { cards.ShuffleCards(false, false); }), 0);
    EXPECT_EQ(table.TakeNotes(), "Shuffled");

    table.Fill(Deck, "abcde");
    SRandom::Init(1);
    // Each draw picks from the cards that remain, scaled from 10000: 2422 of five is index 1, b;
    // 5287 of four is 2, d; 8516 of three is 2, e; 9741 of two is 1, c; then a is left.
    EXPECT_EQ(table.DrawsIn([&] { cards.ShuffleCards(true, false); }), 5);
    EXPECT_EQ(table.Names(cards.deck), "bdeca");
    EXPECT_EQ(table.TakeNotes(), "");
    SRandom::Init(1);
    cards.ShuffleCards(false, false);
    EXPECT_EQ(table.TakeNotes(), "[SysShuffle d] [SysShuffle c] Shuffled");
}

TEST(CardDeck, BuildingDrawsForAllButTheFirstCardAndMayInsertAtTheBottom) {
    CardTable table;
    SRandom::Init(1);
    // The first card has a single place and needs no draw. After that there is one place more than
    // cards: 2422 of two is 0, giving ba; 5287 of three is 1, bca; 8516 of four is 3, bcad; 9741
    // of five is 4, the bottom.
    const int draws = table.DrawsIn([&] {
        for (const char* name : {"a", "b", "c", "d", "e"})
            table.cards().AddCardToLibrary(table.NamedSkill(name), 2, *table.hero, 1);
    });
    EXPECT_EQ(draws, 4);
    EXPECT_EQ(table.Names(table.cards().deck), "bcade");
    EXPECT_EQ(table.cards().deck.first()->GetCardLv(), 2);
}

TEST(CardDeck, IsReorderedByWeightByCardAndByTutorials) {
    CardTable table;
    CardSystem& cards = table.cards();
    table.Fill(Deck, "abcd");
    CardProperty &a = *cards.deck.At(0), &c = *cards.deck.At(2), &d = *cards.deck.At(3);
    c.resortWeight = 1;
    a.resortWeight = -1;
    // The higher weight comes first, and b and d, both at 0, keep their order.
    cards.ResortDeckCards();
    EXPECT_EQ(table.Names(cards.deck), "cbda");

    cards.TopDeckCard(c.card()->ca().id, 7);
    cards.TopDeckCard(d.card()->ca().id, 8);
    EXPECT_EQ(table.Names(cards.deck), "dcba");
    EXPECT_EQ(std::pair(c.appearEffectID, d.appearEffectID), std::pair(-1, 8));

    // Listed cards move to the front in the order of the list; d and b follow as they were.
    cards.ChangeDeckCardRank(ItemsOf<OrderChangeDeckCardFVO>(
        2, [&](auto& item, int i) { item.card.id = (i == 0 ? a : c).card()->ca().id; }));
    EXPECT_EQ(table.Names(cards.deck), "acdb");

    const std::int32_t skill = table.NamedSkill("x");
    // The item for unit 5 is passed over, which leaves five for a deck of four. The present cards
    // are turned into x in place, a first with level 1, and a fifth is added with level 5.
    cards.ChangeDeckCardRank(ItemsOf<OrderChangeCardRankFVO>(6, [&](auto& item, int i) {
        item.unitID.id = i == 0 ? 5 : table.hero->ca().id;
        item.skillID.id = skill;
        item.skillLv = i;
    }));
    EXPECT_EQ(table.Names(cards.deck), "xxxxx");
    EXPECT_EQ(a.originalSkillID, skill);
    EXPECT_EQ(std::pair(a.GetCardLv(), cards.deck.last()->GetCardLv()), std::pair(1, 5));
}

TEST(CardDealing, TutorialBanishesOnlyItsOwnCardsEvenWhenThePoolHasReusedOne) {
    CardTable table;
    CardSystem& cards = table.cards();
    const std::int32_t skill = table.NamedSkill("t", "cardType=UseOnce");
    cards.GuildanceDrawCard(ItemsOf<OrderDrawCardFVO>(2, [&](auto& item, int) { item.skill.id = skill; }), *table.hero);
    CardProperty& used = *cards.hand.first();
    table.Use(used);
    // After the step the used card can be handed out again, and the loop puts cards until the pool
    // returns the same object as an n.
    table.Step();
    while (used.isRecycled) table.Put(Hand, "n");

    // The other t must go, while the object behind used is now an ordinary n and must stay.
    cards.GuildanceBanishedCard();
    EXPECT_FALSE(used.isRecycled);
    EXPECT_EQ(table.Names(cards.hand).find('t'), std::string::npos);
}

}  // namespace
}  // namespace rail::battle
