// The buffs that print cards, offer them and play them again.

#include <gmock/gmock.h>

#include "battle/buffs/buff_factory.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/flow/player_input.h"
#include "tests/battle/buffs/cards/team_buff_table.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

// Four cards are in a hand that takes six, so two of five wanted copies fit. A leader's
// destination ends up in the hand under the same limit. A rate of 1.9 prints one card and a
// negative rate none.
TEST(PrintingBuffs, PutAsManyCardsAsFitWhereTheirRowsSay) {
    const struct {
        const char* columns;
        const char* piles;
    } cases[] = {
        {"destination=Hand rateFactorSN=1.9", "ABCDp|KL|W"},
        {"destination=Hand rateFactorSN=5", "ABCDpp|KL|W"},
        {"destination=Hand rateFactorSN=5 canOverHand=true", "ABCDpppp|KL|W"},
        {"destination=LeaderCard rateFactorSN=5", "ABCDpp|KL|W"},
        {"destination=Hand rateFactorSN=-3", "ABCD|KL|W"},
        {"destination=DeckTop source=CustomData customDataTag=Three", "ABCD|pppKL|W"},
        {"destination=DeckBottom", "ABCD|KLp|W"},
        {"destination=Grave", "ABCD|KL|pW"},
        {"destination=Grave isChangeCardType=true cardType=Derive", "ABCD|KL|W"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.columns);
        PileTable table("ABCD", "KL", "W");
        // This is the bound that canOverHand=true still respects. Four cards plus four copies make
        // 8, so the fifth copy of that row is not printed.
        table.Config("handCardNumMaxFinal=8");
        table.CastNew("BuffCreateCard", "drawCardId={0} source=FixedValue {1}", table.NamedSkill("p"), row.columns);
        EXPECT_EQ(table.Piles(), row.piles);
    }
}

class PrintingBuffTest : public PileTest {
protected:
    // Returns the last hand card.
    CardProperty& Print(BuffCarrier& carrier, std::string_view kind, const std::string& columns) {
        // The destination comes first in the row, so a later destination in the caller's columns
        // replaces it, as the tests that print into the graveyard do. The reference returned is
        // the new card just when a copy has really reached the hand.
        CastOn(carrier, Row(kind, "destination=Hand source=FixedValue {0}", columns));
        return *cards().hand.last();
    }
    // Banishing the copy brings the hand back to ABCD, so the next case again finds a single p at
    // its end.
    void Drop(CardProperty& card) { card.card()->Banished(true, false); }

    const std::int32_t skill = NamedSkill("p", "cost_SN=4");
    // Members are set up in the order of their declaration, so skill has to stand above this one.
    // The trailing space lets further columns be added directly.
    const std::string printed = Format("drawCardId={0} ", skill);
};

