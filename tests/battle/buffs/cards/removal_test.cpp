// The buffs that destroy and discard cards.

#include <set>

#include "battle/actions/action_data.h"
#include "tests/battle/buffs/cards/team_buff_table.h"

namespace rail::battle {
namespace {

// Checks which cards the destroying and discarding buffs take, in what order, and what they
// report. The two tables run row by row: a fresh PileTable is filled, a buff row is written and
// cast, and the piles are compared as one string of hand, deck and graveyard. The fixture tests
// cover what such a string can't show, such as the order of notes and events, the use of random
// draws, the release of pooled buffs and piles that change while a buff works through them.
constexpr const char* everyPile = "isIncludeDeck=true isIncludeHand=true isIncludeGrave=true";

// Six cards carry fire in the first row but only five may go, so D is left. tagType=Wrong takes C
// alone, because A has no tags at all and is not matched. Max and Min take only cards tied at the
// extreme, and count applies to each pile: Max takes B and L, while Min with count=9 still takes
// just W.
TEST(DestructionBuffs, BanishTheCardsThatTheirRowsName) {
    const struct {
        const char* kind;
        const char* columns;  // {0} is fire, {1} the hero's record, {2} all three piles
        // The tag and cost buffs spare this card even when it matches: with L as the source, Max
        // count=2 removes only N. With K as the source the random make-up has only M to pick, so
        // that row has a single possible result. BuffDestoryCardByUnit does not spare it, and A
        // goes with the rest of the hand.
        const char* source;   // the card that started the buff
        // Hand, deck and graveyard after the cast. With count=0, Greater removes nothing but Less
        // removes both A and C.
        const char* piles;
    } cases[] = {
        {"BuffDestroyCardByTag", "{2} tagList=[{0}] cardNumRate_SN=5", "", "ACD|KM|WY"},
        {"BuffDestroyCardByTag", "{2} source=CustomData customDataTag=Three", "L", "ABCD|L|WXYZ"},
        {"BuffDestroyCardByTag", "isIncludeHand=true tagList=[{0}] tagType=Wrong cardNumRate_SN=9", "",
         "ABD|KLMN|WXYZ"},
        {"BuffDestroyCardByTag", "isIncludeHand=true cardNumRate_SN=2", "A", "ACD|KLMN|WXYZ"},
        {"BuffDestroyCardByTag", "{2} cardNumRate_SN=0", "", "ABCD|KLMN|WXYZ"},
        {"BuffDestroyCardByTag", "{2} targetType=ExceptSelf", "", "ABCD|KLMN|WXYZ"},
        {"BuffDestroyCardByTag", "{2} targetType=Self", "", "ABCD|LMN|WXYZ"},
        {"BuffDestroyCardByTag", "isIncludeDeck=true tagList=[{0}] cardNumRate_SN=3 isRandomMakeUp=true", "K",
         "ABCD|K|WXYZ"},
        {"BuffDestroyCardByCost", "isIncludeDeck=true isIncludeHand=true conditionType=Max", "", "ACD|KMN|WXYZ"},
        {"BuffDestroyCardByCost", "isIncludeDeck=true conditionType=Max count=2", "L", "ABCD|KLM|WXYZ"},
        {"BuffDestroyCardByCost", "isIncludeGrave=true conditionType=Min count=9", "", "ABCD|KLMN|XYZ"},
        {"BuffDestroyCardByCost", "{2} conditionType=All", "M", "|M|"},
        {"BuffDestroyCardByCost", "isIncludeHand=true conditionType=Odd cost_SN=2", "", "ABD|KLMN|WXYZ"},
        {"BuffDestroyCardByCost", "isIncludeHand=true conditionType=Greater cost_SN=1 count=0", "", "ABCD|KLMN|WXYZ"},
        {"BuffDestroyCardByCost", "isIncludeHand=true conditionType=Less cost_SN=3 count=0", "", "BD|KLMN|WXYZ"},
        {"BuffDestoryCardByUnit", "isIncludeHand=true isIncludeGrave=true unitId={1}", "A", "|KLMN|"},
        {"BuffDestoryCardByUnit", "{2}", "", "ABCD|KLMN|WXYZ"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} {1}", row.kind, row.columns));
        PileTable table;
        // An empty name must not reach Named, which throws when no card matches.
        if (*row.source != '\0') table.StartedBy(table.Named(row.source));
        // The hero is the target here, not the team. All cards are the hero's, so targetType=Self
        // takes K, the first card of the deck, and ExceptSelf finds none.
        table.CastOn(*table.hero, table.Row(row.kind, row.columns, table.fire, table.hero->ca().id, everyPile));
        EXPECT_EQ(table.Piles(), row.piles);
    }
}

class DestructionBuffTest : public PileTest {};

TEST_F(DestructionBuffTest, TheMakeUpFollowsTheSeedAndLeavesTheBattleStreamAlone) {
    const std::int32_t buff =
        Row("BuffDestroyCardByTag", "{0} targetType=Self cardNumRate_SN=3 isRandomMakeUp=true", everyPile);
    const auto survivors = [&](std::int32_t seed) {
        // Both calls with seed 1 must start from equal piles, so the cards left by the call before
        // are removed first.
        for (CardPile* pile : {&cards().hand, &cards().deck, &cards().graveyard}) pile->Clear();
        Fill(Where::Deck, "abcdefgh");
        SRandom::Init(seed);
        // Nothing matches, so all three cards come from the make-up and five of the eight remain.
        // The count of 0 shows that its picks are not drawn from the battle stream, although
        // SRandom::Init decides them.
        EXPECT_EQ(DrawsIn([&] { CastOn(team(), buff); }), 0);  // on a team no card matches "Self"
        return Names(cards().deck);
    };
    const std::string first = survivors(1);
    EXPECT_EQ(first.size(), 5u);
    EXPECT_EQ(survivors(1), first);
    // Two seeds may pick the same three cards by chance, so it is enough that the three results
    // are not all equal.
    EXPECT_GT((std::set{first, survivors(2), survivors(3)}).size(), 1u);
}

// handBuffId narrows the choice to cards that carry the mark: nine may go, but only C does. The
// notes fix the order, with the owner's buff first, then the view request, then the events.
TEST_F(DestructionBuffTest, AMarkedHandCardGoesWithItsEffectAfterItsOwnerGotTheBuff) {
    const std::int32_t mark = Lasting("BuffSustain");
    CastOn(Named("C"), mark);
    std::string shown;
    // The delays are read inside the request, so the test compares the values that hold at that
    // moment. The destroy delay stays at -1 because the row sets only hideViewDelay.
    onViewRequest = [&](const CardViewRequest& request) {
        const Card& card = *request.cardProperty->card();
        shown = Format("{0} {1} {2}", card.GetDestroyEffectId(), card.temporaryViewHideDelay,
                       card.temporaryViewDestroyDelay);
    };
    CastNew("BuffDestroyCardByTag",
            "isIncludeHand=true cardNumRate_SN=9 handBuffId={0} buffId={1} effectId=7 hideViewDelay=10", mark,
            Notes("owner"));
    EXPECT_EQ(TakeNotes(), "owner [HandDestroy C] Exiled:C LeftHand:C");
    EXPECT_EQ(shown, "7 10 -1");
    EXPECT_EQ(Named("D").handIndexLogical, 2);
}

TEST_F(DestructionBuffTest, ACardThatDestroysItselfOnArrivalGoesWhenTheDrawIsOver) {
    const std::int32_t burn = Row("BuffDestroyCardByTag", "isIncludeHand=true tagList=[{0}]", fire);
    cards().hand.Clear();
    // The card lies on top, so it arrives before K in a draw of two. Its buff matches its own fire
    // tag, yet its destruction is noted only after K is in hand.
    cards().deck.AddFirst(Put(Where::Deck, "s", Format("tagList=[{0}] inhandBuffId={1}", fire, burn)));
    cards().DrawCard(2, false, false);
    EXPECT_TRUE(TakeNotes().ends_with("InHand:K [HandDestroy s] Exiled:s LeftHand:s"));
}

// Each destroyed p puts a new p at the bottom of the same deck. Only the cards present at the
// start may be taken; a walk over the live pile would meet new ones without end. K to N go, and
// the two old cards leave two new ones.
TEST_F(DestructionBuffTest, APileThatRefillsItselfDoesNotHangTheBattle) {
    const std::int32_t phoenix = NamedSkill("p");
    // The card and the buff refer to each other, so the card's record is made first and gets its
    // banishBuffId afterwards.
    Set(CardOf(phoenix), "banishBuffId={0}",
        Row("BuffCreateCard", "source=FixedValue destination=DeckBottom drawCardId={0}", phoenix));
    for (int i = 0; i < 2; ++i) Put(Where::Deck, phoenix);
    CastNew("BuffDestroyCardByCost", "isIncludeDeck=true conditionType=All");
    EXPECT_EQ(Names(cards().deck), "pp");
}

// handIndex counts from 0, or from the end when negative; deckIndex counts from 1. Thus
// deckIndex=3 starts at M and cardNum=3 stops after N, where the deck ends, while -1 takes N and
// then M. The graveyard lists the newest card first, so "MN" means that N went first.
TEST(DiscardBuffs, MoveTheCardsThatTheirRowsNameAndRecordHowMany) {
    constexpr int nothing = -1;
    const struct {
        const char* kind;
        const char* columns;  // {0} is fire, {1} ice
        const char* piles;
        // BuffDiscardDeckByIndex records 1 even when two cards move. With cardNum=0,
        // BuffDiscardCard records 0 but BuffDiscardCardByTag leaves the value untouched.
        int recorded;
        // BuffDiscardCard draws once for each of its three cards. The tag buffs draw only to fill
        // up beyond the matches: B and D go without a draw, then one draw picks A over C. No draw
        // is needed when the whole pile goes.
        int draws = 0;
    } cases[] = {
        {"BuffDiscardCard", "cardNum=4", "|KLMN|DCBA", 4},
        {"BuffDiscardCard", "cardNum=9 isToGraveyard=false", "|DCBAKLMN|", 4},
        {"BuffDiscardCard", "cardNum=0", "ABCD|KLMN|", 0},
        {"BuffDiscardCardByIndex", "handIndex=0", "BCD|KLMN|A", 1},
        {"BuffDiscardCardByIndex", "handIndex=-2", "ABD|KLMN|C", 1},
        {"BuffDiscardCardByIndex", "handIndex=4", "ABCD|KLMN|", nothing},
        {"BuffDiscardCardByIndex", "handIndex=-5", "ABCD|KLMN|", nothing},
        {"BuffDiscardCardByIndex", "handIndex=1 isExcludeSelf=true", "ABC|KLMN|D", 1},
        {"BuffDiscardCardByIndex", "handIndex=0 isExcludeSelf=true", "ABC|KLMN|D", 1},
        {"BuffDiscardCardByIndex", "handIndex=-2 isExcludeSelf=true", "ABCD|KLMN|", nothing},
        {"BuffDiscardCardByTag", "tagList=[{1}] judgeType=All cardNum=3", "AD|KLMN|CB", 2},
        {"BuffDiscardCardByTag", "judgeType=Greater cost_SN=1 cardNum=2", "AD|KLMN|CB", 2},
        {"BuffDiscardCardByTag", "tagList=[{1}] judgeType=Less cost_SN=3", "ABD|KLMN|C", 1},
        {"BuffDiscardCardByTag", "judgeType=Equal cost_SN=7 cardNum=4 isDiscardOther=true", "|KLMN|DCBA", 4},
        {"BuffDiscardCardByTag", "cardNum=0", "ABCD|KLMN|", nothing},
        {"BuffDiscardDeckCardByTag", "tagList=[{0}] cardNum=3", "ABCD|KM|NL", 2},
        {"BuffDiscardDeckCardByTag", "tagList=[{0}] cardNum=9 isDiscardOther=true", "ABCD||NMLK", 4},
        {"BuffDiscardDeckByIndex", "deckIndex=-1 cardNum=2", "ABCD|KL|MN", 1},
        {"BuffDiscardDeckByIndex", "deckIndex=3 cardNum=3", "ABCD|KL|NM", 1},
        {"BuffDiscardDeckByIndex", "deckIndex=0", "ABCD|KLMN|", nothing},
        {"BuffDiscardDeckByIndex", "deckIndex=-5", "ABCD|KLMN|", nothing},
        {"BuffDiscardHandByLeastCost", "count=0 isEnough=true", "BCD|KLMN|A", 1},
        {"BuffDiscardHandByLeastCost", "countType=Three", "BCD|KLMN|A", 1},
        {"BuffDiscardHandByLeastCost", "countType=Three isEnough=true", "D|KLMN|BCA", 3},
        {"BuffDiscardHandByLeastCost", "count=9 isEnough=true", "|KLMN|DBCA", 4},
        // With the battle stream's first draws at seed 1.
        {"BuffDiscardCard", "cardNumTag=Three", "B|KLMN|DCA", 3, 3},
        {"BuffDiscardCardByTag", "tagList=[{0}] cardNum=3 isDiscardOther=true", "C|KLMN|ADB", 3, 1},
        {"BuffDiscardDeckCardByTag", "tagList=[{0}] cardNum=3 isDiscardOther=true", "ABCD|M|KNL", 3, 1},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} {1}", row.kind, row.columns));
        PileTable table("ABCD", "KLMN", "");
        // With another owner, D is the only card that isExcludeSelf leaves to take. handIndex 0
        // and 1 therefore both end at D, while -2 finds nothing.
        table.Named("D").card()->SetOwner(*table.team().sysUnit());
        // Starting at -1 tells a buff that records 0 from one that records nothing.
        table.snapshot.SetAttributeBase(nothing * 1'0000, "N", NumType::Number, true);
        const std::int32_t buff = table.Row(row.kind, std::string("tag=N ") + row.columns, table.fire, table.ice);
        // Seeded right before the cast, so the picks in the last three rows depend on the cast
        // alone.
        SRandom::Init(1);
        EXPECT_EQ(table.DrawsIn([&] { table.CastOn(table.team(), buff); }), row.draws);
        EXPECT_EQ(table.Piles(), row.piles);
        EXPECT_EQ(table.snapshot.GetValueSN("N", true), row.recorded * 1'0000);
    }
}

class DiscardBuffTest : public PileTest {};

TEST_F(DiscardBuffTest, TheCarrierIsToldBeforeEachCardGoesAndARefusingCardStillCounts) {
    cards().hand.Clear();
    Put(Where::Hand, "a");
    Put(Where::Hand, "k", "isNotDiscard=true");
    const std::int32_t buff =
        Row("BuffDiscardCard", "cardNum=2 tag=N buffId={0} discardBuff={1}", Visitor(), Notes("card"));
    const auto buffsInUse = [] { return Peers().buffFactory->productList().count; };
    const auto before = buffsInUse();
    CastOn(team(), buff);
    // The team is no card, so the visitor reads the snapshot's card, which must be set anew before
    // each call. It names k too, although k then refuses to go.
    EXPECT_EQ(visited, "ak");
    EXPECT_EQ(TakeNotes(), "card [HandToGrave a] Discarded LeftHand:a InGrave:a");
    EXPECT_EQ(snapshot.GetValueSN("N", true), 2'0000);
    Step();
    EXPECT_EQ(buffsInUse(), before) << "the refused buff is back in its pool";
}

// The caller hands over one produced buff and does not release it. Four cards run a buff each, k
// runs none, and after a step the pool is back at the count taken before Produce.
TEST_F(DiscardBuffTest, EachCardOfADiscardedHandGetsABuffOfItsOwn) {
    Put(Where::Hand, "k", "isNotDiscard=true");
    const auto before = Peers().buffFactory->productList().count;
    BuffBase* buff = Peers().buffFactory->Produce(Notes("card"), {.owner = hero}, hero);
    cards().DiscardAllHandCards({.isSkill = true}, buff);
    EXPECT_EQ(
        TakeNotes(),
        "card [HandToGrave A] Discarded LeftHand:A InGrave:A card [HandToGrave B] Discarded LeftHand:B InGrave:B "
        "card [HandToGrave C] Discarded LeftHand:C InGrave:C card [HandToGrave D] Discarded LeftHand:D InGrave:D");
    Step();
    EXPECT_EQ(Peers().buffFactory->productList().count, before) << "the refused buff is back in its pool";
}

TEST_F(DiscardBuffTest, WhatAScriptStoredInTheBuffReachesEveryDiscardedCard) {
    std::vector<std::int64_t> read;
    const std::int32_t id =
        Calls([&](BuffBase& started) { read.push_back(started.snapshot().GetValueSN(Attribute::Atk)); });
    BuffBase* buff = Peers().buffFactory->Produce(id, {.owner = hero}, hero);
    // Written after Produce, so the value exists only in this buff's snapshot and not in its row.
    // Four equal reads show that it reaches the buff of each card.
    buff->snapshot().SetAttributeBase(70000, Attribute::Atk, NumType::Number, false);
    cards().DiscardAllHandCards({.isSkill = true}, buff);
    EXPECT_EQ(read, (std::vector<std::int64_t>(4, 70000)));
}

// The buff that runs before A goes destroys B and D, the two cards of cost 3. Both were already
// chosen for discarding, but only A and C reach the graveyard.
TEST_F(DiscardBuffTest, ACardThatAnEarlierDiscardDestroyedIsSkipped) {
    CastNew("BuffDiscardCard", "cardNum=4 buffId={0}",
            Row("BuffDestroyCardByCost", "isIncludeHand=true conditionType=Equal cost_SN=3 count=2"));
    EXPECT_EQ(Piles(), "|KLMN|CAWXYZ");
}

TEST_F(DiscardBuffTest, TheTargetCardIsFoundAlsoThroughTheActionsCopy) {
    // K lies in the deck, so the first cast moves nothing. The second finds B through the action
    // data, while the snapshot's own target is still K.
    StartedBy(Named("K"));
    CastNew("BuffDiscardTargetCard");
    snapshot.actionData()->SetCard(Named("B").card());
    Step();
    CastNew("BuffDiscardTargetCard");
    EXPECT_EQ(Piles(), "ACD|KLMN|BWXYZ");
}

TEST_F(DiscardBuffTest, ReservingKeepsOneCandidateAndNeverABlackCard) {
    Put(Where::Hand, "b", "cost_SN=9 color=Black");
    const std::int32_t buff = Row("CardBuffReserveCardByCost", "condition=Max buffId={0}", Visitor());
    EXPECT_EQ(DrawsIn([&] { CastOn(team(), buff); }), 1);
    const std::string piles = Piles();
    // B and D tie at cost 3, and one draw decides which stays. The black b costs 9 but is no
    // candidate. A, C and b go first, and the losing candidate goes last.
    EXPECT_TRUE(piles == "B|KLMN|DbCAWXYZ" || piles == "D|KLMN|BbCAWXYZ") << piles;
    EXPECT_EQ(visited, "----");
    // Odd keeps nothing: the one card left goes as well, though a draw is still made.
    Set(buff, "condition=Odd");
    EXPECT_EQ(DrawsIn([&] { CastOn(team(), buff); }), 1);
    EXPECT_EQ(Names(cards().hand), "");
}

TEST_F(DiscardBuffTest, EveryExtraOfTheButtonRunsAndOneCanCancelTheRefill) {
    SetTeam(Enum_Unit::TeamAttritebuteType::DrawCardAfterDiscardBtn, 2);
    CastOn(team(), Lasting("BuffDiscardBtnExtra", Format("isCancelAutoDraw=true buffId={0}", Notes("once"))));
    // isDrawCard runs this buff once for each of the two cards that the button would draw. The
    // first extra cancels the refill itself, so no card's arrival appears in the notes.
    CastOn(team(), Lasting("BuffDiscardBtnExtra", Format("isDrawCard=true buffId={0}", Notes("each"))));
    cards().DrawCardAfterDiscardBtnClick();
    EXPECT_EQ(TakeNotes(), "once each each");
}

}  // namespace
}  // namespace rail::battle
