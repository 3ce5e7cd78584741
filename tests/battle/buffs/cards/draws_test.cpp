// The buffs that draw cards and reorder the deck.

#include "battle/units/player.h"
#include "records/card_ca.h"
#include "records/player_ca.h"
#include "records/unit_card_fvo.h"
#include "tests/battle/buffs/cards/team_buff_table.h"

namespace rail::battle {
namespace {

// An empty hand with room for four, the deck ABCD and the graveyard WXYZ.
struct DrawTable : PileTable {
    // The hand limit is lowered to the size of the deck. Rows that ask for more than four cards
    // then show whether they stop at the limit or go past it.
    DrawTable() : PileTable("", "ABCD", "WXYZ") { SetTeam(Enum_Unit::TeamAttritebuteType::HandCardMax, 4); }
};

// The costs of A, B, C and D are 1, 3, 2 and 3, and piles are written from the top as hand, deck
// and graveyard. A count of 2.9 is cut to 2, so "Greater than 1" takes B and C. With isRandomDeck
// the matching C comes first and the place left over goes to A. Cards moved to the top one by one
// end up reversed, hence "YXWZ".
TEST(DrawBuffs, MoveTheCardsThatTheirRowsName) {
    const struct {
        const char* kind;
        const char* columns;  // {0} is fire, {1} ice, {2} the skill of C, {3} the card W
        const char* piles;
    } cases[] = {
        {"BuffDrawCardBase", "", "A|BCD|WXYZ"},
        {"BuffDrawCardBase", "condition=Even cost_SN=2", "|ABCD|WXYZ"},
        {"BuffDrawCardBase", "condition=Greater cost_SN=1 cardNum_SN=2.9", "BC|AD|WXYZ"},
        {"BuffDrawCardBase", "condition=Less cost_SN=3 cardNum_SN=4", "AC|BD|WXYZ"},
        {"BuffDrawCardBase", "cardSource=PrecedenceDeck condition=Equal cost_SN=3 cardNum_SN=3", "BDX|AC|WYZ"},
        {"BuffDrawCardBase", "cardSource=PrecedenceGraveyard cardNum_SN=9", "XYZA|BCD|W"},
        {"BuffDrawCardBase", "cardSource=OnlyGraveyard isReturnInHand=true", "W|ABCD|XYZ"},
        {"BuffDrawCardBase", "cardSource=PrecedenceDeck cardNum_SN=5 isOverHandNum=true", "ABCDX||WYZ"},
        {"BuffDrawCardBase", "cardSource=StandardDraw condition=Odd cardNum_SN=2", "AB|CD|WXYZ"},
        {"BuffDrawCardBase", "isCardNumFillHand=true", "ABCD||WXYZ"},
        {"BuffDrawCardBase", "condition=Equal cost_SN=2 cardNum_SN=2 isRandomDeck=true", "CA|BD|WXYZ"},
        {"BuffDrawCardBase", "condition=Odd cardNum_SN=4 isRandomGrave=true", "WXYZ|ABCD|"},
        {"BuffDrawCardBase", "cardNumRateTag=Three", "ABC|D|WXYZ"},
        {"BuffDrawCardBase", "source=CustomData customDataTag=Three", "ABC|D|WXYZ"},
        {"BuffDrawCardById", "skillId={2} cardNum_SN=2", "C|ABD|WXYZ"},
        {"BuffDrawCardById", "skillId={2} condition=Less cost_SN=2", "|ABCD|WXYZ"},
        {"BuffDrawCardByTags", "tagList=[{0}; {1}] cardNum_SN=4", "B|ACD|WXYZ"},
        {"BuffDrawCardByTags", "tagList=[{0}; {1}] tagType=Or cardNum_SN=4 condition=Equal cost_SN=3", "BD|AC|WXYZ"},
        {"BuffDrawCardWithMaxCost", "", "B|ACD|WXYZ"},
        {"BuffDrawGraveRandomCard", "maskTagList=[{0}] cardNum_SN=3", "XZ|ABCD|WY"},
        {"BuffDrawGraveRandomCard", "maskTagList=[{0}] cardNum_SN=3 isTop=true", "ZX|ABCD|WY"},
        {"BuffDrawGraveRandomCard", "maskCard={3} condition=Equal cost_SN=2 cardNumRateTag=Three", "WY|ABCD|XZ"},
        {"BuffDrawGraveRandomCard", "maskTagList=[{1}] cardNum_SN=2 where2Search=ToGrave", "|ABCD|WZXY"},
        {"BuffDrawGraveRandomCard", "maskTagList=[{1}] cardNum_SN=2 where2Search=ToGrave isTop=true", "|ABCD|YXWZ"},
        {"BuffDrawGraveRandomCard", "maskTagList=[{1}] cardNum_SN=9 where2Search=ToDeck isRandom=true", "|ABCDWXYZ|"},
        {"BuffDrawGraveRandomCard", "cardNum_SN=0", "|ABCD|WXYZ"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} {1}", row.kind, row.columns));
        DrawTable table;
        // The ids belong to this row's table and have to be read before the cast moves anything: C
        // is at index 2 of the deck and W on top of the graveyard. With W as mask card and a cost
        // of 2, either match is enough, so W comes by its id and Y by its cost.
        table.CastNew(row.kind, row.columns, table.fire, table.ice, table.cards().deck.At(2)->originalSkillID,
                      table.cards().graveyard.first()->card()->ca().id);
        EXPECT_EQ(table.Piles(), row.piles);
    }
}

// Deriving from both gives a test a new table whose members it can use directly. GoogleTest does
// not allow TEST and TEST_F in one suite, so the tests that build their own tables use the name
// DrawBuffs.
class DrawBuffTest : public testing::Test, public DrawTable {};

// These casts build on one another and cannot be reordered. B and D share the highest cost, so the
// first choice leaves one out and takes one draw. The second has one candidate and takes none. The
// third picks between A and C.
TEST_F(DrawBuffTest, RandomChoicesDrawOnceForEachCardLeftOut) {
    // The result pairs the random draws with the size of the hand afterwards. "0 for 2" thus says
    // that a card did arrive without a draw, which a bare 0 would not.
    const auto draws = [&](std::string_view kind, std::string_view columns) {
        const int count = DrawsIn([&] { CastNew(kind, columns, fire); });
        return Format("{0} for {1}", count, cards().GetHandCardNum());
    };
    EXPECT_EQ(draws("BuffDrawCardWithMaxCost", "isRandom=true"), "1 for 1");
    EXPECT_EQ(draws("BuffDrawCardWithMaxCost", "isRandom=true"), "0 for 2");
    EXPECT_EQ(draws("BuffDrawCardBase", "isRandom=true"), "1 for 3");
    EXPECT_EQ(draws("BuffDrawGraveRandomCard", "maskTagList=[{0}] cardNum_SN=3 where2Search=ToGrave isRandom=true"),
              "1 for 3");
    // The card that was moved last is now the source card, which leaves three to choose from.
    EXPECT_EQ(draws("BuffDrawCardBase", "condition=Odd isRandomGrave=true"), "2 for 4");
    EXPECT_EQ(draws("BuffDrawCardWithMaxCost", ""), "0 for 4");
    // Three of the four deck cards were drawn and the fourth hand card came from the graveyard.
    // The last cast met a full hand, so one card is still in the deck.
    EXPECT_EQ(cards().GetDeckCardNum(), 1);
}

TEST_F(DrawBuffTest, AnOrdinaryDrawGoesOnInTheRefilledDeckButIsNotJudgedOrCounted) {
    // The deck gives its four cards, takes in the four from the graveyard and gives one more,
    // which leaves 4 + 4 - 5 = 3. The cast still answers no, and DrawCardNum stays 0.
    EXPECT_EQ(CastNew("BuffDrawCardBase", "cardSource=StandardDraw cardNum_SN=5 isOverHandNum=true isJudge=true"),
              branch::no);
    EXPECT_EQ(cards().GetHandCardNum(), 5);
    EXPECT_EQ(cards().GetDeckCardNum(), 3);
    EXPECT_EQ(snapshot.GetValueSN("DrawCardNum"), 0);

    // The same question with the default source answers yes, since a card arrives beyond the
    // limit. The hand then holds six against a limit of four, so the next cast without
    // isOverHandNum draws nothing and answers no.
    EXPECT_EQ(CastNew("BuffDrawCardBase", "isOverHandNum=true isJudge=true"), branch::yes);
    EXPECT_EQ(CastNew("BuffDrawCardBase", "isJudge=true"), branch::no);
}

TEST_F(DrawBuffTest, TheCardThatStartedTheDrawStaysWhereItIs) {
    // This is X, the second card from the top. The first cast takes Y. The second wants three
    // cards of odd cost and gets W and Z, although X has an odd cost too.
    CardProperty& source = *cards().graveyard.At(1);
    StartedBy(source);
    CastNew("BuffDrawCardBase", "cardSource=OnlyGraveyard");
    EXPECT_EQ(Piles(), "Y|ABCD|WXZ");
    StartedBy(source);
    CastNew("BuffDrawCardBase", "condition=Odd cardNum_SN=3 isRandomGrave=true");
    EXPECT_EQ(Piles(), "YWZ|ABCD|X");
    // With the snapshot marked as a leader's card, X is no longer held back, and the same kind of
    // draw that passed over it before now takes it.
    snapshot.isLeaderCard = true;
    CastNew("BuffDrawCardBase", "cardSource=OnlyGraveyard");
    EXPECT_EQ(Piles(), "YWZX|ABCD|");
}

TEST_F(DrawBuffTest, EachCardIsCountedAndBuffedBeforeTheNext) {
    std::string order;
    // The buff on the card must find that card as the snapshot's target card while it runs. The
    // order string then alternates letters and plus signs, which would not happen if the cards
    // were all moved before the buffs were cast.
    const std::int32_t onCard = Calls([&](BuffBase& buff) {
        EXPECT_EQ(buff.snapshot().targetCard(), buff.target()->AsCard()->card());
        order += buff.target()->AsCard()->GetCardName().View();
    });
    const std::int32_t onTarget = Calls([&](BuffBase& buff) { order += buff.target() == &team() ? "+" : "?"; });
    const std::string buffs = Format("buffId={0} targetBuffId={1}", onCard, onTarget);
    CastNew("BuffDrawCardBase", "cardNum_SN=3 {0}", buffs);
    CastNew("BuffDrawCardBase", "cardSource=StandardDraw {0}", buffs);
    CastNew("BuffDrawGraveRandomCard", "condition=Equal cost_SN=2 where2Search=ToDeck {0}", buffs);
    EXPECT_EQ(order, "A+B+C+D+Y+");
    // The counted cards are A, B, C and Y, which makes 4, or 40000 in ten-thousandths. D came by
    // StandardDraw and is left out, so Fire is 1 for B alone. Ice is 3 for B, C and Y.
    EXPECT_EQ(snapshot.GetValueSN("DrawCardNum"), 40000);
    EXPECT_EQ(snapshot.GetValueSN("Fire"), 10000);
    EXPECT_EQ(snapshot.GetValueSN("Ice"), 30000);
}

TEST_F(DrawBuffTest, APickedCardThatIsMovedOrDestroyedMeanwhileIsSkipped) {
    CardProperty *b = cards().deck.At(1), *c = cards().deck.At(2);
    const std::int32_t meddle = Calls([&](BuffBase& buff) {
        // The callback runs again for D, and by then b is null. The pointer is cleared in the same
        // step that uses it, so B is banished once and the other moves are not repeated.
        if (b == nullptr) return;
        std::exchange(b, nullptr)->card()->Banished(false, false);
        c->card()->DeckToGrave(true);
        buff.target()->AsCard()->card()->Banished(true, false);
    });
    // Four cards are picked, but A's buff banishes B, sends C to the graveyard and banishes A
    // itself. The draw must look at the remaining picks again before moving them, and D is the one
    // that still arrives.
    CastNew("BuffDrawCardBase", "cardNum_SN=4 buffId={0}", meddle);
    EXPECT_EQ(Piles(), "D||CWXYZ");
}

TEST_F(DrawBuffTest, CardsAreFoundByTheirOwner) {
    Unit& ally = AddUnit(1, -2);
    for (const char* name : {"P", "Q"})
        cards().DealNewCard(New(NamedSkill(name), &ally), Where::DeckBottom, false, true);
    // P belongs to the ally and is found below A to D. The next cast has the ally as caster and
    // the hero as target and still finds Q, so isSelf goes by the caster. The third finds nothing
    // although four cards are left in the deck.
    CastOn(ally, Row("BuffDrawCardBelongToSelf"));
    Cast(Row("BuffDrawCardByTags", "isSelf=true"), ally, *hero);
    CastNew("BuffDrawCardBelongToSelf");
    EXPECT_EQ(Piles(), "PQ|ABCD|WXYZ");

    cards().AddTeamCard(New(NamedSkill("T"), &ally));
    CastOn(*hero, Row("BuffDrawTeamCard"));
    // Team cards are kept in a list of their own. A cast on the hero leaves the ally's T there,
    // and a cast on the ally moves it into the deck. The check below looks for T anywhere, so its
    // place in the deck is left open.
    EXPECT_EQ(Names(cards().teamCardLink), "T");
    CastOn(ally, Row("BuffDrawTeamCard"));
    EXPECT_EQ(Names(cards().teamCardLink), "");
    EXPECT_TRUE(Names(cards().deck).find('T') != std::string::npos);
}

TEST(DrawBuffs, FindCardsByTheCastersSkillSlot) {
    CardTable table;
    const std::int32_t hero =
        table.Hero("skillList=[{0} num=0; {1} num=0]", table.NamedSkill("A"), table.NamedSkill("B"));
    table.StartFight({hero}, {table.Enemy()});
    Unit& caster = table.Ally();
    const auto& skills = caster.AsPlayer()->ca().skillList;
    // The start of the fight may have dealt cards of its own. With both piles cleared, the loop
    // puts in one card per skill, A and then B, owned by the caster.
    table.cards().hand.Clear();
    table.cards().deck.Clear();
    for (const UnitCardFVO& entry : skills) {
        table.cards().DealNewCard(table.New(entry.skillId.id, &caster), CardTable::Where::DeckBottom, false, true);
    }
    // The hero has two skills, so a third slot finds nothing. In the next cast the foe is the
    // caster and none of these cards is its own. Skill2 then gives B and the default slot gives A,
    // hence "BA".
    table.Cast(table.Row("BuffDrawCardBySkill", "skillSelect=Skill3"), caster, caster);
    table.Cast(table.Row("BuffDrawCardBySkill"), table.Foe(), caster);
    EXPECT_EQ(table.Names(table.cards().hand), "");
    table.Cast(table.Row("BuffDrawCardBySkill", "skillSelect=Skill2"), caster, caster);
    table.Cast(table.Row("BuffDrawCardBySkill"), caster, caster);
    EXPECT_EQ(table.Names(table.cards().hand), "BA");
}

TEST_F(DrawBuffTest, TheDeckIsSortedByTagsAndShuffled) {
    // B has both tags and moves up, while A, C and D keep their order. With Or, B stays first and
    // D with fire goes ahead of C with ice, though C lay before it. A has neither tag and ends
    // last. A tagType that is not known changes nothing.
    CastNew("BuffResortDeckByTag", "tagList=[{0}; {1}]", fire, ice);
    EXPECT_EQ(Names(cards().deck), "BACD");
    CastNew("BuffResortDeckByTag", "tagList=[{0}; {1}] tagType=Or", fire, ice);
    EXPECT_EQ(Names(cards().deck), "BDCA");
    CastNew("BuffResortDeckByTag", "tagList=[{0}] tagType=Wrong", fire);
    EXPECT_EQ(Names(cards().deck), "BDCA");
    EXPECT_EQ(TakeNotes(), "");

    // Shuffling four cards takes four draws, and the resulting order is not checked because it
    // depends on the stream. Sorting wrote no note, so the one read here comes from the shuffle.
    // The graveyard is not mixed in.
    EXPECT_EQ(DrawsIn([&] { CastNew("BuffShuffleDeck"); }), 4);
    EXPECT_TRUE(TakeNotes().ends_with("Shuffled"));
    EXPECT_EQ(Names(cards().graveyard), "WXYZ");
}

}  // namespace
}  // namespace rail::battle