TEST_F(PrintingBuffTest, OwnerLevelAndCostComeFromTheCarrierAndTheRow) {
    Unit& ally = AddUnit(1, -3);
    ally.property().SetSkillLv(2, 3, 4);
    // The level 7 sits in the snapshot and reaches the cards of BuffCreateCard.
    // BuffCreateCardBySkillLv reads the carrier's levels 2, 3 and 4 instead, which gives 2 for the
    // default slot and 4 for Skill3. A team has no such levels and gives 0.
    snapshot.SetSkillRateSN(nullptr, 7);
    CardProperty& alliesCard = New(skill, &ally);
    cards().DealNewCard(alliesCard, Where::DeckTop, false, false);
    // The hero casts these rows and owns the copy unless isTarget=true passes it to the carrier. A
    // team then stands for its system unit, and a card for its own owner.
    const struct {
        BuffCarrier& carrier;
        const char* kind;
        const char* columns;
        const Unit* owner;
        std::int32_t level;
    } cases[] = {
        {ally, "BuffCreateCard", "", hero, 7},
        {ally, "BuffCreateCard", "isTarget=true", &ally, 7},
        {team(), "BuffCreateCard", "isTarget=true", team().sysUnit(), 7},
        {alliesCard, "BuffCreateCard", "isTarget=true", &ally, 7},
        {*hero, "BuffCreateCardBySkillLv", "skillSelect=Default", hero, 2},
        {*hero, "BuffCreateCardBySkillLv", "skillSelect=Skill3", hero, 4},
        {team(), "BuffCreateCardBySkillLv", "skillSelect=Skill3", hero, 0},
    };
    hero->property().SetSkillLv(2, 3, 4);
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} {1}", row.kind, row.columns));
        CardProperty& card = Print(row.carrier, row.kind, printed + row.columns);
        // This stops the test unless exactly one copy was added. The reference could otherwise be
        // D, and Drop would banish it.
        ASSERT_EQ(Names(cards().hand), "ABCDp");
        EXPECT_EQ(card.card()->owner, row.owner);
        EXPECT_EQ(card.GetCardLv(), row.level);
        Drop(card);
    }

    // The skill costs 4. The temporary change gives 3 and the lasting one 4 - 3 = 1. Discarding
    // the hand ends the temporary part alone, so the first card costs 4 again and the second stays
    // at 1.
    CardProperty& briefly = Print(team(), "BuffCreateCard", printed + "cost_SN=-1");
    CardProperty& forGood = Print(team(), "BuffCreateCard", printed + "cost_SN=-3 isTempCost=false");
    EXPECT_EQ(briefly.PriceSN(), 3'0000);
    cards().DiscardAllHandCards({.isSkill = true});
    EXPECT_EQ(briefly.PriceSN(), 4'0000);
    EXPECT_EQ(forGood.PriceSN(), 1'0000);
}

TEST_F(PrintingBuffTest, OnACardTheyCopyItOrDisguiseTheirOwnAsIt) {
    // The first two kinds need a card as carrier and print nothing on a team. On L, BuffCreateCard
    // ignores the skill named in the row and prints another L, the single card added here.
    Print(team(), "BuffCreateCardBase", "");
    Print(team(), "BuffCreateFakeCard", printed);
    Print(Named("L"), "BuffCreateCard", printed);
    EXPECT_EQ(Names(cards().hand), "ABCDL");

    // The fake card keeps its own name and its own price of 4, and shows M's cost of 2 and M's ice
    // tag. What is shown and what is paid must stay apart. The card type comes from the row, and
    // UseOnce makes the card go after use.
    CardProperty& fake = Print(Named("M"), "BuffCreateFakeCard", printed + "isChangeCardType=true cardType=UseOnce");
    EXPECT_EQ(fake.GetCardName(), "p");
    EXPECT_EQ(fake.ShownCostSN(), 2'0000);
    EXPECT_EQ(fake.PriceSN(), 4'0000);
    EXPECT_EQ(fake.card()->TagList().at(0).tagId.id, ice);
    EXPECT_TRUE(fake.card()->isDestroyAfterUse());
}

TEST_F(PrintingBuffTest, AnEnemysCardLivesInThePilesItWasPrintedInto) {
    // The caster is the foe and the target the hero, so the card belongs to the foe but lies in
    // this team's hand.
    Cast(Row("BuffCreateCard", "destination=Hand source=FixedValue {0}", printed), *foe, *hero);
    CardProperty& curse = Named("p");
    EXPECT_EQ(curse.card()->owner, foe);
    EXPECT_THAT(TakeNotes(), HasSubstr("[CreateToHand p 4]"));
    // A second enemy joins before the foe dies, so one is still standing. The card has to outlive
    // its owner for 60 steps and then go to the top of the graveyard on the side whose hand held
    // it.
    AddUnit(2, 9);
    Kill(*foe);
    Step(60);
    curse.card()->Discard({});
    EXPECT_EQ(Piles(), "ABCD|KLMN|pWXYZ");
}

TEST_F(PrintingBuffTest, RecallBringsBackEachCardThatWasDestroyedForAWhileOnce) {
    // B and C have ice and are destroyed for a while, and the next cast destroys A for good. Just
    // the first two may come back later.
    CastNew("BuffDestroyCardByTag", "isIncludeHand=true tagList=[{0}] cardNumRate_SN=2 isTempory=true", ice);
    CastNew("BuffDestroyCardByTag", "isIncludeHand=true");
    Print(*foe, "BuffCreateCardTemporyDestory", "");
    ASSERT_EQ(Names(cards().hand), "D");
    // The first recall prints B and C twice each, and the second finds nothing left to bring back.
    // The hand then has five cards and room for one more, so the missing copies are not due to the
    // limit.
    for (int i = 0; i < 2; ++i) Print(*hero, "BuffCreateCardTemporyDestory", "rateFactorSN=2");
    EXPECT_EQ(Names(cards().hand), "DBBCC");
}

TEST_F(PrintingBuffTest, CallBackPrintsAUsedCardWithTheTagsWhileTheHandHasRoom) {
    // Ice becomes the tag of cards that are used once, and C has it. Its use is then remembered
    // for the call back.
    Config("tagUseOnceId={0}", ice);
    Named("C").SetCardLv(5);
    Use(Named("C"));
    CastNew("BuffCallBackCard", "tagList=[{0}]", fire);
    EXPECT_EQ(Names(cards().hand), "ABD");
    // The hand ABD has room for three, so the fourth call prints nothing. The copies take the
    // level 5 that C had when it was used, and C's owner as well.
    for (int i = 0; i < 4; ++i) CastNew("BuffCallBackCard", "tagList=[{0}]", ice);
    EXPECT_EQ(Names(cards().hand), "ABDCCC");
    EXPECT_EQ(cards().hand.last()->GetCardLv(), 5);
    EXPECT_EQ(cards().hand.last()->card()->owner, hero);
}

TEST_F(PrintingBuffTest, AWrongSkillOrAnEndlessCountIsReportedOnce) {
    // The row names a passive skill, which cannot be printed as a card. Two casts of the same row
    // must give one error line that contains the row's id, so a buff cast again and again does not
    // flood the log.
    const std::int32_t wrong = Row("BuffCreateCard", "source=FixedValue drawCardId={0}", Row("SkillPassive"));
    for (int i = 0; i < 2; ++i) CastOn(team(), wrong);
    EXPECT_THAT(errors, HasSubstr(std::to_string(wrong)));
    EXPECT_EQ(std::ranges::count(std::exchange(errors, {}), '\n'), 1);
    // A count of two billion has to be cut before the printing starts, or the loop would hardly
    // end. The destination in these columns replaces the hand set by Print.
    Print(team(), "BuffCreateCard", printed + "destination=Grave rateFactorSN=2000000000");
    EXPECT_THAT(std::exchange(errors, {}), HasSubstr("more than 999"));
}

TEST_F(PrintingBuffTest, StopsAtTheBattlesLimitOfCards) {
    // AdmitsCard takes up one place per call, so the loop leaves room for two more cards in this
    // battle. Of the five wanted below, two are printed and the rest are reported.
    for (int i = 0; i < BuffFactory::maxPrintedCards - 2; ++i) ASSERT_TRUE(Peers().buffFactory->AdmitsCard());
    const auto before = cards().graveyard.count();
    Print(team(), "BuffCreateCard", printed + "destination=Grave rateFactorSN=5");
    EXPECT_EQ(cards().graveyard.count(), before + 2);
    EXPECT_THAT(std::exchange(errors, {}), HasSubstr("cards in a battle"));
}

class OfferBuffTest : public PileTest {
protected:
    // A pick goes in as a player's operation and takes effect in the step that follows. What the
    // number means depends on the offer: a card id for found cards, a place in the list for deck
    // cards.
    void Pick(std::int32_t pick) {
        team().AddOperation(-1, 0, 0, "", false, pick);
        Step();
    }

    const std::int32_t p = NamedSkill("p"), q = NamedSkill("q");
};

TEST_F(OfferBuffTest, AFoundCardIsOfferedUntilItsLimitAndItsPickIsLogged) {
    const std::int32_t offer = Row("BuffFoundCard", "skillList=[{0} num=2; {1} num=0] isOverHandCard=true", p, q);
    std::string offered;
    // p may be taken twice and q without limit, since its num is 0. After two picks of p the offer
    // shrinks to q. The last pick names p, which is not on offer any more, and adds nothing to the
    // hand.
    for (std::int32_t skill : {p, p, q, p}) {
        CastOn(team(), offer);
        // The flag is taken down as it is read, so the next round passes just when the offer opens
        // the panel again.
        ASSERT_TRUE(std::exchange(control().isOpenCardFoundPanel, false));
        offered += Names(cards().cardFoundList) + " ";
        Pick(CardOf(skill));
    }
    EXPECT_EQ(offered, "pq pq q q ");
    EXPECT_EQ(Names(cards().hand), "ABCDppq") << "over the limit, and only what was offered";
    // Index 2 is the third pick, and the log holds the card id that was sent.
    EXPECT_EQ(replays().replay.operationLogList.at(2).team1.getTeamCardIndex, CardOf(q));

    CastNew("BuffFoundCard", "skillList=[{0} num=2]", p);
    EXPECT_FALSE(control().isOpenCardFoundPanel) << "picks from other offers count while this one has none";
}

TEST_F(OfferBuffTest, TheCardAIPutsItsFavouriteFirst) {
    Config("defaultUseCardActionId={0}", Row("CardAIActionUseCard"));
    team().InitCardAICore(Row("CardAICore"), false);
    control().currentCore = team().cardAICore();
    // The weight is in place before the first offer, which still comes in row order as p, q, r.
    // Once the AI is active, q moves to the front and the others keep their order.
    control().currentCore->extraCardWeightDic.Set(CardOf(q), 5);
    const std::int32_t offer = Row("BuffFoundCard", "skillList=[{0}; {1}; {2}]", p, q, NamedSkill("r"));
    CastOn(team(), offer);
    EXPECT_EQ(Names(cards().cardFoundList), "pqr");
    control().SetCardAIActive(true);
    CastOn(team(), offer);
    EXPECT_EQ(Names(cards().cardFoundList), "qpr");
}

TEST_F(OfferBuffTest, TheDeckOfferTakesItsSizeFromTheSkill) {
    // The tag gives 3 and wins over the plain cardNum of 1. The pick counts from zero, so 2 takes
    // M out of K, L and M.
    CastNew("BuffChooseDeckCard", "cardNum=1 cardNumTag=Three");
    EXPECT_TRUE(control().isOpenCardChoosePanel);
    EXPECT_EQ(control().chooseCardPanelCardNum, 3);
    Pick(2);
    EXPECT_EQ(Piles(), "ABCDM|KLN|WXYZ");
}

TEST_F(PileTest, AShadowCopyIsPlayedOnceForFreeAndMovesNothing) {
    std::string levels;
    const std::int32_t note = Calls([&](BuffBase& buff) { levels += std::to_string(buff.snapshot().skillLv()); });
    // The tree notes the level first and then makes the shadow copy. The copy runs the same start
    // buff, so the level is noted a second time, and its own BuffShadowCard must not make another
    // copy or "33" would grow.
    const std::int32_t echo = Row("BuffTree", "treeRoot=[{0}; {1}; end; end]", note, Row("BuffShadowCard"));
    CardProperty& card = Put(Where::Hand, "e", Format("cost_SN=2 startBuffId={0}", echo));
    card.SetCardLv(3);
    team().AddCost(5'0000, false);
    Use(card);
    EXPECT_EQ(levels, "33");
    // Of the 5 added, 2 are paid once for the real card and nothing for the copy. The card lies
    // once on top of the graveyard, so the copy has left no card behind.
    EXPECT_EQ(team().Cost_SN(), 3'0000);
    EXPECT_EQ(Piles(), "ABCD|KLMN|eWXYZ");
}

// Without useTimes the copies in the named piles are all played. With 3, both from the hand go
// first and then the upper one from the deck, which leaves "ya". A value of 0 plays none and does
// not mean without limit.
TEST(RepeatedUseBuffs, PlayCopiesFromTheHandFirstAndAreNotLogged) {
    const struct {
        const char* columns;
        const char* piles;
    } cases[] = {
        {"isContainHand=true", "x|aya|aaa"},
        {"isContainDeck=true", "axa|y|aaa"},
        {"isContainHand=true isContainDeck=true useTimes=3", "x|ya|aaaa"},
        {"isContainHand=true isContainDeck=true useTimes=0", "axa|aya|a"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.columns);
        PileTable table("", "", "");
        const std::int32_t a = table.NamedSkill("a", "cost_SN=9");
        for (std::int32_t skill : {a, table.NamedSkill("x"), a}) table.Put(PileTable::Where::Hand, skill);
        for (std::int32_t skill : {a, table.NamedSkill("y"), a}) table.Put(PileTable::Where::Deck, skill);
        // The card behind the cast lies in the graveyard, and its skill decides which cards count
        // as copies. The x and y in the middle check that other cards keep their places.
        table.StartedBy(table.Put(PileTable::Where::Grave, a));
        table.CastNew("BuffUseCard", row.columns);
        EXPECT_EQ(table.Piles(), "axa|aya|a") << "nobody to aim at";
        // The same row is cast a second time with an enemy to aim at. The first cast must have
        // used up nothing, as the expected piles start from the full hand and deck.
        table.snapshot.target = table.foe;
        table.CastNew("BuffUseCard", row.columns);
        EXPECT_EQ(table.Piles(), row.piles);
        EXPECT_TRUE(table.replays().replay.operationLogList.empty());
    }
}

}  // namespace
}  // namespace rail::battle
